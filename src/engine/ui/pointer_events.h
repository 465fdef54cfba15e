#pragma once

#include "engine/scene/transform.h"

namespace Engine {

/// What the event system tells. One record serves all events of a pointer, and whoever keeps it sees it change.
class UiEventData {
  REFLECT()
 public:
  virtual ~UiEventData() = default;
  PROPERTY bool used = false;
  PROPERTY Ref<SceneObject> selected;
};

class PointerEventData : public UiEventData {
  REFLECT()
 public:
  PROPERTY int32_t pointerId = -1;  ///< Touches from 0 on; mouse buttons are -1, -2 and -3.
  PROPERTY Vector2 position;        ///< In pixels of the screen.
  PROPERTY Vector2 delta;           ///< Since the last event.
  PROPERTY Vector2 pressPosition;
  PROPERTY Vector2 scrollDelta;
  /// From the drag's begin to its end, and still during the `OnPointerUp` that ends it.
  PROPERTY bool dragging = false;
  PROPERTY Ref<SceneObject> pointerEnter;  ///< What it is over.
  PROPERTY Ref<SceneObject> pointerPress;  ///< What took the press.
  PROPERTY Ref<SceneObject> pointerDrag;   ///< What takes the drag.
  PROPERTY Ref<Camera> pressCamera;        ///< Of the canvas that was pressed; none on an overlay.
};
using PointerEventDataPtr = std::shared_ptr<PointerEventData>;

enum class MoveDirection { Left, Up, Right, Down, None };
class AxisEventData : public UiEventData {
  REFLECT()
 public:
  PROPERTY Vector2 moveVector;
  PROPERTY MoveDirection moveDirection = MoveDirection::None;
};

/// Components implement these to hear of a pointer. An event goes to all enabled receivers of its kind on the object that
/// was hit, or on the nearest object above that has one.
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
class IPotentialDragReceiver {  ///< At the press, before it is known to become a drag.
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
  virtual void OnDrag(const PointerEventDataPtr& data) = 0;
};
class IEndDragReceiver {
  REFLECT(interface)
 public:
  virtual ~IEndDragReceiver() = default;
  virtual void OnEndDrag(const PointerEventDataPtr& data) = 0;
};
class IDropReceiver {  ///< What a drag ended over.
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
class IUpdateSelectedReceiver {  ///< Every frame, while it is selected.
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

/// Something that a pointer's ray goes through.
struct UiHit {
  REFLECT(struct)
  Ref<SceneObject> object;
  float distance = 0;
  Vector3 worldPosition;
  int32_t sortingOrder = 0;  ///< Of the canvas or the renderer there.
};

/// Turns what hands do into events. One at a time is the current one; without one no pointer is over anything.
class EventSystem : public Component {
  REFLECT()
 public:
  PROPERTY static Ref<EventSystem> Current();
  MARK(Stored) PROPERTY int32_t dragThreshold = 10;  ///< Pixels that a press may move and still be a click.

  bool IsPointerOverUi(int32_t pointerId = -1) const;
  /// Everything under `data->position`, the front-most first.
  std::vector<UiHit> RaycastAll(const PointerEventDataPtr& data) const;
  PROPERTY Ref<SceneObject> Selected() const { return _selected; }
  void Select(Ref<SceneObject> object);

  /// Something else than canvases that pointers hit: adds its hits for a point of the screen, the front-most first.
  using Raycaster = Delegate<void(const Vector2& screen, std::vector<UiHit>& hits)>;
  HIDDEN static void AddRaycaster(Raycaster raycaster);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class PointerDispatcher;
  Ref<SceneObject> _selected;
};

}  // namespace Engine
