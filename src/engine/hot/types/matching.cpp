/*
 * Compares types as files spell them, with one another and with classes, without making any class.
 * AreSame walks two spellings side by side; where one has a type parameter, the argument from its
 * scope is a class already, and Spells compares the other spelling with that. Names are looked up
 * from the origin of each side, because the same name may mean different definitions there.
 */
#include <algorithm>

#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Spelling = Cil::Type::Form;

Class* ArgumentFor(const Cil::Type& parameter, const Scope& scope) {
  return parameter.number < scope.typeArguments.size() ? scope.typeArguments[parameter.number] : nullptr;
}

bool AreSame(Loader::State& state, const Cil::Type& a, const Scope& scopeOfA, const Cil::Type& b,
             const Scope& scopeOfB) {
  // With T standing for int, the spelling `T` on one side matches System.Int32 on the other. A
  // parameter without an argument matches nothing.
  if (a.form == Spelling::TypeParameter) {
    Class* argument = ArgumentFor(a, scopeOfA);
    return argument && Spells(b, scopeOfB, *argument);
  }
  // Swaps the sides, so that the branch above handles this case too.
  if (b.form == Spelling::TypeParameter) return AreSame(state, b, scopeOfB, a, scopeOfA);
  if (a.form != b.form || a.number != b.number || a.name != b.name) return false;
  // A guest may call its own types what it likes.
  const bool isNamed = a.form == Spelling::Named || a.form == Spelling::Instance;
  // The same name from the same origin finds the same definition, which spares both lookups.
  const bool isSpelledAlike = scopeOfA.origin == scopeOfB.origin && a.definition == b.definition;
  if (isNamed && !isSpelledAlike && state.Lookup(a, scopeOfA.origin).type != state.Lookup(b, scopeOfB.origin).type)
    return false;
  return std::ranges::equal(a.arguments, b.arguments, [&](const Cil::Type* x, const Cil::Type* y) {
    return AreSame(state, *x, scopeOfA, *y, scopeOfB);
  });
}

}  // namespace

bool Spells(const Cil::Type& spelled, const Scope& scope, Class& type) {
  auto spells = [&](const Cil::Type* part, Class* argument) { return Spells(*part, scope, *argument); };
  switch (spelled.form) {
    case Spelling::Named:
    case Spelling::Instance:
      // Arrays and references have no definition, hence the first test. A generic name without
      // arguments matches only the open class, as the argument lists must be equally long.
      return type.definition && type.definition->fullName == spelled.name &&
             type.loader->Inside().Lookup(spelled, scope.origin).type == type.definition &&
             std::ranges::equal(spelled.arguments, type.arguments, spells);
    case Spelling::Array:
      return type.form == Class::Form::Array && type.rank == spelled.number &&
             spells(spelled.arguments[0], type.element);
    case Spelling::Reference: return type.form == Class::Form::Reference && spells(spelled.arguments[0], type.element);
    case Spelling::TypeParameter: return ArgumentFor(spelled, scope) == &type;
    default: return false;
  }
}

bool AreSame(Loader& loader, const Cil::Signature& a, const Scope& scopeOfA, const Cil::Signature& b,
             const Scope& scopeOfB) {
  auto same = [&](const Cil::Type* x, const Cil::Type* y) {
    return AreSame(loader.Inside(), *x, scopeOfA, *y, scopeOfB);
  };
  // Only the count of a method's own type parameters is compared; inside the signatures they match
  // by their number.
  return a.typeParameters == b.typeParameters && std::ranges::equal(a.parameters, b.parameters, same) &&
         same(a.result, b.result);
}

}  // namespace Engine::Hot
