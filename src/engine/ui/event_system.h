#pragma once

#include "engine/ui/pointer_events.h"

namespace Engine {

/// An object that lies under a pointer.
struct UiHit {
  REFLECT(struct)
  Ref<SceneObject> object;
  float distance = 0;
  Vector3 worldPosition;
  int32_t sortingOrder = 0;   ///< The sorting order of the canvas or the renderer there.
  HIDDEN Ref<Camera> camera;  ///< The camera that shows it; none for what lies on an overlay.
};

/// Turns touches, mouse and keys into events. One event system at a time is the current one. Without one, there are no
/// events.
class EventSystem : public Component {
  REFLECT()
 public:
  PROPERTY static Ref<EventSystem> Current();
  /// How far a press may move and still count as a click, in pixels. On screens that are longer than 1366 pixels it is as
  /// much more, since a finger wobbles by its own measure.
  PROPERTY int32_t dragThreshold = 15;

  /// Whether a pointer is over a canvas, or was when it was lifted in this frame. Without an id, that is the finger or the
  /// mouse at `Input.MousePosition`.
  bool IsPointerOverUi(int32_t pointerId = -1) const;
  /// All objects under `data->position`, the front-most first.
  std::vector<UiHit> RaycastAll(const PointerEventDataPtr& data) const;
  /// The same for a point of the screen, also without an event system.
  HIDDEN static std::vector<UiHit> HitsAt(const Vector2& position);
  PROPERTY Ref<SceneObject> Selected() const { return _selected; }
  void Select(Ref<SceneObject> object);

  /// Something else than canvases that pointers hit: adds its hits for a point of the screen. Of those at one distance, the
  /// front-most comes first.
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
