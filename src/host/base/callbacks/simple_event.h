#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/delegate.h"
#include "engine/core/guarded.h"
#include "engine/core/value.h"

namespace Lumora::Corla {

class SimpleEventBase {
  REFLECT()
 public:
  virtual ~SimpleEventBase() = default;
};

/// An event for the main thread; games may also use one on others. When a listener throws, the error is logged and the next
/// listener is called.
///
///     SimpleEvent<Text> opened;
///     opened.AddListener({this, &Panel::OnOpened});
///     opened.Trigger("map");
///     opened.RemoveListener({this, &Panel::OnOpened});
///
/// A listener that is added or removed while the event is raised counts after the outermost `Trigger` has ended. A
/// listener may also destroy the event.
template <class... A>
class SimpleEvent : public SimpleEventBase {
 public:
  using Listener = Engine::Delegate<void(A...)>;

  SimpleEvent() = default;
  SimpleEvent(const SimpleEvent&) = delete;
  SimpleEvent& operator=(const SimpleEvent&) = delete;

  void AddListener(Listener listener) {
    const Lock lock(_state->mutex);
    std::erase_if(_state->listeners, [](const Listener& each) { return !each.IsAlive(); });
    _state->listeners.push_back(std::move(listener));
    _state->Changed();
  }
  void RemoveListener(const Listener& listener) {
    const Lock lock(_state->mutex);
    auto& listeners = _state->listeners;
    auto first = std::find(listeners.begin(), listeners.end(), listener);
    if (first == listeners.end()) return;
    Listener removed = std::move(*first);  // what ends with it may change the list, too
    listeners.erase(first);
    _state->Changed();
  }
  void RemoveAllListeners() {
    const Lock lock(_state->mutex);
    auto removed = std::exchange(_state->listeners, {});
    _state->Changed();
  }
  void Trigger(const A&... data) {
    const Dispatch dispatch(_state);
    for (const Listener& listener : dispatch.state->triggerBuffer) {
      if (listener && listener.IsAlive()) Engine::Guarded([&] { listener(data...); });
    }
  }

 private:
  using Lock = std::lock_guard<std::recursive_mutex>;
  struct State {
    std::recursive_mutex mutex;  ///< Not held while listeners are called. What ends with one may change the list, too.
    std::vector<Listener> listeners;
    std::vector<Listener> triggerBuffer;  ///< The listeners as dispatches see them. It stays as long as one runs.
    bool bufferChanged = false;
    uint8_t invoking = 0;  ///< Dispatches that run inside each other.

    void Changed() {
      bufferChanged = true;
      UpdateTriggers();
    }
    void UpdateTriggers() {
      if (invoking || !std::exchange(bufferChanged, false)) return;
      auto before = std::exchange(triggerBuffer, listeners);
    }
  };
  struct Dispatch {
    explicit Dispatch(std::shared_ptr<State> of) : state(std::move(of)) {
      const Lock lock(state->mutex);
      if (state->invoking == UINT8_MAX) throw Engine::StackOverflowException();
      ++state->invoking;
    }
    ~Dispatch() {
      const Lock lock(state->mutex);
      --state->invoking;
      state->UpdateTriggers();
    }
    std::shared_ptr<State> state;
  };

  std::shared_ptr<State> _state = std::make_shared<State>();
};

/// The events that C# knows by name.
class SimpleEvent0 : public SimpleEvent<> {
  REFLECT(name("Lumora.Corla.SimpleEvent"))
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};
class SimpleEvent1 : public SimpleEvent<Engine::Value> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};
class SimpleEvent2 : public SimpleEvent<Engine::Value, Engine::Value> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};
class SimpleEvent3 : public SimpleEvent<Engine::Value, Engine::Value, Engine::Value> {
  REFLECT()
 public:
  using SimpleEvent::AddListener, SimpleEvent::RemoveListener, SimpleEvent::RemoveAllListeners, SimpleEvent::Trigger;
};

}  // namespace Lumora::Corla
