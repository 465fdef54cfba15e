#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/console.h"
#include "engine/core/delegate.h"
#include "engine/core/value.h"

namespace Lumora::Corla {

/// Counts the dispatches of one event that run inside each other.
class SimpleEventBase {
  REFLECT()
 public:
  virtual ~SimpleEventBase() = default;

 protected:
  virtual void UpdateTriggers() = 0;
  bool IsInvoking() const { return _invoking != 0; }
  void TryUpdateTriggers() {
    if (!IsInvoking()) UpdateTriggers();
  }
  void StartTrigger() {
    if (_invoking == UINT8_MAX) throw Engine::StackOverflowException();
    ++_invoking;
  }
  void EndTrigger() {
    if (--_invoking == 0) UpdateTriggers();
  }

 private:
  uint8_t _invoking = 0;
};

/// An event of the main thread. What listeners add or remove during a dispatch counts from the end of the outermost one
/// on; the error of one is logged, and the next is called.
///
///     SimpleEvent<Text> opened;
///     opened.AddListener({this, &Panel::OnOpened});
///     opened.Trigger("map");
///     opened.RemoveListener({this, &Panel::OnOpened});
template <class... A>
class SimpleEvent : public SimpleEventBase {
 public:
  using Listener = Engine::Delegate<void(A...)>;

  void AddListener(Listener listener) {
    _listeners.push_back(std::move(listener));
    Changed();
  }
  void RemoveListener(const Listener& listener) {
    auto first = std::find(_listeners.begin(), _listeners.end(), listener);
    if (first != _listeners.end()) _listeners.erase(first);
    Changed();
  }
  void RemoveAllListeners() {
    _listeners.clear();
    Changed();
  }
  void Trigger(const A&... data) {
    StartTrigger();
    for (const Listener& listener : _triggerBuffer) {
      if (!listener) continue;
      try {
        listener(data...);
      } catch (...) {
        Engine::Console::Exception();
      }
    }
    EndTrigger();
  }

 protected:
  void UpdateTriggers() override {
    if (!std::exchange(_bufferChanged, false)) return;
    _triggerBuffer = _listeners;
  }

 private:
  void Changed() {
    _bufferChanged = true;
    TryUpdateTriggers();
  }

  std::vector<Listener> _listeners;
  std::vector<Listener> _triggerBuffer;
  bool _bufferChanged = false;
};

using SimpleEvent1 = SimpleEvent<Engine::Value>;
using SimpleEvent2 = SimpleEvent<Engine::Value, Engine::Value>;
using SimpleEvent3 = SimpleEvent<Engine::Value, Engine::Value, Engine::Value>;

}  // namespace Lumora::Corla
