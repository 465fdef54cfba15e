/*
 * Turns operations on stack entries into steps of a graph, and saves the step where the result is
 * already known. `Coerce` or `Fit` brings an `Entry` to the wanted type, `Compute` folds a step to
 * a constant or gives it a temporary, and `Emit` appends it to the current `block`. An entry with
 * `isInFrame` stands for the address of a place in the frame, so loads and stores through it work
 * on registers directly, and `Use` makes a real address of it.
 */
#include "engine/hot/translator/builder.h"

#include "engine/hot/runtime.h"

namespace Engine::Hot::Translation {

Builder::Builder(Runtime& given) : runtime(given), loader(*given.loader), known(loader.Known()) {}

uint32_t Builder::NewBlock() {
  graph.Spend(32);
  graph.blocks.push_back({.guard = guard});
  return graph.blocks.size() - 1;
}

// Steps for unreachable code are dropped here, so callers needn't check `block`; `Compute` still
// gives them an entry to go on with. A step that ends its block is the last one in it, and what
// follows is dropped until another block is chosen.
void Builder::Emit(Step step) {
  if (block == kNone) return;
  graph.Spend(32 + step.arguments.size());
  step.site = site;
  const uint32_t into = EndsBlock(step) ? std::exchange(block, kNone) : block;
  graph.blocks[into].steps.push_back(std::move(step));
}

Entry Builder::Compute(Step step, Class& type) {
  if (const std::optional<uint64_t> folded = Fold(step)) return Constant(type, *folded);
  const uint32_t result = step.result = graph.NewLocal(Local::Role::Temporary, WidenedSize(type));
  Emit(std::move(step));
  return {&type, Operand::Register(result)};
}

void Builder::EmitMove(uint32_t to, Class& type, const Entry& value) {
  Emit({.op = Op::Move, .kind = Widened(type.kind), .result = to, .a = Use(value), .type = &type});
}

// A boxed value is typed as the base of its class, since the value type itself would stand for the
// unboxed value. `exact` keeps the real class.
Entry Builder::Constant(Object& object) {
  Class& type = object.type->IsValueType() ? *object.type->Base() : *object.type;
  return {.type = &type,
          .operand = Operand::Constant(reinterpret_cast<uint64_t>(&object)),
          .isNonNull = true,
          .exact = object.type};
}

Entry Builder::Zeroed(Class& type) {
  if (type.kind != Kind::Struct) return Constant(type, 0);
  return Compute({.op = Op::Zero, .offset = type.GetLayout().size}, type);
}

Entry Builder::AddressOfCopy(const Entry& value, Class& type) {
  const Operand variable = Operand::Register(graph.NewLocal(Local::Role::Variable, WidenedSize(type)));
  const Entry copy = {.type = &loader.ReferenceTo(type), .operand = variable, .isInFrame = true};
  Store(copy, 0, type, value);
  return copy;
}

Operand Builder::Use(const Entry& entry) {
  return entry.isInFrame ? Compute({.op = Op::Address, .a = entry.operand}, *entry.type).operand : entry.operand;
}

// References pass unchecked to an interface and go through `Cast` for other classes. Integers of
// different stack kinds are converted only if one side is a native integer; otherwise they have to
// pass `IsAssignable` or are refused.
Entry Builder::Coerce(Entry entry, Class& type) {
  const Kind from = entry.StackKind(), to = Widened(type.kind);
  auto isNative = [&](const Class* integer) { return integer == &known.intPtr || integer == &known.uintPtr; };
  if (from == Kind::Object && to == Kind::Object) return type.IsInterface() ? entry : Cast(entry, type, true);
  if (from == to && (IsInteger(to) || IsReal(to))) return entry;
  if (IsReal(from) && IsReal(to)) return Convert(entry, from, type);
  if (IsInteger(from) && IsInteger(to) && (isNative(entry.type) || isNative(&type))) return Convert(entry, from, type);
  if (entry.isReadOnly) Refuse("An address that is only for reading is handed on.");
  if (!IsAssignable(type, *entry.type)) Refuse("{} is used as {}.", entry.type->fullName, type.fullName);
  return entry;
}

// With an int32 of 300 and an unsigned 8-bit `type`, `Coerce` leaves 300 and the conversion here
// makes it 44. Object references keep their own class, which may say more than `type`; just a null
// takes on `type`.
Entry Builder::Fit(const Entry& entry, Class& type) {
  Entry fitted = Coerce(entry, type);
  if (IsNarrow(type.kind) && !Fits(fitted, type.kind)) return Convert(fitted, Kind::Int32, type);
  if (type.kind != Kind::Object || fitted.IsNull()) fitted.type = &type;
  return fitted;
}

Entry Builder::Convert(const Entry& number, Kind from, Class& to, bool isChecked) {
  const bool keepsBits =
      from == to.kind ||
      (!isChecked && Widened(from) == Widened(to.kind) && (!IsNarrow(to.kind) || Fits(number, to.kind)));
  if (keepsBits)
    return {.type = &to, .operand = number.operand, .source = SizeOf(to.kind) == 8 ? number.source : Operand()};
  const Step step = {.op = Op::Convert, .kind = to.kind, .from = from, .isChecked = isChecked, .a = number.operand};
  Entry converted = Compute(step, to);
  if (Widened(from) == Kind::Int32 && IsInteger(to.kind)) converted.source = number.operand;
  return converted;
}

Entry Builder::Cast(Entry reference, Class& type, bool isChecked) {
  if (IsProven(reference, type)) return reference;
  Class& result = type.IsValueType() ? *type.Base() : type;
  // The exact class is known and doesn't match, so the test yields null, as it would for a null
  // reference. A checked cast still needs its step, because it has to fail at run time.
  if (reference.Exact() && !isChecked) return Constant(result, 0);
  Entry cast = Compute({.op = Op::Cast, .isChecked = isChecked, .a = reference.operand, .type = &type}, result);
  // An unchecked cast gives null on a mismatch, so its result may be null even if its input isn't.
  cast.isNonNull = isChecked && reference.isNonNull;
  if (type.IsValueType()) cast.exact = &type;
  return cast;
}

Entry Builder::Box(const Entry& value, Class& type) {
  const Entry fitted = Fit(value, type);
  if (!type.IsValueType()) return fitted;
  Entry box = Compute({.op = Op::Box, .kind = type.kind, .a = fitted.operand, .type = &type}, known.object);
  // An empty nullable boxes to null and a full one to a box of the value inside, so neither
  // `isNonNull` nor `exact` can be claimed.
  if (type.form == Class::Form::Nullable) return box;
  return {.type = type.Base(), .operand = box.operand, .isNonNull = true, .exact = &type, .source = fitted.operand};
}

void Builder::CheckNull(Entry& reference) {
  if (std::exchange(reference.isNonNull, true)) return;
  // The address is thrown away; the step is there for its null check. The caller's entry is now
  // marked, so a second call adds nothing.
  Compute({.op = Op::FieldAddress, .from = reference.StackKind(), .a = reference.operand}, known.intPtr);
}

Step Builder::Access(Op op, const Entry& base, uint32_t offset, Class& type) {
  return {.op = op,
          .kind = type.kind,
          .from = base.StackKind(),
          .isNonNull = base.isNonNull || base.StackKind() == Kind::Pointer,
          .a = base.operand,
          .offset = offset,
          .type = &type};
}

Entry Builder::Load(const Entry& base, uint32_t offset, Class& type, bool isVolatile) {
  if (!base.isInFrame) {
    Step load = Access(Op::Load, base, offset, type);
    load.isVolatile = isVolatile;
    return Compute(std::move(load), type);
  }
  const Operand place = Operand::Register(base.operand.offset + offset);
  // `Store` writes just the own bytes of a narrow variable in the frame, so reading it has to fill
  // the upper bits.
  if (IsNarrow(type.kind))
    return Compute({.op = Op::Convert, .kind = Kind::Int32, .from = type.kind, .a = place}, type);
  return Compute({.op = Op::Move, .kind = Widened(type.kind), .a = place, .type = &type}, type);
}

Operand Builder::ForMemory(const Entry& value, Class& type) {
  const Entry stored = Coerce(value, type);
  // Storing cuts anyway.
  const bool wasCut = IsNarrow(type.kind) && IsNarrow(stored.type->kind) && stored.source.IsRegister();
  // Say 300 was cut to 44 for unsigned 8 bits. An 8-bit store may take the 300, whose low byte is
  // 44 as well. A 16-bit store would write all of 300, so it needs the cut operand.
  return wasCut && SizeOf(type.kind) <= SizeOf(stored.type->kind) ? stored.source : stored.operand;
}

void Builder::Store(const Entry& base, uint32_t offset, Class& type, const Entry& value) {
  RequireWritable(base);
  const Operand stored = ForMemory(value, type);
  if (base.isInFrame) {
    const Kind kind = IsNarrow(type.kind) ? type.kind : Widened(type.kind);
    return Emit({.op = Op::Move, .kind = kind, .result = base.operand.offset + offset, .a = stored, .type = &type});
  }
  Step store = Access(Op::Store, base, offset, type);
  store.b = stored;
  Emit(std::move(store));
}

void Builder::Clear(const Entry& pointer, Class& type) {
  RequireWritable(pointer);
  if (type.kind != Kind::Struct) Store(pointer, 0, type, Constant(type, 0));
  else if (pointer.isInFrame) EmitZero(pointer.operand.offset, type.GetLayout().size);
  else Emit(Access(Op::Clear, pointer, 0, type));
}

Entry Builder::AddressOf(const Entry& base, uint32_t offset, Class& type) {
  Class& pointer = loader.ReferenceTo(type);
  if (base.isInFrame)
    return {.type = &pointer, .operand = Operand::Register(base.operand.offset + offset), .isInFrame = true};
  if (base.StackKind() == Kind::Pointer && base.operand.IsConstant())
    return Constant(pointer, base.operand.bits + offset);
  // At offset 0 a pointer only changes its type. An object reference still needs the step below,
  // which makes an address of it.
  if (base.StackKind() == Kind::Pointer && !offset) return {&pointer, base.operand};
  Step address = Access(Op::FieldAddress, base, offset, type);
  address.kind = Kind::Void;
  return Compute(std::move(address), pointer);
}

}  // namespace Engine::Hot::Translation
