#include "engine/core/temporary.h"
#include "engine/hot/border/crossing.h"

/// Arrays, lists and dictionaries. Arrays are always copied. The other two are shared where the host points to them or
/// has them in a field, and copied where it takes or gives them by value.
///
/// Where it takes *any* value it gets a copy, too, for sharing would slow a list down for good and hide its items from
/// the collector. That copy comes back as the original, whatever was done to it.
namespace Engine::Hot {
namespace {

constexpr std::string_view kList = "System.Collections.Generic.List`1";
constexpr std::string_view kDictionary = "System.Collections.Generic.Dictionary`2";

/// Stands as the deleter in the pointer to such a copy.
struct Snapshot {
  std::shared_ptr<void> container;
  Value original;

  void operator()(void*) { *this = {}; }
};

Value Hold(const TypeInfo& type, std::shared_ptr<void> container) {
  Value value;
  value.SetShared(type, std::move(container));
  return value;
}

Value HoldCopy(Runtime& runtime, const TypeInfo& type, std::shared_ptr<void> copy, Object& of, const Storage* wanted) {
  if (!TakesAnything(wanted)) return Hold(type, std::move(copy));
  void* container = copy.get();
  return Hold(type, std::shared_ptr<void>(container, Snapshot{std::move(copy), runtime.guests->HostSide(of)}));
}

Object* OriginalOf(Runtime& runtime, const Value& container) {
  const std::shared_ptr<void> shared = container.Shared();
  const Snapshot* snapshot = std::get_deleter<Snapshot>(shared);
  return snapshot && snapshot->container.get() == shared.get() ? runtime.guests->Behind(snapshot->original) : nullptr;
}

std::byte* ItemOf(ArrayObject& array, size_t index) {
  return array.Data() + index * array.type->element->GetLayout().size;
}

bool LiesAlike(Runtime& runtime, const Storage& storage, Class& type) {
  return IsPlain(storage) && storage.type->kind != TypeKind::Bool && &runtime.border->ClassOf(*storage.type) == &type;
}

void StoreIn(const Storage& storage, void* slot, const Value& value) {
  if (!storage.store) throw NotSupportedException(fmt::format("A {} can't be assigned.", storage.type->FullName()));
  storage.store(slot, value);
}

std::shared_ptr<void> ExportItems(Thread& thread, ArrayObject& items, const ContainerInfo& container) {
  std::shared_ptr<void> made = container.make(items.length);
  const Storage& storage = *container.element;
  Class& type = *items.type->element;
  if (LiesAlike(thread.runtime, storage, type)) {
    if (items.length > 0) std::memcpy(container.at(made.get(), 0), items.Data(), size_t{storage.size} * items.length);
    return made;
  }
  for (int32_t i = 0; i < items.length; ++i)
    StoreIn(
        storage, container.at(made.get(), i), thread.runtime.border->ToValue(thread, type, ItemOf(items, i), &storage));
  return made;
}

/// A key as the host's table takes it.
class Key : public Temporary {
 public:
  Key(Thread& thread, const ContainerInfo& table, Class& type, const void* place) {
    Fill(*table.key, thread.runtime.border->ToValue(thread, type, place, table.key));
  }
};

void SetEntry(Thread& thread, const ContainerInfo& container, void* table, std::span<Class* const> types,
              const void* key, const void* value) {
  const Key converted(thread, container, *types[0], key);
  Temporary item;  // one that doesn't fit must leave the table as it was
  const Value given = thread.runtime.border->ToValue(thread, *types[1], value, container.element);
  item.Fill(*container.element, given);
  StoreIn(*container.element, container.add(table, converted.Place()), given);
}

std::shared_ptr<void> CopyOut(Thread& thread, Object& collection, Class& standard, const ContainerInfo& container) {
  auto itemsBy = [&](std::string_view glue, std::string_view name) {
    return Invoke<ArrayObject*>(thread, Glue(thread.runtime, glue, name, standard.arguments), &collection);
  };
  if (!container.key) return ExportItems(thread, *Rooted(thread, itemsBy("Border.Lists`1", "Items")), container);
  const Rooted pairs(thread, itemsBy("Border.Tables`2", "Pairs"));
  const auto fields = pairs->type->element->Fields();
  std::shared_ptr<void> made = container.make(0);
  for (int32_t i = 0; i < pairs->length; ++i) {
    const std::byte* pair = ItemOf(*pairs, i);
    SetEntry(thread, container, made.get(), standard.arguments, pair + fields[0].offset, pair + fields[1].offset);
  }
  return made;
}

Object*& FieldOf(Object& object, Class& type, std::string_view name) {
  return *object.At<Object*>(type.FindField(name)->offset);
}

/// The `HostList<T>` or `HostTable<K, V>` for a container.
Object* NewHost(Runtime& runtime, Class& standard, const Value& container) {
  Object* host = runtime.heap->New(*standard.FindField("_host")->type);
  runtime.Part<Proxies>().Attach(*host, container, container.Instance());
  return host;
}

Object* Share(Thread& thread, const Value& container, Class& standard) {
  Runtime& runtime = thread.runtime;
  Object* known = runtime.Part<Proxies>().Find(container.Instance(), [&](Proxy& proxy, Object& host) {
    return proxy.value == container && FieldOf(host, *host.type, "Owner");
  });
  if (known) return FieldOf(*known, *known->type, "Owner");
  const std::string_view glue = container.Type()->container->key ? "Border.Tables`2" : "Border.Lists`1";
  return Invoke<Object*>(
      thread, Glue(runtime, glue, "Over", standard.arguments), NewHost(runtime, standard, container));
}

/// The keys or the items. All are read before any is converted, for that may run code that changes the container.
std::vector<Value> Contents(const Value& container, bool areKeys) {
  const ContainerInfo& info = *container.Type()->container;
  std::vector<Value> values;
  const void* key = nullptr;
  for (size_t cursor = 0; void* item = info.next(container.Instance(), cursor, key);)
    values.push_back(areKeys ? Loaded(*info.key, key) : Loaded(*info.element, item));
  return values;
}

void FillItems(Thread& thread, ArrayObject& array, std::span<const Value> values, const Storage& storage) {
  // Only where any value may stand, or a pointer, can the host mean a container that it goes on using.
  const bool isShared = storage.type->kind == TypeKind::Object || storage.isPointer;
  for (size_t i = 0; i < std::min<size_t>(values.size(), array.length); ++i)
    Import(thread, *array.type->element, values[i], ItemOf(array, i), isShared ? Sharing::Shared : Sharing::Sole);
}

void FillItems(Thread& thread, ArrayObject& array, const Value& container) {
  const ContainerInfo& info = *container.Type()->container;
  if (!LiesAlike(thread.runtime, *info.element, *array.type->element))
    return FillItems(thread, array, Contents(container, false), *info.element);
  const size_t count = std::min<size_t>(info.count(container.Instance()), array.length);
  if (count > 0) std::memcpy(array.Data(), info.at(container.Instance(), 0), count * info.element->size);
}

Object* CopyIn(Thread& thread, const Value& container, Class& type) {
  Runtime& runtime = thread.runtime;
  const ContainerInfo& info = *container.Type()->container;
  const auto count = static_cast<int64_t>(info.count(container.Instance()));
  auto arrayOf = [&](Class& element) { return runtime.heap->NewArray(runtime.loader->ArrayOf(element), count); };
  if (!info.key) {
    const bool isArray = type.form == Class::Form::Array;
    const Rooted items(thread, arrayOf(isArray ? *type.element : *type.arguments[0]));
    FillItems(thread, *items, container);
    return isArray ? items.Get()
                   : Invoke<Object*>(thread, Glue(runtime, "Border.Lists`1", "Of", type.arguments), items.Get());
  }
  const Rooted keys(thread, arrayOf(*type.arguments[0])), items(thread, arrayOf(*type.arguments[1]));
  const std::vector<Value> given = Contents(container, false);
  FillItems(thread, *keys, Contents(container, true), *info.key);
  FillItems(thread, *items, given, *info.element);
  return Invoke<Object*>(thread, Glue(runtime, "Border.Tables`2", "Of", type.arguments), keys.Get(), items.Get());
}

bool IsOfKind(Class& type, TypeKind kind) {
  if (kind == TypeKind::Array) return type.form == Class::Form::Array && type.rank == 0;
  return StandardBase(type, kind == TypeKind::List ? kList : kDictionary) == &type;
}

/// The container behind a `HostList<T>` or a `HostTable<K, V>`.
struct Hosted {
  Hosted(Thread& thread, Object* host)
      : value(Proxy::Of(*thread.runtime.heap, *host)->value),
        info(*value.Type()->container),
        types(host->type->arguments) {}

  void* At(int32_t index) const {
    if (static_cast<size_t>(index) >= info.count(value.Instance())) throw ArgumentOutOfRangeException("index");
    return info.at(value.Instance(), index);
  }
  void Give(Thread& thread, const Value& item, void* place) const {
    Import(thread, *types.back(), item, place, SharingOf(*info.element));
  }

  const Value& value;
  const ContainerInfo& info;
  std::span<Class* const> types;
};

int32_t Count(Thread& thread, Object* self) {
  const Hosted hosted(thread, self);
  return static_cast<int32_t>(hosted.info.count(hosted.value.Instance()));
}

void LoadItem(Thread& thread, Object* self, int32_t index, void* item) {
  const Hosted list(thread, self);
  list.Give(thread, Loaded(*list.info.element, list.At(index)), item);
}

void StoreItem(Thread& thread, Object* self, int32_t index, void* item) {
  const Hosted list(thread, self);
  const Value value = thread.runtime.border->ToValue(thread, *list.types[0], item, list.info.element);
  StoreIn(*list.info.element, list.At(index), value);
}

void Resize(Thread& thread, Object* self, int32_t count) {
  const Hosted list(thread, self);
  if (count < 0) throw ArgumentOutOfRangeException("count");
  if (size_t{list.info.element->size} * count > thread.runtime.options.heapLimit) throw OutOfMemoryException();
  list.info.resize(list.value.Instance(), count);
}

bool Find(Thread& thread, Object* self, void* key, void* item) {
  const Hosted table(thread, self);
  const void* found = table.info.find(table.value.Instance(), Key(thread, table.info, *table.types[0], key).Place());
  if (found) table.Give(thread, Loaded(*table.info.element, found), item);
  return found;
}

void StoreEntry(Thread& thread, Object* self, void* key, void* item) {
  const Hosted table(thread, self);
  SetEntry(thread, table.info, table.value.Instance(), table.types, key, item);
}

bool Erase(Thread& thread, Object* self, void* key) {
  const Hosted table(thread, self);
  return table.info.remove(table.value.Instance(), Key(thread, table.info, *table.types[0], key).Place());
}

bool Next(Thread& thread, Object* self, size_t* cursor, void* key, void* item) {
  const Hosted table(thread, self);
  const void* foundKey = nullptr;
  const void* found = table.info.next(table.value.Instance(), *cursor, foundKey);
  if (!found) return false;
  const Value value = Loaded(*table.info.element, found);
  Import(thread, *table.types[0], Loaded(*table.info.key, foundKey), key, Sharing::Shared);
  table.Give(thread, value, item);
  return true;
}

const Natives lists("System.Collections.Generic.HostList`1",
                    {{"get_Count", Native<Count>},
                     {"Load", Native<LoadItem>},
                     {"Store", Native<StoreItem>},
                     {"Resize", Native<Resize>}});
const Natives tables("System.Collections.Generic.HostTable`2",
                     {{"get_Count", Native<Count>},
                      {"Find", Native<Find>},
                      {"Store", Native<StoreEntry>},
                      {"Erase", Native<Erase>},
                      {"Next", Native<Next>}});

}  // namespace

Value ExportArray(Thread& thread, ArrayObject& array, const Storage* wanted) {
  const bool isAsked = wanted && wanted->type->kind == TypeKind::Array && wanted->type->container;
  const TypeInfo& type = isAsked ? *wanted->type : thread.runtime.border->TypeOf(*array.type);
  return HoldCopy(thread.runtime, type, ExportItems(thread, array, *type.container), array, wanted);
}

void CopyBack(Thread& thread, const Value& exported, ArrayObject& array) { FillItems(thread, array, exported); }

Value ExportCollection(Thread& thread, Object& collection, Class& standard, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  const bool isAsked = wanted && wanted->type->container && wanted->type->kind != TypeKind::Array &&
                       IsOfKind(standard, wanted->type->kind);
  Object* host = FieldOf(collection, standard, "_host");
  if (host) {
    const Value& shared = Proxy::Of(*runtime.heap, *host)->value;
    if (!isAsked || shared.Type() == wanted->type) return shared;
  }
  const TypeInfo* type = isAsked ? wanted->type : &runtime.border->TypeOf(standard);
  if (host || !isAsked || !wanted->isPointer)
    return HoldCopy(runtime, *type, CopyOut(thread, collection, standard, *type->container), collection, wanted);

  const Value shared = type->Create();
  const std::string_view glue = type->container->key ? "Border.Tables`2" : "Border.Lists`1";
  Invoke(thread, Glue(runtime, glue, "Move", standard.arguments), &collection, NewHost(runtime, standard, shared));
  return shared;
}

Object* ImportContainer(Thread& thread, const Value& container, Class& wanted, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  if (Object* original = OriginalOf(runtime, container)) return original;
  const TypeKind kind = container.Type()->kind;
  Class& own = runtime.border->ClassOf(*container.Type());
  if (!wanted.Accepts(own) && IsOfKind(wanted, kind)) return CopyIn(thread, container, wanted);
  if (kind == TypeKind::Array || sharing == Sharing::Sole) return CopyIn(thread, container, own);
  return Share(thread, container, own);
}

}  // namespace Engine::Hot
