/*
 * Ties a body's life to Dynamics, which is told when it is enabled, disabled or changes its kind,
 * while new velocities only wait in the fields with a flag raised.
 */
#include "engine/physics/rigidbody.h"

#include <cmath>

#include "engine/physics/dynamics.h"

namespace Engine {
namespace {
void Check(const Vector3& velocity) {
  if (!std::isfinite(velocity.SquaredLength())) throw ArgumentOutOfRangeException("velocity");
}
}  // namespace

void Rigidbody::OnEnable() { Dynamics::Add(*this); }
void Rigidbody::OnDisable() {
  Dynamics::Remove(*this);
  // A body that is enabled again starts at rest.
  _velocity = _angularVelocity = {};
}
void Rigidbody::SetIsKinematic(bool isKinematic) {
  _isKinematic = isKinematic;
  Dynamics::Forget(*this);
}
void Rigidbody::SetVelocity(const Vector3& velocity) {
  Check(velocity);
  _velocity = velocity;
  _isPushed = true;
}
void Rigidbody::SetAngularVelocity(const Vector3& velocity) {
  Check(velocity);
  _angularVelocity = velocity;
  _isPushed = true;
}

}  // namespace Engine
