#include "engine/physics/collider_tree.h"

#include <cmath>

#include "engine/scene/movement.h"

namespace Engine {

ColliderTree& ColliderTree::The() {
  static ColliderTree& tree = *new ColliderTree();
  return tree;
}

void ColliderTree::Add(Collider& collider) {
  _colliders.push_back(&collider);
  collider._object = collider.Owner().Get();
  Update(collider);
}

void ColliderTree::Remove(Collider& collider) {
  std::erase(_colliders, &collider);
  if (collider._leaf) _tree.remove(std::exchange(collider._leaf, nullptr));
}

bool ColliderTree::IsFinite(const Bounds& bounds) {
  constexpr float kMost = 1e9f;  // with volumes that a `float` can hold
  return Vector3::Distance(bounds.center, {}) < kMost && bounds.size.Length() < kMost;
}

void ColliderTree::Update(Collider& collider) {
  const Ref<Transform> transform = collider.GetTransform();
  if (!transform) return;
  const Bounds& bounds = collider._place.bounds = collider.Bounds();
  collider._place.toLocal = transform->ToLocal();
  collider._version = transform->Version();
  if (collider._leaf) _tree.remove(std::exchange(collider._leaf, nullptr));
  // In the tree, a single collider that is nowhere or has no end would keep rays from finding others.
  if (!IsFinite(bounds)) return;
  const Vector3 min = bounds.Min(), max = bounds.Max();
  collider._leaf = _tree.insert(btDbvtVolume::FromMM({min.x, min.y, min.z}, {max.x, max.y, max.z}), &collider);
  ++_changes;
}

void ColliderTree::Follow() {
  if (_changes > 0 && _changes >= _tree.m_leaves) {
    _tree.optimizeTopDown();  // what grows leaf by leaf makes rays look at more than they need
    _changes = 0;
  }
  if (_moves == MovesSoFar()) return;
  for (Collider* collider : _colliders) {
    const Ref<Transform> transform = collider->GetTransform();
    if (transform && transform->Version() != collider->_version) Update(*collider);
  }
  _moves = MovesSoFar();
}

}  // namespace Engine
