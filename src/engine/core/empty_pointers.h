#pragma once

#include <memory>

#ifndef __GLIBCXX__
#error "Empty pointers throw by a private class of libstdc++. This library needs a way of its own."
#endif

/// Using an empty `shared_ptr` is a `NullReferenceException`, as using an empty `Ref`, `Array` or `Delegate` is. Hot code
/// may hand the host `null` for any object, so this must not end the process.
///
/// The header stands first among our precompiled ones, so that it holds for every source. The standard leaves open what
/// using an empty pointer does. The library that we build with defines `*` and `->` in a base class of `shared_ptr`;
/// the specialisation below is that base class for all pointers to objects.
namespace Engine {
[[noreturn, gnu::cold]] void ThrowEmptyPointer();
}

template <class T, __gnu_cxx::_Lock_policy policy>
class std::__shared_ptr_access<T, policy, false, false> {
 public:
  using element_type = T;

  T& operator*() const { return *operator->(); }
  T* operator->() const {
    T* object = static_cast<const std::__shared_ptr<T, policy>*>(this)->get();
    if (!object) [[unlikely]]
      Engine::ThrowEmptyPointer();
    return object;
  }
};
