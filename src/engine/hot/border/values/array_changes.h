#pragma once

#include <atomic>
#include <mutex>
#include <vector>

namespace Engine::Hot {

/// Which arrays one of the two sides has written to, or dropped, since a crossing of the border last asked. Any thread may
/// note them.
class ArrayChanges {
 public:
  bool HasAny() const { return _hasAny.load(std::memory_order_relaxed); }

  /// `side` is the address of the peer of hot code's array, or of the body of the host's.
  void Note(const void* side) {
    const std::lock_guard guard(_mutex);
    _sides.push_back(side);
    _hasAny.store(true, std::memory_order_relaxed);
  }
  void MoveTo(std::vector<const void*>& sides) {
    sides.clear();
    const std::lock_guard guard(_mutex);
    _sides.swap(sides);
    _hasAny.store(false, std::memory_order_relaxed);
  }

 private:
  std::atomic<bool> _hasAny = false;
  std::mutex _mutex;
  std::vector<const void*> _sides;
};

}  // namespace Engine::Hot
