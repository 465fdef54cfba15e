#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// All enabled colliders by where they are, for rays. It needs no bodies.
class ColliderTree {
 public:
  static ColliderTree& The();

  void Add(Collider& collider);
  void Remove(Collider& collider);
  void Update(Collider& collider);
  const std::vector<Collider*>& All() const { return _colliders; }

  /// Calls `take` for each collider that the ray meets, in no order. The ray's direction has the length 1.
  void Cast(const Ray& ray, float distance, int32_t layers, const auto& take);

 private:
  void Follow();  // brings every leaf to where its object is by now

  std::vector<Collider*> _colliders;
  btDbvt _tree;
  btAlignedObjectArray<const btDbvtNode*> _stack;
  uint64_t _moves = 0;
};

void ColliderTree::Cast(const Ray& ray, float distance, int32_t layers, const auto& take) {
  Follow();
  struct Visit : btDbvt::ICollide {
    Visit(const Ray& r, float d, int32_t l, const decltype(take) t) : ray(r), distance(d), layers(l), take(t) {}
    const Ray& ray;
    float distance;
    int32_t layers;
    decltype(take) take;
    void Process(const btDbvtNode* leaf) override {
      auto* collider = static_cast<Collider*>(leaf->data);
      const Ref<SceneObject> owner = collider->Owner();
      if (collider->IsDestroyed() || !owner || (layers >> (owner->layer & 31) & 1) == 0) return;
      RayHit hit;
      if (collider->Meet(ray, hit) && hit.distance <= distance) take(*collider, hit);
    }
  } visit(ray, distance, layers, take);
  const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z);
  btVector3 inverse;
  unsigned signs[3];
  const float direction[] = {ray.direction.x, ray.direction.y, ray.direction.z};
  for (int axis = 0; axis < 3; ++axis) {
    inverse[axis] = direction[axis] == 0 ? BT_LARGE_FLOAT : 1 / direction[axis];
    signs[axis] = inverse[axis] < 0;
  }
  const btVector3 none(0, 0, 0);
  _tree.rayTestInternal(_tree.m_root, from, from, inverse, signs, distance, none, none, _stack, visit);
}

}  // namespace Engine
