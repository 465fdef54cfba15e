#include <cstring>

#include "engine/hot/runtime.h"
#include "engine/hot/translator/importer.h"
#include "engine/hot/types/attributes.h"

namespace Engine::Hot::Translation {
namespace {

using Cil::Opcode;

Border::Use UseOf(Opcode opcode) {
  if (opcode == Opcode::LoadField || opcode == Opcode::LoadStatic) return Border::Use::Load;
  return opcode == Opcode::StoreField || opcode == Opcode::StoreStatic ? Border::Use::Store : Border::Use::Address;
}

bool IsPlainArray(const Class& type) { return type.form == Class::Form::Array && type.rank == 0; }

}  // namespace

void Importer::RequireInitialized(Class& type) {
  if (type.initialization == Class::Initialization::Done || !type.Initializer()) return;
  if (type.Initializer() == &_method) return;
  for (const Importer* importer = this; importer; importer = importer->_caller) {
    if (importer->_method.owner == &type && importer->_hasInitializedOwner) return;
  }
  const Step step = {.op = Op::Initialize, .type = &type};
  if (&type != _root._method.owner || !type.definition->isBeforeFieldInit) return _builder.Emit(step);
  // The initialiser may run earlier than asked for, so it runs once at the routine's entry rather than in its loops.
  _builder.graph.blocks[0].steps.push_back(step);
  _root._hasInitializedOwner = true;
}

void Importer::AccessField(const Instruction& instruction) {
  Field& field = _builder.loader.Resolve(*instruction.field, _scope);
  Class& type = *field.type;
  const bool isStatic = field.definition->isStatic;
  const Border::Use use = UseOf(instruction.opcode);
  if (field.definition->constant || isStatic != (instruction.opcode >= Opcode::LoadStatic) ||
      type.form >= Class::Form::Reference)
    Refuse("The field {}.{} can't be used so.", field.owner->fullName, field.definition->name);

  // The library and the host rely on theirs. Compilers take the address to call a method, for which a copy will do.
  const bool isGuarded = field.definition->isReadOnly && field.owner->origin != _scope.origin;
  if (isGuarded && use == Border::Use::Store)
    Refuse("The field {}.{} is only for reading.", field.owner->fullName, field.definition->name);
  if (isGuarded && use == Border::Use::Address) {
    Instruction load = instruction;
    load.opcode = isStatic ? Opcode::LoadStatic : Opcode::LoadField;
    AccessField(load);
    return Push(_builder.AddressOfCopy(Pop(), type));
  }

  std::vector<Entry> operands = PopMany(!isStatic + (use == Border::Use::Store));
  if (!isStatic) RequireHeir(*field.owner, *field.definition, operands[0]);
  auto access = [&](const Entry& base, uint32_t offset) {
    switch (use) {
      case Border::Use::Load: return Push(_builder.Load(base, offset, type, instruction.isVolatile));
      case Border::Use::Store: return _builder.Store(base, offset, type, operands.back());
      case Border::Use::Address: Push(_builder.AddressOf(base, offset, type)); _stack.back().isCopy = base.isCopy;
    }
  };
  Border& border = *_builder.runtime.border;
  if (Method* accessor = border.Accessor(field, use)) {
    Invoke(*accessor, std::move(operands));
    if (use == Border::Use::Address) _stack.back().isCopy = border.LendsCopy(field);
    return;
  }
  if (isStatic && HasAttribute(*field.definition, "System.ThreadStaticAttribute")) {
    RequireInitialized(*field.owner);
    Loader& loader = _builder.loader;
    Class& places = loader.Instance(loader.Library("System.Threading.ThreadStatics`1"), {&type});
    const Entry key = Builder::Constant(_builder.known.int64, reinterpret_cast<uint64_t>(&field));
    EmitCall(Op::Call, *places.FindMethod("PlaceOf", 1), {&key, 1}, false);
    return access(Pop(), 0);
  }
  if (const std::optional<Entry> fixed = use == Border::Use::Load ? FixedValue(field) : std::nullopt)
    return Push(*fixed);
  if (isStatic) RequireInitialized(*field.owner);
  const Entry base =
      isStatic ? Builder::Constant(
                     _builder.loader.ReferenceTo(*field.owner), reinterpret_cast<uint64_t>(field.owner->Statics()))
               : OwnerOf(operands[0], field, use == Border::Use::Load);
  access(base, field.offset);
}

/// What the offset of the field counts from.
Entry Importer::OwnerOf(Entry entry, Field& field, bool isLoad) {
  Class& owner = *field.owner;
  if (owner.IsInterface()) Refuse("An interface has no fields.");
  if (!owner.IsValueType()) return _builder.Coerce(entry, owner);
  if (!isLoad || entry.StackKind() == Kind::Pointer) return _builder.Coerce(entry, _builder.loader.ReferenceTo(owner));
  return _builder.AddressOfCopy(entry, owner);
}

/// The value of a static field that only its class's initialiser writes, once that has run. None for other fields.
std::optional<Entry> Importer::FixedValue(Field& field) {
  Class& type = *field.type;
  if (!field.definition->isStatic || !field.definition->isReadOnly || type.kind == Kind::Struct) return {};
  if (field.owner->initialization != Class::Initialization::Done) return {};
  uint64_t bits = 0;
  std::memcpy(&bits, field.owner->Statics() + field.offset, SizeOf(type.kind));
  if (IsNarrow(type.kind)) Widen(type.kind, &bits);
  if (type.kind != Kind::Object || !bits) return Builder::Constant(type, bits);
  Object& object = *reinterpret_cast<Object*>(bits);
  _builder.runtime.heap->Keep(object);  // Reflection could overwrite the field all the same.
  return Builder::Constant(object);
}

/// The type as which memory is used where an instruction names one, or any reference with null.
Class& Importer::Pointee(const Entry& pointer, const Cil::Type* named) {
  Class& actual = *pointer.type->element;
  Class& wanted = named ? TypeOf(*named) : _builder.known.object;
  if (actual.kind == Kind::Object && wanted.kind == Kind::Object) return actual;
  if (!AreAlike(actual, wanted)) Refuse("{} is used as {}&.", pointer.type->fullName, wanted.fullName);
  return wanted;
}

Entry Importer::LoadIndirect(const Entry& pointer, const Cil::Type* named) {
  return _builder.Load(pointer, 0, Pointee(pointer, named));
}

void Importer::StoreIndirect(const Entry& pointer, const Cil::Type* named, const Entry& value) {
  _builder.Store(pointer, 0, Pointee(pointer, named), value);
}

Operand Importer::Index(const Entry& entry) {
  if (!IsInteger(entry.StackKind())) Refuse("{} is used as an index.", entry.type->fullName);
  if (entry.StackKind() == Kind::Int32) return entry.operand;
  if (entry.source.IsRegister()) return entry.source;
  return _builder.Convert(entry, Kind::Int64, _builder.known.int32, true).operand;
}

void Importer::AccessElement(const Instruction& instruction) {
  const bool stores = instruction.opcode == Opcode::StoreElement;
  const std::vector<Entry> operands = PopMany(stores ? 3 : 2);
  Class& named = instruction.type ? TypeOf(*instruction.type) : _builder.known.object;
  Entry array = operands[0];
  const bool fits =
      IsPlainArray(*array.type) &&
      (named.kind == Kind::Object ? array.type->element->kind == Kind::Object : AreAlike(*array.type->element, named));
  if (!fits) {
    Class& wanted = _builder.loader.ArrayOf(named);
    array = _builder.Coerce(array, wanted);
    array.type = &wanted;
  }
  const Op op = stores                                      ? Op::StoreElement
                : instruction.opcode == Opcode::LoadElement ? Op::LoadElement
                                                            : Op::ElementAddress;
  const bool isReadOnly = op == Op::ElementAddress && instruction.isReadOnly && named.kind == Kind::Object;
  if (!isReadOnly) return AccessElement(op, array, {&operands[1], 1}, named, stores ? &operands[2] : nullptr);

  Class& element = *array.type->element;
  const Step step = {.op = op, .kind = Kind::Object, .a = array.operand, .b = Index(operands[1]), .type = &element};
  Push(_builder.Compute(step, _builder.loader.ReferenceTo(element)));
  _stack.back().isReadOnly = true;
}

/// The array's elements are like `named`, or both are references.
void Importer::AccessElement(Op op, const Entry& array, std::span<const Entry> indices, Class& named,
                             const Entry* value) {
  Class& declared = *array.type->element;
  const bool hasReferences = named.kind == Kind::Object;
  const bool isExact = array.exact == array.type || declared.IsSealed();
  Class& element = hasReferences && op != Op::ElementAddress ? declared : named;
  Step step = {.op = op, .kind = element.kind, .isNonNull = array.isNonNull, .a = array.operand, .type = &element};
  if (array.type->rank == 0) step.b = Index(indices[0]);
  else
    std::ranges::transform(
        indices, std::back_inserter(step.arguments), [&](const Entry& index) { return Index(index); });

  if (op == Op::LoadElement) return Push(_builder.Compute(std::move(step), element));
  if (op == Op::ElementAddress) {
    step.isChecked = hasReferences && !(isExact && &declared == &named);
    return Push(_builder.Compute(std::move(step), _builder.loader.ReferenceTo(element)));
  }
  step.c = _builder.ForMemory(*value, hasReferences ? _builder.known.object : element);
  step.isChecked = hasReferences && !value->IsNull() && !(isExact && IsProven(*value, declared));
  _builder.Emit(std::move(step));
}

void Importer::NewArray(Class& type, std::span<const Entry> lengths) {
  Step step = {.op = Op::NewArray, .type = &type};
  for (const Entry& length : lengths) step.arguments.push_back(Index(length));
  if (type.rank == 0) step.a = std::exchange(step.arguments, {})[0];
  Push({.type = &type, .operand = _builder.Compute(std::move(step), type).operand, .isNonNull = true, .exact = &type});
}

void Importer::Unbox(const Instruction& instruction) {
  Class& type = TypeOf(*instruction.type);
  const Entry box = Pop(Kind::Object);
  const bool wantsValue = instruction.opcode == Opcode::UnboxAny;
  if (!type.IsValueType()) {
    if (!wantsValue) Refuse("{} is never boxed.", type.fullName);
    return Push(_builder.Fit(_builder.Cast(box, type, true), type));
  }
  if (wantsValue && box.exact == &type && box.source.form != Operand::Form::None) return Push({&type, box.source});
  Step step = {.op = Op::UnboxValue, .kind = type.kind, .a = box.operand, .type = &type};
  if (wantsValue) return Push(_builder.Compute(step, type));
  if (type.form == Class::Form::Nullable) return Push(_builder.AddressOfCopy(_builder.Compute(step, type), type));
  step.op = Op::Unbox;
  Push(_builder.Compute(step, _builder.loader.ReferenceTo(type)));
}

void Importer::Cast(const Instruction& instruction) {
  if (instruction.opcode == Opcode::IsInstance && _builder.loader.Lacks(*instruction.type, _scope)) {
    Pop(Kind::Object);
    return Push(Builder::Constant(_builder.known.object, 0));
  }
  Class& type = TypeOf(*instruction.type);
  Class& wanted = type.form == Class::Form::Nullable ? *type.element : type;
  Push(_builder.Cast(Pop(Kind::Object), wanted, instruction.opcode == Opcode::Cast));
}

}  // namespace Engine::Hot::Translation
