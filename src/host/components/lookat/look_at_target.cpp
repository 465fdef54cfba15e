/*
 * Turns the pivot by a part of the remaining way at each call of `Rotate`. `OnDataModify` has to
 * run first, since it stores the rest position and the quaternions of the axes, which are all
 * zeros until then. `Rotate` works in the space of the pivot's parent because it sets a local
 * rotation. It decides by angles and distance whether the target is in view, and then picks the
 * target or the rest position as its goal.
 */
#include "host/components/lookat/look_at_target.h"

#include <numbers>

#include "engine/core/console.h"
#include "engine/math/angles.h"
#include "host/gameplay/basics/polar.h"

namespace App::Main::GameComponent {

using namespace Engine;

Matrix4x4 LookAtTarget::GetObjectToVirtual() const {
  const Vector3 up = VirtualUp.Normalized(), forward = VirtualForward.Normalized(), right = Vector3::Cross(up, forward);
  Matrix4x4 result = Matrix4x4::Identity();
  result.SetColumn(0, {right.x, right.y, right.z, 0});
  result.SetColumn(1, {up.x, up.y, up.z, 0});
  result.SetColumn(2, {forward.x, forward.y, forward.z, 0});
  return result;
}

void LookAtTarget::OnStart() {
  if (CheckValid()) OnDataModify();
  else Console::Warning(Name() + ":未正确配置信息!");
}

void LookAtTarget::OnDataModify() {
  const Vector3 scale = Pivot->LocalScale();
  if (scale.x == 0 || scale.y == 0 || scale.z == 0)
    Console::Error(fmt::format("无法获取{}旋转信息,缩放不能为0", Pivot->Name()));
  _objectToVirtual = GetObjectToVirtual().Rotation();
  const Quaternion rest = Pivot->LocalRotation();
  _initRotation = rest * _objectToVirtual;
  _invInitRotation = Lumora::GamePlay::Undo(rest) * _objectToVirtual;
  _frameCount = std::max(0, _delayFrame);
  _delayBuffer.clear();
}

void LookAtTarget::Rotate(float deltaTime) {
  if (!CheckValid()) {
    _inView = false;
    return;
  }
  const std::optional<Vector3> target = NextTarget();
  if (!target) return;
  const Vector3 way = *target - Pivot->Position();
  const Ref<Transform> parent = Pivot->Parent();
  const Matrix4x4 toParent = parent ? parent->ToLocal() : Matrix4x4::Identity();
  const Vector3 direction = toParent.TransformVector(way.Normalized());

  const Vector3 polar = Lumora::GamePlay::SPolar::FromDecare(_invInitRotation * direction);
  const auto isWithin = [](float angle, float most) {
    return std::fabs(angle * Angles::kToDegrees) <= std::max(15.f, most);
  };
  // The polar angles are in radians, and straight ahead is a quarter turn in `polar.y`. A value of
  // 2 is thus about 24.6 degrees to the side.
  _inView = Look && isWithin(polar.z, MaxVerticalAngle) &&
            isWithin(polar.y - std::numbers::pi_v<float> / 2, MaxHorizontalAngle) &&
            way.SquaredLength() <= MaxDistance * MaxDistance;
  if (!_inView && !AutoRotateBack) return;

  Quaternion goal = _initRotation;
  if (_inView) {
    // `LookRotation` needs a second direction that isn't parallel to the first. This is normally
    // the world's y axis as the parent sees it, and its x axis when the target is straight up.
    const bool isUpright = Vector3::IsSame(direction, Vector3::Up());
    goal = Quaternion::LookRotation(direction, toParent.GetColumn(isUpright ? 0 : 1).XYZ());
  }
  const Quaternion now = Pivot->LocalRotation();
  // With a speed of 30 and a frame of 0.02 seconds the part is 0.6, so 40 percent of the way is
  // left after one call and 16 percent after two.
  const Quaternion next = Quaternion::Slerp(now, goal * _objectToVirtual, RotateSpeed * deltaTime);
  Pivot->SetLocalRotation(Quaternion::Lerp(now, next, Weight));
}

}  // namespace App::Main::GameComponent
