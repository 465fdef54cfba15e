#include "engine/physics/physics.h"

#include <algorithm>

#include "engine/physics/collider_tree.h"
#include "engine/physics/dynamics.h"

namespace Engine {
namespace {

void Cast(const Ray& ray, float distance, int32_t layers, const auto& take) {
  const Ray even = Ray::From(ray.origin, ray.direction);
  if (!(even.direction.SquaredLength() > 0)) return;
  ColliderTree::The().Cast(even, distance, layers, [&](Collider& collider, RayHit& hit) {
    hit.collider = &collider;
    hit.point = even.GetPoint(hit.distance);
    take(hit);
  });
}

}  // namespace

Ref<Transform> RayHit::GetTransform() const { return collider ? collider->GetTransform() : nullptr; }

bool Physics::Raycast(const Ray& ray, RayHit& hit, float distance, int32_t layers) {
  hit = {};
  Cast(ray, distance, layers, [&](const RayHit& found) {
    if (!hit.collider || found.distance < hit.distance) hit = found;
  });
  return static_cast<bool>(hit.collider);
}

bool Physics::Raycast(const Ray& ray, float distance, int32_t layers) {
  RayHit hit;
  return Raycast(ray, hit, distance, layers);
}

Array<RayHit> Physics::RaycastAll(const Ray& ray, float distance, int32_t layers) {
  std::vector<RayHit> hits;
  Cast(ray, distance, layers, [&](const RayHit& hit) { hits.push_back(hit); });
  std::ranges::sort(hits, {}, [](const RayHit& hit) { return hit.collider->InstanceId(); });
  return Array<RayHit>(std::span<const RayHit>(hits));
}

Vector3 Physics::Gravity() { return Dynamics::gravity; }
void Physics::SetGravity(const Vector3& gravity) {
  if (!std::isfinite(gravity.SquaredLength())) throw ArgumentOutOfRangeException("gravity");
  Dynamics::gravity = gravity;
}

}  // namespace Engine
