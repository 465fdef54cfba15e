#pragma once

#include "engine/physics/physics_material.h"
#include "engine/scene/transform.h"

namespace Engine {

/// Makes its object fall, roll and push others, with all colliders on it and below. How it bounces and rubs is told by a
/// `PhysicsMaterial`.
///
///     ball->AddComponent<SphereCollider>();
///     ball->AddComponent<Rigidbody>()->SetVelocity({0, 5, 0});
///
/// Physics moves its object in fixed steps: see `Component::OnFixedUpdate`.
class Rigidbody : public Component {
  REFLECT(Single)
 public:
  PROPERTY float mass = 1;
  PROPERTY float drag = 0;
  PROPERTY float angularDrag = 0.05f;
  PROPERTY bool useGravity = true;
  PROPERTY std::shared_ptr<PhysicsMaterial> sharedMaterial;  ///< For colliders without a material.
  /// Only code moves it, and it pushes others away.
  PROPERTY bool IsKinematic() const { return _isKinematic; }
  void SetIsKinematic(bool isKinematic);

  PROPERTY const Vector3& Velocity() const { return _velocity; }  ///< In units a second.
  void SetVelocity(const Vector3& velocity);
  PROPERTY const Vector3& AngularVelocity() const {
    return _angularVelocity;
  }  ///< In radians a second, about each axis.
  void SetAngularVelocity(const Vector3& velocity);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class Dynamics;
  struct Body;
  MARK(Stored) bool _isKinematic = false;
  Vector3 _velocity, _angularVelocity;
  bool _isPushed = false;  // code has set one of these
  std::shared_ptr<Body> _body;
};

}  // namespace Engine
