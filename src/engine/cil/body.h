#pragma once

#include <vector>

#include "engine/cil/definitions.h"

namespace Engine::Cil {

/// The instruction set without its abbreviations: `ldloc.0`, `ldloc.s` and `ldloc` are one, `ldind.i4` is `ldobj` of
/// "System.Int32", `bge.un.s` is a `BranchIf`. Prefixes have become part of their instruction, hints are dropped.
// clang-format off
enum class Opcode : uint8_t {
  Nothing, Duplicate, Pop,
  Int32, Int64,                                  ///< `number`
  Float, Double,                                 ///< `real`
  Null, String,                                  ///< `text`
  Token,                                         ///< One of `type`, `field` and `method`.
  LoadArgument, StoreArgument, ArgumentAddress,  ///< `number`; `this` is 0.
  LoadLocal, StoreLocal, LocalAddress,           ///< `number`

  Add, Subtract, Multiply, Divide, Remainder, And, Or, Xor, ShiftLeft, ShiftRight,  ///< `isUnsigned`, `isChecked`
  Negate, Not, CheckFinite,
  Convert,                                       ///< To `type`; `isUnsigned` is said of the source; `isChecked`.
                                                 ///< `conv.r.un` is an unsigned one to "System.Double".
  Compare,                                       ///< `relation`; `isUnsigned` means unordered for floats.

  Branch, BranchIfTrue, BranchIfFalse, Leave,    ///< `number` is the index of an instruction.
  BranchIf,                                      ///< Likewise, with what `Compare` has.
  Switch,                                        ///< `targets`
  Return, Throw, Rethrow, EndFinally, EndFilter,

  Call, CallVirtual,                             ///< `method`; `type` is the `constrained.` one, or null.
  New, MethodAddress, VirtualMethodAddress,      ///< `method`

  LoadField, StoreField, FieldAddress, LoadStatic, StoreStatic, StaticAddress,  ///< `field`
  LoadIndirect, StoreIndirect,                   ///< `type`; null for the `.ref` forms.
  LoadElement, StoreElement,                     ///< Likewise.
  ElementAddress,                                ///< `type`; `isReadOnly`
  NewArray, Length,                              ///< `type` of the elements
  Initialize, CopyObject, SizeOf, Box, Unbox, UnboxAny, Cast, IsInstance,  ///< `type`

  Refused,                                       ///< What only unsafe code uses; `name` says which.
};
// clang-format on

enum class Relation : uint8_t { Equal, NotEqual, Less, LessOrEqual, Greater, GreaterOrEqual };

struct Instruction {
  Opcode opcode = Opcode::Nothing;
  Relation relation = Relation::Equal;
  bool isUnsigned = false;
  bool isChecked = false;
  bool isReadOnly = false;
  bool isVolatile = false;
  uint32_t offset = 0;    ///< In the file's bytes, for messages.
  std::string_view name;  ///< "ldind.i4"
  int64_t number = 0;
  double real = 0;
  const Type* type = nullptr;
  const MethodRef* method = nullptr;
  const FieldRef* field = nullptr;
  std::u16string_view text;
  std::vector<uint32_t> targets;
};

/// A protected block and what handles it, in indices of instructions; ends are exclusive. A filter lies from `filter`
/// up to `handler`.
struct Clause {
  enum class Kind : uint8_t { Catch, Filter, Finally, Fault };
  Kind kind;
  uint32_t begin, end;
  uint32_t handler, handlerEnd;
  uint32_t filter = 0;
  const Type* caught = nullptr;
};

/// A method's code. Every index in it is in range, control can't run off its end, and any two blocks of its clauses lie
/// apart or one in the other, the inner clause first. The blocks of one clause lie side by side in the same outer block,
/// and only protected blocks coincide. What is on the stack, and which blocks a branch crosses, is for the translator to
/// check.
struct Body {
  uint32_t maxStack = 0;
  std::vector<const Type*> locals;
  std::vector<Instruction> instructions;
  std::vector<Clause> clauses;
};

}  // namespace Engine::Cil
