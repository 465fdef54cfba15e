#pragma once

#include "engine/math/vector.h"

namespace Engine {

struct Ray {
  REFLECT(struct)
  Vector3 origin;
  Vector3 direction;  ///< The direction, which has length 1.

  static Ray From(const Vector3& origin, const Vector3& direction) { return {origin, direction.Normalized()}; }
  Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

/// All points for which `Dot(normal, point) + distance` is zero.
struct Plane {
  REFLECT(struct)
  Vector3 normal;
  float distance = 0;

  static Plane Through(const Vector3& normal, const Vector3& point);
  /// Makes the plane through three points. They go round clockwise when seen from the side to which the normal points.
  static Plane Through(const Vector3& a, const Vector3& b, const Vector3& c);
  Vector3 ClosestPoint(const Vector3& point) const;
  float DistanceTo(const Vector3& point) const { return Vector3::Dot(normal, point) + distance; }
  /// Whether the ray hits the plane; `along` is the distance to that point. When the plane lies behind the ray, it
  /// returns false and `along` is negative. When they are parallel, it returns false and `along` is 0.
  bool Raycast(const Ray& ray, MARK(Out) float& along) const;
};

}  // namespace Engine
