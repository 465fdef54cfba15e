/*
 * Moves an object to where the finger's ray meets a plane. The base class reports the finger, and
 * `Began` and `Moved` both lead to `UpdatePosition`, which applies the offset, the locked axes and
 * the area limit in that order. The callbacks for pressing and dragging come after the move, so
 * they see the object in its new place.
 */
#include "host/interaction/gestures/v_drag_event.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void VDragEvent::Init(Ref<Camera> screenCamera, Ref<UiTransform> screen, Ref<Camera> renderTextureCamera) {
  VBaseEvent::Init(screenCamera, screen, renderTextureCamera);
  // This has to follow the base's `Init`, because the plane is made with the camera that is stored
  // there.
  SetAxisLimit(LimitShaft::Plane);
}
void VDragEvent::Init(Ref<Camera> screenCamera, Ref<Transform> point0, Ref<Transform> point1,
                      Ref<Camera> renderTextureCamera) {
  VBaseEvent::Init(screenCamera, point0, point1, renderTextureCamera);
  SetAxisLimit(LimitShaft::Plane);
}

VDragEvent::This VDragEvent::SetOffset(const Vector2& offset) {
  _isOffset = true;
  return Set(this, _offset, offset);
}
VDragEvent::This VDragEvent::SetAxisLimit(LimitShaft limitShaft, const Vector3& planeAngle) {
  _limitShaft = limitShaft;
  // The plane is laid through the place the object has now, and doesn't follow it if something
  // else moves it later.
  return Set(this, _plane, DragPlane(GetTransform()->Position(), planeAngle, RenderTexutreCamera));
}
VDragEvent::This VDragEvent::SetAreaLimit(Ref<BoxCollider> box) {
  _limits.SetArea(box);
  return this;
}
VDragEvent::This VDragEvent::SetAreaLimit(Ref<SceneObject> target) {
  _limits.SetArea(target);
  return this;
}
VDragEvent::This VDragEvent::SetAreaLimit(Ref<Transform> target) { return SetAreaLimit(target->Owner()); }
VDragEvent::This VDragEvent::SetAreaRefresh(bool always) {
  _limits.SetRefresh(always);
  return this;
}

void VDragEvent::Began(const Vector2& screen) {
  Call(_offsetAction, this);
  Vector3 point;
  // Keeps the gap between the object and the touched point, so that the object doesn't jump to the
  // finger. If it is at x = 5 and was touched at 4.8, it stays 0.2 ahead during the drag.
  if (!_isOffset && FindPoint(screen, point)) _initOffset = GetTransform()->Position() - point;
  UpdatePosition(screen);
  Call(_downAction, this);
}
void VDragEvent::Moved(const Vector2& screen) {
  UpdatePosition(screen);
  Call(_dragAction, this);
}
void VDragEvent::Ended(const Vector2&) { Call(_dragEndAction, this); }
void VDragEvent::OnPause(bool paused) {
  // Ends the drag at the last known position. Without a followed finger, `Release` does nothing.
  if (!paused) Release(_screenPosition);
}

bool VDragEvent::FindPoint(const Vector2& screen, Vector3& point) const {
  const auto ray = FindRay(screen);
  if (!ray) return false;
  float distance = 0;
  _plane.Raycast(*ray, distance);  // also behind the camera
  point = ray->GetPoint(distance);
  return true;
}

void VDragEvent::UpdatePosition(const Vector2& screen) {
  // Stored even when the object may not move, since `OnPause` needs it.
  _screenPosition = screen;
  Vector3 point;
  // `_offset` is in pixels and goes in before the ray is cast, while `_initOffset` is in units of
  // the world and is added to the point found. Only one of them applies.
  if (!_isUpdatePosition || !FindPoint(screen + (_isOffset ? _offset : Vector2()), point)) return;
  if (!_isOffset) point += _initOffset;
  const Ref<Transform> transform = GetTransform();
  transform->SetPosition(WithLockedAxes(_limitShaft, transform->Position(), point));
  if (!_limits.HasAny()) return;
  // The limit works on the screen of the picture's camera, so the position is taken there and, if
  // `Apply` returns true, brought back into the world.
  Vector3 seen = RenderTexutreCamera->WorldToScreen(transform->Position());
  if (_limits.Apply(seen, RenderTexutreCamera)) transform->SetPosition(RenderTexutreCamera->ScreenToWorld(seen));
}

}  // namespace Lumora::Nimbra::Interaction
