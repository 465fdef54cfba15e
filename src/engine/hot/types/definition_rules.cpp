/*
 * Refuses type definitions whose parts contradict each other. CheckDefinition looks at the base,
 * the fields and the methods, then passes delegates on to CheckDelegate and each definition to
 * CheckVariance. That one hands the types in interfaces and instance method signatures to IsSound,
 * which descends into their arguments and tracks which way values go at each level.
 */
#include <algorithm>

#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Form = Class::Form;
using Variance = Cil::TypeParameter::Variance;

Variance Turned(Variance use) {
  return use == Variance::Out ? Variance::In : use == Variance::In ? Variance::Out : Variance::None;
}

/// Whether each variant parameter of `owner` goes only its own way in a type whose values go the way of `use`.
bool IsSound(Loader::State& state, const Cil::TypeDef& owner, const Cil::Type& type, Variance use) {
  switch (type.form) {
    case Cil::Type::Form::TypeParameter: {
      // Also keeps the index below within bounds.
      if (type.number >= owner.typeParameters.size()) return false;
      const Variance declared = owner.typeParameters[type.number].variance;
      // An invariant parameter may stand anywhere. A variant one needs exactly its own direction,
      // so it fails where `use` is None.
      return declared == Variance::None || declared == use;
    }
    case Cil::Type::Form::Array: return IsSound(state, owner, *type.arguments[0], use);
    // A `ref` is both read and written, so only invariant parameters may stand behind it.
    case Cil::Type::Form::Reference: return IsSound(state, owner, *type.arguments[0], Variance::None);
    case Cil::Type::Form::Instance: {
      // A type that can't be loaded carries no values: neither a missing one, nor one that fails this very check.
      const Cil::TypeDef* generic = state.Lookup(type, Origin::Guest).type;
      if (!generic || generic->typeParameters.size() != type.arguments.size()) return true;
      for (size_t i = 0; i < type.arguments.size(); ++i) {
        const Variance declared = generic->typeParameters[i].variance;
        // With `out T`, a method may take an `Action<T>`: the parameter starts as In, the `in` of
        // `Action` turns that to Out, and T fits.
        const Variance inner = declared == Variance::Out  ? use
                               : declared == Variance::In ? Turned(use)
                                                          : Variance::None;
        if (!IsSound(state, owner, *type.arguments[i], inner)) return false;
      }
      return true;
    }
    default: return true;
  }
}

void CheckVariance(Loader::State& state, const Cil::TypeDef& type, Form form) {
  auto isVariant = [](const Cil::TypeParameter& parameter) { return parameter.variance != Variance::None; };
  if (std::ranges::none_of(type.typeParameters, isVariant)) return;
  if (form != Form::Interface && form != Form::Delegate) Refuse(type.fullName, "can't have variant parameters");
  auto require = [&](const Cil::Type& used, Variance use) {
    if (!IsSound(state, type, used, use)) Refuse(type.fullName, "uses a variant parameter the wrong way round");
  };
  // What an interface inherits counts as output: with `out T` it may extend `IEnumerable<T>`, but
  // not `IComparer<T>`.
  for (const Cil::Type* inherited : type.interfaces) require(*inherited, Variance::Out);
  for (const Cil::MethodDef& method : type.methods) {
    // Static methods aren't called through a converted reference, so variance can't mislead them.
    if (method.isStatic) continue;
    require(*method.signature.result, Variance::Out);
    for (const Cil::Type* parameter : method.signature.parameters) require(*parameter, Variance::In);
  }
}

void CheckDelegate(const Cil::TypeDef& type) {
  auto isRuntimes = [](const Cil::MethodDef& method) {
    return method.isExtern && !method.isStatic && method.typeParameters.empty();
  };
  // Exactly one `Invoke` means that a search by name can't be ambiguous.
  if (!std::ranges::all_of(type.methods, isRuntimes) || !type.overrides.empty() || !type.interfaces.empty() ||
      std::ranges::count(type.methods, "Invoke", &Cil::MethodDef::name) != 1) {
    Refuse(type.fullName, "is a delegate with other members than a delegate has");
  }
}

}  // namespace

void CheckDefinition(Loader::State& state, const Cil::TypeDef& type, Form form) {
  // Fails both ways: for an interface with a base and for anything else without one.
  if ((form == Form::Interface) != (type.base == nullptr))
    Refuse(type.fullName, "has to be either an interface or derived from a class");
  for (const Cil::FieldDef& field : type.fields) {
    if (!field.isStatic && (form == Form::Interface || form == Form::Delegate || field.constant))
      Refuse(type.fullName, "can't have the field {} unless that is static", field.name);
  }
  for (const Cil::MethodDef& method : type.methods) {
    const bool isConstructor = method.name == ".ctor" || method.name == ".cctor";
    // Abstract needs virtual, and virtual excludes static methods and constructors. `.cctor` has
    // to be static, `.ctor` must not be, and neither may be generic.
    if ((method.isVirtual && (method.isStatic || isConstructor)) || (method.isAbstract && !method.isVirtual) ||
        (isConstructor && (method.isStatic != (method.name == ".cctor") || !method.typeParameters.empty()))) {
      Refuse(type.fullName, "has the method {} with modifiers that don't go together", method.name);
    }
  }
  if (form == Form::Delegate) CheckDelegate(type);
  CheckVariance(state, type, form);
}

}  // namespace Engine::Hot
