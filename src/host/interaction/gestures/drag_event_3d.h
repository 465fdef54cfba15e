#pragma once

#include "host/interaction/gestures/drag_event.h"

namespace Lumora::Nimbra::Interaction {

/// Lets a finger drag an object of the world over a plane. The object needs a collider, and the camera a
/// `WorldRaycaster`.
///
///     ball.OnDrag3D(camera, null, null, null).SetAxisLimit(LimitShaft.Y, Vector3.Up);    // over the floor
class DragEvent3D : public DragEventBase<DragEvent3D> {
  REFLECT()
 public:
  /// Sets the camera that sees the object. The object is then dragged over the plane that faces it, without a lock.
  Engine::Ref<DragEvent3D> SetCamera(Engine::Ref<Engine::Camera> camera);
  /// Locks axes, and lays the plane through the object. `planeAngle` is its normal; zero has it face the camera.
  Engine::Ref<DragEvent3D> SetAxisLimit(LimitShaft limitShaft, const Engine::Vector3& planeAngle = {});
  Engine::Ref<DragEvent3D> SetPlane(const Engine::Plane& plane);
  /// Where the plane is further away than this, the object doesn't follow.
  Engine::Ref<DragEvent3D> SetRayMaxDistance(float maxDistance);

  /// Whether the plane is seen at this point of the screen. `GetPosition` and `Distance` then tell where.
  bool IsRayCorrect(const Engine::Vector2& screen);
  Engine::Vector3 GetPosition() const { return _ray.GetPoint(_distance); }
  PROPERTY float Distance() const { return _distance; }

 protected:
  Engine::Vector3 WorldPointToScreen(const Engine::Vector3& world) const override;
  Engine::Vector3 ScreenPointToWorld(const Engine::Vector3& screen) const override;
  bool FindPoint(const Engine::Vector2& screen, Engine::Vector3& point) override;
  Engine::Vector3 Locked(const Engine::Vector3& own, const Engine::Vector3& wanted) const override;

 private:
  Engine::Ref<Engine::Camera> _camera;
  Engine::Plane _plane;
  Engine::Ray _ray;
  float _distance = 0;
  float _maxDistance = std::numeric_limits<float>::max();
};

}  // namespace Lumora::Nimbra::Interaction
