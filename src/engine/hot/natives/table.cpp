#include <algorithm>

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/plain_equality.h"

/// The structure of the library's `Table<K, V>`.
///
/// Buckets and entries are replaced only together, and no link ever leads beyond its entries: that holds between any two
/// natives, whichever thread runs. Two tables can come to share their arrays through `MemberwiseClone`, and then tie
/// each other's chains into rings; so no walk takes more steps than there are entries.
namespace Engine::Hot {
namespace {

constexpr int32_t kFree = -1;
constexpr int32_t kLargestCapacity = 1 << 29;
constexpr int32_t kBucketsPerEntry = 2;

struct Entry {
  int32_t hash;
  int32_t next;

  void* Key() { return this + 1; }
};

Class& KeyClass(Method& method) { return *method.owner->arguments[0]; }
Class& ClassOfField(Method& method, std::string_view name) { return *method.owner->FindField(name)->type; }

struct Table {
  ArrayObject* buckets;
  ArrayObject* entries;
  Object* comparer;
  int32_t count, used;
  uint32_t version;
  int32_t free;
  uint32_t entrySize;

  size_t UsedSize() const { return size_t{entrySize} * used; }
  int32_t Capacity() const { return entries ? entries->length : 0; }
  Entry& At(int32_t slot) { return *entries->At<Entry>(sizeof(ArrayObject) + size_t{entrySize} * slot); }
  int32_t& Bucket(int32_t hash) { return buckets->At<int32_t>(sizeof(ArrayObject))[hash & (buckets->length - 1)]; }

  void Link(int32_t slot, Entry& entry) { entry.next = std::exchange(Bucket(entry.hash), slot + 1); }

  /// Into empty buckets.
  void LinkAll() {
    for (int32_t slot = 0; slot < used; ++slot) {
      if (Entry& entry = At(slot); entry.hash != kFree) Link(slot, entry);
    }
  }
};

int32_t HashOf(auto key) { return static_cast<int32_t>(key.Hash() & INT32_MAX); }

void Grow(Thread& thread, Method& method, Table* table, int32_t capacity) {
  if (capacity <= table->Capacity()) return;
  if (capacity > kLargestCapacity) throw OutOfMemoryException("The hash table is too large.");
  const int64_t length = std::bit_ceil<uint32_t>(std::max(capacity, 4));
  Heap& heap = *thread.runtime.heap;
  ArrayObject* old = table->entries;
  ArrayObject* entries = heap.NewArray(old ? *old->type : ClassOfField(method, "Entries"), length);
  ArrayObject* buckets =
      heap.NewArray(old ? *table->buckets->type : ClassOfField(method, "_buckets"), length * kBucketsPerEntry);
  if (old) std::memcpy(entries->Data(), old->Data(), table->UsedSize());
  heap.Overwriting(*method.owner, table);
  table->entries = entries;
  table->buckets = buckets;
  table->entrySize = entries->type->element->GetLayout().size;
  table->LinkAll();
}

/// Links a slot for a key that the caller is about to write.
[[gnu::always_inline]] inline int32_t Claim(Thread& thread, Method& method, Table& table, int32_t hash) {
  int32_t slot = table.free - 1;
  if (slot >= 0) {
    table.free = table.At(slot).next;
  } else {
    if (table.used == table.Capacity()) [[unlikely]]
      Grow(thread, method, &table, table.used + 1);
    slot = table.used++;
  }
  Entry& entry = table.At(slot);
  thread.runtime.heap->Overwriting(KeyClass(method), entry.Key());
  entry.hash = hash;
  table.Link(slot, entry);
  ++table.count;
  ++table.version;
  return slot;
}

int32_t Append(Thread& thread, Method& method, Table* table, const void* key, int32_t hash) {
  const int32_t slot = Claim(thread, method, *table, hash & INT32_MAX);
  thread.runtime.heap->Copy(KeyClass(method), table->At(slot).Key(), key);
  return slot;
}

template <class Key>
[[gnu::noinline]] int32_t AppendPlain(Thread& thread, Method& method, Table& table, Key key) {
  if constexpr (std::is_same_v<Key, Keys::Identity>) {
    if (key.object && HasOwnEquality(*key.object->type)) return -1;
  }
  const int32_t slot = Claim(thread, method, table, HashOf(key));
  *static_cast<Key*>(table.At(slot).Key()) = key;
  return slot;
}

template <class Key>
int32_t Find(Table* table, Key key) {
  if (!table->entries) return -1;
  const int32_t hash = HashOf(key);
  int32_t link = table->Bucket(hash);
  for (int32_t steps = table->used; link; --steps) {
    Entry& entry = table->At(link - 1);
    if (entry.hash == hash && *static_cast<Key*>(entry.Key()) == key) [[likely]]
      return link - 1;
    if (!steps) break;
    link = entry.next;
  }
  return -1;
}

template <class Key>
int32_t FindOrAppend(Thread& thread, Method& method, Table* table, Key key) {
  const int32_t slot = Find(table, key);
  return slot >= 0 ? slot : AppendPlain(thread, method, *table, key);
}

NativeBody HasPlainKeys(Method& method) {
  return ForKey(KeyClass(method), Always<false>(method), [&](auto) { return Always<true>(method); });
}

NativeBody FindPlain(Method& method) {
  return ForKey(KeyClass(method), Always<-1>(method), []<class Key>(Key) { return Leaf<Find<Key>>; });
}

NativeBody PlacePlain(Method& method) {
  return ForKey(KeyClass(method), Always<-1>(method), []<class Key>(Key) { return Native<FindOrAppend<Key>>; });
}

void RemoveAt(Thread& thread, Table* table, int32_t slot) {
  if (slot < 0 || slot >= table->used) return;
  Entry& entry = table->At(slot);
  if (entry.hash == kFree) return;
  int32_t* link = &table->Bucket(entry.hash);
  for (int32_t steps = table->used; *link != slot + 1; link = &table->At(*link - 1).next) {
    if (!*link || !steps--) return;
  }
  *link = entry.next;
  thread.runtime.heap->Overwriting(*table->entries->type->element, &entry);
  std::memset(entry.Key(), 0, table->entrySize - sizeof entry);
  entry = {kFree, std::exchange(table->free, slot + 1)};
  --table->count;
  ++table->version;
}

void Clear(Thread& thread, Table* table) {
  if (!table->used) return;
  thread.runtime.heap->Overwriting(*table->entries->type->element, table->entries->Data(), table->used);
  std::memset(table->entries->Data(), 0, table->UsedSize());
  std::ranges::fill(table->buckets->Items<int32_t>(), 0);
  table->count = table->used = table->free = 0;
  ++table->version;
}

void Rehash(Table* table, ArrayObject* hashes) {
  if (!table->used) return;
  for (int32_t slot = 0; slot < std::min(table->used, hashes->length); ++slot) {
    if (Entry& entry = table->At(slot); entry.hash != kFree) entry.hash = hashes->Data<int32_t>()[slot];
  }
  std::ranges::fill(table->buckets->Items<int32_t>(), 0);
  table->LinkAll();
}

const Natives table(
    "System.Collections.Generic.Table`2",
    {
        {"HasPlainKeys", Chosen(HasPlainKeys)},
        {"FindPlain", Chosen(FindPlain)},
        {"PlacePlain", Chosen(PlacePlain)},
        {"Append", Native<Append>},
        {"RemoveAt", Native<RemoveAt>},
        {"Clear", Native<Clear>},
        {"Grow", Native<Grow>},
        {"Rehash", Native<Rehash>},
    });

}  // namespace
}  // namespace Engine::Hot
