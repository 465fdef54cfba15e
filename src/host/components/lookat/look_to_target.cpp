/*
 * Looks at a point by splitting its direction into a turn to the side and one up or down, both
 * measured from the rest position. `OnStart` stores that position and its axes in the world. In
 * each late update `GetResForward` limits the two angles and moves `lastDirection` closer, and
 * `LookTo` makes a rotation of the result. Since this starts from rest each time, errors don't add
 * up in the pivot.
 */
#include "host/components/lookat/look_to_target.h"

#include "engine/input/touch_input.h"
#include "host/interaction/math/vector_math.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Nimbra::Math::VectorMath;

namespace {

float Within(float angle, float most) { return std::max(-most, std::min(angle, most)); }

}  // namespace

Vector3 LookToTarget::TargetPoint() const {
  // A point straight ahead makes both angles 0, so the pivot eases back to rest.
  if (!lookTo) return pivot->Position() + originForward;
  if (target) return target->Position();
  const float distance = Vector3::Distance(pivot->Position(), mouseCamera->GetTransform()->Position());
  const Vector3 finger = Input::MousePosition();
  return mouseCamera->ScreenToWorld({finger.x, finger.y, distance * mouseCameraZOffset});
}

void LookToTarget::CustonInitAxis() {
  if (!useCustomOriginRotation) return;
  const Ref<Transform> parent = pivot->Parent();
  const Quaternion aligned = Quaternion::Euler(customOriginRotation);
  // Undoes the rotation that the pivot would have in the world at `customOriginRotation`. This
  // turns the world's axes into the pivot's own.
  const Quaternion back = Quaternion::Inverse(parent ? parent->Rotation() * aligned : aligned);
  horizontalAxis = GetVector3Rotate(Vector3::Up(), back).Normalized();
  forward = GetVector3Rotate(Vector3::Forward(), back).Normalized();
  verticalAxis = GetVector3Rotate(Vector3::Right(), back).Normalized();
}

void LookToTarget::InitWorldAxis() {
  const Quaternion rotation = pivot->Rotation();
  originForward = GetVector3Rotate(forward, rotation);
  originHorizontalAxis = GetVector3Rotate(horizontalAxis, rotation);
  originVerticalAxis = GetVector3Rotate(verticalAxis, rotation);
}

void LookToTarget::OnStart() {
  if (!pivot) return;
  originRotation = pivot->Rotation();
  // Has to come before `InitWorldAxis`, which takes the axes set here into the world.
  CustonInitAxis();
  InitWorldAxis();
  lastDirection = originForward;
  _knowsRest = true;
}

void LookToTarget::OnLateUpdate() {
  // `TargetPoint` reads the camera only when it has to look and there is no target, so just then a
  // camera is required.
  if (!pivot || (lookTo && !target && !mouseCamera)) return;
  if (!_knowsRest) OnStart();  // it got its pivot after its start
  LookTo(originForward, GetResForward(maxHorizontalAngle, maxVerticalAngle, rotateSpeed), horizontalAxis, verticalAxis,
         originRotation);
}

Vector3 LookToTarget::GetResForward(float mostAcross, float mostUpwards, float speed) {
  const Vector3 direction = (TargetPoint() - pivot->Position()).Normalized();
  const float across = GetProjectionAngle(originForward, direction, originHorizontalAxis);
  const Quaternion full = GetOffsetByAngleAxis(originHorizontalAxis, across);
  const Quaternion allowed = GetOffsetByAngleAxis(originHorizontalAxis, Within(across, mostAcross));
  // The height is measured after the full turn to the side, not the limited one, so that it
  // doesn't contain a rest of the sideways angle. A target 80 degrees across and 20 up, with
  // limits of 60, is answered with 60 across and 20 up.
  const float upwards =
      GetProjectionAngle(GetVector3Rotate(originForward, full), direction, GetVector3Rotate(originVerticalAxis, full));
  const Vector3 seen = GetVector3Rotate(
      GetVector3Rotate(originForward, allowed),
      GetOffsetByAngleAxis(GetVector3Rotate(originVerticalAxis, allowed), Within(upwards, mostUpwards)));
  // The part is taken in each call, whatever the frame's length. At 0.4, a way of 50 degrees
  // shrinks to 30 and then to 18.
  lastDirection = Vector3::Slerp(lastDirection, seen.Normalized(), speed);
  return lastDirection.Normalized();
}

void LookToTarget::LookTo(const Vector3& from, const Vector3& targetDirection, const Vector3& axisOne,
                          const Vector3& axisTwo, const Quaternion& rest) {
  const Vector3 worldOne = GetVector3Rotate(axisOne, rest);
  const float first = GetProjectionAngle(from, targetDirection, worldOne);
  const Quaternion turn = GetOffsetByAngleAxis(worldOne, first);
  // The second axis is carried along by the first turn, so the order of the two turns matters here
  // and in the product below.
  const Vector3 worldTwo = GetVector3Rotate(axisTwo, rest, turn);
  const float second = GetProjectionAngle(GetVector3Rotate(from, turn), targetDirection, worldTwo);
  // Factors to the right of `rest` turn about the pivot's own axes. The angles fit them because
  // they were measured about the same axes, taken into the world.
  pivot->SetRotation(rest * GetOffsetByAngleAxis(axisOne, first) * GetOffsetByAngleAxis(axisTwo, second));
}

}  // namespace App::Main
