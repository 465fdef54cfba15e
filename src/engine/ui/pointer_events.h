#pragma once

#include "engine/scene/transform.h"

namespace Engine {

class Camera;

/// The data of an event. All events of a pointer share one record, so a record that is kept changes with the next
/// event.
class UiEventData {
  REFLECT()
 public:
  virtual ~UiEventData() = default;
  /// A receiver of a press may set this. The press then is no click.
  PROPERTY bool used = false;
  PROPERTY Ref<SceneObject> selected;
};

class PointerEventData : public UiEventData {
  REFLECT()
 public:
  PROPERTY int32_t pointerId = -1;  ///< The touch, from 0 on, or the mouse button: -1, -2 or -3.
  PROPERTY Vector2 position;        ///< The pointer's place on the screen, in pixels.
  PROPERTY Vector2 delta;           ///< The pointer's movement since the last event.
  PROPERTY Vector2 pressPosition;
  PROPERTY Vector2 scrollDelta;
  /// True from the begin of a drag to its end. It is still true during the `OnPointerUp` that ends the drag.
  PROPERTY bool dragging = false;
  PROPERTY Ref<SceneObject> pointerEnter;  ///< The object that the pointer is over.
  PROPERTY Ref<SceneObject> pointerPress;  ///< The object that heard of the press.
  /// The object that is being dragged. Whoever hears of a drag may hand it on to another object.
  PROPERTY Ref<SceneObject> pointerDrag;
  PROPERTY Ref<Camera> pressCamera;  ///< The camera that shows what was pressed; none for an overlay.
};
using PointerEventDataPtr = std::shared_ptr<PointerEventData>;

enum class MoveDirection { Left, Up, Right, Down, None };
class AxisEventData : public UiEventData {
  REFLECT()
 public:
  PROPERTY Vector2 moveVector;
  PROPERTY MoveDirection moveDirection = MoveDirection::None;
};

/// Components implement these interfaces to get a pointer's events. An event goes to all enabled receivers of its kind
/// on the object that was hit. If that has none, the event goes to the nearest object above it that has some.
class IPointerDownReceiver {
  REFLECT(interface)
 public:
  virtual ~IPointerDownReceiver() = default;
  virtual void OnPointerDown(const PointerEventDataPtr& data) = 0;
};
class IPointerUpReceiver {
  REFLECT(interface)
 public:
  virtual ~IPointerUpReceiver() = default;
  virtual void OnPointerUp(const PointerEventDataPtr& data) = 0;
};
class IPointerClickReceiver {
  REFLECT(interface)
 public:
  virtual ~IPointerClickReceiver() = default;
  virtual void OnPointerClick(const PointerEventDataPtr& data) = 0;
};
class IPointerEnterReceiver {
  REFLECT(interface)
 public:
  virtual ~IPointerEnterReceiver() = default;
  virtual void OnPointerEnter(const PointerEventDataPtr& data) = 0;
};
class IPointerExitReceiver {
  REFLECT(interface)
 public:
  virtual ~IPointerExitReceiver() = default;
  virtual void OnPointerExit(const PointerEventDataPtr& data) = 0;
};
class IScrollReceiver {
  REFLECT(interface)
 public:
  virtual ~IScrollReceiver() = default;
  virtual void OnScroll(const PointerEventDataPtr& data) = 0;
};
class IPotentialDragReceiver {  ///< Called at the press, before it is known whether it becomes a drag.
  REFLECT(interface)
 public:
  virtual ~IPotentialDragReceiver() = default;
  virtual void OnPotentialDrag(const PointerEventDataPtr& data) = 0;
};
class IBeginDragReceiver {
  REFLECT(interface)
 public:
  virtual ~IBeginDragReceiver() = default;
  virtual void OnBeginDrag(const PointerEventDataPtr& data) = 0;
};
class IDragReceiver {
  REFLECT(interface)
 public:
  virtual ~IDragReceiver() = default;
  /// Whether the receiver has something to do in a drag. If not, the drag goes to the nearest object above that has.
  HIDDEN virtual bool TakesDrags() const { return true; }
  virtual void OnDrag(const PointerEventDataPtr& data) = 0;
};
class IEndDragReceiver {
  REFLECT(interface)
 public:
  virtual ~IEndDragReceiver() = default;
  virtual void OnEndDrag(const PointerEventDataPtr& data) = 0;
};
class IDropReceiver {  ///< Called on the object over which a drag has ended. What is dragged itself doesn't count.
  REFLECT(interface)
 public:
  virtual ~IDropReceiver() = default;
  virtual void OnDrop(const PointerEventDataPtr& data) = 0;
};

using UiEventDataPtr = std::shared_ptr<UiEventData>;
class ISelectReceiver {
  REFLECT(interface)
 public:
  virtual ~ISelectReceiver() = default;
  virtual void OnSelect(const UiEventDataPtr& data) = 0;
};
class IDeselectReceiver {
  REFLECT(interface)
 public:
  virtual ~IDeselectReceiver() = default;
  virtual void OnDeselect(const UiEventDataPtr& data) = 0;
};
class IUpdateSelectedReceiver {  ///< Called every frame while the object is selected.
  REFLECT(interface)
 public:
  virtual ~IUpdateSelectedReceiver() = default;
  virtual void OnUpdateSelected(const UiEventDataPtr& data) = 0;
};
class ISubmitReceiver {
  REFLECT(interface)
 public:
  virtual ~ISubmitReceiver() = default;
  virtual void OnSubmit(const UiEventDataPtr& data) = 0;
};
class ICancelReceiver {
  REFLECT(interface)
 public:
  virtual ~ICancelReceiver() = default;
  virtual void OnCancel(const UiEventDataPtr& data) = 0;
};
class IMoveReceiver {
  REFLECT(interface)
 public:
  virtual ~IMoveReceiver() = default;
  virtual void OnMove(const std::shared_ptr<AxisEventData>& data) = 0;
};

}  // namespace Engine
