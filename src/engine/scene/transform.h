#pragma once

#include "engine/math/matrix.h"
#include "engine/math/vector.h"
#include "engine/scene/component.h"

namespace Engine {

enum class Space { World, Self };

/// The position, rotation and scale of a scene object. Every object has a transform.
///
///     ball->GetTransform()->SetPosition({0, 3, 0});
///     ball->GetTransform()->Turn({0, 90, 0});
///
/// Local values are relative to the parent. Euler angles are degrees; the turn about z comes first, then x, then y.
class Transform : public Component {
  REFLECT(Single)
 public:
  Transform();

  PROPERTY Vector3 LocalPosition() const;
  void SetLocalPosition(const Vector3& position);
  PROPERTY Quaternion LocalRotation() const { return _localRotation; }
  void SetLocalRotation(const Quaternion& rotation);
  PROPERTY Vector3 LocalEulerAngles() const;  ///< The local angles in degrees, each from 0 to 360.
  void SetLocalEulerAngles(const Vector3& degrees);
  PROPERTY Vector3 LocalScale() const { return _localScale; }
  void SetLocalScale(const Vector3& scale);

  PROPERTY Vector3 Position() const;
  void SetPosition(const Vector3& position);
  PROPERTY Quaternion Rotation() const;
  void SetRotation(const Quaternion& rotation);
  PROPERTY Vector3 EulerAngles() const;
  void SetEulerAngles(const Vector3& degrees);
  /// The scale in the world. It is only approximate when the object is turned below a parent with an uneven scale.
  PROPERTY Vector3 WorldScale() const;
  PROPERTY Vector3 Forward() const;
  void SetForward(const Vector3& direction);
  PROPERTY Vector3 Right() const;
  PROPERTY Vector3 Up() const;

  PROPERTY const Matrix4x4& ToWorld() const;
  PROPERTY Matrix4x4 ToLocal() const;
  Vector3 PointToWorld(const Vector3& point) const;
  Vector3 PointToLocal(const Vector3& point) const;
  /// Converts a direction to the world: it is turned but not scaled.
  Vector3 DirectionToWorld(const Vector3& direction) const;
  Vector3 DirectionToLocal(const Vector3& direction) const;
  /// Converts a vector to the world: it is turned and scaled, but not moved.
  Vector3 VectorToWorld(const Vector3& vector) const;
  Vector3 VectorToLocal(const Vector3& vector) const;

  void Move(const Vector3& by, Space space = Space::World);
  void Turn(const Vector3& eulerAngles, Space space = Space::Self);
  void Turn(const Vector3& axis, float degrees, Space space = Space::Self);
  void LookAt(const Vector3& point, const Vector3& up = {0, 1, 0});

  /// A number that has changed if this transform, or one above it, was moved since its place in the world was last
  /// read.
  HIDDEN uint32_t Version() const { return _version; }

  // The objects around its own, as transforms.
  PROPERTY Ref<Transform> Parent() const;
  void SetParent(Ref<Transform> parent, bool keepWorldPlacement = true);
  PROPERTY int32_t ChildCount() const;
  Ref<Transform> GetChild(int32_t index) const;

 protected:
  // For transforms whose place follows from their parent's size (`_followsParent`):
  HIDDEN virtual void PlaceInParent() const {}  ///< Called before `_localPosition` is read, to bring it up to date.
  HIDDEN virtual void KeepPlace() {}  ///< Called when `_localPosition` was written, to adapt the other values.
  HIDDEN void MarkMoved();            // this one and all below
  /// Called when a child is added, removed, shown, hidden or moved among its siblings.
  HIDDEN virtual void OnChildrenChange() {}

  MARK(Stored) mutable Vector3 _localPosition;
  MARK(Stored) Quaternion _localRotation;
  MARK(Stored) Vector3 _localScale = { 1, 1, 1 };
  HIDDEN bool _followsParent = false;

 private:
  friend class SceneObject;
  const Transform* Above() const;
  mutable Matrix4x4 _toWorld;
  uint32_t _version = 0;
  mutable bool _isStale = true;  // then all below are, too
};

}  // namespace Engine
