#pragma once

#include "engine/scene/get_or_add.h"
#include "engine/scene/scene_object.h"
#include "host/interaction/gestures/arc_event.h"
#include "host/interaction/gestures/drag_event_2d.h"
#include "host/interaction/gestures/drag_event_3d.h"
#include "host/interaction/gestures/eight_direction_event.h"
#include "host/interaction/gestures/event_trigger_listener.h"
#include "host/interaction/gestures/press_events.h"
#include "host/interaction/gestures/rotate360.h"
#include "host/interaction/gestures/slide_event.h"
#include "host/interaction/gestures/turn_event.h"
#include "host/interaction/gestures/v_drag_event.h"

namespace Lumora::Nimbra::Interaction {

/// The gestures for one way to name an object: by itself, or by its transform.
template <class Target>
class GesturesOf {
 public:
  /// Calls back when a pointer is pressed on the object.
  MARK(Extension) static void OnDown(Engine::Ref<Target> target, Engine::Action<> callback) {
    Get<DownEvent>(target)->OnDown(std::move(callback));
  }
  MARK(Extension) static void OnDown(Engine::Ref<Target> target, Engine::Action<Engine::Ref<DownEvent>> callback) {
    Get<DownEvent>(target)->OnDown(std::move(callback));
  }
  /// Calls back when a pointer that was pressed on the object is released.
  MARK(Extension) static void OnUp(Engine::Ref<Target> target, Engine::Action<> callback) {
    Get<UpEvent>(target)->OnUp(std::move(callback));
  }
  MARK(Extension) static void OnUp(Engine::Ref<Target> target, Engine::Action<Engine::Ref<UpEvent>> callback) {
    Get<UpEvent>(target)->OnUp(std::move(callback));
  }
  /// Calls back when a pointer is pressed and released on the object.
  MARK(Extension) static void OnClick(Engine::Ref<Target> target, Engine::Action<> callback) {
    Get<ClickEvent>(target)->OnClick(std::move(callback));
  }
  MARK(Extension) static void OnClick(Engine::Ref<Target> target, Engine::Action<Engine::Ref<ClickEvent>> callback) {
    Get<ClickEvent>(target)->OnClick(std::move(callback));
  }

  /// Calls back when a finger comes down on an object that is seen in a picture: see `VBaseEvent`.
  MARK(Extension)
  static void OnVDown(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                      Engine::Ref<Engine::UiTransform> screen, Engine::Ref<Engine::Camera> renderTextureCamera,
                      Engine::Action<> callback) {
    Shown<VDownEvent>(target, screenCamera, screen, renderTextureCamera)->OnVDown(std::move(callback));
  }
  MARK(Extension)
  static void OnVDown(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                      Engine::Ref<Engine::UiTransform> screen, Engine::Ref<Engine::Camera> renderTextureCamera,
                      Engine::Action<Engine::Ref<VDownEvent>> callback) {
    Shown<VDownEvent>(target, screenCamera, screen, renderTextureCamera)->OnVDown(std::move(callback));
  }
  MARK(Extension)
  static void OnVDown(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                      Engine::Ref<Engine::Transform> point0, Engine::Ref<Engine::Transform> point1,
                      Engine::Ref<Engine::Camera> renderTextureCamera, Engine::Action<> callback) {
    Shown<VDownEvent>(target, screenCamera, point0, point1, renderTextureCamera)->OnVDown(std::move(callback));
  }
  MARK(Extension)
  static void OnVDown(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                      Engine::Ref<Engine::Transform> point0, Engine::Ref<Engine::Transform> point1,
                      Engine::Ref<Engine::Camera> renderTextureCamera,
                      Engine::Action<Engine::Ref<VDownEvent>> callback) {
    Shown<VDownEvent>(target, screenCamera, point0, point1, renderTextureCamera)->OnVDown(std::move(callback));
  }

  /// Calls back when a finger comes down on an object that is seen in a picture, and is lifted there.
  MARK(Extension)
  static void OnVClick(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                       Engine::Ref<Engine::UiTransform> screen, Engine::Ref<Engine::Camera> renderTextureCamera,
                       Engine::Action<> callback) {
    Shown<VClickEvent>(target, screenCamera, screen, renderTextureCamera)->OnVClick(std::move(callback));
  }
  MARK(Extension)
  static void OnVClick(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                       Engine::Ref<Engine::UiTransform> screen, Engine::Ref<Engine::Camera> renderTextureCamera,
                       Engine::Action<Engine::Ref<VClickEvent>> callback) {
    Shown<VClickEvent>(target, screenCamera, screen, renderTextureCamera)->OnVClick(std::move(callback));
  }
  MARK(Extension)
  static void OnVClick(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                       Engine::Ref<Engine::Transform> point0, Engine::Ref<Engine::Transform> point1,
                       Engine::Ref<Engine::Camera> renderTextureCamera, Engine::Action<> callback) {
    Shown<VClickEvent>(target, screenCamera, point0, point1, renderTextureCamera)->OnVClick(std::move(callback));
  }
  MARK(Extension)
  static void OnVClick(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera,
                       Engine::Ref<Engine::Transform> point0, Engine::Ref<Engine::Transform> point1,
                       Engine::Ref<Engine::Camera> renderTextureCamera,
                       Engine::Action<Engine::Ref<VClickEvent>> callback) {
    Shown<VClickEvent>(target, screenCamera, point0, point1, renderTextureCamera)->OnVClick(std::move(callback));
  }

  /// Lets a finger drag a rectangle on a canvas.
  MARK(Extension)
  static Engine::Ref<DragEvent2D> OnDrag2D(Engine::Ref<Target> target, Engine::Ref<Engine::Canvas> canvas,
                                           Engine::Action<Engine::Ref<DragEvent2D>> downAction,
                                           Engine::Action<Engine::Ref<DragEvent2D>> dragAction,
                                           Engine::Action<Engine::Ref<DragEvent2D>> dragEndAction) {
    return SetDrag(Get<DragEvent2D>(target)->SetCanvas(canvas), downAction, dragAction, dragEndAction);
  }
  /// Lets a finger drag an object of the world over the plane that faces the camera. Set another plane, or a lock,
  /// after this call.
  MARK(Extension)
  static Engine::Ref<DragEvent3D> OnDrag3D(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> camera,
                                           Engine::Action<Engine::Ref<DragEvent3D>> downAction,
                                           Engine::Action<Engine::Ref<DragEvent3D>> dragAction,
                                           Engine::Action<Engine::Ref<DragEvent3D>> dragEndAction) {
    return SetDrag(Get<DragEvent3D>(target)->SetCamera(camera), downAction, dragAction, dragEndAction);
  }
  /// Lets a finger drag an object that is seen in a picture: see `VBaseEvent`.
  MARK(Extension)
  static Engine::Ref<VDragEvent> OnVDrag(
      Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::UiTransform> screen,
      Engine::Ref<Engine::Camera> renderTextureCamera, Engine::Action<Engine::Ref<VDragEvent>> downAction,
      Engine::Action<Engine::Ref<VDragEvent>> dragAction, Engine::Action<Engine::Ref<VDragEvent>> dragEndAction) {
    return SetDrag(
        Shown<VDragEvent>(target, screenCamera, screen, renderTextureCamera), downAction, dragAction, dragEndAction);
  }
  MARK(Extension)
  static Engine::Ref<VDragEvent> OnVDrag(
      Engine::Ref<Target> target, Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::Transform> point0,
      Engine::Ref<Engine::Transform> point1, Engine::Ref<Engine::Camera> renderTextureCamera,
      Engine::Action<Engine::Ref<VDragEvent>> downAction, Engine::Action<Engine::Ref<VDragEvent>> dragAction,
      Engine::Action<Engine::Ref<VDragEvent>> dragEndAction) {
    return SetDrag(Shown<VDragEvent>(target, screenCamera, point0, point1, renderTextureCamera), downAction, dragAction,
                   dragEndAction);
  }

  /// Calls back when a finger has swiped over the object in this direction.
  MARK(Extension)
  static Engine::Ref<SlideEvent> OnSlide(Engine::Ref<Target> target, SlideEvent::Direction direction,
                                         Engine::Action<> downAction, Engine::Action<> dragAction,
                                         Engine::Action<> completeAction) {
    return Get<SlideEvent>(target)
        ->SetDirection(direction)
        ->OnComplete(std::move(completeAction))
        ->OnDrag(std::move(dragAction))
        ->OnDown(std::move(downAction));
  }
  /// Turns the object as far as a finger goes round it. `updateAction` gets the degrees of each step.
  MARK(Extension)
  static Engine::Ref<TurnEvent> OnTurn(Engine::Ref<Target> target, Engine::Ref<Engine::Camera> camera,
                                       Engine::Action<> downAction, Engine::Action<float> updateAction,
                                       Engine::Action<> dragEndAction) {
    return Get<TurnEvent>(target)
        ->OnDragEnd(std::move(dragEndAction))
        ->SetCamera(camera)
        ->OnDown(std::move(downAction))
        ->OnUpdate(std::move(updateAction));
  }
  /// Spins the object as a finger moves that was pressed on it.
  MARK(Extension)
  static Engine::Ref<Rotate360> OnRotate360(
      Engine::Ref<Target> target, float speed = 6,
      Rotate360::RotateDirection rotateDirection = Rotate360::RotateDirection::左右,
      Engine::Action<Engine::Vector3> updateAction = nullptr) {
    return Get<Rotate360>(target)
        ->SetSpeed(speed)
        ->SetRotateDirection(rotateDirection)
        ->OnUpdate(std::move(updateAction));
  }
  /// Lets a finger move a widget along the arc through three points.
  MARK(Extension)
  static Engine::Ref<ArcEvent> OnArc(
      Engine::Ref<Target> target, Engine::Ref<Engine::UiTransform> point1, Engine::Ref<Engine::UiTransform> point2,
      Engine::Ref<Engine::UiTransform> point3, Engine::Ref<Engine::Camera> uiCamera,
      Engine::Action<Engine::PointerEventDataPtr> downAction = nullptr,
      Engine::Action<Engine::PointerEventDataPtr> dragAction = nullptr,
      Engine::Action<Engine::PointerEventDataPtr> dragEndAction = nullptr) {
    return SetDrag(
        Get<ArcEvent>(target)->Init(point1, point2, point3, uiCamera), downAction, dragAction, dragEndAction);
  }
  /// Gives each kind of event of the object a callback.
  MARK(Extension) static Engine::Ref<EventTriggerListener> OnEventTrigger(Engine::Ref<Target> target) {
    return Get<EventTriggerListener>(target);
  }
  /// Tells in which of eight directions a finger strokes over the screen, as long as the object exists.
  MARK(Extension) static Engine::Ref<EightDirectionEvent> OnEightDirection(Engine::Ref<Target> target) {
    return Get<EightDirectionEvent>(target);
  }

 private:
  template <class Gesture>
  static Engine::Ref<Gesture> Get(const Engine::Ref<Target>& target) {
    Engine::Ref<Engine::SceneObject> object;
    if constexpr (std::is_same_v<Target, Engine::SceneObject>) object = target;
    else object = target->Owner();
    return Engine::GetOrAdd<Gesture>(object);
  }
  template <class Gesture, class... Picture>
  static Engine::Ref<Gesture> Shown(const Engine::Ref<Target>& target, const Picture&... picture) {
    const Engine::Ref<Gesture> gesture = Get<Gesture>(target);
    gesture->Init(picture...);
    return gesture;
  }
  template <class Drag, class Callback>
  static Engine::Ref<Drag> SetDrag(const Engine::Ref<Drag>& drag, const Callback& down, const Callback& move,
                                   const Callback& end) {
    return drag->OnDown(down)->OnDrag(move)->OnDragEnd(end);
  }
};

/// Gives objects gestures. Each call finds the object's component for that gesture, or adds one, and sets its
/// callbacks, where `null` removes the earlier one. Everything else stays as it was set before.
///
///     door.OnClick(Open);
///     ball.OnDrag3D(camera, null, null, drag => Drop(drag.Owner)).SetPositionLimit();
///
/// Widgets get touches on a canvas. Objects of the world need a collider, and a `WorldRaycaster` beside the camera.
class GesturesExtension : public GesturesOf<Engine::SceneObject>, public GesturesOf<Engine::Transform> {
  REFLECT()
 public:
  using Objects = GesturesOf<Engine::SceneObject>;
  using Transforms = GesturesOf<Engine::Transform>;
  using Objects::OnArc, Transforms::OnArc;
  using Objects::OnClick, Transforms::OnClick;
  using Objects::OnDown, Transforms::OnDown;
  using Objects::OnDrag2D, Transforms::OnDrag2D;
  using Objects::OnDrag3D, Transforms::OnDrag3D;
  using Objects::OnEightDirection, Transforms::OnEightDirection;
  using Objects::OnEventTrigger, Transforms::OnEventTrigger;
  using Objects::OnRotate360, Transforms::OnRotate360;
  using Objects::OnSlide, Transforms::OnSlide;
  using Objects::OnTurn, Transforms::OnTurn;
  using Objects::OnUp, Transforms::OnUp;
  using Objects::OnVClick, Transforms::OnVClick;
  using Objects::OnVDown, Transforms::OnVDown;
  using Objects::OnVDrag, Transforms::OnVDrag;
};

}  // namespace Lumora::Nimbra::Interaction
