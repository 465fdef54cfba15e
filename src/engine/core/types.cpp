/*
 * Keeps the program's register of types: assemblies are added as libraries load, and look-ups by
 * name or C++ class use indices that are brought up to date on demand. Objects of unmarked classes
 * get an entry built from the C++ runtime's class data. Container types over elements known at run
 * time come from the register or are built over `Value`. One shared mutex guards the registry,
 * while `Of` first reads a table of its own without a lock. The mutex is not recursive, so
 * whatever calls `FullName` on a container type must not hold it.
 */
#include "engine/core/types.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <shared_mutex>
#include <typeindex>
#include <unordered_map>

#include "engine/core/demangled.h"
#include "engine/core/dictionary_types.h"
#include "engine/core/value.h"

template <>
struct std::hash<Engine::Value> {
  size_t operator()(const Engine::Value& value) const { return value.Hash(); }
};

namespace Engine::Types {
namespace {

template <class Key, class Value>
using Index = std::unordered_map<Key, Value>;

/// Never destroyed: the last objects to go may still ask for their types.
struct Registry {
  std::shared_mutex mutex;
  std::vector<const Assembly*> assemblies;
  size_t indexed = 0;  // how many of them the two indices cover
  Index<std::string_view, const TypeInfo*> byName;
  Index<std::type_index, const TypeInfo*> byClass;
  Index<const TypeInfo*, std::string> names;  // of container types
  // Container types by their element.
  Index<const TypeInfo*, const TypeInfo*> lists, arrays, dictionaries;
  std::map<std::pair<const TypeInfo*, const TypeInfo*>, const TypeInfo*> dictionariesByKey;  // those without texts
  std::vector<std::shared_ptr<void>> made;  // those made here, for good: a value may outlive its assembly
};

Registry& Get() {
  // Built on the first call, so registrations that run during static initialisation find it,
  // whatever order the source files are initialised in.
  static auto& registry = *new Registry;
  return registry;
}

Index<const TypeInfo*, const TypeInfo*>& ContainersOf(Registry& registry, TypeKind kind) {
  if (kind == TypeKind::List) return registry.lists;
  return kind == TypeKind::Array ? registry.arrays : registry.dictionaries;
}

/// Start-up only notes the assemblies; the first look-up pays for the indices. Call with the lock held for writing.
void Complete(Registry& registry) {
  // Picks up where the last run stopped, so a repeated call costs next to nothing. `emplace` keeps
  // what is there: of two types with one name, the one from the assembly added first wins.
  for (; registry.indexed < registry.assemblies.size(); ++registry.indexed) {
    const Assembly& assembly = *registry.assemblies[registry.indexed];
    for (const TypeInfo* type : assembly.types) {
      registry.byName.emplace(type->fullName, type);
      if (type->native) registry.byClass.emplace(*type->native, type);
    }
    for (const TypeInfo* type : assembly.containers) {
      // The index holds the value type alone, so dictionaries with other keys would be mistaken
      // for those keyed by text.
      if (type->kind == TypeKind::Dictionary && type->genericArguments[0]->kind != TypeKind::Text) continue;
      const TypeInfo*& known = ContainersOf(registry, type->kind)[type->genericArguments.back()];
      // There may be a list of objects and a list of references to them. C#'s list is the second one.
      if (!known || type->container->element->isPointer > known->container->element->isPointer) known = type;
    }
  }
}

template <class Key>
const TypeInfo* Look(Index<Key, const TypeInfo*> Registry::* index, const Key& key) {
  Registry& registry = Get();
  std::shared_lock lock(registry.mutex);
  if (registry.indexed < registry.assemblies.size()) {
    // A shared lock cannot be turned into an exclusive one, so it is given up first. Another
    // thread may fill the indices in between; `Complete` then finds nothing left to do.
    lock.unlock();
    {
      std::unique_lock writing(registry.mutex);
      Complete(registry);
    }
    lock.lock();
  }
  auto found = (registry.*index).find(key);
  return found == (registry.*index).end() ? nullptr : found->second;
}

std::string CppName(const std::type_info& native) {
  std::string name = Demangled(native.name());
  for (size_t at; (at = name.find("::")) != name.npos;) name.replace(at, 2, ".");
  return name;
}

/// The marked classes above an unmarked one, as the compiler's own class data tells.
void FindBases(const std::type_info& native, const char* object, ptrdiff_t offset, std::vector<BaseInfo>& bases) {
  // A marked base is recorded and the climb ends there; an unmarked one is passed through to its
  // own bases. `at` counts from the start of the whole object, so offsets add up along the way.
  auto add = [&](const std::type_info& base, ptrdiff_t at) {
    if (const TypeInfo* known = Find(base)) bases.push_back({known, nullptr, at});
    else FindBases(base, object, at, bases);
  };
  // The C++ ABI uses this kind for a single, public, non-virtual base at offset zero, so the
  // offset stays as it is.
  if (auto* single = dynamic_cast<const abi::__si_class_type_info*>(&native)) {
    add(*single->__base_type, offset);
  } else if (auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&native)) {
    for (unsigned i = 0; i < several->__base_count; ++i) {
      const abi::__base_class_type_info& base = several->__base_info[i];
      if (!base.__is_public_p()) continue;
      // For a virtual base this is no distance in the object but the place in the virtual table
      // where that distance stands. It is read through the table pointer at `object + offset`,
      // which is why a live object is needed.
      ptrdiff_t at = base.__offset();
      if (base.__is_virtual_p())
        at = *reinterpret_cast<const ptrdiff_t*>(*reinterpret_cast<const char* const*>(object + offset) + at);
      add(*base.__base_type, offset + at);
    }
  }
}

/// An entry for a class without a mark.
struct Unmarked {
  Unmarked(const std::type_info& native, const void* object) : name(CppName(native)) {
    FindBases(native, static_cast<const char*>(object), 0, bases);
    // The base class stands first.
    auto first = std::ranges::find_if(bases, [](const BaseInfo& base) { return !base.type->IsInterface(); });
    // Moves that one entry to the front and keeps the others in order: interface A, interface B,
    // class C becomes C, A, B.
    if (first != bases.end()) std::rotate(bases.begin(), first, first + 1);
    info.fullName = name;
    info.bases = bases;
    info.native = &native;
  }
  std::string name;
  std::vector<BaseInfo> bases;
  TypeInfo info{.fullName = {}, .kind = TypeKind::Class, .isPolymorphic = true};
};

/// Every conversion of an object to a `Value` asks for its class, so the answers stand in a table that is read without
/// a lock and only grows.
struct Answer {
  const std::type_info* native;
  const TypeInfo* type;
  Answer* next;
};
constinit std::atomic<Answer*> answers[1024];

// Builds the C# name from the arguments' names: a list of `Zoo.Animal` becomes
// "System.Collections.Generic.List`1[Zoo.Animal]". Call without the registry's lock, since
// `FullName` of an argument may take it.
std::string NameOfContainer(const TypeInfo& type) {
  std::string arguments;
  size_t count = 0;
  auto add = [&](const TypeInfo& argument) { arguments.append(count++ ? "," : "").append(argument.FullName()); };
  if (type.delegate) {
    // The result comes after the parameters, so a function from A to B is written
    // "System.Func`2[A,B]".
    for (const Storage* parameter : type.delegate->parameters) add(*parameter->type);
    if (type.delegate->result) add(*type.delegate->result->type);
  } else if (type.kind == TypeKind::Task) {
    if (!type.properties.empty()) add(*type.properties[0].storage->type);
  } else {
    for (const TypeInfo* argument : type.genericArguments) add(*argument);
  }
  std::string_view name;
  switch (type.kind) {
    case TypeKind::Array: return arguments + "[]";
    case TypeKind::List: name = "System.Collections.Generic.List"; break;
    case TypeKind::Dictionary: name = "System.Collections.Generic.Dictionary"; break;
    case TypeKind::Sequence: name = "System.Collections.Generic.IEnumerable"; break;
    case TypeKind::Task: name = "System.Threading.Tasks.Task"; break;
    default: name = type.delegate && type.delegate->result ? "System.Func" : "System.Action"; break;
  }
  return count ? fmt::format("{}`{}[{}]", name, count, arguments) : std::string(name);
}

/// A container of `Value`s that knows the types of its elements and keys.
struct RunTimeType {
  // Copies the description of a container of `Value`s and points it at its own `item` and `key`,
  // which carry the real types. These inner pointers mean the object must stay where it was built.
  // The last parameter just names `Container`, as a constructor cannot be given template arguments
  // explicitly.
  template <class Container>
  RunTimeType(TypeKind kind, std::initializer_list<const TypeInfo*> types, const Container&)
      : arguments(types), container(*TypeOf<Container>().container) {
    item = *container.element;
    item.type = arguments.back();
    container.element = &item;
    if (container.key) {
      key = *container.key;
      key.type = arguments.front();
      container.key = &key;
    }
    info.kind = kind;
    info.container = &container;
    info.genericArguments = arguments;
    info.assembly = arguments.back()->assembly;
  }
  std::vector<const TypeInfo*> arguments;
  Storage item, key;
  ContainerInfo container;
  TypeInfo info{};
};

/// Whether who takes an item out has the item itself, as C# means it, and no copy.
bool HandsOutItems(const Storage& item) {
  const TypeKind kind = item.type->kind;
  const bool isObject = kind == TypeKind::Class || kind == TypeKind::List || kind == TypeKind::Dictionary;
  // An item description made by `RunTimeType` is an object of its own and differs from `value`, so
  // such a container passes and is not built again.
  return !isObject || &item != item.type->value;
}

template <class Container>
const TypeInfo& ContainerOf(TypeKind kind, std::initializer_list<const TypeInfo*> types) {
  const TypeInfo* element = *(types.end() - 1);
  Registry& registry = Get();
  std::unique_lock lock(registry.mutex);
  // Compiled containers must be indexed first, or a run-time one would be built where a fitting
  // one exists.
  Complete(registry);
  const TypeInfo*& known = ContainersOf(registry, kind)[element];
  if (!known || !HandsOutItems(*known->container->element)) {
    auto type = std::make_shared<RunTimeType>(kind, types, Container());
    known = &type->info;
    registry.made.push_back(std::move(type));
  }
  return *known;
}

template <class... T>
constexpr auto Entries() {
  return std::array{Detail::Entry<T>()..., &AnyList, &AnyDictionary, &AnySequence, &AnyEnum};
}
template <class... T>
constexpr auto Containers() {
  return std::array{
      Detail::Entry<std::vector<T>>()..., Detail::Entry<Array<T>>()..., Detail::Entry<Dictionary<Text, T>>()...};
}

constexpr auto kBuiltIn = Entries<bool, char16_t, int8_t, uint8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t,
                                  uint64_t, float, double, Decimal, DateTime, TimeSpan, Text, Value, const TypeInfo*>();
constexpr auto kBuiltInContainers = Containers<int32_t, int64_t, float, double, Text, Value>();
constinit const Assembly system{
    .name = "mscorlib",
    .fullName = "mscorlib, Version=4.0.0.0, Culture=neutral, PublicKeyToken=b77a5c561934e089",
    .types = kBuiltIn,
    .containers = kBuiltInContainers};
const Registration registration(system);

}  // namespace

// Constant initialisation makes these four usable from other files' static initialisers. Each has
// a full name, so `FullName` returns it without touching the registry.
constinit const TypeInfo AnyList{.fullName = "System.Collections.IList", .kind = TypeKind::List};
constinit const TypeInfo AnyDictionary{.fullName = "System.Collections.IDictionary", .kind = TypeKind::Dictionary};
constinit const TypeInfo AnySequence{.fullName = "System.Collections.IEnumerable", .kind = TypeKind::Sequence};
constinit const TypeInfo AnyEnum{.fullName = "System.Enum", .kind = TypeKind::Class, .isAbstract = true};

void Add(const Assembly& assembly) {
  std::unique_lock lock(Get().mutex);
  Get().assemblies.push_back(&assembly);
}

void Remove(const Assembly& assembly) {
  Registry& registry = Get();
  std::unique_lock lock(registry.mutex);
  std::erase(registry.assemblies, &assembly);
  registry.indexed = 0;
  registry.byName.clear();
  registry.byClass.clear();
  // A type that comes later may lie where one of these lay.
  for (auto* containers : {&registry.lists, &registry.arrays, &registry.dictionaries}) {
    // Filtered instead of cleared: containers built at run time stand in no assembly's list, so
    // `Complete` could not bring them back.
    std::erase_if(*containers, [&](const auto& entry) { return entry.second->assembly == &assembly; });
  }
  std::erase_if(registry.dictionariesByKey, [&](const auto& entry) {
    // The type itself carries the assembly of its value, so the key has to be checked as well.
    return entry.first.first->assembly == &assembly || entry.first.second->assembly == &assembly;
  });
}

std::vector<const Assembly*> Assemblies() {
  std::shared_lock lock(Get().mutex);
  return Get().assemblies;
}

const TypeInfo* Find(std::string_view fullName) {
  if (const TypeInfo* type = Look(&Registry::byName, fullName)) return type;
  // The index covers `types`, not what `load` yields, so such assemblies are searched one by one.
  // The lock is free here, as `FullName` may need it.
  for (const Assembly* assembly : Assemblies()) {
    if (!assembly->load) continue;
    for (const TypeInfo* type : assembly->Types()) {
      if (type->FullName() == fullName) return type;
    }
  }
  return nullptr;
}

const TypeInfo* Find(const std::type_info& native) { return Look(&Registry::byClass, std::type_index(native)); }

const TypeInfo& Of(const std::type_info& native, const void* object) {
  // Dividing by 16 drops low address bits that alignment leaves with little variety: 0x5010 gives
  // 0x501, or 1281, and so bucket 257.
  std::atomic<Answer*>& bucket = answers[reinterpret_cast<uintptr_t>(&native) / 16 % std::size(answers)];
  for (const Answer* answer = bucket.load(std::memory_order_acquire); answer; answer = answer->next) {
    // Compares addresses, which is quicker than comparing classes. A second copy of the class data
    // gets an answer of its own that leads to the same type.
    if (answer->native == &native) return *answer->type;
  }
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  const TypeInfo* type = Find(native);
  if (!type) {
    // Another library may have its own copy of the class data.
    static auto& unmarked = *new Index<std::type_index, std::unique_ptr<Unmarked>>;
    auto& entry = unmarked[native];
    if (!entry) entry = std::make_unique<Unmarked>(native, object);
    type = &entry->info;
  }
  // The release store pairs with the acquire load above: a reader that sees the new head also sees
  // its fields. Writers hold the mutex, so a relaxed load of the old head is enough.
  bucket.store(new Answer{&native, type, bucket.load(std::memory_order_relaxed)}, std::memory_order_release);
  return *type;
}

const TypeInfo& ListOf(const TypeInfo& element) { return ContainerOf<std::vector<Value>>(TypeKind::List, {&element}); }
const TypeInfo& ArrayOf(const TypeInfo& element) { return ContainerOf<Array<Value>>(TypeKind::Array, {&element}); }
const TypeInfo& DictionaryOf(const TypeInfo& value) {
  return ContainerOf<Dictionary<Text, Value>>(TypeKind::Dictionary, {&TypeOf<Text>(), &value});
}
const TypeInfo& DictionaryOf(const TypeInfo& key, const TypeInfo& value) {
  if (&key == &TypeOf<Text>()) return DictionaryOf(value);
  Registry& registry = Get();
  std::unique_lock lock(registry.mutex);
  const TypeInfo*& known = registry.dictionariesByKey[{&key, &value}];
  if (!known) {
    auto type = std::make_shared<RunTimeType>(
        TypeKind::Dictionary, std::initializer_list<const TypeInfo*>{&key, &value}, Dictionary<Value, Value>());
    known = &type->info;
    registry.made.push_back(std::move(type));
  }
  return *known;
}

}  // namespace Engine::Types

namespace Engine {

std::string_view TypeInfo::FullName() const {
  if (!fullName.empty()) return fullName;
  Types::Registry& registry = Types::Get();
  {
    std::shared_lock lock(registry.mutex);
    // The view points into the map's string, which stays in place when the map grows.
    if (auto found = registry.names.find(this); found != registry.names.end()) return found->second;
  }
  // Made between the two locks because the arguments' names come from this same method.
  std::string name = Types::NameOfContainer(*this);
  std::unique_lock lock(registry.mutex);
  // If another thread was quicker, its string is kept and this one dropped, so views already
  // handed out remain valid.
  return registry.names.try_emplace(this, std::move(name)).first->second;
}

}  // namespace Engine
