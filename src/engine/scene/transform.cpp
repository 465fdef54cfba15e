/*
 * Works out an object's place in the world from its own local values and those of the transforms
 * above it. Writing a local value marks the transform and those below it as stale, and `ToWorld`
 * rebuilds and caches the matrix at the next read. Setters for world values convert to local ones
 * through the parent and then take the same path. Rotations are chained as quaternions, apart from
 * the matrix.
 */
#include "engine/scene/transform.h"

#include "engine/scene/movement.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {
uint64_t moves = 0;
}

uint64_t MovesSoFar() { return moves; }

Transform::Transform() { _hasCallbacks = false; }

const Transform* Transform::Above() const { return _owner && _owner->_parent ? _owner->_parent->_transform : nullptr; }

void Transform::MarkMoved() {
  // Whatever lies below a stale transform is stale already, so the walk can stop here. Several
  // writes without a read of `ToWorld` between them therefore raise `_version` and `moves` only
  // once.
  if (std::exchange(_isStale, true)) return;
  ++_version;
  ++moves;
  if (!_owner) return;
  for (const auto& child : _owner->_children) child->_transform->MarkMoved();
}

const Matrix4x4& Transform::ToWorld() const {
  if (!_isStale) return _toWorld;
  // This may change `_localPosition`, so it has to come before the matrix is built.
  if (_followsParent) PlaceInParent();
  _toWorld = Matrix4x4::Place(_localPosition, _localRotation, _localScale);
  // The parent's matrix stands on the left because local values apply first. Reading it also
  // refreshes the parent, so no fresh transform is left below a stale one.
  if (const Transform* above = Above()) _toWorld = above->ToWorld() * _toWorld;
  _isStale = false;
  return _toWorld;
}

Matrix4x4 Transform::ToLocal() const { return ToWorld().Inverse(); }

Vector3 Transform::LocalPosition() const {
  if (_followsParent) PlaceInParent();
  return _localPosition;
}
void Transform::SetLocalPosition(const Vector3& position) {
  _localPosition = position;
  if (_followsParent) KeepPlace();
  MarkMoved();
}
void Transform::SetLocalRotation(const Quaternion& rotation) {
  _localRotation = rotation;
  MarkMoved();
}
Vector3 Transform::LocalEulerAngles() const { return _localRotation.EulerAngles(); }
void Transform::SetLocalEulerAngles(const Vector3& degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }
void Transform::SetLocalScale(const Vector3& scale) {
  _localScale = scale;
  MarkMoved();
}

Vector3 Transform::Position() const {
  const Matrix4x4& place = ToWorld();
  return {place.m03, place.m13, place.m23};
}
void Transform::SetPosition(const Vector3& position) {
  const Transform* above = Above();
  // Below an unturned parent at x = 4 with scale 2, a world x of 10 becomes a local x of 3.
  SetLocalPosition(above ? above->PointToLocal(position) : position);
}
Quaternion Transform::Rotation() const {
  const Transform* above = Above();
  return above ? above->Rotation() * _localRotation : _localRotation;
}
void Transform::SetRotation(const Quaternion& rotation) {
  const Transform* above = Above();
  // Takes the parent's turn off first: 120 degrees about y in the world, below a parent turned by
  // 90, leaves 30.
  SetLocalRotation(above ? Quaternion::Inverse(above->Rotation()) * rotation : rotation);
}
Vector3 Transform::EulerAngles() const { return Rotation().EulerAngles(); }
void Transform::SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }

Vector3 Transform::WorldScale() const {
  // Turning the matrix back leaves the scale on its diagonal, so a scale of 2 below an unturned
  // parent with scale 3 gives 6.
  const Matrix4x4 unturned = Matrix4x4::Rotate(Quaternion::Inverse(Rotation())) * ToWorld();
  return {unturned.m00, unturned.m11, unturned.m22};
}

Vector3 Transform::Forward() const { return Rotation() * Vector3{0, 0, 1}; }
void Transform::SetForward(const Vector3& direction) { SetRotation(Quaternion::LookRotation(direction)); }
Vector3 Transform::Right() const { return Rotation() * Vector3{1, 0, 0}; }
Vector3 Transform::Up() const { return Rotation() * Vector3{0, 1, 0}; }

Vector3 Transform::PointToWorld(const Vector3& point) const { return ToWorld().TransformPoint(point); }
Vector3 Transform::PointToLocal(const Vector3& point) const { return ToLocal().TransformPoint(point); }
Vector3 Transform::DirectionToWorld(const Vector3& direction) const { return Rotation() * direction; }
Vector3 Transform::DirectionToLocal(const Vector3& direction) const {
  return Quaternion::Inverse(Rotation()) * direction;
}
Vector3 Transform::VectorToWorld(const Vector3& vector) const { return ToWorld().TransformVector(vector); }
Vector3 Transform::VectorToLocal(const Vector3& vector) const { return ToLocal().TransformVector(vector); }

void Transform::Move(const Vector3& by, Space space) {
  // With `Space::Self`, `by` is turned but not scaled, so its length counts in world units
  // whatever the object's scale.
  SetPosition(Position() + (space == Space::World ? by : DirectionToWorld(by)));
}
void Transform::Turn(const Vector3& eulerAngles, Space space) {
  const Quaternion turn = Quaternion::Euler(eulerAngles);
  // Multiplying on the right turns about the object's own axes, on the left about those of the
  // world.
  if (space == Space::Self) SetLocalRotation(_localRotation * turn);
  else SetRotation(turn * Rotation());
}
void Transform::Turn(const Vector3& axis, float degrees, Space space) {
  const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
  if (space == Space::Self) SetLocalRotation(_localRotation * turn);
  else SetRotation(turn * Rotation());
}
void Transform::LookAt(const Vector3& point, const Vector3& up) {
  SetRotation(Quaternion::LookRotation(point - Position(), up));
}

Ref<Transform> Transform::Parent() const { return const_cast<Transform*>(Above()); }
void Transform::SetParent(Ref<Transform> parent, bool keepWorldPlacement) {
  Owner()->SetParent(parent ? parent->Owner() : nullptr, keepWorldPlacement);
}
int32_t Transform::ChildCount() const { return Owner()->ChildCount(); }
Ref<Transform> Transform::GetChild(int32_t index) const {
  const Ref<SceneObject> child = Owner()->GetChild(index);
  return child ? child->GetTransform() : nullptr;
}

}  // namespace Engine
