#pragma once

#include "engine/physics/collider_2d.h"

namespace Engine {

/// What a body in 2D doesn't do by itself.
enum class MARK(Flags) BodyConstraints2D {
  None = 0,
  FreezePositionX = 1,
  FreezePositionY = 2,
  FreezePosition = 3,
  FreezeRotation = 4,
  FreezeAll = 7
};

/// The same as `Rigidbody` for flat shapes: it moves its object in x and y, and turns it about z.
class Rigidbody2D : public Component {
  REFLECT(Single)
 public:
  PROPERTY float mass = 1;
  PROPERTY float drag = 0;
  PROPERTY float angularDrag = 0.05f;
  PROPERTY float gravityScale = 1;
  PROPERTY BodyConstraints2D constraints = BodyConstraints2D::None;
  PROPERTY std::shared_ptr<PhysicsMaterial2D> sharedMaterial;  ///< The material of its colliders that have none.
  /// Only code moves it, and it pushes others away.
  PROPERTY bool IsKinematic() const { return _isKinematic; }
  void SetIsKinematic(bool isKinematic);

  PROPERTY const Vector2& Velocity() const { return _velocity; }  ///< In units a second, of which 100 are the most.
  void SetVelocity(const Vector2& velocity);
  PROPERTY float AngularVelocity() const { return _angularVelocity; }  ///< In degrees a second.
  void SetAngularVelocity(float velocity);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class Dynamics2D;
  struct Body;
  MARK(Stored) bool _isKinematic = false;
  Vector2 _velocity;
  float _angularVelocity = 0;
  bool _isPushed = false;  // code has set one of these
  std::shared_ptr<Body> _body;
};

/// The settings of the world in 2D.
class Physics2D {
  REFLECT()
 public:
  PROPERTY static Vector2 Gravity();  ///< At first 9.81 downwards.
  static void SetGravity(const Vector2& gravity);
};

}  // namespace Engine
