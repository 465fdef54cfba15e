#pragma once

#include <cstddef>
#include <memory>
#include <new>

namespace Engine {

namespace Detail {

/// What stands before an object in shared memory.
struct SharedRoom {
  void* place;
  void (*destroy)(void* object) = nullptr;  ///< Set as soon as there is an object.
  ~SharedRoom() {
    if (destroy) destroy(place);
  }
};
std::shared_ptr<SharedRoom> MakeRoom(size_t size);

}  // namespace Detail

/// What `std::make_shared` gives. That one has the compiler write ten functions for each class, and this one two, so it is for
/// code that makes objects of very many classes.
template <class T, class... A>
std::shared_ptr<T> MakeShared(A&&... arguments) {
  if constexpr (alignof(T) > alignof(std::max_align_t) || requires(const T& object) { object.weak_from_this(); }) {
    return std::make_shared<T>(std::forward<A>(arguments)...);
  } else {
    std::shared_ptr<Detail::SharedRoom> room = Detail::MakeRoom(sizeof(T));
    T* object = ::new (room->place) T(std::forward<A>(arguments)...);
    room->destroy = [](void* place) { static_cast<T*>(place)->~T(); };
    return {std::move(room), object};
  }
}

}  // namespace Engine
