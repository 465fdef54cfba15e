#pragma once

#include <algorithm>
#include <cmath>

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include "engine/physics/collider.h"
#include "engine/scene/layers.h"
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

  /// Calls `take(collider, hit)` for each collider that the ray meets, those in front mostly earlier. It gives the distance
  /// from which on the others don't matter any more. The ray's direction has the length 1, or 0 when it meets nothing.
  void Cast(const Ray& ray, float distance, int32_t layers, const auto& take);
  /// Whether a place is small and near enough to be computed with.
  static bool IsFinite(const Bounds& bounds);
  void Follow();  // brings every leaf to where its object is by now

 private:
  std::vector<Collider*> _colliders;
  btDbvt _tree;
  std::vector<std::pair<const btDbvtNode*, float>> _due;  // of the cast that goes on, with the distance to each
  int _changes = 0;                                       // since the tree was last put in order
  uint64_t _moves = 0;
};

void ColliderTree::Cast(const Ray& ray, float distance, int32_t layers, const auto& take) {
  if (!(ray.direction.SquaredLength() > 0)) return;
  Follow();
  distance = std::min(distance, Physics::kUnlimited);
  auto invert = [](float length) { return std::fabs(length) < 1e-30f ? 1e30f : 1 / length; };
  const Vector3 o = ray.origin, inverse{invert(ray.direction.x), invert(ray.direction.y), invert(ray.direction.z)};
  auto visit = [&](const btDbvtNode* node) {
    const btVector3 &min = node->volume.Mins(), &max = node->volume.Maxs();
    const float x1 = (min.x() - o.x) * inverse.x, x2 = (max.x() - o.x) * inverse.x;
    const float y1 = (min.y() - o.y) * inverse.y, y2 = (max.y() - o.y) * inverse.y;
    const float z1 = (min.z() - o.z) * inverse.z, z2 = (max.z() - o.z) * inverse.z;
    const float from = std::max({0.f, std::min(x1, x2), std::min(y1, y2), std::min(z1, z2)});
    const float to = std::min({std::max(x1, x2), std::max(y1, y2), std::max(z1, z2)});
    return std::pair(node, from <= to ? from : std::numeric_limits<float>::infinity());
  };
  _due.clear();
  if (_tree.m_root) _due.push_back(visit(_tree.m_root));
  while (!_due.empty()) {
    const auto [node, from] = _due.back();
    _due.pop_back();
    if (from > distance) continue;
    if (node->isinternal()) {
      auto near = visit(node->childs[0]), far = visit(node->childs[1]);
      if (near.second > far.second) std::swap(near, far);
      if (far.second <= distance) _due.push_back(far);
      if (near.second <= distance) _due.push_back(near);
      continue;
    }
    auto* collider = static_cast<Collider*>(node->data);
    if (collider->IsDestroyed() || !HasLayer(layers, collider->_object->layer)) continue;
    RayHit hit;
    if (collider->Meet(ray, hit) && hit.distance <= distance) distance = take(*collider, hit);
  }
}

}  // namespace Engine
