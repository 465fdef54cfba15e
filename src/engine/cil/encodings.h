#pragma once

#include "engine/cil/body.h"
#include "engine/cil/signatures.h"

namespace Engine::Cil {

/// What follows an instruction's code.
// clang-format off
enum class Operand : uint8_t {
  None, Int8, UInt8, UInt16, Int32, Int64, Float, Double, NearTarget, Target, Targets, String, Type, Field, Method, Token,
};
// clang-format on

/// One code of the instruction set, with all that it implies.
struct Encoding {
  enum Flags : uint8_t { kUnsigned = 1, kChecked = 2, kPrefix = 4, kReadOnly = 8, kVolatile = 16 };

  std::string_view name;
  Opcode opcode = Opcode::Nothing;
  Operand operand = Operand::None;
  uint8_t flags = 0;
  Element type = Element::None;
  Relation relation = Relation::Equal;
  int8_t number = 0;
};

const Encoding* FindEncoding(uint16_t code);  ///< Null where there is none.
const Encoding& ReadEncoding(Cursor& code);

}  // namespace Engine::Cil
