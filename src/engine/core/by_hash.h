#pragma once

#include <bit>
#include <cstddef>
#include <utility>
#include <vector>

namespace Engine {

/// Finds things by a hash that several may have. So what belongs to an owner, such as its timers, is found without a look at
/// those of all others:
///
///     struct Timer {
///       ByHash<Timer>::Entry entry{*this};
///     };
///     timers.Add(timer.entry, owner.Hash());
///     timers.Visit(owner.Hash(), [](Timer& timer) { timer.isRemoved = true; });
///
/// The entries lie in the things themselves. So none is allocated, and a thing that is freed leaves by itself. Two owners
/// may have the same hash: whoever visits compares more, if that matters.
template <class T>
class ByHash {
 public:
  class Entry {
   public:
    explicit Entry(T& item) : _item(&item) {}
    Entry(const Entry&) = delete;
    ~Entry() { Leave(); }

    void Leave() {
      if (!_place) return;
      *_place = _next;
      if (_next) _next->_place = _place;
      _place = nullptr;
    }

   private:
    friend ByHash;
    T* _item;
    size_t _hash = 0;
    Entry* _next = nullptr;
    Entry** _place = nullptr;  // what points to this; null while it stands nowhere
  };

  ByHash() = default;
  ByHash(const ByHash&) = delete;
  ~ByHash() {
    for (Entry* entry : All()) entry->_place = nullptr;
  }

  void Add(Entry& entry, size_t hash) {
    if (_added++ == _chains.size()) Grow();
    entry.Leave();
    entry._hash = hash;
    Put(entry);
  }
  /// Calls `visit` for each thing with this hash, beginning with the one that was added last. `visit` adds nothing, and takes
  /// nothing away.
  void Visit(size_t hash, const auto& visit) const {
    if (_chains.empty()) return;
    for (const Entry* each = _chains[ChainOf(hash)]; each; each = each->_next) {
      if (each->_hash == hash) visit(*each->_item);
    }
  }

 private:
  size_t ChainOf(size_t hash) const {
    constexpr size_t kSpread = 0x9E3779B97F4A7C15;  // addresses have equal low bits
    return (hash * kSpread) >> (64 - std::countr_zero(_chains.size()));
  }
  void Put(Entry& entry) {
    Entry*& first = _chains[ChainOf(entry._hash)];
    entry._next = std::exchange(first, &entry);
    entry._place = &first;
    if (entry._next) entry._next->_place = &entry._next;
  }
  std::vector<Entry*> All() const {
    std::vector<Entry*> all;
    for (Entry* first : _chains) {
      for (Entry* each = first; each; each = each->_next) all.push_back(each);
    }
    return all;
  }
  /// Makes room for twice as many as there are. Those that have left since the last time don't count.
  void Grow() {
    const std::vector<Entry*> all = All();
    _added = all.size();
    _chains.assign(std::bit_ceil(2 * all.size() + 16), nullptr);
    for (size_t i = all.size(); i-- > 0;) Put(*all[i]);  // the last one of a hash stays its first
  }

  std::vector<Entry*> _chains;
  size_t _added = 0;  // since the chains were made, with those that were there then
};

}  // namespace Engine
