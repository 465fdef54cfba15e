#pragma once

#include "engine/math/vector.h"

namespace Lumora::Nimbra::Math {

namespace STATIC_CLASS SphereMath {

/// 1 for a point inside the sphere, -1 for one outside, and 0 for one on its surface.
int32_t PositionTest(const Engine::Vector3& point, const Engine::Vector3& sphereCenter, float radius);
/// Where the line between two points goes through the sphere. One of them must lie inside and the other outside;
/// otherwise it writes a warning and returns zero.
Engine::Vector3 GetIntersectionPoint(const Engine::Vector3& pointA, const Engine::Vector3& pointB,
                                     const Engine::Vector3& sphereCenter, float radius);

}  // namespace SphereMath
}  // namespace Lumora::Nimbra::Math
