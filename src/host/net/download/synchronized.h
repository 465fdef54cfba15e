#pragma once

#include <mutex>

namespace Pivra::Impl::DL::Default {

/// What the main thread changes of a download while other threads ask for it. Reading gives a copy.
///
///     Synchronized<ErrorPtr> _exception;
///     _exception = DownloadError(...);               // on the main thread
///     ErrorPtr Exception() const { return _exception; }     // on any thread
template <class T>
class Synchronized {
 public:
  Synchronized() = default;
  Synchronized(const Synchronized&) = delete;

  void operator=(T value) { Exchange(std::move(value)); }
  /// Gives the old value, so that nothing is locked when that is destroyed.
  T Exchange(T value) {
    std::lock_guard lock(_mutex);
    return std::exchange(_value, std::move(value));
  }
  T Get() const {
    std::lock_guard lock(_mutex);
    return _value;
  }
  operator T() const { return Get(); }
  T operator->() const { return Get(); }
  explicit operator bool() const { return static_cast<bool>(Get()); }

 private:
  mutable std::mutex _mutex;
  T _value{};
};

}  // namespace Pivra::Impl::DL::Default
