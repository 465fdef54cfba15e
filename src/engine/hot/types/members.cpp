/*
 * Finds fields and methods, and makes one Method for each class, definition and list of type
 * arguments. References in code come to Loader::Resolve, which loads the owner, searches it and
 * then its bases for a member that the origin may reach, and hands the match to FieldAt or
 * MethodOf. Signatures are worked out at the first GetSignature and kept. Array classes have no
 * definition, so ArrayMethods supplies theirs.
 */
#include <algorithm>

#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

constexpr uint32_t kLargestArguments = 16 << 20;

/// The methods of arrays call their element `!0`.
Scope ScopeOfSignature(const Method& method) {
  if (method.owner->definition) return Scope::Of(method);
  // The span views the element pointer inside the class itself, so `!0` finds it as the only type
  // argument. The library's origin lets the made-up signatures name System.Int32 and System.Void.
  return {Origin::Library, {&method.owner->element, 1}};
}

std::span<const Cil::MethodDef> MethodsOf(Class& type) {
  if (type.definition) return type.definition->methods;
  if (type.rank == 0) return {};
  // Arrays of the same rank share one set of definitions, whatever their element. It is built only
  // at the first request.
  return type.loader->Inside().arrayMethods.try_emplace(type.rank, type.rank).first->second.methods;
}

/// Whether the file means a method of the host that took a `List<T>` when the file was compiled. It takes any sequence now.
bool TookLists(const Cil::MethodDef& method, const Cil::Signature& wanted) {
  auto took = [](const Cil::Type* now, const Cil::Type* before) {
    return *now == *before ||
           (now->name == "System.Collections.Generic.IEnumerable`1" &&
            before->name == "System.Collections.Generic.List`1" && *now->arguments[0] == *before->arguments[0]);
  };
  // A call written for a List<int> matches a parameter that is now IEnumerable<int>, but not
  // IEnumerable<string>. The list passed is such a sequence, so the caller's code needs no change.
  return method.host && method.signature.typeParameters == wanted.typeParameters &&
         *method.signature.result == *wanted.result &&
         std::ranges::equal(method.signature.parameters, wanted.parameters, took);
}

/// The file spells a signature as the definition of `named` has it. For a method of a base class, or of an array, that
/// is another spelling than the method's own.
const Cil::MethodDef* FindReferred(Class& owner, Class& named, const Cil::MethodRef& wanted, Origin from) {
  for (const Cil::MethodDef& method : MethodsOf(owner)) {
    if (method.name != wanted.name || method.isStatic == wanted.signature.hasThis) continue;
    if (!MayReach(from, owner, method)) continue;
    // The methods of an array have different names, so the parameter count is enough. In the named
    // class itself both sides use the same spelling. In a base the parameters must be replaced
    // first: for a class derived from Bag<int>, the file may say Add(int) where Bag says Add(T).
    if (!owner.definition ? method.signature.parameters.size() == wanted.signature.parameters.size()
        : &owner == &named
            ? method.signature == wanted.signature || TookLists(method, wanted.signature)
            : AreSame(*owner.loader, method.signature, Scope::Of(owner), wanted.signature, {from, named.arguments})) {
      return &method;
    }
  }
  return nullptr;
}

/// A guest can't spell a type that is kept from it, but reflection lets a type parameter stand for one.
Class& ResolveOwner(Loader& loader, const Cil::Type& owner, const Scope& scope) {
  Class& named = loader.Resolve(owner, scope);
  if (scope.origin == Origin::Guest && named.definition && !named.IsVisible())
    Refuse(named.fullName, "keeps its members to itself");
  return named;
}

}  // namespace

ArrayMethods::ArrayMethods(int rank) : parameters(rank + 1) {
  // Signatures keep pointers to these, so they are static and shared by all ranks.
  static const Cil::Type kIndex{.name = "System.Int32", .arguments = {}};
  static const Cil::Type kNothing{.name = "System.Void", .arguments = {}};
  static const Cil::Type kElement{.form = Cil::Type::Form::TypeParameter, .name = {}, .arguments = {}};
  static const Cil::Type* const kTarget[] = {&kElement};
  static const Cil::Type kAddress{.form = Cil::Type::Form::Reference, .name = {}, .arguments = kTarget};

  // Filled completely before the first `add`, because the signatures are views into it, and
  // growing it later could move what they point to. For rank 2 it holds two indices and the
  // element: Get takes the first two, Set all three. Copying the whole object would leave the
  // views on the old one.
  types.assign(rank, &kIndex);
  types.push_back(&kElement);
  auto add = [this](std::string_view name, const Cil::Type& result, size_t count) {
    Cil::MethodDef& method = methods.emplace_back();
    method.name = name;
    method.access = Cil::Access::Public;
    method.isExtern = true;
    method.signature = {true, 0, &result, std::span(types).first(count)};
    method.parameters = std::span(parameters).first(count);
  };
  add(".ctor", kNothing, rank);
  add("Get", kElement, rank);
  add("Set", kNothing, rank + 1);
  add("Address", kAddress, rank);
}

Method& Class::Declared(const Cil::MethodDef& method) {
  auto& methods = Loaded(*this).methods;
  if (auto found = methods.find(&method); found != methods.end()) return found->second;
  // Every way to a Method of a class leads through here, so no method of an open type is ever
  // handed out.
  if (form == Form::Open) Refuse(fullName, "needs its type arguments");
  loader->Charge(sizeof(Method));
  return methods.emplace(&method, Method{&method, this, {}}).first->second;
}

Method& Class::MethodOf(const Cil::MethodDef& method, std::span<Class* const> typeArguments) {
  if (typeArguments.size() != method.signature.typeParameters) {
    throw MissingMethodException(
        fmt::format("The method {}.{} doesn't take {} type arguments.", fullName, method.name, typeArguments.size()));
  }
  Method& declared = Declared(method);
  if (typeArguments.empty()) return declared;

  Loader::State& state = loader->Inside();
  // The address of the declared method stands for its class too, so the same generic method on two
  // instances of a class gets separate entries.
  std::pair<const Method*, std::vector<Class*>> key(&declared, {typeArguments.begin(), typeArguments.end()});
  if (auto found = state.genericMethods.find(key); found != state.genericMethods.end()) return found->second;
  for (Class* argument : typeArguments) RequireStorable(*argument);
  // Twice the arguments, as both the key and the method hold the list.
  loader->Charge(sizeof(Method) + 2 * typeArguments.size_bytes());
  return state.genericMethods.emplace(key, Method{&method, this, key.second}).first->second;
}

Method* Class::FindMethod(std::string_view name, size_t parameterCount) {
  for (Class* owner = this; owner; owner = owner->Base()) {
    for (const Cil::MethodDef& method : MethodsOf(*owner)) {
      // The most derived class wins, and within it the first match; generic methods are passed
      // over. Overloads with equally many parameters aren't told apart.
      if (method.name == name && method.signature.parameters.size() == parameterCount && method.typeParameters.empty())
        return &owner->Declared(method);
    }
  }
  return nullptr;
}

Field* Class::FindField(std::string_view name) {
  for (Class* owner = this; owner; owner = owner->Base()) {
    if (!owner->definition) continue;
    const auto fields = owner->definition->fields;
    const auto found = std::ranges::find(fields, name, &Cil::FieldDef::name);
    // FieldAt takes the position in the definition. It throws for a static field whose type
    // couldn't be loaded.
    if (found != fields.end()) return &owner->FieldAt(found - fields.begin());
  }
  return nullptr;
}

Method* Class::Initializer() {
  for (const Cil::MethodDef& method : MethodsOf(*this)) {
    // Bases aren't searched, since a static constructor belongs to its own class alone.
    if (method.isStatic && method.name == ".cctor" && method.signature.parameters.empty()) return &MethodOf(method);
  }
  return nullptr;
}

Method& Class::Invoker() {
  const auto methods = MethodsOf(*this);
  const auto found = std::ranges::find(methods, "Invoke", &Cil::MethodDef::name);
  if (form != Form::Delegate || found == methods.end()) Refuse(fullName, "is no delegate");
  return MethodOf(*found);
}

std::string Method::FullName() {
  std::string text = fmt::format("{}.{}", owner->fullName, Name());
  for (size_t i = 0; i < arguments.size(); ++i) text.append(i == 0 ? "[" : ",").append(arguments[i]->fullName);
  text += arguments.empty() ? "(" : "](";
  const char* separator = "";
  for (const Cil::Type* parameter : definition->signature.parameters) {
    text += std::exchange(separator, ", ");
    try {
      text += owner->loader->Resolve(*parameter, ScopeOfSignature(*this)).fullName;
    } catch (const TypeLoadException&) {
      // Errors name the method, and this may be the very one.
      text += Cil::ToText(*parameter);
    }
  }
  return text + ")";
}

const Signature& Method::GetSignature() {
  // The result serves as the mark that all is done, and it is stored together with the rest at the
  // end. A failure on the way leaves nothing behind.
  if (knownSignature.result) return knownSignature;
  Loader& loader = *owner->loader;
  const Scope scope = ScopeOfSignature(*this);
  Signature signature;
  auto add = [&](Class& type) {
    if (type.kind == Kind::Void) Refuse(type.fullName, "can't be that of a parameter");
    signature.parameters.push_back({&type, signature.size});
    // Anything but a struct takes one slot, however small. With slots of 8 bytes, a byte, a struct
    // of 12 bytes and an object lie at 0, 8 and 24, and the size is 32.
    signature.size += type.kind == Kind::Struct ? InSlots(type.GetLayout().size) : kSlot;
    if (signature.size > kLargestArguments) Refuse(owner->fullName, "has too large arguments in {}", Name());
  };
  // The instance is the first argument. A value type is passed by reference, so that the method
  // can change the caller's value.
  if (!IsStatic()) add(owner->IsValueType() ? loader.ReferenceTo(*owner) : *owner);
  for (const Cil::Type* parameter : definition->signature.parameters) add(loader.ResolveHolder(*parameter, scope));
  signature.result = &loader.ResolveHolder(*definition->signature.result, scope);
  // Brings errors in the layout of the result forward to this point. GetLayout refuses an open
  // type, which is how one is turned down as a result; `void` is allowed here, unlike for
  // parameters.
  if (signature.result->form == Class::Form::Open || signature.result->kind == Kind::Struct)
    signature.result->GetLayout();
  return knownSignature = std::move(signature);
}

Field& Loader::Resolve(const Cil::FieldRef& field, const Scope& scope) {
  Class& named = ResolveOwner(*this, *field.owner, scope);
  for (Class* owner = &named; owner && owner->definition; owner = owner->Base()) {
    const auto fields = owner->definition->fields;
    const auto found = std::ranges::find_if(fields, [&](const Cil::FieldDef& candidate) {
      // A known definition is matched by address alone. Otherwise the type is compared only in the
      // named class, since a base may spell the same type with its own parameters.
      if (field.definition) return &candidate == field.definition;
      return candidate.name == field.name && MayReach(scope.origin, *owner, candidate) &&
             (owner != &named || *candidate.type == *field.type);
    });
    if (found != fields.end()) return owner->FieldAt(found - fields.begin());
  }
  throw MissingFieldException(fmt::format("The field {}.{} is missing.", named.fullName, field.name));
}

Method& Loader::Resolve(const Cil::MethodRef& method, const Scope& scope) {
  Class& named = ResolveOwner(*this, *method.owner, scope);
  std::vector<Class*> arguments;
  for (const Cil::Type* argument : method.arguments) arguments.push_back(&Resolve(*argument, scope));
  // No method runs for a class whose ancestry is refused.
  named.Base();
  // Needs no search when the file points to a definition in this very class. An inherited method
  // goes through the loop, to be made for the base that declares it.
  if (method.definition && method.definition->owner == named.definition)
    return named.MethodOf(*method.definition, arguments);
  // Constructors aren't inherited, so the search for one ends after the named class.
  for (Class* owner = &named; owner; owner = method.name == ".ctor" ? nullptr : owner->Base()) {
    if (const Cil::MethodDef* found = FindReferred(*owner, named, method, scope.origin))
      return owner->MethodOf(*found, arguments);
  }
  throw MissingMethodException(
      fmt::format("The method {}.{}{} is missing.", named.fullName, method.name, Cil::ToText(method.signature)));
}

}  // namespace Engine::Hot
