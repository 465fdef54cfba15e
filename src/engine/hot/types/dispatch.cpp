#include <algorithm>

#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Form = Class::Form;

constexpr size_t kMostVirtuals = 8192;

bool Fits(Class& owner, const Cil::MethodDef& method, Class& otherOwner, const Cil::MethodDef& other) {
  return !method.isStatic && !other.isStatic &&
         AreSame(*owner.loader, method.signature, Scope::Of(owner), other.signature, Scope::Of(otherOwner));
}

/// The method of `owner` that has the name and the signature of `like`. Type arguments can make two overloads alike,
/// `Add(T)` and `Add(int)`; then the one wins that is spelled the same.
template <class Filter>
const Cil::MethodDef* FindLike(Class& owner, Class& ownerOfLike, const Cil::MethodDef& like, const Filter& admits) {
  const Cil::MethodDef* found = nullptr;
  for (const Cil::MethodDef& method : owner.definition->methods) {
    if (method.name != like.name || !admits(method) || !Fits(owner, method, ownerOfLike, like)) continue;
    if (method.signature == like.signature) return &method;
    if (!found) found = &method;
  }
  return found;
}

/// The slot that a method takes over by its name, or -1.
int InheritedSlot(Class& type, const Cil::MethodDef& method) {
  if (method.isNewSlot) return -1;
  for (Class* base = type.Base(); base; base = base->Base()) {
    const Cil::MethodDef* found = FindLike(*base, type, method, [&](const Cil::MethodDef& candidate) {
      return candidate.isVirtual && MayReach(type.origin, *base, candidate);
    });
    if (found) return base->Declared(*found).knownSlot;
  }
  return -1;
}

/// The body that `type` names for a method of `owner` in so many words, or null.
const Cil::MethodDef* ExplicitBody(Class& type, Class& owner, const Cil::MethodDef& declared) {
  for (const Cil::Override& entry : type.definition->overrides) {
    const Cil::MethodRef& named = *entry.declaration;
    if (named.name != declared.name || !(named.signature == declared.signature)) continue;
    if (!Spells(*named.owner, Scope::Of(type), owner)) continue;
    if (entry.body->owner != type.definition || !MayReach(type.origin, owner, declared) ||
        !Fits(type, *entry.body, owner, declared)) {
      Refuse(type.fullName, "can't let {} stand for {}.{}", entry.body->name, owner.fullName, declared.name);
    }
    return entry.body;
  }
  return nullptr;
}

void OverrideExplicitly(Class& type, std::vector<Method*>& virtuals) {
  if (type.definition->overrides.empty()) return;
  for (Class* base = type.Base(); base; base = base->Base()) {
    for (const Cil::MethodDef& declared : base->definition->methods) {
      const Cil::MethodDef* body = declared.isVirtual ? ExplicitBody(type, *base, declared) : nullptr;
      if (!body) continue;
      const int slot = base->Declared(declared).knownSlot;
      if (type.Base()->virtuals[slot]->definition->isFinal)
        Refuse(type.fullName, "overrides the sealed {}", declared.name);
      virtuals[slot] = &type.Declared(*body);
    }
  }
}

/// Generic methods have slots like any other, in which they stand open.
std::vector<Method*> VirtualsOf(Class& type) {
  Class* base = type.Base();
  std::vector<Method*> virtuals = base ? base->virtuals : std::vector<Method*>();
  if (!type.definition || type.IsInterface()) return virtuals;
  for (const Cil::MethodDef& definition : type.definition->methods) {
    if (!definition.isVirtual) continue;
    int slot = InheritedSlot(type, definition);
    // What is sealed here may be open in the library that the compiler saw; then it is hidden, not overridden.
    if (slot < 0 || base->virtuals[slot]->definition->isFinal) {
      if (virtuals.size() >= kMostVirtuals) Refuse(type.fullName, "has too many virtual methods");
      slot = static_cast<int>(virtuals.size());
      virtuals.emplace_back();
    }
    virtuals[slot] = &type.Declared(definition);
    virtuals[slot]->knownSlot = slot;
  }
  OverrideExplicitly(type, virtuals);
  return virtuals;
}

void RequireBodies(Class& type, std::span<Method* const> virtuals) {
  if (type.origin != Origin::Guest || (type.definition->isAbstract && type.form == Form::Class)) return;
  for (Method* method : virtuals) {
    if (method->definition->isAbstract && method->owner->origin != Origin::Host)
      Refuse(type.fullName, "doesn't implement {}", method->FullName());
  }
}

/// What a method of one of its ancestors comes to in `type`.
Method& Overridden(Class& type, Class& owner, const Cil::MethodDef& method, std::span<Class* const> arguments) {
  owner.Prepare();
  Method& open = method.isVirtual ? *type.virtuals[owner.Declared(method).knownSlot] : owner.Declared(method);
  return open.owner->MethodOf(*open.definition, arguments);
}

/// The interface among those that a class names itself by which it is a `wanted`, or null.
Class* OwnInterface(Class& type, Class& wanted) {
  const auto all = type.Interfaces();
  const auto own = all.first(Loaded(type).ownInterfaces);
  if (std::ranges::count(own, &wanted) != 0) return &wanted;
  const auto found = std::ranges::find_if(
      own, [&](Class* candidate) { return candidate->definition == wanted.definition && wanted.Accepts(*candidate); });
  return found == own.end() ? nullptr : *found;
}

/// The nearest class that names the interface decides, among its own methods and those that it inherits.
Method* InterfaceImplementation(Class& type, Method& declared) {
  const Cil::MethodDef& wanted = *declared.definition;
  auto isPublic = [](const Cil::MethodDef& method) { return method.access == Cil::Access::Public; };
  for (Class* naming = type.definition ? &type : type.Base(); naming; naming = naming->Base()) {
    Class* implemented = OwnInterface(*naming, *declared.owner);
    if (!implemented) continue;
    for (Class* owner = naming; owner; owner = owner->Base()) {
      const Cil::MethodDef* body = ExplicitBody(*owner, *implemented, wanted);
      if (!body) body = FindLike(*owner, *implemented, wanted, isPublic);
      if (body) return &Overridden(type, *owner, *body, declared.arguments);
    }
    if (naming->origin != Origin::Host) break;
    // The host dispatches by itself.
    if (implemented->origin == Origin::Host) return &declared;
    // C# beside a header lets the host's interface extend this one, so the members are alike.
    for (Class* interface : naming->Interfaces()) {
      if (interface->origin != Origin::Host || !implemented->Accepts(*interface)) continue;
      if (const Cil::MethodDef* body = FindLike(*interface, *implemented, wanted, isPublic))
        return &interface->Declared(*body);
    }
    break;
  }
  return nullptr;
}

Method* ArrayImplementation(Method& declared) {
  Loader& loader = *declared.owner->loader;
  Class& bodies = loader.Instance(loader.Library("System.ArrayInterfaces`1"), declared.owner->arguments);
  return bodies.FindMethod(declared.Name(), declared.definition->signature.parameters.size() + 1);
}

Method* WorkOutImplementation(Class& type, Method& declared) {
  type.Prepare();
  Class& owner = *declared.owner;
  if (!owner.Accepts(type) || (owner.IsValueType() && &owner != &type)) return nullptr;
  if (!declared.definition->isVirtual || type.IsInterface()) return &declared;
  if (!owner.IsInterface()) return &Overridden(type, owner, *declared.definition, declared.arguments);
  Method* found = type.form == Form::Array && IsArrayInterface(owner)
                      ? ArrayImplementation(declared)
                      : InterfaceImplementation(type, declared);
  // The host may have got this member since the type was compiled. It knows what to do without one.
  if (!found && owner.origin == Origin::Host) return &declared;
  if (!found) Refuse(type.fullName, "doesn't implement {}", declared.FullName());
  return found;
}

}  // namespace

void Class::Complete() {
  if (Class* base = Base()) base->Prepare();
  GetLayout();
  // The heap reads the layout of elements, and must not fail at that.
  if (form == Form::Array && element->IsValueType()) element->GetLayout();
  if (origin == Origin::Guest) Interfaces();
  std::vector<Method*> table = VirtualsOf(*this);
  RequireBodies(*this, table);
  loader->Charge(table.size() * sizeof(Method*));
  virtuals = std::move(table);
  isPrepared = true;
}

Method* Class::Implementation(Method& declared) {
  auto& known = Loaded(*this).implementations;
  if (auto found = known.find(&declared); found != known.end()) return found->second;
  Method* implementation = WorkOutImplementation(*this, declared);
  loader->Charge(kSizeOfAnswer);
  known.emplace(&declared, implementation);
  return implementation;
}

int Method::Slot() {
  if (!definition->isVirtual || owner->IsInterface() || !definition->typeParameters.empty()) return -1;
  owner->Prepare();
  return knownSlot;
}

}  // namespace Engine::Hot
