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

struct Shape {
  PlainEquality equality;
  uint16_t stride;
};

Class& KeyClass(Method& method) { return *method.owner->arguments[0]; }
Class& ClassOfField(Method& method, std::string_view name) { return *method.owner->FindField(name)->type; }

[[gnu::noinline]] Shape WorkOutShape(Method& method) {
  const uint32_t stride = ClassOfField(method, "Entries").element->GetLayout().size;
  if (stride > UINT16_MAX) throw NotSupportedException("The entries of a hash table can't be larger than 64 KB.");
  return {EqualityOf(KeyClass(method)), static_cast<uint16_t>(stride)};
}

Shape ShapeOf(Method& method) {
  return Remembered(method, [&] { return WorkOutShape(method); });
}

struct Table {
  ArrayObject* buckets;
  ArrayObject* entries;
  Object* comparer;
  int32_t count, used;
  uint32_t version;
  int32_t free;

  int32_t Capacity() const { return entries ? entries->length : 0; }
  Entry& At(int32_t slot, Shape shape) {
    return *entries->At<Entry>(sizeof(ArrayObject) + size_t{shape.stride} * slot);
  }
  int32_t& Bucket(int32_t hash) { return buckets->At<int32_t>(sizeof(ArrayObject))[hash & (buckets->length - 1)]; }

  void Link(int32_t slot, Entry& entry) { entry.next = std::exchange(Bucket(entry.hash), slot + 1); }

  /// Into empty buckets.
  void LinkAll(Shape shape) {
    for (int32_t slot = 0; slot < used; ++slot) {
      if (Entry& entry = At(slot, shape); entry.hash != kFree) Link(slot, entry);
    }
  }

  template <class Key>
  int32_t Find(Key key, int32_t hash, Shape shape) {
    if (!entries) return -1;
    for (int32_t link = Bucket(hash), steps = used; link && steps; --steps) {
      Entry& entry = At(link - 1, shape);
      if (entry.hash == hash && key.Equals(entry.Key())) return link - 1;
      link = entry.next;
    }
    return -1;
  }
};

int32_t HashOf(auto key) { return static_cast<int32_t>(key.Hash() & INT32_MAX); }

void Grow(Thread& thread, Method& method, Table* table, int32_t capacity) {
  if (capacity <= table->Capacity()) return;
  if (capacity > kLargestCapacity) throw OutOfMemoryException("The hash table is too large.");
  const int64_t length = std::bit_ceil<uint32_t>(std::max(capacity, 4));
  const Shape shape = ShapeOf(method);
  Heap& heap = *thread.runtime.heap;
  ArrayObject* old = table->entries;
  ArrayObject* entries = heap.NewArray(old ? *old->type : ClassOfField(method, "Entries"), length);
  ArrayObject* buckets =
      heap.NewArray(old ? *table->buckets->type : ClassOfField(method, "_buckets"), length * kBucketsPerEntry);
  if (old) std::memcpy(entries->Data(), old->Data(), size_t{shape.stride} * table->used);
  heap.Overwriting(*method.owner, table);
  table->entries = entries;
  table->buckets = buckets;
  table->LinkAll(shape);
}

/// Links a slot for a key that the caller is about to write.
[[gnu::always_inline]] inline int32_t Claim(Thread& thread, Method& method, Table& table, int32_t hash, Shape shape) {
  int32_t slot = table.free - 1;
  if (slot >= 0) {
    table.free = table.At(slot, shape).next;
  } else {
    if (table.used == table.Capacity()) [[unlikely]]
      Grow(thread, method, &table, table.used + 1);
    slot = table.used++;
  }
  Entry& entry = table.At(slot, shape);
  thread.runtime.heap->Overwriting(KeyClass(method), entry.Key());
  entry.hash = hash;
  table.Link(slot, entry);
  ++table.count;
  ++table.version;
  return slot;
}

int32_t Append(Thread& thread, Method& method, Table* table, const void* key, int32_t hash) {
  const Shape shape = ShapeOf(method);
  const int32_t slot = Claim(thread, method, *table, hash & INT32_MAX, shape);
  thread.runtime.heap->Copy(KeyClass(method), table->At(slot, shape).Key(), key);
  return slot;
}

template <class Key>
[[gnu::noinline]] int32_t AppendPlain(Thread& thread, Method& method, Table& table, Key key, int32_t hash) {
  if constexpr (std::is_same_v<Key, Keys::Identity>) {
    if (key.object && HasOwnEquality(*key.object->type)) return -1;
  }
  const Shape shape = ShapeOf(method);
  const int32_t slot = Claim(thread, method, table, hash, shape);
  void* place = table.At(slot, shape).Key();
  if constexpr (std::is_same_v<Key, Keys::Bytes>) std::memcpy(place, key.bytes.data(), key.bytes.size());
  else std::memcpy(place, &key, sizeof key);
  return slot;
}

bool HasPlainKeys(Method& method) { return ShapeOf(method).equality.form != PlainEquality::Form::None; }

int32_t FindPlain(Method& method, Table* table, const void* place) {
  const Shape shape = ShapeOf(method);
  return WithKey(shape.equality, place, [&](auto key) { return table->Find(key, HashOf(key), shape); });
}

int32_t PlacePlain(Thread& thread, Method& method, Table* table, const void* place) {
  const Shape shape = ShapeOf(method);
  return WithKey(shape.equality, place, [&](auto key) {
    const int32_t hash = HashOf(key), slot = table->Find(key, hash, shape);
    return slot >= 0 ? slot : AppendPlain(thread, method, *table, key, hash);
  });
}

void RemoveAt(Thread& thread, Method& method, Table* table, int32_t slot) {
  const Shape shape = ShapeOf(method);
  if (slot < 0 || slot >= table->used) return;
  Entry& entry = table->At(slot, shape);
  if (entry.hash == kFree) return;
  int32_t* link = &table->Bucket(entry.hash);
  for (int32_t steps = table->used; *link != slot + 1; link = &table->At(*link - 1, shape).next) {
    if (!*link || !steps--) return;
  }
  *link = entry.next;
  thread.runtime.heap->Overwriting(*table->entries->type->element, &entry);
  std::memset(entry.Key(), 0, shape.stride - sizeof entry);
  entry = {kFree, std::exchange(table->free, slot + 1)};
  --table->count;
  ++table->version;
}

void Clear(Thread& thread, Method& method, Table* table) {
  if (!table->used) return;
  thread.runtime.heap->Overwriting(*table->entries->type->element, table->entries->Data(), table->used);
  std::memset(table->entries->Data(), 0, size_t{ShapeOf(method).stride} * table->used);
  std::ranges::fill(table->buckets->Items<int32_t>(), 0);
  table->count = table->used = table->free = 0;
  ++table->version;
}

void Rehash(Method& method, Table* table, ArrayObject* hashes) {
  if (!table->used) return;
  const Shape shape = ShapeOf(method);
  for (int32_t slot = 0; slot < std::min(table->used, hashes->length); ++slot) {
    if (Entry& entry = table->At(slot, shape); entry.hash != kFree) entry.hash = hashes->Data<int32_t>()[slot];
  }
  std::ranges::fill(table->buckets->Items<int32_t>(), 0);
  table->LinkAll(shape);
}

const Natives table(
    "System.Collections.Generic.Table`2",
    {
        {"HasPlainKeys", Native<HasPlainKeys>},
        {"FindPlain", Native<FindPlain>},
        {"PlacePlain", Native<PlacePlain>},
        {"Append", Native<Append>},
        {"RemoveAt", Native<RemoveAt>},
        {"Clear", Native<Clear>},
        {"Grow", Native<Grow>},
        {"Rehash", Native<Rehash>},
    });

}  // namespace
}  // namespace Engine::Hot
