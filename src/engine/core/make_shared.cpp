/*
 * Gets the control block, the `SharedRoom` and `size` raw bytes with one allocation. The allocator
 * reports through a pointer where those bytes begin.
 */
#include "engine/core/make_shared.h"

namespace Engine::Detail {
namespace {

/// Takes more memory than it is asked for, and says where the rest of it begins.
template <class T>
struct WithRoom {
  using value_type = T;
  WithRoom(size_t room, void*& at) : size(room), place(&at) {}
  template <class U>
  WithRoom(const WithRoom<U>& other) : size(other.size), place(other.place) {}

  T* allocate(size_t count) {
    constexpr size_t kUnit = alignof(std::max_align_t);
    // Rounded up so that the extra bytes are aligned for ordinary objects: with a unit of 16, 40
    // bytes become 48.
    const size_t own = (count * sizeof(T) + kUnit - 1) / kUnit * kUnit;
    auto* memory = static_cast<std::byte*>(operator new(own + size));
    *place = memory + own;
    return reinterpret_cast<T*>(memory);
  }
  void deallocate(T* memory, size_t) { operator delete(memory); }
  template <class U>
  bool operator==(const WithRoom<U>&) const {
    return true;
  }

  size_t size;
  // Points to a local variable of `MakeRoom`, so it may be used only while allocating.
  void** place;
};

}  // namespace

std::shared_ptr<SharedRoom> MakeRoom(size_t size) {
  void* place;
  auto room = std::allocate_shared<SharedRoom>(WithRoom<SharedRoom>(size, place));
  room->place = place;
  return room;
}

}  // namespace Engine::Detail
