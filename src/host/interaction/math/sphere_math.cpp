/*
 * Tells on which side of a sphere a point lies, and uses that to find where the line between two
 * points crosses the surface.
 */
#include "host/interaction/math/sphere_math.h"

#include "engine/core/console.h"

namespace Lumora::Nimbra::Math {

using namespace Engine;

int32_t SphereMath::PositionTest(const Vector3& point, const Vector3& sphereCenter, float radius) {
  const float distance = Vector3::Distance(point, sphereCenter);
  return distance < radius ? 1 : distance > radius ? -1 : 0;
}

Vector3 SphereMath::GetIntersectionPoint(const Vector3& pointA, const Vector3& pointB, const Vector3& sphereCenter,
                                         float radius) {
  const int32_t sideOfA = PositionTest(pointA, sphereCenter, radius);
  // The product is negative only for one point inside and one outside. A point exactly on the
  // surface makes it 0 and ends here too.
  if (sideOfA * PositionTest(pointB, sphereCenter, radius) >= 0) {
    Console::Warning("线段两点均在球内或球外，无交点！");
    return {};
  }
  // |inside + t * way| = radius has one solution from 0 to 1, since the line leaves the sphere there.
  const Vector3 inside = (sideOfA > 0 ? pointA : pointB) - sphereCenter;
  const Vector3 way = (sideOfA > 0 ? pointB : pointA) - sphereCenter - inside;
  const float a = way.SquaredLength();
  const float b = Vector3::Dot(way, inside);
  const float c = inside.SquaredLength() - radius * radius;
  // From (1, 0, 0) to (5, 0, 0) with radius 3 round the origin, a = 16, b = 4 and c = -8, so the
  // share is (12 - 4) / 16 = 0.5 and the result is (3, 0, 0).
  return sphereCenter + inside + way * ((std::sqrt(b * b - a * c) - b) / a);
}

}  // namespace Lumora::Nimbra::Math
