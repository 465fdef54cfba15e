#include "engine/ui/event_system.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/core/guarded.h"
#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/gui.h"
#include "engine/ui/pointer_events.h"

namespace Engine {
namespace {

std::vector<EventSystem*>& EnabledSystems() {
  static auto& enabled = *new std::vector<EventSystem*>();
  return enabled;
}

/// Calls all enabled receivers of a kind on one object. True when there was any.
template <class Receiver, class Data>
bool Tell(const Ref<SceneObject>& object, void (Receiver::*call)(const Data&), const Data& data) {
  if (!object || !object->ActiveInHierarchy()) return false;
  bool isTold = false;
  for (const Ref<Component>& component : object->GetComponents<Component>()) {
    if (!component || !component->IsActiveAndEnabled()) continue;
    const Ref<Receiver> receiver = component.As<Receiver>();
    if (!receiver) continue;
    isTold = true;
    Guarded([&] { (receiver.Get()->*call)(data); });
  }
  return isTold;
}

template <class Receiver>
bool Takes(const Receiver&) {
  return true;
}
bool Takes(const IDragReceiver& receiver) { return receiver.TakesDrags(); }

/// The nearest object, from this one upwards, with an enabled receiver of a kind.
template <class Receiver>
Ref<SceneObject> FindReceiver(Ref<SceneObject> object) {
  for (; object; object = object->Parent()) {
    for (const Ref<Receiver>& receiver : object->GetComponents<Receiver>()) {
      const Ref<Component> component = receiver.template As<Component>();
      if (component && component->IsActiveAndEnabled() && Takes(*receiver)) return object;
    }
  }
  return nullptr;
}

}  // namespace

/// What the events know of a finger or of a button of the mouse.
struct Pointer {
  PointerEventDataPtr data = std::make_shared<PointerEventData>();
  Ref<SceneObject> over;                  // the front-most object there
  Ref<Camera> camera;                     // that shows it; none for an overlay
  std::vector<Ref<SceneObject>> entered;  // that object and all above it, once they have heard of the pointer
  Ref<SceneObject> released, clicked;     // who hears of the release and of the click; settled at the press
  bool isOverUi = false;
};

/// Turns the touches and the mouse of a frame into events.
class PointerDispatcher {
 public:
  static void Step() {
    const Ref<EventSystem> system = EventSystem::Current();
    if (!system && Input::IsMouseDown(0)) WarnIfMissing();
    ForgetGone(bool(system));
    // A receiver that throws costs the other pointers nothing. One that switches the events off does so at once.
    const auto take = [&](auto&& step) {
      if (system && system->IsActiveAndEnabled()) Guarded([&] { step(*system); });
    };
    take([](EventSystem& on) {
      Tell(on._selected, &IUpdateSelectedReceiver::OnUpdateSelected, std::make_shared<UiEventData>());
    });
    for (const Touch& touch : Input::Touches()) take([&](EventSystem& on) { StepTouch(on, touch); });
    for (int32_t button = 0; button < 3; ++button) take([&](EventSystem& on) { StepMouse(on, button); });
    _current = nullptr;
    take(&StepKeys);
  }

  /// Ends what pointers are doing, as if they were cancelled, so that whoever heard of a press or a drag also hears of its
  /// end. The pointer whose receiver is being called right now goes on to the next frame.
  static void EndAll() {
    for (auto& [id, pointer] : Pointers()) {
      if (&pointer != _current) End(pointer);
    }
  }

  static bool IsOverUi(int32_t pointer) {
    const auto found = Pointers().find(pointer);
    return found != Pointers().end() && found->second.isOverUi;
  }

 private:
  /// A scene may lack an event system by mistake, and then nothing in it reacts to touches.
  static void WarnIfMissing() {
    if (!Scene::FindComponents<EventSystem>(true).empty()) return;
    const std::vector<UiHit> hits = PointerHits::At(Input::MousePosition().XY());
    const Ref<SceneObject> touched = hits.empty() ? nullptr : hits.front().object;
    if (FindReceiver<IPointerDownReceiver>(touched) || FindReceiver<IPointerUpReceiver>(touched) ||
        FindReceiver<IPointerClickReceiver>(touched) || FindReceiver<IDragReceiver>(touched))
      Console::Warning(
          fmt::format("'{}' doesn't hear that it is touched, because there is no EventSystem.", touched->Name()));
  }

  inline static const Pointer* _current = nullptr;
  static std::map<int32_t, Pointer>& Pointers() {
    static auto& pointers = *new std::map<int32_t, Pointer>();
    return pointers;
  }

  static void End(Pointer& pointer) {
    Release(pointer, false);
    Enter(pointer, nullptr);
  }

  /// Forgets pointers that have gone, also those that did so while nobody looked.
  static void ForgetGone(bool isOn) {
    std::vector<Pointer> gone;
    std::erase_if(Pointers(), [&](const auto& entry) {
      if (isOn && GoesOn(entry.first)) return false;
      gone.push_back(entry.second);
      return true;
    });
    for (Pointer& pointer : gone) End(pointer);
  }

  static bool GoesOn(int32_t pointer) {
    if (pointer < 0) return IsMouseUsed(-1 - pointer);
    return std::ranges::any_of(Input::Touches(), [=](const Touch& touch) {
      return touch.fingerId == pointer && touch.phase != TouchPhase::Began;
    });
  }
  static bool IsMouseUsed(int32_t button) {
    if (button == 0) return Input::MousePointer() == -1;  // also without a press
    return Input::IsMousePressed(button) || Input::IsMouseDown(button) || Input::IsMouseUp(button);
  }

  static Pointer& MoveTo(const Vector2& position, int32_t id, const EventSystem& system) {
    const auto [found, isNew] = Pointers().try_emplace(id);
    Pointer& pointer = found->second;
    _current = &pointer;
    PointerEventData& data = *pointer.data;
    data.pointerId = id;
    data.delta = isNew ? Vector2() : position - data.position;
    data.position = position;
    const bool isOnGui = Gui::Covers(position);
    const auto hits = isOnGui ? std::vector<UiHit>() : system.RaycastAll(pointer.data);
    pointer.over = hits.empty() ? nullptr : hits.front().object;
    pointer.camera = hits.empty() ? nullptr : hits.front().camera;
    pointer.isOverUi = isOnGui || (pointer.over && pointer.over->GetComponentInParents<Canvas>());
    return pointer;
  }

  static void StepTouch(EventSystem& system, const Touch& touch) {
    Pointer& pointer = MoveTo(touch.position, touch.fingerId, system);
    const bool hasEnded = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    if (!hasEnded) Enter(pointer, pointer.over);
    if (touch.phase == TouchPhase::Began) Press(system, pointer);
    Drag(system, pointer.data);
    if (!hasEnded) return;
    Release(pointer, touch.phase == TouchPhase::Ended);
    Enter(pointer, nullptr);
  }

  static void StepMouse(EventSystem& system, int32_t button) {
    if (!IsMouseUsed(button)) return;
    Pointer& pointer = MoveTo(Input::MousePosition().XY(), -1 - button, system);
    if (button == 0) Enter(pointer, pointer.over);
    if (Input::IsMouseDown(button)) Press(system, pointer);
    Drag(system, pointer.data);
    if (Input::IsMouseUp(button)) Release(pointer, true);
    const Vector2 scroll = Input::ScrollDelta();
    if (button == 0 && !(scroll == Vector2{})) {
      pointer.data->scrollDelta = scroll;
      Tell(FindReceiver<IScrollReceiver>(pointer.over), &IScrollReceiver::OnScroll, pointer.data);
    }
  }

  /// Whatever the pointer is over hears of it, with all objects above.
  static void Enter(Pointer& pointer, const Ref<SceneObject>& object) {
    std::vector<Ref<SceneObject>> entered;
    for (Ref<SceneObject> next = object; next; next = next->Parent()) entered.push_back(next);
    const auto left = std::exchange(pointer.entered, entered);
    const auto tellOthers = [&](const auto& objects, const auto& than, auto call) {
      for (const Ref<SceneObject>& each : objects) {
        if (std::ranges::find(than, each) == than.end()) Tell(each, call, pointer.data);
      }
    };
    tellOthers(left, entered, &IPointerExitReceiver::OnPointerExit);
    pointer.data->pointerEnter = object;
    tellOthers(entered, left, &IPointerEnterReceiver::OnPointerEnter);
  }

  static void Press(EventSystem& system, Pointer& pointer) {
    const PointerEventDataPtr data = pointer.data;
    const Ref<SceneObject> object = pointer.over;
    data->used = data->dragging = false;
    data->delta = {};  // the way there belongs to no drag
    data->pressPosition = data->position;
    data->pressCamera = pointer.camera;
    const Ref<SceneObject> selected = FindReceiver<ISelectReceiver>(object);
    if (!(selected == system._selected)) system.Select(selected);
    const Ref<SceneObject> pressed = FindReceiver<IPointerDownReceiver>(object);
    Tell(pressed, &IPointerDownReceiver::OnPointerDown, data);
    pointer.released = FindReceiver<IPointerUpReceiver>(object);
    pointer.clicked = FindReceiver<IPointerClickReceiver>(object);
    data->pointerPress = pressed ? pressed : pointer.released ? pointer.released : pointer.clicked;
    data->pointerDrag = FindReceiver<IDragReceiver>(object);
    Tell(data->pointerDrag, &IPotentialDragReceiver::OnPotentialDrag, data);
  }

  /// How many pixels a finger may move without dragging.
  static float MostWobble(const EventSystem& system) {
    constexpr float kUsualSize = 1366;
    const auto size = static_cast<float>(std::max(Screen::Width(), Screen::Height()));
    return static_cast<float>(system.dragThreshold) * std::max(1.f, size / kUsualSize);
  }

  static void Drag(const EventSystem& system, const PointerEventDataPtr& data) {
    if (!data->pointerDrag || data->delta == Vector2{}) return;
    if (!data->dragging) {
      if (Vector2::Distance(data->position, data->pressPosition) < MostWobble(system)) return;
      Tell(data->pointerDrag, &IBeginDragReceiver::OnBeginDrag, data);
      data->dragging = true;
    }
    Tell(data->pointerDrag, &IDragReceiver::OnDrag, data);
  }

  /// Ends a press. A cancelled one is no click and drops nothing.
  static void Release(Pointer& pointer, bool isMeant) {
    const PointerEventDataPtr data = pointer.data;
    const Ref<SceneObject> released = std::exchange(pointer.released, nullptr);
    const Ref<SceneObject> clicked = std::exchange(pointer.clicked, nullptr);
    Tell(released, &IPointerUpReceiver::OnPointerUp, data);
    if (!(data->pointerPress == released)) Tell(data->pointerPress, &IPointerUpReceiver::OnPointerUp, data);
    if (data->dragging) {
      if (isMeant) Tell(FindReceiver<IDropReceiver>(Below(data)), &IDropReceiver::OnDrop, data);
      Tell(data->pointerDrag, &IEndDragReceiver::OnEndDrag, data);
    } else if (isMeant && !data->used && clicked && clicked == FindReceiver<IPointerClickReceiver>(pointer.over)) {
      Tell(clicked, &IPointerClickReceiver::OnPointerClick, data);
    }
    data->dragging = false;
    data->pointerPress = data->pointerDrag = nullptr;
  }

  /// The front-most object there, without what is dragged.
  static Ref<SceneObject> Below(const PointerEventDataPtr& data) {
    const Ref<EventSystem> system = EventSystem::Current();
    if (!system || Gui::Covers(data->position)) return nullptr;
    for (const UiHit& hit : system->RaycastAll(data)) {
      Ref<SceneObject> object = hit.object;
      while (object && !(object == data->pointerDrag)) object = object->Parent();
      if (!object) return hit.object;
    }
    return nullptr;
  }

  static void StepKeys(const EventSystem& system) {
    const auto data = std::make_shared<UiEventData>();
    if (Input::IsKeyDown(Key::Return)) Tell(system._selected, &ISubmitReceiver::OnSubmit, data);
    if (Input::IsKeyDown(Key::Escape)) Tell(system._selected, &ICancelReceiver::OnCancel, data);
    static constexpr std::tuple<Key, MoveDirection, Vector2> kArrows[] = {
        {Key::Left, MoveDirection::Left, {-1, 0}},
        {Key::Up, MoveDirection::Up, {0, 1}},
        {Key::Right, MoveDirection::Right, {1, 0}},
        {Key::Down, MoveDirection::Down, {0, -1}}};
    for (const auto& [key, direction, vector] : kArrows) {
      if (!Input::IsKeyDown(key)) continue;
      auto move = std::make_shared<AxisEventData>();
      move->moveDirection = direction;
      move->moveVector = vector;
      Tell(system._selected, &IMoveReceiver::OnMove, move);
    }
  }
};

namespace {
const bool pointersJoined = [] {
  Frame::At(Frame::Input) += &PointerDispatcher::Step;
  // Whoever hears of a text's end can still use everything around it.
  Scene::WillUnload() += [](const Ref<Scene>& scene) {
    const Ref<EventSystem> system = EventSystem::Current();
    const Ref<SceneObject> selected = system ? system->Selected() : nullptr;
    if (selected && selected->GetScene() == scene) system->Select(nullptr);
  };
  return true;
}();
}  // namespace

void EventSystem::OnEnable() { EnabledSystems().push_back(this); }
void EventSystem::OnDisable() {
  if (EnabledSystems().front() == this) PointerDispatcher::EndAll();
  // Only once: a receiver may have switched it on again.
  EnabledSystems().erase(std::ranges::find(EnabledSystems(), this));
}
Ref<EventSystem> EventSystem::Current() {
  const auto found = std::ranges::find(EnabledSystems(), false, &EventSystem::IsDestroyed);
  return found == EnabledSystems().end() ? nullptr : *found;
}
bool EventSystem::IsPointerOverUi(int32_t pointerId) const {
  return PointerDispatcher::IsOverUi(pointerId == -1 ? Input::MousePointer().value_or(-1) : pointerId);
}

std::vector<UiHit> EventSystem::RaycastAll(const PointerEventDataPtr& data) const {
  if (!data) throw ArgumentNullException("data");
  return PointerHits::At(data->position);
}

void EventSystem::Select(Ref<SceneObject> object) {
  if (object == _selected) return;
  const Ref<SceneObject> before = std::exchange(_selected, object);
  const auto data = std::make_shared<UiEventData>();
  data->selected = object;
  Tell(before, &IDeselectReceiver::OnDeselect, data);
  Tell(object, &ISelectReceiver::OnSelect, data);
}

}  // namespace Engine
