#pragma once

namespace Engine {

/// How fast code moves a kinematic body that has gone `way` since the last step of the physics. What lies on it follows this
/// velocity.
///
/// Code may move it once a step, or once a frame, and then one step has the ways of two frames and another one that of
/// none. So the one of both that is nearer to the velocity `before` counts. `framesTook` is the time of the frames between
/// the steps.
template <class Vector>
Vector SteadyVelocity(const Vector& way, const Vector& before, float step, float framesTook) {
  if (framesTook <= 0) return way == Vector{} ? before : way / step;
  const Vector byStep = way / step, byFrame = way / framesTook;
  return Vector::Distance(byFrame, before) < Vector::Distance(byStep, before) ? byFrame : byStep;
}

}  // namespace Engine
