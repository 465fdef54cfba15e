#pragma once

#include <string_view>

#include "engine/hot/types/class.h"

/// How objects lie in the heap. They never move.
namespace Engine::Hot {

/// Fields follow the header; so does the value of a box.
struct Object {
  Class* type;

  template <class T = std::byte>
  T* At(size_t offset) {
    return reinterpret_cast<T*>(reinterpret_cast<std::byte*>(this) + offset);
  }
  template <class T = std::byte>
  T* Boxed() {
    return At<T>(sizeof(Object));
  }
};

class Proxy;

/// An object whose class has a place for its proxy: one of the host's, or a hot one that derives from such. The latter's
/// objects leave it empty.
struct HostObject : Object {
  Proxy* proxy;
};

/// The elements of a plain array follow at once. One with a rank has that many 32-bit lengths first, in whole slots,
/// and then its elements row by row.
struct ArrayObject : Object {
  int32_t length;  ///< The number of elements in all dimensions together.
  int32_t unused;

  int32_t* Lengths() { return At<int32_t>(sizeof(ArrayObject)); }
  template <class T = std::byte>
  T* Data() {
    return At<T>(sizeof(ArrayObject) + InSlots(type->rank * sizeof(int32_t)));
  }
  template <class T>
  std::span<T> Items() {
    return {Data<T>(), static_cast<size_t>(length)};
  }
};

/// The size of one element. The array's class must be prepared.
inline size_t ElementSize(const Class& array) {
  return array.element->kind == Kind::Object ? sizeof(Object*) : array.element->layout.size;
}

/// Its units of UTF-16 lie where a plain array has its elements.
struct StringObject : Object {
  int32_t length;
  uint32_t hash;  ///< 0 until somebody asks.

  char16_t* Data() { return At<char16_t>(sizeof(StringObject)); }
  std::u16string_view View() { return {Data(), static_cast<size_t>(length)}; }
};

/// The fields of the library's `Delegate`. One that has a `list` calls each of those in turn, and is otherwise like the
/// last of them.
struct DelegateObject : Object {
  Object* target;     ///< `this`, or the first argument of a static method that takes one more than the delegate.
  Method* method;     ///< Virtual dispatch is done, unless the delegate's first argument is its `this`.
  ArrayObject* list;  ///< The delegates that it calls, none of which has a list, or null.
  const void* entry;  ///< What the machine remembers of `method`; null until it is first called.
  int32_t count;      ///< How many of the list it calls. What follows them belongs to longer delegates.

  /// What the delegate calls: those of its list, or itself, which then lies where `delegate` does.
  static std::span<DelegateObject* const> CallsOf(DelegateObject* const& delegate) {
    if (!delegate->list) return {&delegate, 1};
    return delegate->list->Items<DelegateObject*>().first(static_cast<size_t>(delegate->count));
  }
};

}  // namespace Engine::Hot
