#pragma once

#include "engine/cil/body.h"
#include "engine/cil/tokens.h"

namespace Engine::Cil {

/// A method's body as it lies in the file.
struct RawBody {
  /// `bytes` begin with its header, and may go on beyond its end.
  explicit RawBody(std::string_view bytes);

  std::string_view whole;
  std::string_view code;
  std::string_view clauses;
  bool hasWideClauses = false;
  uint32_t maxStack = 8;
  Token locals{};
};

Body Decode(const MethodDef& method, const Tokens& tokens);

}  // namespace Engine::Cil
