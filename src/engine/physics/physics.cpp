/*
 * Answers ray queries by handing a callback to the collider tree, and stores the gravity in
 * Dynamics. What the callback returns is how far the ray still reaches: the search for the nearest
 * hit shortens it with each hit, the search for all hits leaves it as it was. Complete then adds
 * the collider and the point.
 */
#include "engine/physics/physics.h"

#include <algorithm>

#include "engine/physics/collider_tree.h"
#include "engine/physics/dynamics.h"

namespace Engine {
namespace {

/// Completes what a shape tells of a hit.
RayHit Complete(RayHit hit, Collider& collider, const Ray& ray) {
  hit.collider = &collider;
  hit.point = ray.GetPoint(hit.distance);
  return hit;
}

}  // namespace

Ref<Transform> RayHit::GetTransform() const { return collider ? collider->GetTransform() : nullptr; }

bool Physics::Raycast(const Ray& ray, RayHit& hit, float distance, int32_t layers) {
  const Ray even = Ray::From(ray.origin, ray.direction);
  Collider* nearest = nullptr;
  RayHit found;
  ColliderTree::The().Cast(even, distance, layers, [&](Collider& collider, const RayHit& each) {
    // Overwrites without comparing, which is right only because the returned distance keeps
    // farther hits from being reported.
    nearest = &collider;
    found = each;
    return each.distance;
  });
  hit = nearest ? Complete(found, *nearest, even) : RayHit{};
  return nearest;
}

bool Physics::Raycast(const Ray& ray, float distance, int32_t layers) {
  RayHit hit;
  return Raycast(ray, hit, distance, layers);
}

Array<RayHit> Physics::RaycastAll(const Ray& ray, float distance, int32_t layers) {
  const Ray even = Ray::From(ray.origin, ray.direction);
  std::vector<RayHit> hits;
  ColliderTree::The().Cast(even, distance, layers, [&](Collider& collider, const RayHit& hit) {
    hits.push_back(Complete(hit, collider, even));
    return distance;
  });
  std::ranges::sort(hits, {}, [](const RayHit& hit) { return hit.collider->InstanceId(); });
  return Array<RayHit>(std::span<const RayHit>(hits));
}

Vector3 Physics::Gravity() { return Dynamics::gravity; }
void Physics::SetGravity(const Vector3& gravity) {
  // One NaN or infinite part makes the sum so too. Parts near 1e20 are refused as well, since
  // their squares overflow a float.
  if (!std::isfinite(gravity.SquaredLength())) throw ArgumentOutOfRangeException("gravity");
  Dynamics::gravity = gravity;
}

}  // namespace Engine
