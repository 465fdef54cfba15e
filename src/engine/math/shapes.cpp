/*
 * Answers distance, overlap and ray questions for planes and boxes, mostly by clamping points or
 * comparing intervals axis by axis.
 */
#include "engine/math/shapes.h"

#include <algorithm>
#include <limits>

namespace Engine {

Plane Plane::Through(const Vector3& normal, const Vector3& point) {
  const Vector3 unit = normal.Normalized();
  // A normal of length 1 makes `DistanceTo` a true distance. Normal (0, 2, 0) through (0, 3, 0)
  // gives `distance` -3.
  return {unit, -Vector3::Dot(unit, point)};
}
Plane Plane::Through(const Vector3& a, const Vector3& b, const Vector3& c) {
  return Through(Vector3::Cross(b - a, c - a), a);
}
Vector3 Plane::ClosestPoint(const Vector3& point) const { return point - normal * DistanceTo(point); }
bool Plane::Raycast(const Ray& ray, float& along) const {
  const float slope = Vector3::Dot(ray.direction, normal);
  along = std::fabs(slope) < 1e-6f ? 0 : -DistanceTo(ray.origin) / slope;
  return along > 0;
}

// Clamping leaves a point unchanged only inside the box or on its surface.
bool Bounds::Contains(const Vector3& point) const { return ClosestPoint(point) == point; }
bool Bounds::Intersects(const Bounds& other) const {
  const Vector3 a = Min(), b = Max(), c = other.Min(), d = other.Max();
  return a.x <= d.x && b.x >= c.x && a.y <= d.y && b.y >= c.y && a.z <= d.z && b.z >= c.z;
}
Vector3 Bounds::ClosestPoint(const Vector3& point) const { return Vector3::Min(Vector3::Max(point, Min()), Max()); }

bool Bounds::Raycast(const Ray& ray, float& distance) const {
  const Vector3 min = Min(), max = Max();
  float enter = 0, leave = std::numeric_limits<float>::infinity();
  for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
    const float from = ray.origin.*axis, by = ray.direction.*axis;
    // A ray parallel to these faces never crosses them, so it must already lie between them.
    if (by == 0) {
      if (from < min.*axis || from > max.*axis) return false;
      continue;
    }
    const float a = (min.*axis - from) / by, b = (max.*axis - from) / by;
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  }
  // From (-3, 0, 0) along +x, a box from -1 to 1 gives 2 and 4, so `distance` is 2. A box behind
  // the ray has `leave` below 0 and is missed.
  if (enter > leave) return false;
  distance = enter;
  return true;
}

}  // namespace Engine
