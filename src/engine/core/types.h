#pragma once

#include "engine/core/type_info.h"

namespace Engine {

/// One library's types, as C# sees them: an assembly.
struct Assembly {
  std::string_view name;
  std::string_view fullName;
  std::span<const TypeInfo* const> types;
  std::span<const TypeInfo* const> containers = {};  ///< Lists, arrays and dictionaries that members use.
  /// For assemblies that are read at run time and may fail; null: `types` is all there is.
  std::span<const TypeInfo* const> (*load)(const Assembly& assembly) = nullptr;
  const void* context = nullptr;
  /// The C# that stands beside the library's headers, compiled. Null where there is none.
  std::string_view (*companions)() = nullptr;

  std::span<const TypeInfo* const> Types() const { return load ? load(*this) : types; }
};

}  // namespace Engine

/// All types of the running program.
///
///     const TypeInfo* type = Types::Find("Zoo.Animal");
///     Types::Of(*animal).Name();                           // "Dog": the class that the object really is
namespace Engine::Types {

const TypeInfo* Find(std::string_view fullName);     ///< Finds a type of any assembly; null when there is none.
const TypeInfo* Find(const std::type_info& native);  ///< The entry of a marked C++ class.

/// The entry of an object's own class. One without a mark gets an entry on the spot: the C++ name with dots, and the
/// marked classes above it. `object` is the whole object, as `dynamic_cast<void*>` gives it.
const TypeInfo& Of(const std::type_info& native, const void* object);
template <class T>
const TypeInfo& Of(const T& object) {
  return Of(typeid(object), dynamic_cast<const void*>(&object));
}

/// What C# calls lists, tables, sequences and enumerations in general: these accept every type of their kind.
extern const TypeInfo AnyList;        ///< "System.Collections.IList"
extern const TypeInfo AnyDictionary;  ///< "System.Collections.IDictionary"
extern const TypeInfo AnySequence;    ///< "System.Collections.IEnumerable"
extern const TypeInfo AnyEnum;        ///< "System.Enum"

/// Container types over an element that is only known at run time. Where no marked member uses the combination, or only
/// with copies of objects, the containers hold `Value`s.
const TypeInfo& ListOf(const TypeInfo& element);
const TypeInfo& ArrayOf(const TypeInfo& element);
const TypeInfo& DictionaryOf(const TypeInfo& value);  ///< Keyed by text.

std::vector<const Assembly*> Assemblies();  ///< All assemblies, in the order in which they were added.
void Add(const Assembly& assembly);
void Remove(const Assembly& assembly);

/// Adds a library's assembly as the library loads.
struct Registration {
  explicit Registration(const Assembly& assembly) { Add(assembly); }
};

}  // namespace Engine::Types
