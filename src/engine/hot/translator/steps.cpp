/*
 * Answers which bytes of the frame a step reads and writes, and whether it may throw, touch
 * memory, run other code or end a block. `Written` and the sizes of `a` and `b` give the ranges
 * that the passes compare for overlap, so a size that is too small would let them move or drop a
 * step that is still needed.
 */
#include "engine/hot/translator/steps.h"

namespace Engine::Hot::Translation {
namespace {

// Relies on the order in which `Op` is declared: an operation inserted there joins the groups
// around it.
bool IsWithin(Op op, Op first, Op last) { return op >= first && op <= last; }
uint32_t ValueSize(const Step& step) { return SizeOf(Widened(step.kind), step.type); }

uint32_t ResultSize(const Step& step) {
  switch (step.op) {
    // Not widened, unlike the results of loads: a `Move` of `Int16` writes 2 bytes, a `Load` of it
    // 4.
    case Op::Move: return SizeOf(step.kind, step.type);
    case Op::Zero: return step.offset;
    case Op::Compare:
    case Op::Length: return sizeof(int32_t);
    case Op::Address:
    case Op::FieldAddress:
    case Op::ElementAddress:
    case Op::New:
    case Op::NewArray:
    case Op::NewDelegate:
    case Op::Box:
    case Op::Unbox:
    case Op::Cast: return sizeof(void*);
    case Op::Convert:
    case Op::Load:
    case Op::LoadElement:
    case Op::UnboxValue:
    case Op::Call:
    case Op::CallDelegate: return ValueSize(step);
    case Op::CallFinally: return kFinallySize;
    default: return IsWithin(step.op, Op::Add, Op::Floor) ? ValueSize(step) : 0;
  }
}

}  // namespace

uint32_t SizeOf(Kind kind, Class* type) {
  constexpr uint8_t kSizes[] = {0, 1, 1, 2, 2, 4, 4, 8, 8, 4, 8, sizeof(void*), 0, sizeof(void*)};
  // `type` may be null except for a struct, whose size comes from its layout and not from the
  // table.
  return kind == Kind::Struct ? type->GetLayout().size : kSizes[static_cast<int>(kind)];
}

Range Written(const Step& step) { return {step.result, ResultSize(step)}; }

uint32_t SizeOfA(const Step& step) {
  switch (step.op) {
    case Op::Convert: return SizeOf(step.from);
    case Op::Switch:
    case Op::NewArray:
    case Op::EndFilter: return sizeof(int32_t);
    case Op::EndFinally: return kFinallySize;
    case Op::Box: return ValueSize(step);
    default: return step.op <= Op::Return ? ValueSize(step) : sizeof(void*);
  }
}

// Shift counts and indices are `Int32` whatever the kind: an `Int64` shift reads 8 bytes of `a`
// but 4 of `b`.
uint32_t SizeOfB(const Step& step) {
  const bool isInt32 =
      IsWithin(step.op, Op::ShiftLeft, Op::ShiftRight) || IsWithin(step.op, Op::LoadElement, Op::ElementAddress);
  return isInt32 ? sizeof(int32_t) : ValueSize(step);
}

bool IsPure(const Step& step) {
  switch (step.op) {
    case Op::Divide:
    case Op::Remainder: return IsReal(step.kind);
    case Op::CheckFinite: return false;
    case Op::Load:
    case Op::FieldAddress:
    case Op::Length: return step.isNonNull;
    case Op::New:
    case Op::Box: return true;
    case Op::Cast: return !step.isChecked;
    // An element access ends up here and is never pure, as its index may be out of bounds even
    // when `a` isn't null.
    default: return step.op <= Op::Compare && !step.isChecked;
  }
}

bool Dereferences(const Step& step) { return IsWithin(step.op, Op::Load, Op::Length); }
// Calls aren't included, though they may write as well; whoever moves steps has to ask
// `RunsOtherCode`, too.
bool WritesMemory(const Step& step) {
  return step.op == Op::Store || step.op == Op::Clear || step.op == Op::StoreElement;
}
bool RunsOtherCode(const Step& step) { return IsWithin(step.op, Op::Call, Op::Initialize); }
bool EndsBlock(const Step& step) { return IsWithin(step.op, Op::Jump, Op::Return) || step.op >= Op::Throw; }

void Invert(Step& step) {
  using enum Cil::Relation;
  constexpr Cil::Relation kOpposites[] = {NotEqual, Equal, GreaterOrEqual, Greater, LessOrEqual, Less};
  step.relation = kOpposites[static_cast<int>(step.relation)];
  // With a NaN, `a < b` is false, so its opposite `a >= b` has to be true, which takes the flipped
  // flag.
  if (IsReal(step.kind)) step.isUnordered = !step.isUnordered;
}

}  // namespace Engine::Hot::Translation
