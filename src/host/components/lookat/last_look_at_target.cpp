/*
 * Turns the pivot by Euler angles that are counted from its rest position. `ResetTransform` stores
 * that rest position and the matrices between the pivot and its face. `Rotate` then turns the way
 * to the target into angles, moves `_lastEuler` a limited step towards them and writes the sum of
 * rest and `_lastEuler` to the pivot. As `_lastEuler` is carried from call to call, the pivot's
 * present rotation isn't read back.
 */
#include "host/components/lookat/last_look_at_target.h"

namespace App::Main::GameComponent {

using namespace Engine;

namespace {

// Takes off whole turns: 270 becomes -90, and -190 becomes 170. Angles from -180 to 180 stay as
// they are.
float Fold(float degrees) {
  return std::fabs(degrees) > 180 ? degrees + std::floor((degrees + 180) * 0.0027777778f) * -360 : degrees;
}
Vector3 Fold(const Vector3& euler) { return {Fold(euler.x), Fold(euler.y), Fold(euler.z)}; }
float Within(float value, float most) { return std::max(-most, std::min(value, most)); }

}  // namespace

Vector3 LastLookAtTarget::EulerAdd(const Vector3& a, const Vector3& b) { return Fold(a) + Fold(b); }

Vector3 LastLookAtTarget::Lerp(const Vector3& src, const Vector3& offset, float) const {
  const float step = RotateSpeed * Time::Delta();
  // Each axis is limited by itself and doesn't overshoot. With a step of 3, an offset of (10, -2,
  // 0) becomes (3, -2, 0).
  const auto limit = [step](float way) { return way >= 0 ? std::min(step, way) : std::max(-step, way); };
  return EulerAdd(src, {limit(offset.x), limit(offset.y), limit(offset.z)});
}

Matrix4x4 LastLookAtTarget::GetTransformMatrix(const Vector3& Space1X, const Vector3& Space1Y, const Vector3& Space1Z,
                                               const Vector3& Center1, const Vector3& Space2X, const Vector3& Space2Y,
                                               const Vector3& Space2Z, const Vector3& Center2) {
  // The dot products are the coordinates of `v` along the first space's axes, which therefore have
  // to be perpendicular and of length 1. The last component is 0 for a direction and 1 for the
  // origin.
  const auto seen = [&](const Vector3& v, float w) {
    return Vector4{Vector3::Dot(v, Space1X), Vector3::Dot(v, Space1Y), Vector3::Dot(v, Space1Z), w};
  };
  Matrix4x4 result;
  result.SetColumn(0, seen(Space2X, 0));
  result.SetColumn(1, seen(Space2Y, 0));
  result.SetColumn(2, seen(Space2Z, 0));
  result.SetColumn(3, seen(Center2 - Center1, 1));
  return result;
}

Matrix4x4 LastLookAtTarget::GetVirtualToLocal() const {
  const Vector3 forward = VirtualForward.Normalized(), up = VirtualUp.Normalized();
  // The cross product has length 1 only if the two settings are perpendicular. The default ones
  // give the identity.
  return GetTransformMatrix(
      Vector3::Cross(up, forward), up, forward, {}, Vector3::Right(), Vector3::Up(), Vector3::Forward(), {});
}

void LastLookAtTarget::OnCreate() {
  if (Pivot) ResetTransform();
  ResetAnchor();
  ResetDelay();
}

void LastLookAtTarget::ResetTransform() {
  _virtualToObject = GetVirtualToLocal();
  _objectToVirtual = _virtualToObject.Inverse();
  _initRotation = Pivot->LocalRotation();
  _virtualToWorld = Pivot->ToWorld() * _virtualToObject;
  _worldToVirtual = Pivot->ToLocal() * _objectToVirtual;
  _initEuler = Pivot->LocalEulerAngles();
  _knowsRest = true;
}

void LastLookAtTarget::ResetAnchor() {
  if (Anchor) _actorRoataion = Anchor->Rotation();
}

void LastLookAtTarget::Rotate(float deltaTime) {
  if (!CheckValid()) {
    _inView = false;
    return;
  }
  if (!_knowsRest) {  // it got its settings after it was created
    ResetTransform();
    ResetAnchor();
    ResetDelay();
  }
  const std::optional<Vector3> target = NextTarget();
  if (!target) return;

  const Vector3 way = *target - Pivot->Position();
  Vector3 direction = _worldToVirtual.TransformVector(way.Normalized());
  if (Anchor) direction = _actorRoataion * Quaternion::Inverse(Anchor->Rotation()) * direction;
  // Straight ahead means angles of 0, so without `Look` the pivot returns to rest at the same
  // limited speed.
  if (!Look) direction = Vector3::Forward();
  const Vector3 euler = Fold(Quaternion::LookRotation(direction).EulerAngles());
  Vector3 offset = EulerAdd(euler, -_lastEuler);

  const bool isFar = way.SquaredLength() > MaxDistance * MaxDistance;
  _inView = !isFar && std::fabs(euler.x) <= MaxVerticalAngle && std::fabs(euler.y) <= MaxHorizontalAngle;
  // An offset of `-_lastEuler` leads back to 0. Otherwise a near target beyond the angles is still
  // followed up to the limit: at 90 degrees to the side with a limit of 60, the pivot stops at 60
  // and `_inView` is false.
  if (!_inView && (isFar || AutoRotateBack)) offset = -_lastEuler;
  const Vector3 next = Lerp(_lastEuler, offset, deltaTime);
  _lastEuler = {Within(next.x, MaxVerticalAngle), Within(next.y, MaxHorizontalAngle), next.z};
  Pivot->SetLocalEulerAngles(EulerAdd(_initEuler, _initRotation * _virtualToObject.TransformVector(_lastEuler)));
}

}  // namespace App::Main::GameComponent
