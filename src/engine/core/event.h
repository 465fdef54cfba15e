#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/delegate.h"

namespace Engine {

/// Callbacks called in the order of their subscription. Raising works on the list as it was when the raise began, and
/// an error ends it and reaches the raiser. Adding and removing are safe from any thread. Listeners in hot code whose
/// domain is disposed aren't called, and are removed when the next listener is added.
///
///     Event<int> scored;
///     scored += {this, &Panel::OnScore};
///     scored(10);
///     scored -= {this, &Panel::OnScore};    // the last equal one
template <class... A>
class Event {
 public:
  using Listener = Delegate<void(A...)>;
  using List = std::vector<Listener>;

  Event() = default;
  Event(const Event& other) : _listeners(other.Snapshot()) {}
  Event& operator=(const Event& other) {
    Exchange(other.Snapshot());
    return *this;
  }
  /// Replaces all listeners by this one, or by none.
  Event& operator=(Listener listener) {
    Exchange(listener ? std::make_shared<const List>(List{std::move(listener)}) : nullptr);
    return *this;
  }

  void operator+=(Listener listener) {
    if (!listener) return;
    auto changed = std::make_shared<List>();
    std::shared_ptr<const List> before;
    std::lock_guard lock(_mutex);
    if (_listeners) std::ranges::copy_if(*_listeners, std::back_inserter(*changed), &Listener::IsAlive);
    changed->push_back(std::move(listener));
    before = std::exchange(_listeners, std::move(changed));
  }
  void operator-=(const Listener& listener) {
    std::shared_ptr<const List> before;
    std::lock_guard lock(_mutex);
    if (!_listeners) return;
    for (size_t i = _listeners->size(); i-- > 0;) {
      if (!((*_listeners)[i] == listener)) continue;
      auto changed = std::make_shared<List>(*_listeners);
      changed->erase(changed->begin() + static_cast<ptrdiff_t>(i));
      before = std::exchange(_listeners, std::move(changed));
      return;
    }
  }

  template <class... B>
  void operator()(const B&... arguments) const {
    if (auto listeners = Snapshot()) {
      for (const Listener& listener : *listeners) {
        if (listener.IsAlive()) listener.GetTarget()->Call(arguments...);  // the list holds it
      }
    }
  }

  explicit operator bool() const {
    auto listeners = Snapshot();
    return listeners && !listeners->empty();
  }
  std::shared_ptr<const List> Snapshot() const {
    std::lock_guard lock(_mutex);
    return _listeners;
  }
  /// Removes all listeners and returns them.
  std::shared_ptr<const List> Take() { return Exchange(nullptr); }

 private:
  std::shared_ptr<const List> Exchange(std::shared_ptr<const List> listeners) {
    std::lock_guard lock(_mutex);
    return std::exchange(_listeners, std::move(listeners));
  }

  // A list is never destroyed while this is locked, because destroying a listener may change the event.
  mutable std::mutex _mutex;
  std::shared_ptr<const List> _listeners;
};

}  // namespace Engine
