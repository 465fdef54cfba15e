#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/delegate.h"
#include "engine/core/guarded.h"
#include "engine/core/value.h"

namespace Lumora::Corla {

class SimpleEventBase {
  REFLECT()
 public:
  virtual ~SimpleEventBase() = default;

 protected:
  /// Keeps the snapshot of the listeners in place while dispatches run, and counts those that run inside each
  /// other.
  class Dispatcher {
   public:
    virtual ~Dispatcher() = default;
    void Changed() {
      _bufferChanged = true;
      if (_invoking == 0) Update();
    }
    void StartTrigger() {
      if (_invoking == UINT8_MAX) throw Engine::StackOverflowException();
      ++_invoking;
    }
    void EndTrigger() {
      if (--_invoking == 0) Update();
    }

   private:
    virtual void UpdateTriggers() = 0;
    void Update() {
      if (std::exchange(_bufferChanged, false)) UpdateTriggers();
    }

    uint8_t _invoking = 0;
    bool _bufferChanged = false;
  };
};

/// An event of the main thread. What listeners add or remove during a dispatch counts from the end of the
/// outermost one on; the error of one is logged, and the next is called. A listener may end the event's life.
///
///     SimpleEvent<Text> opened;
///     opened.AddListener({this, &Panel::OnOpened});
///     opened.Trigger("map");
///     opened.RemoveListener({this, &Panel::OnOpened});
template <class... A>
class SimpleEvent : public SimpleEventBase {
 public:
  using Listener = Engine::Delegate<void(A...)>;

  SimpleEvent() = default;
  SimpleEvent(const SimpleEvent&) = delete;
  SimpleEvent& operator=(const SimpleEvent&) = delete;

  void AddListener(Listener listener) {
    _state->listeners.push_back(std::move(listener));
    _state->Changed();
  }
  void RemoveListener(const Listener& listener) {
    auto& listeners = _state->listeners;
    auto first = std::find(listeners.begin(), listeners.end(), listener);
    if (first == listeners.end()) return;
    Listener removed = std::move(*first);  // what ends with it may change the list, too
    listeners.erase(first);
    _state->Changed();
  }
  void RemoveAllListeners() {
    auto removed = std::exchange(_state->listeners, {});
    _state->Changed();
  }
  void Trigger(const A&... data) {
    std::shared_ptr<State> state = _state;
    state->StartTrigger();
    struct End {
      ~End() { state.EndTrigger(); }
      State& state;
    } end{*state};
    for (const Listener& listener : state->triggerBuffer) {
      if (listener) Engine::Guarded([&] { listener(data...); });
    }
  }

 private:
  struct State : Dispatcher {
    void UpdateTriggers() override { auto before = std::exchange(triggerBuffer, listeners); }
    std::vector<Listener> listeners;
    std::vector<Listener> triggerBuffer;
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
