#pragma once

#include "engine/core/array.h"
#include "engine/math/shapes.h"
#include "engine/scene/component.h"

namespace Engine {

class Rigidbody2D;

/// How surfaces rub and bounce.
class PhysicsMaterial2D : public Object {
  REFLECT()
 public:
  PROPERTY float friction = 0.4f;
  PROPERTY float bounciness = 0;
};

/// Base of the solid shapes in 2D, which live in the world's x and y.
class Collider2D : public Component {
  REFLECT()
 public:
  MARK(Stored) PROPERTY bool isTrigger = false;
  PROPERTY const Vector2& Offset() const { return _offset; }
  void SetOffset(const Vector2& offset);
  PROPERTY const std::shared_ptr<PhysicsMaterial2D>& SharedMaterial() const { return _material; }
  void SetSharedMaterial(std::shared_ptr<PhysicsMaterial2D> material);
  PROPERTY Engine::Bounds Bounds() const;  ///< In the world.
  PROPERTY Ref<Rigidbody2D> Body() const;
  bool ContainsPoint(const Vector2& point) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  friend class PhysicsWorld2D;
  HIDDEN void MarkShapeDirty();
  struct Shape;
  HIDDEN virtual std::shared_ptr<Shape> MakeShape() const = 0;
  HIDDEN std::shared_ptr<Shape> _shape;

 private:
  MARK(Stored) Vector2 _offset;
  MARK(Stored) std::shared_ptr<PhysicsMaterial2D> _material;
};

class BoxCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY const Vector2& Size() const { return _size; }
  void SetSize(const Vector2& size);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) Vector2 _size = { 1, 1 };
};

class CircleCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY float Radius() const { return _radius; }
  void SetRadius(float radius);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) float _radius = 0.5f;
};

class PolygonCollider2D : public Collider2D {
  REFLECT()
 public:
  PROPERTY Array<Vector2> Points() const;
  void SetPoints(const Array<Vector2>& points);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) std::vector<Vector2> _points;
};

enum class MARK(Flags) BodyConstraints2D {
  None = 0,
  FreezeX = 1,
  FreezeY = 2,
  FreezePosition = 3,
  FreezeRotation = 4,
  FreezeAll = 7
};

class Rigidbody2D : public Component {
  REFLECT(Single)
 public:
  MARK(Stored) PROPERTY float mass = 1;
  MARK(Stored) PROPERTY float drag = 0;
  MARK(Stored) PROPERTY float angularDrag = 0.05f;
  MARK(Stored) PROPERTY float gravityScale = 1;
  MARK(Stored) PROPERTY bool isKinematic = false;
  MARK(Stored) PROPERTY BodyConstraints2D constraints = BodyConstraints2D::None;
  MARK(Stored) PROPERTY std::shared_ptr<PhysicsMaterial2D> sharedMaterial;
  PROPERTY Vector2 Velocity() const;
  void SetVelocity(const Vector2& velocity);
  PROPERTY float AngularVelocity() const;  ///< Degrees a second.
  void SetAngularVelocity(float velocity);
  void AddForce(const Vector2& force, bool impulse = false);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class PhysicsWorld2D;
  struct Body;
  std::shared_ptr<Body> _body;
};

class Collision2D {
  REFLECT()
 public:
  Ref<Collider2D> collider;  ///< The other one's.
  Ref<Rigidbody2D> body;
  Ref<SceneObject> object;
  Vector2 relativeVelocity;
  std::vector<Vector2> points;
};
using Collision2DPtr = std::shared_ptr<Collision2D>;

class ICollisionReceiver2D {
  REFLECT(interface)
 public:
  virtual ~ICollisionReceiver2D() = default;
  virtual void OnCollisionEnter2D(const Collision2DPtr&) {}
  virtual void OnCollisionStay2D(const Collision2DPtr&) {}
  virtual void OnCollisionExit2D(const Collision2DPtr&) {}
};
class ITriggerReceiver2D {
  REFLECT(interface)
 public:
  virtual ~ITriggerReceiver2D() = default;
  virtual void OnTriggerEnter2D(const Ref<Collider2D>&) {}
  virtual void OnTriggerStay2D(const Ref<Collider2D>&) {}
  virtual void OnTriggerExit2D(const Ref<Collider2D>&) {}
};

/// The settings of the 2D world.
class Physics2D {
  REFLECT()
 public:
  static Ref<Collider2D> FindAt(const Vector2& point, int32_t layers = ~(1 << 2));
  PROPERTY static Vector2 Gravity();
  static void SetGravity(const Vector2& gravity);
};

}  // namespace Engine
