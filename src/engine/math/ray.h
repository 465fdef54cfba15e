#pragma once

#include "engine/math/vector.h"

namespace Engine {

struct Ray {
  REFLECT(struct)
  Vector3 origin;
  Vector3 direction;  ///< Of length 1.

  static Ray From(const Vector3& origin, const Vector3& direction) { return {origin, direction.Normalized()}; }
  Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

/// All points for which `Dot(normal, point) + distance` is zero.
struct Plane {
  REFLECT(struct)
  Vector3 normal;
  float distance = 0;

  static Plane Through(const Vector3& normal, const Vector3& point);
  static Plane Through(const Vector3& a, const Vector3& b,
                       const Vector3& c);  ///< Seen clockwise from the normal's side.
  Vector3 ClosestPoint(const Vector3& point) const;
  float DistanceTo(const Vector3& point) const { return Vector3::Dot(normal, point) + distance; }
  /// Where the ray meets it. True only before the ray; behind it `along` is below 0, and 0 when they are parallel.
  bool Raycast(const Ray& ray, float& along) const;
};

}  // namespace Engine
