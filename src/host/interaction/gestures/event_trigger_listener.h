/*
 * Routes nine kinds of UI events to callbacks set from code, one for each kind. Every kind has two
 * overloads of one name: the setter takes a callback and stores it, and the override takes event
 * data and passes it to what was stored. The overrides don't forward to the base class, which is
 * why its bindings for these kinds stay silent.
 */
#pragma once

#include "engine/ui/ui_event_bindings.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Gives each kind of event a callback. What a scene's file has bound to these nine kinds isn't called; the others are
/// as in `UiEventBindings`. All setters return the component, and a callback replaces the earlier one of its kind.
///
///     picture.OnEventTrigger().OnPointerEnter(data => Glow()).OnPointerExit(data => Fade());
class EventTriggerListener : public Engine::UiEventBindings {
  REFLECT()
 public:
  using This = Engine::Ref<EventTriggerListener>;
  using Callback = Engine::Action<Engine::PointerEventDataPtr>;
  using MoveCallback = Engine::Action<std::shared_ptr<Engine::AxisEventData>>;

  // The type of the argument alone tells this setter from the override below, so a call with a
  // callback registers it and a call with event data fires it.
  This OnPointerClick(Callback callback) { return Set(this, _onPointerClick, std::move(callback)); }
  This OnPointerDown(Callback callback) { return Set(this, _onPointerDown, std::move(callback)); }
  This OnPointerEnter(Callback callback) { return Set(this, _onPointerEnter, std::move(callback)); }
  This OnPointerExit(Callback callback) { return Set(this, _onPointerExit, std::move(callback)); }
  This OnPointerUp(Callback callback) { return Set(this, _onPointerUp, std::move(callback)); }
  This OnBeginDrag(Callback callback) { return Set(this, _onBeginDrag, std::move(callback)); }
  This OnDrag(Callback callback) { return Set(this, _onDrag, std::move(callback)); }
  This OnEndDrag(Callback callback) { return Set(this, _onEndDrag, std::move(callback)); }
  // The one setter with another callback type, as moves carry axis data instead of pointer data.
  This OnMove(MoveCallback callback) { return Set(this, _onMove, std::move(callback)); }

  void OnPointerEnter(const Engine::PointerEventDataPtr& data) override { Call(_onPointerEnter, data); }
  void OnPointerExit(const Engine::PointerEventDataPtr& data) override { Call(_onPointerExit, data); }
  void OnDrag(const Engine::PointerEventDataPtr& data) override { Call(_onDrag, data); }
  // One drag callback of the three is enough: with only _onEndDrag set this is already true.
  // Without them the base class decides, so a new drag callback must be added here too.
  bool TakesDrags() const override {
    return _onBeginDrag || _onDrag || _onEndDrag || Engine::UiEventBindings::TakesDrags();
  }
  void OnPointerDown(const Engine::PointerEventDataPtr& data) override { Call(_onPointerDown, data); }
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override { Call(_onPointerUp, data); }
  void OnPointerClick(const Engine::PointerEventDataPtr& data) override { Call(_onPointerClick, data); }
  void OnMove(const std::shared_ptr<Engine::AxisEventData>& data) override { Call(_onMove, data); }
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override { Call(_onBeginDrag, data); }
  void OnEndDrag(const Engine::PointerEventDataPtr& data) override { Call(_onEndDrag, data); }

 private:
  Callback _onPointerClick, _onPointerDown, _onPointerEnter, _onPointerExit, _onPointerUp;
  Callback _onBeginDrag, _onDrag, _onEndDrag;
  MoveCallback _onMove;
};

}  // namespace Lumora::Nimbra::Interaction
