#pragma once

#include <cstring>

#include "engine/core/exception.h"
#include "engine/hot/heap/object.h"
#include "engine/hot/threads/thread.h"

namespace Engine::Hot {

/// Zeroed room on the thread's stack for a scope: the heap keeps what it refers to while hot code runs.
class Scratch {
 public:
  Scratch(Thread& thread, size_t size) : _thread(thread), _place(thread.top) {
    const size_t room = (size + kSlot - 1) / kSlot * kSlot;
    if (static_cast<ptrdiff_t>(room) > thread.limit - _place) throw StackOverflowException();
    std::memset(_place, 0, room);
    thread.top += room;
  }
  Scratch(Thread& thread, Class& type) : Scratch(thread, type.GetLayout().size) {}
  Scratch(const Scratch&) = delete;
  ~Scratch() { _thread.top = _place; }

  void* Place() const { return _place; }

 private:
  Thread& _thread;
  std::byte* _place;
};

/// Keeps an object from being collected for a scope.
template <class T = Object>
class Rooted : Scratch {
 public:
  Rooted(Thread& thread, T* object) : Scratch(thread, sizeof object) { *static_cast<T**>(Place()) = object; }

  using Scratch::Place;
  T* Get() const { return *static_cast<T**>(Place()); }
  T* operator->() const { return Get(); }
  T& operator*() const { return *Get(); }
};

}  // namespace Engine::Hot
