#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/reflect.h"

namespace Engine {

/// Functions of single numbers.
class Floats {
  REFLECT()
 public:
  /// Whether two numbers are the same apart from rounding: whether they differ by less than a millionth of the larger
  /// one.
  static bool IsSame(float a, float b) {
    const float largest = std::max(std::fabs(a), std::fabs(b));
    return std::fabs(b - a) < std::max(1e-6f * largest, 8 * std::numeric_limits<float>::denorm_min());
  }
  static float Lerp(float from, float to, float t) { return from + (to - from) * std::clamp(t, 0.f, 1.f); }
  static float MoveTowards(float from, float to, float most) {
    return std::fabs(to - from) <= most ? to : from + std::copysign(most, to - from);
  }
};

}  // namespace Engine
