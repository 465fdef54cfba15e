#pragma once

#include <cmath>

#include "engine/math/matrix.h"
#include "engine/math/shapes.h"

namespace Engine {

/// The box along the world's axes around a box that lies along an object's.
inline Bounds BoundsInWorld(const Bounds& local, const Matrix4x4& toWorld) {
  const Matrix4x4& m = toWorld;
  const Vector3& size = local.size;
  return {toWorld.TransformPoint(local.center),
          {std::fabs(m.m00) * size.x + std::fabs(m.m01) * size.y + std::fabs(m.m02) * size.z,
           std::fabs(m.m10) * size.x + std::fabs(m.m11) * size.y + std::fabs(m.m12) * size.z,
           std::fabs(m.m20) * size.x + std::fabs(m.m21) * size.y + std::fabs(m.m22) * size.z}};
}

}  // namespace Engine
