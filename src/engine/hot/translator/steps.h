#pragma once

#include <optional>

#include "engine/hot/translator/routine.h"

/// What a step touches and what it may do, for those who move, merge and drop steps.
namespace Engine::Hot::Translation {

constexpr bool IsInteger(Kind kind) { return kind >= Kind::Int8 && kind <= Kind::UInt64; }
constexpr bool IsNarrow(Kind kind) { return kind >= Kind::Int8 && kind <= Kind::UInt16; }
constexpr bool IsReal(Kind kind) { return kind == Kind::Float || kind == Kind::Double; }
constexpr bool IsSigned(Kind kind) {
  return kind == Kind::Int8 || kind == Kind::Int16 || kind == Kind::Int32 || kind == Kind::Int64;
}

/// As the evaluation stack has it: integers are `Int32` or `Int64`.
constexpr Kind Widened(Kind kind) {
  if (!IsInteger(kind)) return kind;
  return kind >= Kind::Int64 ? Kind::Int64 : Kind::Int32;
}

uint32_t SizeOf(Kind kind, Class* type = nullptr);
inline uint32_t WidenedSize(Class& type) { return SizeOf(Widened(type.kind), &type); }

/// Bytes of the frame.
struct Range {
  uint32_t offset = 0;
  uint32_t size = 0;

  uint32_t End() const { return offset + size; }
  bool Overlaps(Range other) const { return offset < other.End() && other.offset < End() && size && other.size; }
  bool Contains(Range other) const { return offset <= other.offset && other.End() <= End(); }
  bool operator==(const Range&) const = default;
};

Range Written(const Step& step);  ///< Empty without a result.
uint32_t SizeOfA(const Step& step);
uint32_t SizeOfB(const Step& step);

/// Calls `visit(operand, range)` for the registers that the step reads. That of `Address` isn't read.
template <class S, class Visit>
void ForEachRead(S& step, const Visit& visit) {
  if (step.a.IsRegister() && step.op != Op::Address) visit(step.a, Range{step.a.offset, SizeOfA(step)});
  if (step.b.IsRegister()) visit(step.b, Range{step.b.offset, SizeOfB(step)});
  if (step.c.IsRegister()) visit(step.c, Range{step.c.offset, SizeOf(Widened(step.kind), step.type)});
  for (size_t i = 0; i < step.arguments.size(); ++i) {
    auto& argument = step.arguments[i];
    if (!argument.IsRegister()) continue;
    const uint32_t size = step.method ? WidenedSize(*step.method->GetSignature().parameters[i].type) : sizeof(int32_t);
    visit(argument, Range{argument.offset, size});
  }
}

bool IsPure(const Step& step);        ///< Nothing but its result tells that it ran.
bool Dereferences(const Step& step);  ///< The first thing that it does is to throw when `a` is null.
bool WritesMemory(const Step& step);
bool RunsOtherCode(const Step& step);
bool EndsBlock(const Step& step);

/// Makes a `Compare` or a `JumpIf` say the opposite.
void Invert(Step& step);

/// The bits of the result where constant operands settle it, and the step doesn't throw. For `JumpIf` whether it jumps.
std::optional<uint64_t> Fold(const Step& step);
/// Puts a constant last where the order is free, and makes a cheaper step of the same effect where there is one.
void Reduce(Step& step);

}  // namespace Engine::Hot::Translation
