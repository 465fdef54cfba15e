#pragma once

#include "engine/hot/heap/object.h"
#include "engine/hot/heap/space.h"

namespace Engine::Hot {

/// Finds all that is reachable from what it is shown, a little at a time. Its `credit` is in about the bytes of the
/// objects that it looks into.
class Marker {
 public:
  explicit Marker(Space& space) : _space(space), _waiting(space.MostCells()) {}

  /// Any address will do; one that points into no object means nothing.
  void Mark(const void* address) {
    std::byte* cell = _space.Mark(address);
    if (!cell) return;
    __builtin_prefetch(cell);
    _waiting[_count++] = {reinterpret_cast<Object*>(cell), 0};
  }
  /// What `count` values of `type` refer to; gives the number of their references.
  size_t MarkValues(Class& type, const void* place, size_t count);

  bool IsDone() const { return _count == 0; }
  bool Follow(ptrdiff_t& credit);  ///< Gives `IsDone`.

 private:
  struct Waiting {
    Object* object;
    size_t firstElement;
  };
  void MarkAt(const void* start, std::span<const uint32_t> offsets);
  size_t FollowSlice(ArrayObject& array, size_t first);

  Space& _space;
  Reservation<Waiting> _waiting;
  size_t _count = 0;
};

}  // namespace Engine::Hot
