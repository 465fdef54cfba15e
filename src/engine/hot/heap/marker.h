#pragma once

#include "engine/hot/heap/object.h"
#include "engine/hot/heap/space.h"

namespace Engine::Hot {

/// Finds all that is reachable from what it is shown, a little at a time. Its `credit` is in about the bytes of the
/// objects that it looks into.
class Marker {
 public:
  explicit Marker(Space& space) : _space(space) {}

  /// Any address will do; one that points into no object means nothing.
  void Mark(const void* address) { _space.MarkAround(address); }
  /// What `count` values of `type` refer to; gives the number of their references.
  size_t MarkValues(Class& type, const void* place, size_t count);

  bool IsDone() const { return !_array && !_space.HasMarked(); }
  bool Follow(ptrdiff_t& credit);  ///< Gives `IsDone`.

 private:
  void MarkAt(const void* start, std::span<const uint32_t> offsets);
  size_t FollowSlice();

  Space& _space;
  ArrayObject* _array = nullptr;  ///< An array that is followed in slices.
  size_t _firstElement = 0;       ///< Where its next slice begins.
};

}  // namespace Engine::Hot
