#include "engine/hot/heap/peers.h"

#include "engine/core/exception.h"

namespace Engine::Hot {
namespace {

constexpr ptrdiff_t kLookCost = 24;
constexpr ptrdiff_t kDestructorCost = 256;

}  // namespace

Peers::~Peers() {
  for (const Entry& entry : _entries) {
    entry.peer->_object = nullptr;
    if (entry.IsShared() && entry.peer->KeepsMemory()) _space.Mark(entry.object);
  }
}

void Peers::Attach(Object& object, std::shared_ptr<Peer> peer) {
  uint32_t& place = _places[_space.NumberOf(&object)];
  if (place || peer->_object) throw InvalidOperationException("An object has one peer, and a peer one object.");
  _entries.push_back({&object, std::move(peer)});
  _entries.back().peer->_object = &object;
  place = static_cast<uint32_t>(_entries.size());
}

std::shared_ptr<Peer> Peers::Of(const Object& object) const {
  const uint32_t place = _places[_space.NumberOf(&object)];
  return place ? _entries[place - 1].peer : nullptr;
}

void Peers::BeginCycle() {
  _next = 0;
  _unshared.clear();
}

bool Peers::MarkShared(ptrdiff_t& credit) {
  while (_marker.Follow(credit)) {
    if (_next == _entries.size()) {
      if (!MarkSharedAgain()) return true;
      continue;
    }
    if (credit <= 0) break;
    credit -= kLookCost;
    const Entry& entry = _entries[_next++];
    if (_space.IsMarked(entry.object)) continue;
    if (entry.IsShared()) _marker.Mark(entry.object);
    else _unshared.push_back(&entry);
  }
  return false;
}

/// Between steps the host may have locked a weak handle to one that was passed over. So marking ends only with a look at
/// all of those in one go, which has to be nothing but a load for each.
bool Peers::MarkSharedAgain() {
  for (const Entry* entry : _unshared) {
    if (entry->IsShared()) [[unlikely]]
      _marker.Mark(entry->object);
  }
  return !_marker.IsDone();
}

bool Peers::Clear(ptrdiff_t& credit, std::vector<std::shared_ptr<Peer>>& dead) {
  // Backwards, so that what fills a gap has been looked at or is new.
  for (; _next > 0; --_next) {
    if (credit <= 0) return false;
    credit -= kLookCost;
    Entry& entry = _entries[_next - 1];
    if (_space.IsMarked(entry.object)) continue;
    credit -= kDestructorCost;
    entry.peer->_object = nullptr;
    dead.push_back(std::move(entry.peer));
    _places[_space.NumberOf(_entries.back().object)] = static_cast<uint32_t>(_next);
    _places[_space.NumberOf(entry.object)] = 0;
    entry = std::move(_entries.back());
    _entries.pop_back();
  }
  return true;
}

}  // namespace Engine::Hot
