#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/delegate.h"

namespace Engine {

/// Callbacks called in the order of their subscription. Raising works on the list as it was when the raise began, and
/// an error ends it and reaches the raiser. Adding and removing are safe from any thread. Listeners in hot code whose
/// domain is disposed aren't called, and are removed when others are added.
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
  Event(const Event& other) : _listeners(other.Share()) {}
  Event& operator=(const Event& other) {
    Exchange(other.Share());
    return *this;
  }
  /// Replaces all listeners by this one, or by none.
  Event& operator=(Listener listener) {
    Exchange(listener ? std::make_shared<List>(1, std::move(listener)) : nullptr);
    return *this;
  }

  void operator+=(Listener listener) {
    if (!listener) return;
    std::shared_ptr<List> before;
    List removed;
    std::lock_guard lock(_mutex);
    List& all = Change(before);
    constexpr size_t kFew = 32;  // A longer list is looked through only when it is full.
    if (all.size() < kFew || all.size() == all.capacity()) {
      const auto dead = std::ranges::stable_partition(all, &Listener::IsAlive);
      std::ranges::move(dead, std::back_inserter(removed));
      all.erase(dead.begin(), dead.end());
    }
    all.push_back(std::move(listener));
  }
  void operator-=(const Listener& listener) {
    std::shared_ptr<List> before;
    Listener removed;
    std::lock_guard lock(_mutex);
    if (!_listeners) return;
    const auto found = std::find(_listeners->rbegin(), _listeners->rend(), listener);
    if (found == _listeners->rend()) return;
    const auto place = _listeners->rend() - found - 1;
    List& all = Change(before);
    removed = std::move(all[static_cast<size_t>(place)]);
    all.erase(all.begin() + place);
  }

  template <class... B>
  void operator()(const B&... arguments) const {
    if (auto listeners = Snapshot()) {
      for (const Listener& listener : *listeners) {
        if (listener.IsAlive()) Listener::Call(listener, arguments...);  // the list holds it
      }
    }
  }

  explicit operator bool() const {
    auto listeners = Snapshot();
    return listeners && !listeners->empty();
  }
  std::shared_ptr<const List> Snapshot() const { return Share(); }
  /// Removes all listeners and returns them.
  std::shared_ptr<const List> Take() { return Exchange(nullptr); }

 private:
  /// The list, for a change. Whoever walks through it keeps the old one, and so does `before` until nothing is locked.
  List& Change(std::shared_ptr<List>& before) {
    // The second pointer, as it goes, sees what other threads did before they let go of the list.
    const bool isOwn = _listeners.use_count() == 1 && std::shared_ptr<List>(_listeners);
    if (!isOwn) before = std::exchange(_listeners, std::make_shared<List>(_listeners ? *_listeners : List()));
    return *_listeners;
  }
  std::shared_ptr<List> Share() const {
    std::lock_guard lock(_mutex);
    return _listeners;
  }
  std::shared_ptr<List> Exchange(std::shared_ptr<List> listeners) {
    std::lock_guard lock(_mutex);
    return std::exchange(_listeners, std::move(listeners));
  }

  // No listener is destroyed while this is locked, because that may change the event.
  mutable std::mutex _mutex;
  std::shared_ptr<List> _listeners;
};

}  // namespace Engine
