#pragma once

#include "engine/gpu/mesh.h"
#include "engine/physics/hearing.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics_material.h"

class btCollisionShape;
struct btDbvtNode;

namespace Engine {

class Rigidbody;

/// A shape that rays and bodies meet, whether anything is drawn there or not. It follows its object. Without a `Rigidbody`
/// on its object or above, it stands still for the bodies that bump into it.
class Collider : public Component {
  REFLECT()
 public:
  /// Bodies pass through it, and it hears of them: see `ITriggerReceiver`.
  PROPERTY bool IsTrigger() const { return _isTrigger; }
  void SetIsTrigger(bool isTrigger);
  /// None is that of its body.
  PROPERTY const std::shared_ptr<PhysicsMaterial>& SharedMaterial() const { return _material; }
  void SetSharedMaterial(std::shared_ptr<PhysicsMaterial> material) { _material = std::move(material); }
  PROPERTY virtual Engine::Bounds Bounds() const = 0;  ///< In the world.
  PROPERTY Ref<Rigidbody> GetBody() const;             ///< The one that moves it; may be none.
  /// Whether the ray meets this collider, even behind others. A disabled collider is never met.
  bool Raycast(const Ray& ray, MARK(Out) RayHit& hit, float distance = Physics::kUnlimited) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnParentChange() override;
  HIDDEN void Reshape();  ///< Call this after any change that makes a difference to `Meet` or `MakeShape`.

  /// Sets all of `hit` but the collider and the point, for a ray of any length. `_place` is up to date.
  HIDDEN virtual bool Meet(const Ray& ray, RayHit& hit) const = 0;
  /// For bodies, in the size that it has in the world. `center` is seen from its object. None when it has no surface.
  HIDDEN virtual std::unique_ptr<btCollisionShape> MakeShape(bool falls, Vector3& center) const = 0;

  /// What rays need to know of its place in the world.
  struct Place {
    Engine::Bounds bounds;
    Matrix4x4 toLocal;
  };
  HIDDEN Place _place;

 private:
  friend class ColliderTree;
  friend class Dynamics;
  struct Solid;

  MARK(Stored) bool _isTrigger = false;
  MARK(Stored) std::shared_ptr<PhysicsMaterial> _material;
  uint32_t _version = 0;  // of its transform, when the tree last looked
  btDbvtNode* _leaf = nullptr;
  const SceneObject* _object = nullptr;  // while it is enabled
  std::shared_ptr<Solid> _solid;         // while bodies may bump into it
  Hearing _hearing;
};

class BoxCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const Vector3& Center() const { return _center; }
  void SetCenter(const Vector3& center);
  PROPERTY const Vector3& Size() const { return _size; }
  void SetSize(const Vector3& size);
  Engine::Bounds Bounds() const override;

 protected:
  HIDDEN bool Meet(const Ray& ray, RayHit& hit) const override;
  HIDDEN std::unique_ptr<btCollisionShape> MakeShape(bool falls, Vector3& center) const override;

 private:
  MARK(Stored) Vector3 _center;
  MARK(Stored) Vector3 _size = { 1, 1, 1 };
};

/// Stays a ball when its object is stretched, as large as the longest side asks for.
class SphereCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const Vector3& Center() const { return _center; }
  void SetCenter(const Vector3& center);
  PROPERTY float Radius() const { return _radius; }
  void SetRadius(float radius);
  Engine::Bounds Bounds() const override;

 protected:
  HIDDEN bool Meet(const Ray& ray, RayHit& hit) const override;
  HIDDEN std::unique_ptr<btCollisionShape> MakeShape(bool falls, Vector3& center) const override;

 private:
  float WorldRadius() const;
  MARK(Stored) Vector3 _center;
  MARK(Stored) float _radius = 0.5f;
};

/// The triangles of a mesh, met from both sides. A body that falls takes their hull instead.
class MeshCollider : public Collider {
  REFLECT()
 public:
  PROPERTY const std::shared_ptr<Mesh>& SharedMesh() const { return _mesh; }
  void SetSharedMesh(std::shared_ptr<Mesh> mesh);  ///< Set it again after a change of the mesh.
  Engine::Bounds Bounds() const override;

 protected:
  HIDDEN bool Meet(const Ray& ray, RayHit& hit) const override;
  HIDDEN std::unique_ptr<btCollisionShape> MakeShape(bool falls, Vector3& center) const override;

 private:
  struct Surface;
  const Surface& Read() const;
  MARK(Stored) std::shared_ptr<Mesh> _mesh;
  mutable std::shared_ptr<const Surface> _surface;  // made at its first use
};

}  // namespace Engine
