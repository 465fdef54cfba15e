#include <algorithm>

#include "engine/hot/translator/importer.h"

namespace Engine::Hot::Translation {
namespace {

using Cil::Opcode;

bool IsConstructor(const Method& method) { return method.Name() == ".ctor" && !method.IsStatic(); }

std::span<const Parameter> WithoutThis(Method& method) {
  return std::span(method.GetSignature().parameters).subspan(1);
}

Method& StringMaker(Method& constructor) {
  Class& string = *constructor.owner;
  for (const Cil::MethodDef& candidate : string.definition->methods) {
    if (candidate.name != "Construct") continue;
    Method& maker = string.MethodOf(candidate);
    if (std::ranges::equal(
            maker.GetSignature().parameters, WithoutThis(constructor), {}, &Parameter::type, &Parameter::type))
      return maker;
  }
  throw MissingMethodException(fmt::format("Method not found: {}.", constructor.FullName()));
}

/// Whether `method` can be called as the delegate is, once `bound` of its arguments are given.
bool CanStandFor(Method& invoker, Method& method, size_t bound) {
  const Signature& actual = method.GetSignature();
  auto takes = [](const Parameter& own, const Parameter& given) { return IsAssignable(*own.type, *given.type); };
  return actual.parameters.size() >= bound && IsAssignable(*invoker.GetSignature().result, *actual.result) &&
         std::ranges::equal(std::span(actual.parameters).subspan(bound), WithoutThis(invoker), takes);
}

}  // namespace

void Importer::Call(const Instruction& instruction) {
  Method* method = &_builder.loader.Resolve(*instruction.method, _scope);
  std::vector<Entry> arguments = PopMany(method->GetSignature().parameters.size());
  const bool isVirtual = instruction.opcode == Opcode::CallVirtual;
  if (method->IsStatic() && (isVirtual || instruction.type)) Refuse("{} is static.", method->FullName());
  if (method->Name() == ".cctor" ||
      (IsConstructor(*method) && method->owner->form > Class::Form::Class && !method->owner->IsValueType()))
    Refuse("{} can't be called.", method->FullName());
  if (instruction.type) method = &Constrain(TypeOf(*instruction.type), *method, arguments[0]);
  if (!method->IsStatic()) RequireHeir(*method->owner, *method->definition, arguments[0]);
  Invoke(*method, std::move(arguments), isVirtual);
}

/// A guest uses the constructors and protected members of others' classes on its own objects only. Else it could clone
/// what the library or the host has made, or construct it anew under their hands.
void Importer::RequireHeir(const Class& owner, const Cil::Member& member, const Entry& self) const {
  if (_scope.origin != Origin::Guest || owner.origin == Origin::Guest || owner.IsValueType()) return;
  if (member.access == Cil::Access::Public && member.name != ".ctor") return;
  const Class& known = self.exact ? *self.exact : *self.type;
  if (known.origin != Origin::Guest || known.IsInterface())
    Refuse("{}.{} is only for the classes that derive from it.", owner.fullName, member.name);
}

/// Makes what the call needs of a pointer to a `type`: the object, the pointer itself or a box.
Method& Importer::Constrain(Class& type, Method& method, Entry& self) {
  if (self.StackKind() != Kind::Pointer) Refuse("{} is used as {}&.", self.type->fullName, type.fullName);
  if (!type.IsValueType()) {
    self = LoadIndirect(self, nullptr);
    return method;
  }
  self = _builder.Coerce(self, _builder.loader.ReferenceTo(type));
  Method* own = method.definition->isVirtual ? type.Implementation(method) : &method;
  if (own && own->owner == &type) return *own;
  self = _builder.Box(_builder.Load(self, 0, type), type);
  return method;
}

/// The one method that a virtual call can reach, with `self` as that needs it; or null. The host's methods stay virtual,
/// since a direct call means something else to it.
Method* Importer::Devirtualize(Method& method, Entry& self) {
  Class* exact = self.Exact();
  Method* target = &method;
  if (exact && exact->form != Class::Form::Array) target = exact->Implementation(method);
  else if (!method.definition->isFinal || method.owner->IsInterface()) return nullptr;
  if (!target || target->definition->isAbstract || target->owner->origin == Origin::Host) return nullptr;
  if (!target->owner->IsValueType()) return target;
  if (self.source.form != Operand::Form::None) self = _builder.AddressOfCopy({exact, self.source}, *exact);
  else self = _builder.AddressOf(self, sizeof(Object), *exact);
  return target;
}

void Importer::Invoke(Method& method, std::vector<Entry> arguments, bool isVirtual) {
  Class& owner = *method.owner;
  const std::vector<Parameter>& parameters = method.GetSignature().parameters;
  if (arguments.size() != parameters.size()) Refuse("{} takes {} arguments.", method.FullName(), parameters.size());
  if (owner.form == Class::Form::Array) {
    Entry array = _builder.Coerce(arguments[0], owner);
    array.type = &owner;
    const Op op = method.Name() == "Get"   ? Op::LoadElement
                  : method.Name() == "Set" ? Op::StoreElement
                                           : Op::ElementAddress;
    const size_t rank = arguments.size() - (op == Op::StoreElement ? 2 : 1);
    return AccessElement(op, array, {&arguments[1], rank}, *owner.element, &arguments.back());
  }
  for (size_t i = 0; i < arguments.size(); ++i) {
    arguments[i] = _builder.Fit(arguments[i], *parameters[i].type);
    // A method without a result is called for what it does to its struct.
    if (i > 0 || method.IsStatic() || method.GetSignature().result->kind == Kind::Void) RequireWritable(arguments[i]);
  }
  if (owner.form == Class::Form::Delegate && &method == &owner.Invoker())
    return EmitCall(Op::CallDelegate, method, arguments, false);

  if (isVirtual && method.definition->isVirtual && !owner.IsValueType()) {
    if (Method* target = Devirtualize(method, arguments[0])) return Invoke(*target, std::move(arguments));
    return EmitCall(Op::Call, method, arguments, true);
  }
  if (method.definition->isAbstract || (owner.IsInterface() && !method.IsStatic()))
    Refuse("{} is abstract.", method.FullName());
  if (const std::optional<Entry> result = Intrinsic(_builder, method, arguments)) return Push(*result);
  if (!method.IsStatic() && !owner.IsValueType()) _builder.CheckNull(arguments[0]);
  if (!Inline(method, arguments)) EmitCall(Op::Call, method, arguments, false);
}

void Importer::EmitCall(Op op, Method& method, std::span<const Entry> arguments, bool isVirtual) {
  Class& result = *method.GetSignature().result;
  Step step = {.op = op, .kind = Widened(result.kind), .isVirtual = isVirtual, .type = &result, .method = &method};
  for (const Entry& argument : arguments) step.arguments.push_back(_builder.Use(argument));
  if (result.kind == Kind::Void) _builder.Emit(std::move(step));
  else Push(_builder.Compute(std::move(step), result));
}

void Importer::New(Method& constructor) {
  Class& type = *constructor.owner;
  if (!IsConstructor(constructor)) Refuse("{} is no constructor.", constructor.FullName());
  std::vector<Entry> arguments = PopMany(WithoutThis(constructor).size());
  if (type.form == Class::Form::Array) return NewArray(type, arguments);
  if (type.form == Class::Form::String) return Invoke(StringMaker(constructor), std::move(arguments));
  if (!type.IsValueType() && (type.form != Class::Form::Class || type.definition->isAbstract))
    Refuse("No {} can be made so.", type.fullName);

  Entry self;
  if (type.IsValueType()) {
    // Without inlining each of these would take room of its own, and no constructor can keep the pointer.
    Entry& place = _structsInMaking[&type];
    if (!place.type || _root._inliningBudget) place = _builder.AddressOfCopy(_builder.Zeroed(type), type);
    else _builder.Clear(place, type);
    self = place;
  } else {
    self = _builder.Compute({.op = Op::New, .type = &type}, type);
    self.isNonNull = true;
    self.exact = &type;
  }
  arguments.insert(arguments.begin(), self);
  if (constructor.GetSignature().result->kind != Kind::Void) Refuse("{} has a result.", constructor.FullName());
  Invoke(constructor, std::move(arguments));
  Push(type.IsValueType() ? _builder.Load(self, 0, type) : self);
}

/// The address of a method never reaches the stack: this takes the constructor that has to follow along.
void Importer::NewDelegate(const Instruction& instruction) {
  const Instruction& next = _outline.body.instructions[_index + 1];
  Method& method = _builder.loader.Resolve(*instruction.method, _scope);
  Class* type = nullptr;
  if (next.opcode == Opcode::New && !_outline.marks[_index + 1].isLabel)
    type = _builder.loader.Resolve(*next.method, _scope).owner;
  if (!type || type->form != Class::Form::Delegate) Refuse("The address of a method is only for a delegate.");

  Class& owner = *method.owner;
  const bool asksObject = instruction.opcode == Opcode::VirtualMethodAddress;
  const bool isVirtual = asksObject && method.definition->isVirtual && !owner.IsValueType();
  if (asksObject) Pop(Kind::Object);
  Entry target = Pop(Kind::Object);
  const bool isBound = !method.IsStatic() || !CanStandFor(type->Invoker(), method, 0);
  const bool isCallable =
      !method.Name().starts_with('.') && owner.form != Class::Form::Array && owner.form != Class::Form::Nullable &&
      (isVirtual || !(method.definition->isAbstract || (owner.IsInterface() && !method.IsStatic())));
  if (!isCallable || !CanStandFor(type->Invoker(), method, isBound))
    Refuse("{} doesn't fit {}.", method.FullName(), type->fullName);

  if (!method.IsStatic()) RequireHeir(owner, *method.definition, target);
  if (!isBound) target = Builder::Constant(_builder.known.object, 0);
  else if (!method.IsStatic() && owner.IsValueType()) target = _builder.Cast(target, owner, true);
  else target = _builder.Coerce(target, *method.GetSignature().parameters[0].type);
  if (!method.IsStatic()) _builder.CheckNull(target);
  const Step step = {
      .op = Op::NewDelegate, .isVirtual = isVirtual, .a = target.operand, .type = type, .method = &method};
  Push({.type = type, .operand = _builder.Compute(step, *type).operand, .isNonNull = true, .exact = type});
  ++_index;
}

}  // namespace Engine::Hot::Translation
