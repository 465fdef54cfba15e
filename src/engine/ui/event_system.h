#pragma once

#include "engine/ui/pointer_events.h"
#include "engine/ui/pointer_hits.h"

namespace Engine {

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
  PROPERTY Ref<SceneObject> Selected() const { return _selected; }
  void Select(Ref<SceneObject> object);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class PointerDispatcher;
  Ref<SceneObject> _selected;
};

}  // namespace Engine
