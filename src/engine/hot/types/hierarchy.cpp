/*
 * Works out what a class derives from, which interfaces it has and which other classes it accepts.
 * Base and Interfaces do their work on the first call and keep the result for later ones. Accepts
 * compares one ancestor for ordinary classes; for interfaces, delegates and arrays it asks
 * WorkOutAcceptance once per pair and remembers the answer. That function comes back to Accepts
 * for array elements and type arguments, so one question can lead through several classes.
 */
#include <algorithm>

#include "engine/hot/types/state.h"

namespace Engine::Hot {
namespace {

using Form = Class::Form;
using Variance = Cil::TypeParameter::Variance;

// Inherited ones count too: the 513th is refused.
constexpr size_t kMostInterfaces = 512;

// Used both to give arrays their interfaces and to recognize these again in IsArrayInterface.
constexpr std::string_view kArrayInterfaces[] = {
    "System.Collections.Generic.IList`1", "System.Collections.Generic.ICollection`1",
    "System.Collections.Generic.IEnumerable`1", "System.Collections.Generic.IReadOnlyList`1",
    "System.Collections.Generic.IReadOnlyCollection`1"};

/// Whether the library lets classes of that origin derive from one of its own.
bool IsOpenTo(Origin origin, const Class& base) {
  const KnownClasses& known = base.loader->Known();
  // Turned down whatever constructors they have. Structs and enumerations do derive from them, but
  // CheckBase asks this only for ordinary classes.
  if (&base == &known.valueType || &base == &known.enumeration) return false;
  return std::ranges::any_of(base.definition->methods, [&](const Cil::MethodDef& method) {
    return method.name == ".ctor" && MayReach(origin, base, method);
  });
}

void CheckBase(const Class& type, const Class& base) {
  auto refuse = [&](std::string_view why) { Refuse(type.fullName, "can't derive from {}, {}", base.fullName, why); };
  // Has to come first: arrays and references have no definition for the next check to read.
  if (base.form != Form::Class) refuse("which is no ordinary class");
  if (base.definition->isSealed) refuse("which is sealed");
  if (type.origin == Origin::Guest && !base.IsVisible()) refuse("which isn't public");
  const bool extendsLibrary = type.origin != Origin::Library && base.origin == Origin::Library;
  if (type.form == Form::Class && extendsLibrary && !IsOpenTo(type.origin, base))
    refuse("whose objects only the class library makes");
}

Class* ResolveBase(Class& type) {
  if (type.form == Form::Array) return &type.loader->Known().array;
  // Null for the root class and for interfaces, which name no base, and for open generics.
  if (!type.definition || !type.definition->base || type.form == Form::Open) return nullptr;
  Class& base = ResolvePart(type, *type.definition->base);
  CheckBase(type, base);
  return &base;
}

std::vector<Class*> NamedInterfaces(Class& type) {
  Loader& loader = *type.loader;
  std::vector<Class*> named;
  // Only the plain `T[]` gets the generic interfaces; `int[,]` has just those of its base class.
  if (type.form == Form::Array && type.rank == 0) {
    for (std::string_view name : kArrayInterfaces)
      named.push_back(&loader.Instance(loader.Library(name), {type.element}));
  } else if (type.definition && type.form != Form::Open) {
    for (const Cil::Type* spelled : type.definition->interfaces) {
      try {
        named.push_back(&ResolvePart(type, *spelled));
      } catch (const TypeLoadException&) {
        // Whoever asks for a missing interface gets this error, so a guest's class can do without.
        if (type.origin != Origin::Guest) throw;
      }
    }
  }
  return named;
}

/// Integers of one width, and their enumerations, stand for each other in arrays. 0 for all else.
int WidthAsElement(const Class& element) {
  // Compares classes and not kinds, so `bool` gives 0 although it lies in memory as a `UInt8`. An
  // enumeration over `int` gives 4, like `uint`.
  const KnownClasses& known = element.loader->Known();
  const Class& type = element.form == Form::Enum ? *element.element : element;
  if (&type == &known.int8 || &type == &known.uint8) return 1;
  if (&type == &known.int16 || &type == &known.uint16) return 2;
  if (&type == &known.int32 || &type == &known.uint32) return 4;
  return &type == &known.int64 || &type == &known.uint64 ? 8 : 0;
}

bool AcceptsReference(Class& wanted, Class& given) {
  // `Accepts` lets a value type stand for its box, so `object` accepts `int`. Without the test of
  // both kinds, an `int[]` would pass for an `object[]`.
  return wanted.kind == Kind::Object && given.kind == Kind::Object && wanted.Accepts(given);
}

bool AcceptsElement(Class& wanted, Class& given) {
  if (&wanted == &given || AcceptsReference(wanted, given)) return true;
  return WidthAsElement(wanted) != 0 && WidthAsElement(wanted) == WidthAsElement(given);
}

bool IsVariantOf(Class& wanted, Class& given) {
  if (wanted.definition != given.definition) return false;
  for (size_t i = 0; i < wanted.arguments.size(); ++i) {
    Class &outer = *wanted.arguments[i], &inner = *given.arguments[i];
    const Variance variance = wanted.definition->typeParameters[i].variance;
    // Out: an `IEnumerable<string>` is an `IEnumerable<object>`, as `object` accepts `string`. In
    // goes the other way: an `Action<object>` serves as an `Action<string>`. Value types have to
    // be identical.
    if (&outer == &inner || (variance == Variance::Out && AcceptsReference(outer, inner))) continue;
    if (variance != Variance::In || !AcceptsReference(inner, outer)) return false;
  }
  return true;
}

bool WorkOutAcceptance(Class& wanted, Class& given) {
  const Nested nested(wanted);
  if (wanted.form == Form::Array) {
    return given.form == Form::Array && given.rank == wanted.rank && AcceptsElement(*wanted.element, *given.element);
  }
  if (IsVariantOf(wanted, given)) return true;
  if (wanted.form == Form::Delegate) return false;
  // Goes by the elements and not by variance: a `string[]` is an `IList<object>`, though `IList`
  // is invariant.
  if (given.form == Form::Array && given.rank == 0 && IsArrayInterface(wanted))
    return AcceptsElement(*wanted.arguments[0], *given.element);
  const auto interfaces = given.Interfaces();
  return std::ranges::count(interfaces, &wanted) != 0 ||
         std::ranges::any_of(interfaces, [&](Class* implemented) { return IsVariantOf(wanted, *implemented); });
}

}  // namespace

bool IsArrayInterface(const Class& type) {
  // The origin matters: a guest's interface of the same name isn't one of these.
  return type.origin == Origin::Library && type.IsInterface() &&
         std::ranges::count(kArrayInterfaces, type.definition->fullName) != 0;
}

bool Class::IsSealed() const {
  switch (form) {
    case Form::Class: return definition->isSealed;
    case Form::Interface:
    case Form::Nullable: return false;
    // An `int[]` variable may hold a `uint[]`, so arrays of such integers aren't sealed, while a
    // `double[]` is.
    case Form::Array: return element->kind == Kind::Object ? element->IsSealed() : WidthAsElement(*element) == 0;
    case Form::Delegate:
      // An `Action<string>` may really be an `Action<object>`. A `Func<int>` can't be anything
      // else, since variance leaves value types alone.
      for (size_t i = 0; i < arguments.size(); ++i) {
        if (definition->typeParameters[i].variance != Variance::None && arguments[i]->kind == Kind::Object)
          return false;
      }
      return true;
    default: return true;
  }
}

bool Class::IsVisible() const {
  return definition ? origin == Origin::Guest || Hot::IsVisible(*definition) : element->IsVisible();
}

Class* Class::Base() {
  if (ancestors.empty()) {
    const Nested nested(*this);
    std::vector<Class*> line;
    if (Class* base = ResolveBase(*this)) {
      // Called for its effect: it fills the ancestors that are copied next.
      base->Base();
      line = base->ancestors;
    }
    if (line.size() >= kDeepestNesting) Refuse(fullName, "has too many base classes");
    line.push_back(this);
    // Set only when the line is complete, so after an error the list is still empty and the next
    // call tries again.
    ancestors = std::move(line);
  }
  return ancestors.size() > 1 ? ancestors.end()[-2] : nullptr;
}

std::span<Class* const> Class::Interfaces() {
  LoadedClass& self = Loaded(*this);
  if (self.interfaces) return *self.interfaces;
  const Nested nested(*this);
  std::vector<Class*> all;
  auto add = [&](std::span<Class* const> more) {
    for (Class* one : more) {
      // Keeps the first occurrence, so an interface that both the class and its base name stays in
      // the class's own part.
      if (std::ranges::find(all, one) == all.end()) all.push_back(one);
      if (all.size() > kMostInterfaces) Refuse(fullName, "has too many interfaces");
    }
  };
  for (Class* named : NamedInterfaces(*this)) {
    if (!named->IsInterface()) Refuse(fullName, "implements {}, which is no interface", named->fullName);
    add({&named, 1});
    add(named->Interfaces());
  }
  // Taken before the base adds its interfaces: dispatch uses this count to pick out those that the
  // class itself brings in.
  self.ownInterfaces = all.size();
  if (Class* base = Base()) add(base->Interfaces());
  loader->Charge(all.size() * sizeof(Class*));
  return self.interfaces.emplace(std::move(all));
}

bool Class::Accepts(Class& other) {
  if (this == &other) return true;
  if (other.kind == Kind::Void || other.kind == Kind::Pointer) return false;
  switch (form) {
    case Form::Class:
      // An interface has no base, so its ancestors don't include `object` and the comparison below
      // would fail.
      if (this == &loader->Known().object) return true;
      Base();
      other.Base();
      // With `object`, A and B in line, A has 2 ancestors and B has 3; entry 1 of B's is A, so A
      // accepts B. The size check keeps the index within bounds.
      return other.ancestors.size() > ancestors.size() && other.ancestors[ancestors.size() - 1] == this;
    case Form::Nullable: return element == &other;
    case Form::Interface:
    case Form::Delegate:
    case Form::Array: {
      auto& accepted = Loaded(*this).accepted;
      if (auto found = accepted.find(&other); found != accepted.end()) return found->second;
      const bool accepts = WorkOutAcceptance(*this, other);
      loader->Charge(kSizeOfAnswer);
      accepted.emplace(&other, accepts);
      return accepts;
    }
    // The remaining forms, such as strings and structs, accept only themselves, which the first
    // line has settled.
    default: return false;
  }
}

}  // namespace Engine::Hot
