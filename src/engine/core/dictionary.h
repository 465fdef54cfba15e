#pragma once

#include <bit>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/core/arena.h"
#include "engine/core/exception.h"

namespace Engine {

/// A hash table that enumerates in insertion order. Replacing a value keeps its place; a key added after removals
/// takes the place of the most recently removed entry. Stored files depend on this order.
///
///     Dictionary<Text, int> counts{{"a", 1}};
///     counts["b"] = 2;
///     if (int* a = counts.Find("a")) ++*a;
///     for (auto& [key, value] : counts) ...
///
/// Look-ups take anything that hashes and compares like the key. References stay valid until the next addition.
template <class K, class V, class Hash = std::hash<K>>
class Dictionary {
 public:
  struct Entry {
    K key;
    V value;
  };

  Dictionary() = default;
  Dictionary(std::initializer_list<std::pair<K, V>> entries) {
    for (const auto& [key, value] : entries) Set(key, value);
  }
  Dictionary(const Dictionary&) = default;
  Dictionary(Dictionary&& other) noexcept { Swap(other); }
  Dictionary& operator=(Dictionary other) noexcept {
    Swap(other);
    return *this;
  }

  size_t Count() const noexcept { return _slots.size() - _freeCount; }
  bool IsEmpty() const noexcept { return Count() == 0; }

  template <class Q>
  V* Find(const Q& key) noexcept {
    int32_t index = IndexOf(key);
    return index < 0 ? nullptr : &_slots[index].entry.value;
  }
  template <class Q>
  const V* Find(const Q& key) const noexcept {
    return const_cast<Dictionary*>(this)->Find(key);
  }
  template <class Q>
  bool Has(const Q& key) const noexcept {
    return IndexOf(key) >= 0;
  }
  /// The value of a key, or a default one when the key is missing.
  template <class Q>
  V Get(const Q& key, V fallback = V()) const {
    const V* value = Find(key);
    return value ? *value : fallback;
  }

  /// Adds a default value when the key is new.
  V& operator[](K key) { return _slots[Place(std::move(key))].entry.value; }
  void Set(K key, V value) { _slots[Place(std::move(key))].entry.value = std::move(value); }
  /// Adds a key. When it is there already, it changes nothing and returns false.
  bool Add(K key, V value) {
    if (Has(key)) return false;
    Set(std::move(key), std::move(value));
    return true;
  }
  /// Fills an empty table with these entries. Their keys must all be different, which isn't checked.
  void TakeNew(std::span<Entry> entries) {
    _slots.reserve(entries.size());
    for (Entry& entry : entries) _slots.push_back(Slot{-1, std::move(entry)});
    if (entries.size() > kSmall) Rehash(entries.size());
  }
  template <class Q>
  bool Remove(const Q& key) {
    int32_t index = IndexOf(key);
    if (index < 0) return false;
    Slot& slot = _slots[index];
    if (!_buckets.empty()) {
      int32_t* link = &BucketOf(key);
      while (*link != index) link = &_slots[*link].next;
      *link = slot.next;
    }
    // destroyed last, because that may change this table
    [[maybe_unused]] Entry removed = std::exchange(slot.entry, Entry{});
    slot.next = kFreeBase - _firstFree;
    _firstFree = index;
    ++_freeCount;
    return true;
  }
  void Clear() { *this = Dictionary(); }
  void Reserve(size_t count) {
    _slots.reserve(count);
    if (count > kSmall && count > _buckets.size()) Rehash(count);
  }

  std::vector<K> Keys() const {
    std::vector<K> keys;
    keys.reserve(Count());
    for (const auto& [key, value] : *this) keys.push_back(key);
    return keys;
  }

  /// Walks the entries without an iterator: start with cursor 0, until it gives null.
  Entry* Next(size_t& cursor) {
    while (cursor < _slots.size() && _slots[cursor].next < -1) ++cursor;
    return cursor < _slots.size() ? &_slots[cursor++].entry : nullptr;
  }

  template <class Owner, class Item>
  class Iterator {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Entry;
    using difference_type = ptrdiff_t;
    using pointer = Item*;
    using reference = Item&;

    Iterator() = default;
    Iterator(Owner* owner, size_t index) : _owner(owner), _index(index) { SkipFree(); }
    Item& operator*() const { return _owner->_slots[_index].entry; }
    Item* operator->() const { return &**this; }
    Iterator& operator++() {
      ++_index;
      SkipFree();
      return *this;
    }
    Iterator operator++(int) {
      Iterator before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a._index == b._index; }

   private:
    void SkipFree() {
      while (_index < _owner->_slots.size() && _owner->_slots[_index].next < -1) ++_index;
    }
    Owner* _owner = nullptr;
    size_t _index = 0;
  };

  auto begin() { return Iterator<Dictionary, Entry>(this, 0); }
  auto end() { return Iterator<Dictionary, Entry>(this, _slots.size()); }
  auto begin() const { return Iterator<const Dictionary, const Entry>(this, 0); }
  auto end() const { return Iterator<const Dictionary, const Entry>(this, _slots.size()); }

 private:
  // In a slot that is in use, `next` is the next slot of the same bucket, or -1. In a free one it is `kFreeBase` minus
  // the next free slot.
  static constexpr int32_t kFreeBase = -3;
  // Up to this number of keys a table has no buckets, because comparing all keys is faster than hashing.
  static constexpr size_t kSmall = 16;
  struct Slot {
    int32_t next;
    Entry entry;
  };

  void Swap(Dictionary& other) noexcept {
    std::swap(_buckets, other._buckets);
    std::swap(_slots, other._slots);
    std::swap(_firstFree, other._firstFree);
    std::swap(_freeCount, other._freeCount);
  }

  /// Pointers and many numbers end in the same bits and are their own hash, so those are mixed first.
  template <class Q>
  int32_t& BucketOf(const Q& key) noexcept {
    uint64_t mixed = Hash()(key) * 0x9E37'79B9'7F4A'7C15;
    return _buckets[mixed >> 32 & (_buckets.size() - 1)];
  }

  template <class Q>
  int32_t IndexOf(const Q& key) const noexcept {
    if (_buckets.empty()) {
      for (size_t i = 0; i < _slots.size(); ++i) {
        if (_slots[i].next >= -1 && _slots[i].entry.key == key) return static_cast<int32_t>(i);
      }
      return -1;
    }
    int32_t index = const_cast<Dictionary*>(this)->BucketOf(key);
    while (index >= 0 && !(_slots[index].entry.key == key)) index = _slots[index].next;
    return index;
  }

  int32_t Place(K key) {
    if (int32_t index = IndexOf(key); index >= 0) return index;
    size_t count = Count() + 1;
    if (count > kSmall && count > _buckets.size()) Rehash(count);
    int32_t unchained = -1;
    int32_t& bucket = _buckets.empty() ? unchained : BucketOf(key);
    int32_t index = _firstFree;
    if (index >= 0) {
      _firstFree = kFreeBase - _slots[index].next;
      --_freeCount;
      _slots[index].entry.key = std::move(key);
      _slots[index].next = bucket;
    } else {
      index = static_cast<int32_t>(_slots.size());
      _slots.push_back(Slot{bucket, Entry{std::move(key), V()}});
    }
    bucket = index;
    return index;
  }

  void Rehash(size_t count) {
    _buckets.assign(std::bit_ceil(count), -1);
    for (size_t i = 0; i < _slots.size(); ++i) {
      if (_slots[i].next < -1) continue;
      int32_t& bucket = BucketOf(_slots[i].entry.key);
      _slots[i].next = bucket;
      bucket = static_cast<int32_t>(i);
    }
  }

  std::vector<int32_t> _buckets;
  std::vector<Slot, ArenaOrHeapAllocator<Slot>> _slots;
  int32_t _firstFree = -1;
  uint32_t _freeCount = 0;
};

}  // namespace Engine
