#pragma once

#include <utility>

#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

namespace Engine::Hot {

/// The fields of the library's `StringBuilder`.
struct Builder : Object {
  Object* chars;
  int32_t length;

  int32_t Capacity() const { return static_cast<ArrayObject*>(chars)->length; }
  char16_t* Data() const { return chars->At<char16_t>(sizeof(ArrayObject)); }

  /// Makes it longer, and gives the place of what is new.
  char16_t* Extend(Thread& thread, int64_t count) {
    if (length + count > Capacity()) [[unlikely]]
      Grow(*thread.runtime.heap, length + count);
    return Data() + std::exchange(length, static_cast<int32_t>(length + count));
  }

  void Append(Thread& thread, std::u16string_view text) { Put(Extend(thread, std::ssize(text)), text); }

  [[gnu::noinline]] void Grow(Heap& heap, int64_t needed) {
    // Threads that share a builder can leave its length beyond its capacity.
    const std::u16string_view old = Units(chars, 0, length);
    ArrayObject* larger = heap.NewArray(*chars->type, std::max(needed, int64_t{2} * Capacity()));
    Put(larger->Data<char16_t>(), old);
    heap.Store(chars, larger);
  }
};

}  // namespace Engine::Hot
