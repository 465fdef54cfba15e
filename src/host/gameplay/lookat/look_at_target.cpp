/*
 * Turns a pivot towards a target by filling a job with positions, limits and speed, and running it
 * at once or on another thread. `OnDataModify` notes the pivot's rest rotation and its axes, which
 * `Rotate` needs before its first job. `Rotate` then gives the pivot the rotation in
 * `localRotation` and starts the next job, whose copy shares that value.
 */
#include "host/gameplay/lookat/look_at_target.h"

#include "engine/core/console.h"
#include "engine/math/angles.h"
#include "host/gameplay/basics/clamp.h"

namespace Lumora::GamePlay {

using namespace Engine;

// Gives the opposite of a unit quaternion: `part` is about -1, so x, y and z change sign and w
// stays. The small number avoids 0 / 0 for a rotation of zero, which gives itself.
Quaternion Undo(const Quaternion& rotation) {
  const float angle = Angles::Acos(rotation.w);
  const float part = Angles::Sin(-angle) / (Angles::Sin(angle) + 1e-6f);
  return {rotation.x * part, rotation.y * part, rotation.z * part, Angles::Cos(-angle)};
}

namespace {

bool IsFlat(const Transform& pivot) { return pivot.LocalScale().x == 0 || pivot.LocalScale().y == 0; }

}  // namespace

void LookAtTarget::SetMaxHorizontalAngle(float value) { _maxHorizontalAngle = Clamp(value, 0, 180); }
void LookAtTarget::SetMaxVerticalAngle(float value) { _maxVerticalAngle = Clamp(value, 0, 90); }
void LookAtTarget::SetMaxDistance(float value) { _maxDistance = AtLeastZero(value); }
void LookAtTarget::SetRotateSpeed(float value) { _rotateSpeed = AtLeastZero(value); }
void LookAtTarget::SetDelayFrame(int32_t value) {
  // A negative delay becomes 0. The counter and the buffer start again together, as in
  // `OnDataModify`.
  _delayFrame = _frameCount = std::max(0, value);
  _delayBuffer.clear();
}

Matrix4x4 LookAtTarget::GetObjectToVirtual() const {
  Vector3 forward = {0, 0, 1}, up = {0, 1, 0};
  if (!IndirectlyVirtualSpace) {
    forward = VirtualForward.Normalized();
    up = VirtualUp.Normalized();
  } else if (ReferenceSpace) {
    const Matrix4x4& axes = Pivot->ToWorld();
    forward = ReferenceSpace->DirectionToLocal(axes.GetColumn(2).XYZ().Normalized()).Normalized();
    up = ReferenceSpace->DirectionToLocal(axes.GetColumn(1).XYZ().Normalized()).Normalized();
  }
  // `forward` and `up` must be at right angles, or the three columns are no rotation. The default
  // axes give `right` = 1, 0, 0 and so the identity.
  const Vector3 right = Vector3::Cross(up, forward);
  Matrix4x4 result = Matrix4x4::Identity();
  result.SetColumn(0, {right.x, right.y, right.z, 0});
  result.SetColumn(1, {up.x, up.y, up.z, 0});
  result.SetColumn(2, {forward.x, forward.y, forward.z, 0});
  return result;
}

void LookAtTarget::OnCreate() {
  if (Pivot) _job.localRotation = std::make_shared<Quaternion>(Pivot->LocalRotation());
}

void LookAtTarget::OnStart() {
  if (CheckValid()) OnDataModify();
  else Console::Warning(Name() + ":未正确配置信息!");
}

void LookAtTarget::OnDataModify() {
  if (IsFlat(*Pivot)) throw InvalidOperationException(fmt::format("无法获取{}旋转信息,缩放不能为0", Pivot->Name()));
  _job.objectToVirtual = GetObjectToVirtual().Rotation();
  _job.virtalToObject = Undo(_job.objectToVirtual);
  // Whatever rotation the pivot has at this moment becomes its rest, so a call while it is turned
  // moves the rest there.
  _job.initRotation = Pivot->LocalRotation();
  _job.invInitRotation = Undo(_job.initRotation);
  if (!_job.localRotation) _job.localRotation = std::make_shared<Quaternion>(_job.initRotation);
  _knowsRest = true;
  _frameCount = std::max(0, _delayFrame);
  _delayBuffer.clear();
}

void LookAtTarget::Rotate(float deltaTime) {
  if (IndirectlyVirtualSpace && !ReferenceSpace) throw NullReferenceException("ReferenceSpace is null");
  // While a job is running, the call is skipped, since `localRotation` is shared with that job.
  if (!CheckValid() || !_handle.IsCompleted()) return;
  if (!_knowsRest) {  // it got its settings after its start, or the pivot had no size yet
    if (IsFlat(*Pivot)) return;
    OnDataModify();
  }
  const std::optional<Vector3> target = NextTarget();
  if (!target) return;

  _job.targetPosition = *target;
  _job.position = Pivot->Position();
  const Ref<Transform> parent = Pivot->Parent();
  // Without a parent, the pivot's local space is the world itself.
  _job.relativeMatrix = parent ? parent->ToLocal() : Matrix4x4::Identity();
  _job.maxVAngle = _maxVerticalAngle;
  _job.maxHAngle = _maxHorizontalAngle;
  _job.maxRadius = _maxDistance;
  _job.look = Look;
  _job.autoBack = AutoRotateBack;
  _job.ignoreSpeed = IgnoreSpeed;
  _job.useSlerp = Slerp;
  // For `Slerp` this is a share of the way: speed 5 and 0.02 seconds give 0.1, and a long frame
  // stops at 1.
  _job.rotateSpeed = Slerp ? Clamp(_rotateSpeed * deltaTime, 0, 1) : _rotateSpeed * deltaTime;

  // This comes before the new job, so what that job writes to `localRotation` is seen at a later
  // call, in both modes.
  Pivot->SetLocalRotation(*_job.localRotation);
  if (Sync == RunMode::ASync) _handle = Jobs::Schedule([job = _job] { job.Execute(); });
  else _job.Execute();  // to wait for another thread would only take longer
}

}  // namespace Lumora::GamePlay
