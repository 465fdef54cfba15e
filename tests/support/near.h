#pragma once

#include <gtest/gtest.h>

#include "engine/math/vector.h"

namespace Engine {

/// Expects two points to be the same but for rounding, or to lie no further apart than `distance`.
inline void ExpectNear(const Vector3& actual, const Vector3& expected, float distance = 1e-3f) {
  EXPECT_LT(Vector3::Distance(actual, expected), distance)
      << actual.x << " " << actual.y << " " << actual.z << " in place of " << expected.x << " " << expected.y << " "
      << expected.z;
}

}  // namespace Engine
