#pragma once

#include <cstddef>
#include <memory>
#include <new>

#include <sys/mman.h>

namespace Engine::Hot {

/// An array for the worst case that costs only what is touched of it. It is zero at first, and never has to grow.
template <class T>
class Reservation {
 public:
  explicit Reservation(size_t count) : _size(count * sizeof(T)) {
    void* memory = mmap(nullptr, _size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    _items = static_cast<T*>(memory);
    _mapping = {memory, [size = _size](void* mapped) { munmap(mapped, size); }};
  }
  Reservation(const Reservation&) = delete;

  T* Data() const { return _items; }
  T& operator[](size_t index) const { return _items[index]; }

  const std::shared_ptr<void>& Share() const { return _mapping; }  ///< Keeps the memory, even beyond this object.

  /// Makes whole pages of the system zero and free of cost again.
  void GiveBack(size_t first, size_t count) { madvise(_items + first, count * sizeof(T), MADV_DONTNEED); }

 private:
  T* _items;
  size_t _size;
  std::shared_ptr<void> _mapping;
};

}  // namespace Engine::Hot
