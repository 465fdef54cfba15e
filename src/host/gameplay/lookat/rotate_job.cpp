/*
 * Finds where a pivot should point and brings its local rotation one step nearer. `Execute` asks
 * `FindGoal` for a goal in the space of the pivot's parent and hands it to `Approach`, which
 * jumps, blends or steps evenly. Without a goal, `localRotation` isn't written.
 */
#include "host/gameplay/lookat/rotate_job.h"

#include <numbers>

#include "engine/math/angles.h"
#include "host/gameplay/basics/polar.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

Quaternion Conjugate(const Quaternion& q) { return {-q.x, -q.y, -q.z, q.w}; }

/// Turns z onto `forward`. Where that or `up` says nothing, it turns nothing.
Quaternion Look(const Vector3& forward, const Vector3& up) {
  const float aside = Vector3::Cross(up, forward).SquaredLength();
  return aside > 1e-12f && std::isfinite(aside) ? Quaternion::LookRotation(forward, up) : Quaternion::Identity();
}

/// One axis of a turn with an even speed. `way` is the angle that is left.
float StepOf(float way, float speed, float length) {
  const float angle = std::fabs(way);
  // Each axis gets its share of the step: with 30 and 40 degrees left, the length is 50, and a
  // speed of 5 gives 3 and 4. An axis with nothing left skips the division, as `length` may be 0.
  return angle > 0 ? std::copysign(std::min(speed * angle / length, angle), way) : 0;
}

// Turns 350 into -10, so that the pivot goes the short way round.
float HalfTurn(float degrees) { return degrees > 180 ? degrees - 360 : degrees; }  // of one from 0 to 360

}  // namespace

void RotateJob::Execute() const {
  if (Quaternion goal; FindGoal(goal)) *localRotation = Approach(goal);
}

bool RotateJob::FindGoal(Quaternion& goal) const {
  goal = initRotation;
  if (!look) return autoBack;

  const Vector3 way = targetPosition - position;
  Vector3 direction = relativeMatrix.TransformVector(way).Normalized();
  const Vector3 polar = SPolar::FromDecare(objectToVirtual * (invInitRotation * direction));
  const float ahead = std::numbers::pi_v<float> / 2;  // the azimuth of the z axis
  const float across = WrapRadians(polar.y - ahead), upwards = polar.z;
  const float mostAcross = maxHAngle * Angles::kToRadians, mostUpwards = maxVAngle * Angles::kToRadians;
  if (std::fabs(across) > mostAcross || std::fabs(upwards) > mostUpwards ||
      way.SquaredLength() > maxRadius * maxRadius) {
    if (autoBack) return true;
    const auto within = [](float angle, float most) {
      return std::fabs(angle) > most ? std::copysign(most, angle) : angle;
    };
    // Only the angles are held back; a target that is merely too far away keeps its direction.
    // With a limit of 70 degrees, -100 becomes -70.
    const Vector3 nearest =
        SPolar::ToDecare({polar.x, within(across, mostAcross) + ahead, within(upwards, mostUpwards)});
    direction = initRotation * (virtalToObject * nearest);
  }
  // Up is the world's y axis as the parent sees it, so a tilted parent doesn't tilt the goal. The
  // last factor leads from the face, which looks along z, to the pivot's own axes.
  goal = Look(direction, relativeMatrix.GetColumn(1).XYZ()) * objectToVirtual;
  return true;
}

Quaternion RotateJob::Approach(const Quaternion& goal) const {
  const Quaternion now = *localRotation;
  if (ignoreSpeed) return goal;
  if (useSlerp) return Quaternion::Slerp(now, goal, rotateSpeed);

  const Quaternion left = goal * Conjugate(now);
  const Vector3 euler = left.EulerAngles();
  const Vector3 angles = {HalfTurn(euler.x), HalfTurn(euler.y), HalfTurn(euler.z)};
  const float length = angles.Length();
  const Quaternion next =
      Quaternion::Euler(StepOf(angles.x, rotateSpeed, length), StepOf(angles.y, rotateSpeed, length),
                        StepOf(angles.z, rotateSpeed, length)) *
      now;
  return Quaternion::Dot(left, goal * Conjugate(next)) < 0 ? goal : next;
}

}  // namespace Lumora::GamePlay
