#pragma once

#include "engine/core/array.h"
#include "engine/gpu/mesh.h"
#include "engine/math/ray.h"
#include "engine/scene/transform.h"

namespace Engine {

class Rigidbody;

/// Base of the solid shapes in 3D. Rays hit it also while its object's renderer is off.
class Collider : public Component {
  REFLECT()
 public:
  MARK(Stored) PROPERTY bool isTrigger = false;  ///< Others pass through it, and it hears of them.
  PROPERTY Engine::Bounds Bounds() const;        ///< In the world.
  PROPERTY Ref<Rigidbody> Body() const;          ///< Of its object or one above; none for what never moves by itself.
  Vector3 ClosestPoint(const Vector3& point) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  friend class PhysicsWorld;
  HIDDEN void MarkShapeDirty();
  struct Shape;
  HIDDEN virtual std::shared_ptr<Shape> MakeShape() const = 0;
  HIDDEN std::shared_ptr<Shape> _shape;
};

class BoxCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const Vector3& Center() const { return _center; }
  void SetCenter(const Vector3& center);
  PROPERTY const Vector3& Size() const { return _size; }
  void SetSize(const Vector3& size);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) Vector3 _center;
  MARK(Stored) Vector3 _size = { 1, 1, 1 };
};

class SphereCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const Vector3& Center() const { return _center; }
  void SetCenter(const Vector3& center);
  PROPERTY float Radius() const { return _radius; }
  void SetRadius(float radius);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) Vector3 _center;
  MARK(Stored) float _radius = 0.5f;
};

class MeshCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<Mesh>& SharedMesh() const {
    return _mesh;
  }  ///< That of the filter beside it, unless set.
  void SetSharedMesh(std::shared_ptr<Mesh> mesh);

 protected:
  HIDDEN std::shared_ptr<Shape> MakeShape() const override;

 private:
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
};

enum class ForceMode { Force, Impulse, VelocityChange, Acceleration };

/// Lets forces move its object.
class Rigidbody : public Component {
  REFLECT(Single)
 public:
  MARK(Stored) PROPERTY float mass = 1;
  MARK(Stored) PROPERTY float drag = 0;
  MARK(Stored) PROPERTY float angularDrag = 0.05f;
  MARK(Stored) PROPERTY bool useGravity = true;
  MARK(Stored) PROPERTY bool isKinematic = false;  ///< Moved by code alone.
  PROPERTY Vector3 Velocity() const;
  void SetVelocity(const Vector3& velocity);
  PROPERTY Vector3 AngularVelocity() const;
  void SetAngularVelocity(const Vector3& velocity);
  void AddForce(const Vector3& force, ForceMode mode = ForceMode::Force);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class PhysicsWorld;
  struct Body;
  std::shared_ptr<Body> _body;
};

struct ContactPoint {
  REFLECT(struct)
  Vector3 point;
  Vector3 normal;  ///< Away from the other one.
};

/// Two things that touch, as one of them sees it.
class Collision {
  REFLECT()
 public:
  Ref<Engine::Collider> collider;  ///< The other one's.
  Ref<Rigidbody> body;
  Ref<SceneObject> object;
  Vector3 relativeVelocity;
  std::vector<ContactPoint> contacts;
};
using CollisionPtr = std::shared_ptr<Collision>;

/// Components of these kinds, beside a collider or its body, hear of contacts, in the physics step.
class ICollisionReceiver {
  REFLECT(interface)
 public:
  virtual ~ICollisionReceiver() = default;
  virtual void OnCollisionEnter(const CollisionPtr&) {}
  virtual void OnCollisionStay(const CollisionPtr&) {}
  virtual void OnCollisionExit(const CollisionPtr&) {}
};
class ITriggerReceiver {
  REFLECT(interface)
 public:
  virtual ~ITriggerReceiver() = default;
  virtual void OnTriggerEnter(const Ref<Collider>&) {}
  virtual void OnTriggerStay(const Ref<Collider>&) {}
  virtual void OnTriggerExit(const Ref<Collider>&) {}
};

struct RayHit {
  REFLECT(struct)
  Ref<Engine::Collider> collider;
  Vector3 point;
  Vector3 normal;
  float distance = 0;
  int32_t triangleIndex = -1;  ///< Of a mesh.
  Vector2 uv;                  ///< Of a mesh; so is the next one.
  Vector2 uv2;
  PROPERTY Ref<Transform> GetTransform() const;
};

/// Rays, and the settings of the 3D world.
class Physics {
  REFLECT()
 public:
  static constexpr int32_t kDefaultLayers = ~(1 << 2);  ///< Layer 2 is ignored by rays unless they ask for it.

  /// The nearest hit; false, and `hit` empty, when there is none.
  HIDDEN static bool Raycast(const Ray& ray, RayHit& hit, float distance = std::numeric_limits<float>::infinity(),
                             int32_t layers = kDefaultLayers);
  static bool Raycast(const Ray& ray, float distance = std::numeric_limits<float>::infinity(),
                      int32_t layers = kDefaultLayers);
  HIDDEN static bool Raycast(const Ref<Collider>& collider, const Ray& ray, RayHit& hit,
                             float distance = std::numeric_limits<float>::infinity());
  /// In the order in which the colliders were made.
  static Array<RayHit> RaycastAll(const Ray& ray, float distance = std::numeric_limits<float>::infinity(),
                                  int32_t layers = kDefaultLayers);
  PROPERTY static Vector3 Gravity();
  static void SetGravity(const Vector3& gravity);
};

}  // namespace Engine
