/*
 * Connects the events of the user interface with calls that are bound as data. Each receiver
 * method only adds the matching `UiEvent` to the data it gets, and `Run` does the rest: it goes
 * through the bindings in their order and invokes those for this event. Several bindings may name
 * the same event, and all of them are called. `TakesDrags` looks at the same list, so its answer
 * follows changes to the bindings at once.
 */
#pragma once

#include "engine/scene/designer_event.h"
#include "engine/ui/pointer_events.h"

namespace Engine {

// The order matters: `TakesDrags` compares with `PotentialDrag` and `EndDrag` as the ends of a
// range, so whatever stands between them counts as part of a drag.
enum class UiEvent {
  PointerDown,
  PointerUp,
  PointerClick,
  PointerEnter,
  PointerExit,
  Scroll,
  PotentialDrag,
  BeginDrag,
  Drag,
  EndDrag,
  Drop,
  Select,
  Deselect,
  UpdateSelected,
  Submit,
  Cancel,
  Move
};

struct UiEventBinding {
  REFLECT()
  UiEvent event = UiEvent::PointerDown;
  // Each binding starts with an event of its own, so calls can be added without creating one
  // first.
  std::shared_ptr<DesignerEvent> call = std::make_shared<DesignerEvent>();
};

/// Gets all events of its object, and calls what a scene's file has bound to them. Only a drag for which nothing is bound
/// goes to the objects above, so that a list can be scrolled by its rows.
///
///     {"type": "UiEventBindings", "bindings": [
///       {"event": "PointerEnter", "call": {"calls": [{"target": "../Lamp", "method": "Glow"}]}}]}
class UiEventBindings
    : public Component,
      public IPointerDownReceiver,
      public IPointerUpReceiver,
      public IPointerClickReceiver,
      public IPointerEnterReceiver,
      public IPointerExitReceiver,
      public IScrollReceiver,
      public IPotentialDragReceiver,
      public IBeginDragReceiver,
      public IDragReceiver,
      public IEndDragReceiver,
      public IDropReceiver,
      public ISelectReceiver,
      public IDeselectReceiver,
      public IUpdateSelectedReceiver,
      public ISubmitReceiver,
      public ICancelReceiver,
      public IMoveReceiver {
  REFLECT()
 public:
  PROPERTY std::vector<std::shared_ptr<UiEventBinding>> bindings;

  void OnPointerDown(const PointerEventDataPtr& data) override { Run(UiEvent::PointerDown, data); }
  void OnPointerUp(const PointerEventDataPtr& data) override { Run(UiEvent::PointerUp, data); }
  void OnPointerClick(const PointerEventDataPtr& data) override { Run(UiEvent::PointerClick, data); }
  void OnPointerEnter(const PointerEventDataPtr& data) override { Run(UiEvent::PointerEnter, data); }
  void OnPointerExit(const PointerEventDataPtr& data) override { Run(UiEvent::PointerExit, data); }
  void OnScroll(const PointerEventDataPtr& data) override { Run(UiEvent::Scroll, data); }
  void OnPotentialDrag(const PointerEventDataPtr& data) override { Run(UiEvent::PotentialDrag, data); }
  void OnBeginDrag(const PointerEventDataPtr& data) override { Run(UiEvent::BeginDrag, data); }
  void OnDrag(const PointerEventDataPtr& data) override { Run(UiEvent::Drag, data); }
  void OnEndDrag(const PointerEventDataPtr& data) override { Run(UiEvent::EndDrag, data); }
  // One binding for any of the four steps is enough to take drags. `Drop` lies behind the range,
  // so an object that only receives what is dropped on it leaves drags to those above.
  bool TakesDrags() const override {
    return std::ranges::any_of(bindings, [](const auto& binding) {
      return binding && binding->event >= UiEvent::PotentialDrag && binding->event <= UiEvent::EndDrag;
    });
  }
  void OnDrop(const PointerEventDataPtr& data) override { Run(UiEvent::Drop, data); }
  void OnSelect(const UiEventDataPtr& data) override { Run(UiEvent::Select, data); }
  void OnDeselect(const UiEventDataPtr& data) override { Run(UiEvent::Deselect, data); }
  void OnUpdateSelected(const UiEventDataPtr& data) override { Run(UiEvent::UpdateSelected, data); }
  void OnSubmit(const UiEventDataPtr& data) override { Run(UiEvent::Submit, data); }
  void OnCancel(const UiEventDataPtr& data) override { Run(UiEvent::Cancel, data); }
  void OnMove(const std::shared_ptr<AxisEventData>& data) override { Run(UiEvent::Move, data); }

 private:
  // Goes through a copy of the list, because a call may add or remove bindings, which would
  // invalidate the loop's iterators. The copy also keeps the bindings alive until the loop ends.
  // One that is removed meanwhile is therefore still called for this event, and one that is added
  // waits for the next. Empty entries and bindings without a call are skipped.
  void Run(UiEvent event, const Value& data) const {
    for (const auto& binding : std::vector(bindings)) {
      if (binding && binding->event == event && binding->call) binding->call->Invoke(data);
    }
  }
};

}  // namespace Engine
