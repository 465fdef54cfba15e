/*
 * Leads an object over a plane in the world by casting a ray from the camera through the pointer.
 * `IsRayCorrect` stores the ray and the distance, from which `GetPosition` computes the point for
 * `FindPoint`.
 */
#include "host/interaction/gestures/drag_event_3d.h"

#include "engine/core/console.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

// Replaces the lock and the plane too, so call it before `SetAxisLimit` or `SetPlane`.
Ref<DragEvent3D> DragEvent3D::SetCamera(Ref<Engine::Camera> camera) {
  _camera = _areaLimitCamera = camera;
  return SetAxisLimit(LimitShaft::Plane);
}
Ref<DragEvent3D> DragEvent3D::SetAxisLimit(LimitShaft limitShaft, const Vector3& planeAngle) {
  _limitShaft = limitShaft;
  // The plane goes through the object's position at this moment and doesn't follow it later.
  return SetPlane(DragPlane(GetTransform()->Position(), planeAngle, _camera));
}
Ref<DragEvent3D> DragEvent3D::SetPlane(const Plane& plane) { return Set(_plane, plane); }
Ref<DragEvent3D> DragEvent3D::SetRayMaxDistance(float maxDistance) { return Set(_maxDistance, maxDistance); }

bool DragEvent3D::IsRayCorrect(const Vector2& screen) {
  if (!_camera) {
    Console::Error("相机为空！可能是组件被静态挂载在预制体或场景物体上而没有初始化，或者传入了主相机。");
    _camera = _areaLimitCamera = Engine::Camera::Main();
    if (!_camera) return false;
  }
  _ray = _camera->ScreenRay({screen.x, screen.y, 0});
  // `Raycast` has to come first, as it fills in the distance that is then compared. With a maximum
  // of 50, a hit at 80 leaves the object where it is.
  return _plane.Raycast(_ray, _distance) && _distance <= _maxDistance;
}

bool DragEvent3D::FindPoint(const Vector2& screen, Vector3& point) {
  if (!IsRayCorrect(screen)) return false;
  point = GetPosition();
  return true;
}

// The base class converts points only after `FindPoint` has succeeded, so `_camera` is set by
// then.
Vector3 DragEvent3D::WorldPointToScreen(const Vector3& world) const { return _camera->WorldToScreen(world); }
Vector3 DragEvent3D::ScreenPointToWorld(const Vector3& screen) const { return _camera->ScreenToWorld(screen); }
Vector3 DragEvent3D::Locked(const Vector3& own, const Vector3& wanted) const {
  return WithLockedAxes(_limitShaft, own, wanted);
}

}  // namespace Lumora::Nimbra::Interaction
