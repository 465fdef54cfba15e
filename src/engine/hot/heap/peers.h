#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "engine/hot/heap/heap.h"
#include "engine/hot/heap/marker.h"

namespace Engine::Hot {

/// The peers of a heap's objects, and their part in a cycle.
class Peers {
 public:
  Peers(Space& space, Marker& marker) : _space(space), _marker(marker), _places(space.MostCells()) {}
  ~Peers();

  void Attach(Object& object, std::shared_ptr<Peer> peer);
  std::shared_ptr<Peer> Of(const Object& object) const;
  size_t Count() const { return _entries.size(); }

  void BeginCycle();
  /// Marks the objects of those that the host shares, and all that they reach. True when marking is complete.
  bool MarkShared(ptrdiff_t& credit);
  /// Parts unmarked objects from their peers, which go to `dead`. True after the last.
  bool Clear(ptrdiff_t& credit, std::vector<std::shared_ptr<Peer>>& dead);

 private:
  struct Entry {
    Object* object;
    std::shared_ptr<Peer> peer;

    bool IsShared() const { return peer.use_count() > 1; }
  };
  bool MarkSharedAgain();

  Space& _space;
  Marker& _marker;
  std::deque<Entry> _entries;
  Reservation<uint32_t> _places;  ///< By the number of a cell: the index of its entry plus one.
  size_t _next = 0;               ///< The first entry that this cycle hasn't looked at.
  std::deque<const Entry*> _unshared;
};

}  // namespace Engine::Hot
