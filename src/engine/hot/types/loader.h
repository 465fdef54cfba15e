#pragma once

#include <memory>

#include "engine/cil/image.h"
#include "engine/hot/errors.h"
#include "engine/hot/types/class.h"

namespace Engine::Hot {

class Runtime;

/// Where a name is written: that decides what it may reach, and what its type parameters stand for.
struct Scope {
  Origin origin;
  std::span<Class* const> typeArguments = {};
  std::span<Class* const> methodArguments = {};

  static Scope Of(const Class& type) { return {type.origin, type.arguments}; }
  static Scope Of(const Method& method) { return {method.owner->origin, method.owner->arguments, method.arguments}; }
};

/// The classes that the interpreter itself has to know.
struct KnownClasses {
  Class &object, &valueType, &enumeration, &nothing, &string, &array, &delegate, &exception, &type;
  Class &boolean, &character, &int8, &uint8, &int16, &uint16, &int32, &uint32, &int64, &uint64, &intPtr, &uintPtr;
  Class &float32, &float64;
};

/// Makes the classes of one domain from three sources: the guest's assembly, the class library, and the host's type
/// table with the C# that stands beside its headers. That C# has no more rights than the guest's.
/// A name that an assembly doesn't define itself is sought in the library and then in the host, whichever assembly the
/// compiler saw it in.
///
/// Memory stays safe whatever the guest's assembly says: it reaches only what the other two show in public, derives only
/// from what is open to that, overrides only with the same signature, and can't lay a reference over a number.
/// Errors name what is missing or refused: `TypeLoadException`, `MissingMethodException`, `MissingFieldException`.
class Loader {
 public:
  Loader(Runtime& runtime, std::shared_ptr<const Cil::Image> library);
  ~Loader();

  void SetGuest(std::shared_ptr<const Cil::Image> image);
  const Cil::Image* Guest() const;  ///< Null before there is one.
  const KnownClasses& Known() const;

  /// By the full name of its definition, as guest code would find it; null when there is none. A generic one is open.
  Class* Find(std::string_view fullName);
  Class& Library(std::string_view fullName);  ///< Its internal ones too.
  Class& Of(const Cil::TypeDef& definition, Origin origin);
  Class& Instance(Class& open, std::vector<Class*> arguments);
  Class& ArrayOf(Class& element, int rank = 0);
  Class& ReferenceTo(Class& target);

  Class& Resolve(const Cil::Type& type, const Scope& scope);
  /// What an open type or method has in place of the type parameter, so that other types can be made of it, too.
  Class& StandIn(const Cil::TypeParameter& parameter);
  /// What `typeof` gives for a type that the domain lacks. No object is of it, and nobody can make one.
  Class& Missing(const Cil::Type& type);

  /// Whether a guest names a type there that nobody defines. No object is one of those.
  bool Lacks(const Cil::Type& type, const Scope& scope);
  /// The type of a variable, a field or a parameter. For a class that the domain lacks it is `object`, which holds null.
  Class& ResolveHolder(const Cil::Type& type, const Scope& scope);
  Field& Resolve(const Cil::FieldRef& field, const Scope& scope);
  Method& Resolve(const Cil::MethodRef& method, const Scope& scope);

  Cil::Body BodyOf(const Method& method);

  /// Counts what is kept for a class or a method, up to a limit. Programs can make up ever new ones, and the heap
  /// doesn't see them.
  void Charge(size_t bytes);

  struct State;  ///< For the files of this folder.
  State& Inside() { return *_state; }

 private:
  std::unique_ptr<State> _state;
};

}  // namespace Engine::Hot
