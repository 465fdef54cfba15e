#pragma once

#include "engine/core/array.h"
#include "engine/math/ray.h"
#include "engine/scene/transform.h"

namespace Engine {

class Collider;

/// Where a ray meets a collider.
struct RayHit {
  REFLECT(struct)
  Ref<Collider> collider;
  Vector3 point;
  Vector3 normal;
  float distance = 0;
  int32_t triangleIndex = -1;  ///< The triangle of a mesh. Other shapes have none, and zeros for the next two.
  Vector2 uv;
  Vector2 uv2;
  PROPERTY Ref<Transform> GetTransform() const;
};

/// Asks the world of colliders what a ray meets, and holds its settings.
///
///     RayHit hit;
///     if (Physics::Raycast(Camera::Main()->ScreenRay(finger), hit)) hit.GetTransform()->Turn({0, 90, 0});
///
/// `layers` has a bit for each layer that counts. A ray that begins inside a box or a ball doesn't meet it.
class Physics {
  REFLECT()
 public:
  static constexpr float kUnlimited = std::numeric_limits<float>::max();
  static constexpr int32_t kDefaultLayers = ~(1 << 2);  ///< Rays ignore layer 2, unless they ask for it.

  /// The nearest hit.
  static bool Raycast(const Ray& ray, MARK(Out) RayHit& hit, float distance = kUnlimited,
                      int32_t layers = kDefaultLayers);
  static bool Raycast(const Ray& ray, float distance = kUnlimited, int32_t layers = kDefaultLayers);
  /// One hit of each collider, in the order in which the colliders were made.
  static Array<RayHit> RaycastAll(const Ray& ray, float distance = kUnlimited, int32_t layers = kDefaultLayers);

  PROPERTY static Vector3 Gravity();  ///< At first 9.81 downwards.
  static void SetGravity(const Vector3& gravity);
};

}  // namespace Engine
