#pragma once

#include "engine/ui/pointer_events.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// One callback without an argument and one that gets the component. Setting one replaces the earlier one, or removes
/// it.
template <class Self>
class PressEvent : public Engine::Component {
 public:
  /// The data of the last event; none before the first one.
  PROPERTY Engine::PointerEventDataPtr PointerEventData;

 protected:
  void Tell(const Engine::PointerEventDataPtr& data) {
    PointerEventData = data;
    Call(_plain);
    Call(_typed, static_cast<Self*>(this));
  }
  Engine::Action<> _plain;
  Engine::Action<Engine::Ref<Self>> _typed;
};

/// Tells when a pointer is pressed on the object. It reacts to every finger and every button.
class DownEvent : public PressEvent<DownEvent>, public Engine::IPointerDownReceiver {
  REFLECT()
 public:
  void OnDown(Engine::Action<> callback) { _plain = std::move(callback); }
  void OnDown(Engine::Action<Engine::Ref<DownEvent>> callback) { _typed = std::move(callback); }
  void OnPointerDown(const Engine::PointerEventDataPtr& data) override { Tell(data); }
};

/// Tells when a pointer that was pressed on the object is released.
class UpEvent : public PressEvent<UpEvent>, public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  void OnUp(Engine::Action<> callback) { _plain = std::move(callback); }
  void OnUp(Engine::Action<Engine::Ref<UpEvent>> callback) { _typed = std::move(callback); }
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override { Tell(data); }
};

/// Tells when a pointer is pressed and released on the object.
class ClickEvent : public PressEvent<ClickEvent>, public Engine::IPointerClickReceiver {
  REFLECT()
 public:
  void OnClick(Engine::Action<> callback) { _plain = std::move(callback); }
  void OnClick(Engine::Action<Engine::Ref<ClickEvent>> callback) { _typed = std::move(callback); }
  void OnPointerClick(const Engine::PointerEventDataPtr& data) override { Tell(data); }
};

}  // namespace Lumora::Nimbra::Interaction
