#pragma once

#include "engine/hot/border/crossing.h"

/// What the ways of arrays and of the other containers share.
namespace Engine::Hot {

inline std::byte* ItemOf(ArrayObject& array, size_t index) { return array.Data() + index * ElementSize(*array.type); }

inline Value Hold(const TypeInfo& type, std::shared_ptr<void> container) {
  Value value;
  value.SetShared(type, std::move(container));
  return value;
}

inline void StoreIn(const Storage& storage, void* slot, const Value& value) {
  if (!storage.store) throw NotSupportedException(fmt::format("A {} can't be assigned.", storage.type->FullName()));
  storage.store(slot, value);
}

/// Whether items of the host and of hot code are the same bytes.
inline bool LiesAlike(Runtime& runtime, const Storage& storage, Class& type) {
  return IsPlain(storage) && &runtime.border->ClassOf(*storage.type) == &type;
}

/// A new container of the host with copies of all items.
std::shared_ptr<void> ExportItems(Thread& thread, ArrayObject& items, const ContainerInfo& container);
void ImportItems(Thread& thread, ArrayObject& array, const Value& container, Sharing sharing);

}  // namespace Engine::Hot
