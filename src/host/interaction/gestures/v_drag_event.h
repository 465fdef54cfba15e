#pragma once

#include "engine/scene/scene_object.h"
#include "host/interaction/gestures/drag_limits.h"
#include "host/interaction/gestures/v_base_event.h"

namespace Lumora::Nimbra::Interaction {

/// Lets a finger drag an object that is seen in a picture, over a plane of the world in there. All setters return the
/// component, and a callback replaces the earlier one of its kind.
class VDragEvent : public VBaseEvent {
  REFLECT()
 public:
  using This = Engine::Ref<VDragEvent>;
  using Callback = Engine::Action<Engine::Ref<VDragEvent>>;

  // Both also remove the lock, and have the plane face the picture's camera.
  void Init(Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::UiTransform> screen,
            Engine::Ref<Engine::Camera> renderTextureCamera) override;
  void Init(Engine::Ref<Engine::Camera> screenCamera, Engine::Ref<Engine::Transform> point0,
            Engine::Ref<Engine::Transform> point1, Engine::Ref<Engine::Camera> renderTextureCamera) override;

  /// Called first when the object is pressed, so that it can still decide on `SetOffset`.
  This OnOffset(Callback callback) { return Set(this, _offsetAction, std::move(callback)); }
  This OnDown(Callback callback) { return Set(this, _downAction, std::move(callback)); }
  This OnDrag(Callback callback) { return Set(this, _dragAction, std::move(callback)); }
  This OnDragEnd(Callback callback) { return Set(this, _dragEndAction, std::move(callback)); }

  /// Whether the object moves. The callbacks are called in any case.
  MARK(Method) This SetUpdatePositionState(bool state) { return Set(this, _isUpdatePosition, state); }
  PROPERTY bool UpdatePositionState() const { return _isUpdatePosition; }
  /// Puts the object this many pixels from the finger, from now on.
  This SetOffset(const Engine::Vector2& offset = {});
  /// Locks axes, and lays the plane through the object. `planeAngle` is its normal; zero has it face the picture's
  /// camera.
  This SetAxisLimit(LimitShaft limitShaft, const Engine::Vector3& planeAngle = {});
  /// Keeps the object where the picture's camera sees this box.
  This SetAreaLimit(Engine::Ref<Engine::BoxCollider> box);
  This SetAreaLimit(Engine::Ref<Engine::SceneObject> target);
  This SetAreaLimit(Engine::Ref<Engine::Transform> target);
  /// Whether the box may move. Otherwise only another size of the screen has it looked at again.
  This SetAreaRefresh(bool always);

  /// The corners of a box in the world: the four at the bottom, and then those above them.
  static Engine::Array<Engine::Vector3> GetBoxPoints(const Engine::BoxCollider& box) { return BoxPoints(box); }

 protected:
  void Began(const Engine::Vector2& screen) override;
  void Moved(const Engine::Vector2& screen) override;
  void Ended(const Engine::Vector2& screen) override;
  void OnPause(bool paused) override;

 private:
  bool FindPoint(const Engine::Vector2& screen, Engine::Vector3& point) const;
  void UpdatePosition(const Engine::Vector2& screen);

  Callback _offsetAction, _downAction, _dragAction, _dragEndAction;
  bool _isUpdatePosition = true;
  bool _isOffset = false;
  Engine::Vector2 _offset;
  Engine::Vector3 _initOffset;  // from the point under the finger to the object
  Engine::Plane _plane;
  LimitShaft _limitShaft = LimitShaft::Null;
  DragLimits _limits;
  Engine::Vector2 _screenPosition;
};

}  // namespace Lumora::Nimbra::Interaction
