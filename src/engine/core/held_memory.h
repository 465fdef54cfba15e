#pragma once

#include <atomic>
#include <cstddef>

namespace Engine {

/// Counts the memory of something large that an engine object holds, such as pixels or samples. C# may keep such objects
/// for a while after their last use, so its collector looks at the sum.
class HeldMemory {
 public:
  explicit HeldMemory(size_t bytes = 0) { Set(bytes); }
  HeldMemory(const HeldMemory&) = delete;
  ~HeldMemory() { Set(0); }

  void Set(size_t bytes) {
    total += bytes - _bytes;
    _bytes = bytes;
  }
  static size_t Total() { return total; }

 private:
  inline static std::atomic<size_t> total = 0;
  size_t _bytes = 0;
};

}  // namespace Engine
