/*
 * Registers flat bodies with Dynamics2D while they are enabled, and checks the velocities and the
 * gravity that code sets. A refused value throws before any field changes, so the old one stays.
 */
#include "engine/physics/rigidbody_2d.h"

#include <cmath>

#include "engine/physics/dynamics_2d.h"

namespace Engine {

void Rigidbody2D::OnEnable() { Dynamics2D::Add(*this); }
void Rigidbody2D::OnDisable() {
  Dynamics2D::Remove(*this);
  _velocity = {};
  _angularVelocity = 0;
}
void Rigidbody2D::SetIsKinematic(bool isKinematic) {
  _isKinematic = isKinematic;
  // The new flag is already stored when the next step makes the body and its colliders anew.
  Dynamics2D::Forget(*this);
}
void Rigidbody2D::SetVelocity(const Vector2& velocity) {
  if (!std::isfinite(velocity.SquaredLength())) throw ArgumentOutOfRangeException("velocity");
  _velocity = velocity;
  _isPushed = true;
}
void Rigidbody2D::SetAngularVelocity(float velocity) {
  if (!std::isfinite(velocity)) throw ArgumentOutOfRangeException("velocity");
  _angularVelocity = velocity;
  _isPushed = true;
}

Vector2 Physics2D::Gravity() { return Dynamics2D::gravity; }
void Physics2D::SetGravity(const Vector2& gravity) {
  if (!std::isfinite(gravity.SquaredLength())) throw ArgumentOutOfRangeException("gravity");
  Dynamics2D::gravity = gravity;
}

}  // namespace Engine
