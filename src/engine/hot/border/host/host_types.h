#pragma once

#include <string>
#include <vector>

#include "engine/cil/definitions.h"
#include "engine/core/type_info.h"

/// The host's types as definitions like those of an assembly, spelled as `tools/typegen/reference.py` spells them for
/// the compiler, with what C# beside their headers adds. They are made at first use, shared by all domains, and stay for
/// good.
namespace Engine::Hot {

/// What stands behind a method.
struct Binding {
  enum class Role : uint8_t {
    Call,       ///< It calls `method`. Without one there is nothing behind it, and a call fails.
    Construct,  ///< Likewise.
    Load,       ///< These three are of the data at `address`.
    Store,
    Address,
    Equals,  ///< These two are of a struct that isn't plain.
    HashCode,
  };
  Role role;
  const MethodInfo* method = nullptr;
  const MemberInfo* data = nullptr;
  const Storage* storage = nullptr;
  void* (*address)(void* instance) = nullptr;
  bool isReadOnly = false;
};

/// A plain struct has the host's layout. Any other has the fields that hot code sees, and as its last one the proxy of
/// an unchanging copy that the host gave, for all the rest; that is null in a new one.
struct HostType : Cil::TypeDef {
  const TypeInfo* entry = nullptr;  ///< Null for the classes of other domains.
  std::vector<Binding> bindings;    ///< One for each method.

  static const HostType& Of(const Cil::TypeDef& definition) { return static_cast<const HostType&>(definition); }
  static const Binding& Behind(const Cil::MethodDef& method) {
    return Of(*method.owner).bindings[&method - method.owner->methods.data()];
  }
};

/// A delegate type gives the class of what such delegates call in hot code, with the one method `Invoke`. A class
/// without a mark gives the nearest with one, unless it adds interfaces to that.
const HostType& DefinitionOf(const TypeInfo& type);
/// Finds a type of the host's libraries by its name, but never a class of hot code. Null when there is none.
const TypeInfo* FindMarked(std::string_view fullName);
/// Whether hot code knows it as a type of the class library, if at all.
inline bool IsStandard(const TypeInfo& type) { return type.fullName.starts_with("System."); }

/// Whether the type's values consist of numbers alone and have the same layout on both sides.
bool IsPlain(const TypeInfo& type);
inline bool IsPlain(const Storage& storage) { return storage.isTrivial && IsPlain(*storage.type); }

/// What the class library has for a container, a delegate, a task or an optional value: "System.Func`2" and its arguments. Arrays have no
/// name.
struct Generic {
  std::string name;
  std::vector<const TypeInfo*> arguments;
};
std::optional<Generic> GenericOf(const TypeInfo& type);

/// Whether hot code may pass any `IEnumerable<T>` for this parameter, because the host only gets a copy of the list. What
/// a property is set to has the property's type.
inline bool TakesSequence(std::string_view method, const Storage& parameter) {
  const TypeInfo& type = *parameter.type;
  return type.kind == TypeKind::List && type.container && &parameter == type.value && !method.starts_with("set_");
}

}  // namespace Engine::Hot
