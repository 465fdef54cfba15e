#include "engine/ui/event_system.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/core/guarded.h"
#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/gui.h"
#include "engine/ui/pointer_events.h"

namespace Engine {
namespace {

std::vector<EventSystem*>& AllEnabled() {
  static auto& enabled = *new std::vector<EventSystem*>();
  return enabled;
}
std::vector<EventSystem::Raycaster>& Raycasters() {
  static auto& raycasters = *new std::vector<EventSystem::Raycaster>();
  return raycasters;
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

/// The nearest object, from this one upwards, with an enabled receiver of a kind.
template <class Receiver>
Ref<SceneObject> FindReceiver(Ref<SceneObject> object) {
  for (; object; object = object->Parent()) {
    for (const Ref<Receiver>& receiver : object->GetComponents<Receiver>()) {
      const Ref<Component> component = receiver.template As<Component>();
      if (component && component->IsActiveAndEnabled()) return object;
    }
  }
  return nullptr;
}

}  // namespace

/// Turns the touches and the mouse of a frame into events.
class PointerDispatcher {
 public:
  static void Step() {
    const Ref<EventSystem> system = EventSystem::Current();
    if (!system) return;
    if (system->_selected) {
      Tell(system->_selected, &IUpdateSelectedReceiver::OnUpdateSelected, std::make_shared<UiEventData>());
    }
    if (Input::TouchCount() > 0) {
      for (const Touch& touch : Input::Touches()) StepTouch(*system, touch);
    } else {
      for (int32_t button = 0; button < 3; ++button) StepMouse(*system, button);
    }
    if (Input::IsKeyDown(Key::Return))
      Tell(system->_selected, &ISubmitReceiver::OnSubmit, std::make_shared<UiEventData>());
    if (Input::IsKeyDown(Key::Escape))
      Tell(system->_selected, &ICancelReceiver::OnCancel, std::make_shared<UiEventData>());
    StepArrows(*system);
  }

  static Ref<SceneObject> EnteredBy(int32_t pointer) {
    const auto found = Pointers().find(pointer);
    return found == Pointers().end() ? nullptr : found->second->pointerEnter;
  }

 private:
  static std::map<int32_t, PointerEventDataPtr>& Pointers() {
    static auto& pointers = *new std::map<int32_t, PointerEventDataPtr>();
    return pointers;
  }

  static const PointerEventDataPtr& At(int32_t pointer, const Vector2& position) {
    PointerEventDataPtr& data = Pointers()[pointer];
    if (!data) {
      data = std::make_shared<PointerEventData>();
      data->pointerId = pointer;
      data->position = position;
    }
    data->delta = position - data->position;
    data->position = position;
    return data;
  }

  static void StepTouch(EventSystem& system, const Touch& touch) {
    const PointerEventDataPtr data = At(touch.fingerId, touch.position);
    const bool hasEnded = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    const UiHit hit = FrontOf(system, data);
    if (!hasEnded) Enter(data, hit.object);
    if (touch.phase == TouchPhase::Began) Press(system, data, hit);
    Drag(system, data);
    if (!hasEnded) return;
    Release(data, hit.object, touch.phase == TouchPhase::Ended);
    Enter(data, nullptr);
    Pointers().erase(touch.fingerId);
  }

  static void StepMouse(EventSystem& system, int32_t button) {
    const Vector2 position = Input::MousePosition().XY();
    const bool matters =
        button == 0 || Input::IsMousePressed(button) || Input::IsMouseDown(button) || Input::IsMouseUp(button);
    if (!matters) return;
    const PointerEventDataPtr data = At(-1 - button, position);
    const UiHit hit = FrontOf(system, data);
    if (button == 0) Enter(data, hit.object);
    if (Input::IsMouseDown(button)) Press(system, data, hit);
    Drag(system, data);
    if (Input::IsMouseUp(button)) Release(data, hit.object, true);
    const Vector2 scroll = Input::ScrollDelta();
    if (button == 0 && !(scroll == Vector2{})) {
      data->scrollDelta = scroll;
      Tell(FindReceiver<IScrollReceiver>(hit.object), &IScrollReceiver::OnScroll, data);
    }
  }

  static UiHit FrontOf(const EventSystem& system, const PointerEventDataPtr& data) {
    if (Gui::Covers(data->position)) return {};
    const auto hits = system.RaycastAll(data);
    return hits.empty() ? UiHit() : hits.front();
  }

  /// Whatever the pointer is over hears of it, with all objects above.
  static void Enter(const PointerEventDataPtr& data, const Ref<SceneObject>& object) {
    const Ref<SceneObject> before = data->pointerEnter;
    if (before == object) return;
    for (Ref<SceneObject> left = before; left && !(object && object->IsBelow(left)); left = left->Parent()) {
      Tell(left, &IPointerExitReceiver::OnPointerExit, data);
    }
    data->pointerEnter = object;
    for (Ref<SceneObject> entered = object; entered && !(before && before->IsBelow(entered));
         entered = entered->Parent()) {
      Tell(entered, &IPointerEnterReceiver::OnPointerEnter, data);
    }
  }

  static void Press(EventSystem& system, const PointerEventDataPtr& data, const UiHit& hit) {
    data->used = data->dragging = false;
    data->delta = {};  // the way there belongs to no drag
    data->pressPosition = data->position;
    const Ref<Canvas> canvas = hit.object ? hit.object->GetComponentInParents<Canvas>() : nullptr;
    data->pressCamera = canvas ? canvas->EventCamera() : Camera::Main();
    const Ref<SceneObject> selected = FindReceiver<ISelectReceiver>(hit.object);
    if (!(selected == system._selected)) system.Select(selected);
    const Ref<SceneObject> pressed = FindReceiver<IPointerDownReceiver>(hit.object);
    Tell(pressed, &IPointerDownReceiver::OnPointerDown, data);
    // Who hears of the release is settled now: whoever heard of the press, or else whoever waits for the release or click.
    Ref<SceneObject> released = pressed;
    if (!released) released = FindReceiver<IPointerUpReceiver>(hit.object);
    if (!released) released = FindReceiver<IPointerClickReceiver>(hit.object);
    data->pointerPress = released;
    data->pointerDrag = FindReceiver<IDragReceiver>(hit.object);
    Tell(data->pointerDrag, &IPotentialDragReceiver::OnPotentialDrag, data);
  }

  static void Drag(const EventSystem& system, const PointerEventDataPtr& data) {
    if (!data->pointerDrag || data->delta == Vector2{}) return;
    if (!data->dragging) {
      if (Vector2::Distance(data->position, data->pressPosition) < static_cast<float>(system.dragThreshold)) return;
      Tell(data->pointerDrag, &IBeginDragReceiver::OnBeginDrag, data);
      data->dragging = true;
    }
    Tell(data->pointerDrag, &IDragReceiver::OnDrag, data);
  }

  static void Release(const PointerEventDataPtr& data, const Ref<SceneObject>& over, bool clicks) {
    Tell(data->pointerPress, &IPointerUpReceiver::OnPointerUp, data);
    const Ref<SceneObject> clicked = FindReceiver<IPointerClickReceiver>(over);
    const Ref<SceneObject> meant = FindReceiver<IPointerClickReceiver>(data->pointerPress);
    if (clicks && clicked && clicked == meant && !data->dragging)
      Tell(clicked, &IPointerClickReceiver::OnPointerClick, data);
    if (data->dragging) {
      if (clicks) Tell(FindReceiver<IDropReceiver>(over), &IDropReceiver::OnDrop, data);
      Tell(data->pointerDrag, &IEndDragReceiver::OnEndDrag, data);
    }
    data->dragging = false;
    data->pointerPress = data->pointerDrag = nullptr;
  }

  static void StepArrows(const EventSystem& system) {
    static constexpr std::tuple<Key, MoveDirection, Vector2> kArrows[] = {
        {Key::Left, MoveDirection::Left, {-1, 0}},
        {Key::Up, MoveDirection::Up, {0, 1}},
        {Key::Right, MoveDirection::Right, {1, 0}},
        {Key::Down, MoveDirection::Down, {0, -1}}};
    for (const auto& [key, direction, vector] : kArrows) {
      if (!Input::IsKeyDown(key)) continue;
      auto data = std::make_shared<AxisEventData>();
      data->moveDirection = direction;
      data->moveVector = vector;
      Tell(system._selected, &IMoveReceiver::OnMove, data);
    }
  }
};

namespace {
const bool joined = [] {
  Frame::At(Frame::Input) += &PointerDispatcher::Step;
  return true;
}();
}  // namespace

void EventSystem::OnEnable() { AllEnabled().push_back(this); }
void EventSystem::OnDisable() { std::erase(AllEnabled(), this); }
Ref<EventSystem> EventSystem::Current() { return AllEnabled().empty() ? nullptr : AllEnabled().front(); }
void EventSystem::AddRaycaster(Raycaster raycaster) { Raycasters().push_back(std::move(raycaster)); }
bool EventSystem::IsPointerOverUi(int32_t pointerId) const {
  const Ref<SceneObject> object = PointerDispatcher::EnteredBy(pointerId);
  return object && object->GetComponentInParents<Canvas>();
}

std::vector<UiHit> EventSystem::RaycastAll(const PointerEventDataPtr& data) const {
  if (!data) throw ArgumentNullException("data");
  std::vector<UiHit> hits;
  size_t overlays = 0;  // so many lie over everything else
  CanvasPainter::UpdateAll();
  auto canvases = Canvas::All();
  std::ranges::reverse(canvases);
  std::ranges::stable_sort(canvases, {}, [](const Ref<Canvas>& canvas) {
    const Ref<Camera> camera = canvas->EventCamera();
    if (!camera) return std::tuple(0, int64_t{0}, 0.f);
    const float distance = Vector3::Distance(camera->GetTransform()->Position(), canvas->GetTransform()->Position());
    return std::tuple(1, -static_cast<int64_t>(canvas->sortingOrder), distance);
  });
  for (const Ref<Canvas>& canvas : canvases) {
    const Ref<Camera> camera = canvas->EventCamera();
    const auto graphics = CanvasPainter::GraphicsOf(*canvas);
    for (size_t i = graphics.size(); i-- > 0;) {
      const Ref<Graphic> graphic = graphics[i];
      if (!graphic || !graphic->raycastTarget || !CanvasPainter::TakesPointers(*graphic, data->position)) continue;
      if (!graphic->IsHit(data->position, camera)) continue;
      Vector3 world;
      graphic->GetRectangle()->ScreenToWorld(data->position, camera, world);
      const float distance = camera ? Vector3::Distance(camera->GetTransform()->Position(), world) : 0;
      hits.push_back({graphic->Owner(), distance, world, canvas->sortingOrder});
      if (!camera) overlays = hits.size();
    }
  }
  // Other things may stand before or behind a canvas in the world.
  std::vector<UiHit> others;
  for (const Raycaster& raycaster : Raycasters()) raycaster(data->position, others);
  auto next = hits.begin() + static_cast<ptrdiff_t>(overlays);
  for (const UiHit& hit : others) {
    next = std::find_if(next, hits.end(), [&](const UiHit& of) {
      return std::pair(of.sortingOrder, hit.distance) < std::pair(hit.sortingOrder, of.distance);
    });
    next = hits.insert(next, hit) + 1;
  }
  return hits;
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
