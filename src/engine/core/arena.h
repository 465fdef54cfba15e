#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <new>
#include <utility>

#include "engine/core/assert.h"

namespace Engine {

/// Memory for many small objects that are made one after the other and mostly go together, such as the values of one
/// JSON text: an allocation moves a pointer. While an arena lives, `ArenaAllocator` takes from it on its thread.
///
///     Arena arena;
///     auto node = std::allocate_shared<Node>(ArenaAllocator<Node>(), ...);
///
/// Objects may outlive the arena and be freed on any thread. A chunk of 64 KB is freed with the last object in it, so a
/// single object that stays keeps all of it.
class Arena {
 public:
  Arena() noexcept : _outer(std::exchange(_current, this)) {}
  ~Arena() {
    ENGINE_ASSERT(_current == this);
    Close();
    _current = _outer;
  }
  Arena(const Arena&) = delete;

  static Arena* Current() noexcept { return _current; }

  void* Allocate(size_t size) {
    size = (size + 7) & ~size_t{7};
    if (size > static_cast<size_t>(_end - _at)) return AllocateInNext(size);
    ++_count;
    return std::exchange(_at, _at + size);
  }
  static void Free(void* block) noexcept;

 private:
  static constexpr size_t kChunkSize = 1 << 16;
  // While a chunk is open, `live` counts down from this number. `Close` subtracts the difference to the number of
  // allocations, so that `live` reaches 0 when the last object is freed.
  static constexpr uint32_t kOpen = 1 << 30;
  struct Chunk {
    std::atomic<uint32_t> live;
  };
  struct Freed;

  void* AllocateInNext(size_t size);
  void Close() noexcept;
  static void Release(Chunk* chunk, uint32_t count) noexcept;

  static constinit thread_local Arena* _current;
  static thread_local Freed _freed;
  Arena* const _outer;
  Chunk* _chunk = nullptr;
  char* _at = nullptr;
  char* _end = nullptr;
  uint32_t _count = 0;
};

/// Allocates from the arena of the calling thread, which must have one.
template <class T>
struct ArenaAllocator {
  using value_type = T;
  ArenaAllocator() = default;
  template <class U>
  ArenaAllocator(const ArenaAllocator<U>&) {}

  T* allocate(size_t count) {
    static_assert(alignof(T) <= 8);
    return static_cast<T*>(Arena::Current()->Allocate(count * sizeof(T)));
  }
  void deallocate(T* block, size_t) noexcept { Arena::Free(block); }
  friend bool operator==(const ArenaAllocator&, const ArenaAllocator&) { return true; }
};

/// For containers that may be made in an arena and grow after its end.
template <class T>
struct ArenaOrHeapAllocator {
  using value_type = T;
  ArenaOrHeapAllocator() = default;
  template <class U>
  ArenaOrHeapAllocator(const ArenaOrHeapAllocator<U>&) {}

  // The heap gives multiples of 16, so an address between them tells where a block came from.
  T* allocate(size_t count) {
    static_assert(alignof(T) <= 16 && __STDCPP_DEFAULT_NEW_ALIGNMENT__ == 16);
    size_t size = count * sizeof(T);
    Arena* arena = Arena::Current();
    if (!arena || size > 4096 || alignof(T) > 8) return static_cast<T*>(operator new(size));
    return reinterpret_cast<T*>(reinterpret_cast<uintptr_t>(arena->Allocate(size + 8)) | 8);
  }
  void deallocate(T* block, size_t) noexcept {
    if (reinterpret_cast<uintptr_t>(block) & 8) Arena::Free(block);
    else operator delete(block);
  }
  friend bool operator==(const ArenaOrHeapAllocator&, const ArenaOrHeapAllocator&) { return true; }
};

}  // namespace Engine
