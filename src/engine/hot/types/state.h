#pragma once

#include <deque>
#include <map>
#include <optional>
#include <unordered_map>

#include "engine/hot/types/loader.h"

/// What the files of this folder share, and nobody else needs.
///
/// Naming a class only makes its shell. Each further stage (ancestors, interfaces, layout, fields, virtual methods) is
/// worked out on the side and stored when it has succeeded, so a failure leaves nothing behind and comes again next time.
namespace Engine::Hot {

/// Every `Class` is one of these.
struct LoadedClass : Class {
  int depth = 0;        ///< How deep type arguments lie in type arguments.
  int containment = 0;  ///< How deep structs lie in structs.
  bool hasLayout = false;
  bool hasFields = false;
  std::optional<std::vector<Class*>> interfaces;
  size_t ownInterfaces = 0;  ///< So many of them, from the first on, it names itself or through those that it names.
  std::vector<Field> fields;
  Layout staticLayout;
  std::byte* statics = nullptr;
  Class* plainArray = nullptr;
  Class* reference = nullptr;
  std::unordered_map<const Cil::MethodDef*, Method> methods;
  std::unordered_map<const Class*, bool> accepted;
  std::unordered_map<const Method*, Method*> implementations;
};

inline LoadedClass& Loaded(Class& type) { return static_cast<LoadedClass&>(type); }

/// The methods that every array of one rank has; `!0` is its element.
struct ArrayMethods {
  explicit ArrayMethods(int rank);
  ArrayMethods(const ArrayMethods&) = delete;

  std::vector<const Cil::Type*> types;
  std::vector<Cil::ParameterDef> parameters;
  std::vector<Cil::MethodDef> methods;
};

struct Definition {
  const Cil::TypeDef* type = nullptr;
  Origin origin = Origin::Library;
};

struct Loader::State {
  /// What a name stands for in code of that origin; without a `type` when it is nothing there.
  Definition Lookup(std::string_view fullName, Origin from);
  Definition Lookup(const Cil::Type& named, Origin from);

  Runtime& runtime;
  std::shared_ptr<const Cil::Image> library;
  std::shared_ptr<const Cil::Image> guest = nullptr;
  std::optional<KnownClasses> known = {};
  std::deque<LoadedClass> classes = {};
  std::unordered_map<const Cil::TypeDef*, Class*> defined = {};
  std::map<std::pair<const Class*, std::vector<Class*>>, Class*> instances = {};
  std::map<std::pair<const Class*, int>, Class*> rankedArrays = {};
  std::map<std::pair<const Method*, std::vector<Class*>>, Method> genericMethods = {};
  std::map<int, ArrayMethods> arrayMethods = {};
  std::unordered_map<const Cil::TypeParameter*, Class*> standIns = {};
  std::unordered_map<std::string, Class*> missing = {};
  size_t charged = 0;
  int nesting = 0;
};

constexpr int kDeepestNesting = 64;
constexpr size_t kSizeOfAnswer = 48;  ///< In a hash table, roughly.

template <class... A>
[[noreturn]] void Refuse(std::string_view typeName, fmt::format_string<A...> reason, A&&... arguments) {
  throw TypeLoadException(fmt::format("The type {} {}.", typeName, fmt::format(reason, std::forward<A>(arguments)...)));
}

/// Lives during each step from a class to another one that it depends on. It throws when too many of these steps are
/// nested, as they are for a class that depends on itself.
class Nested {
 public:
  explicit Nested(Class& type) : _nesting(type.loader->Inside().nesting) {
    if (_nesting >= 2 * kDeepestNesting) Refuse(type.fullName, "depends on itself, or on too long a chain of types");
    ++_nesting;
  }
  Nested(const Nested&) = delete;
  ~Nested() { --_nesting; }

 private:
  int& _nesting;
};

bool IsVisible(const Cil::TypeDef& type);
/// Whether code of that origin may use a member of `owner`.
inline bool MayReach(Origin from, const Class& owner, const Cil::Member& member) {
  return from != Origin::Guest || owner.origin == Origin::Guest || member.access >= Cil::Access::Protected;
}

/// What the definition of `owner` spells for its base, an interface or a field. An error tells who needs it.
Class& ResolvePart(Class& owner, const Cil::Type& spelled, std::string_view fieldName = {});
/// Refuses what can't be a field, an element or a type argument.
void RequireStorable(const Class& type);
/// The form that the classes of a definition have, a generic one's too.
Class::Form FormOf(Loader::State& state, Definition definition);
/// Refuses a guest's definition that breaks what the interpreter relies on for its form.
void CheckDefinition(Loader::State& state, const Cil::TypeDef& type, Class::Form form);

/// Whether two signatures mean the same classes. Makes none, so it also works where one of them is missing.
bool AreSame(Loader& loader, const Cil::Signature& a, const Scope& scopeOfA, const Cil::Signature& b,
             const Scope& scopeOfB);
bool Spells(const Cil::Type& spelled, const Scope& scope, Class& type);

/// Whether arrays have this generic interface for their elements.
bool IsArrayInterface(const Class& type);

}  // namespace Engine::Hot
