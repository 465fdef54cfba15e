#pragma once

#include "engine/math/vector.h"

namespace Lumora::Nimbra::Interaction {

class ScrollHelper {
  REFLECT()
 public:
  static float GetScrollValFromVector2(const Engine::Vector2& v) { return v.x + v.y; }
  /// How far `val` lies between the two, from 0 to 1, raised to a power.
  static float GetElasticFactor(float val, float min, float max, float pow = 0.5f) {
    return std::pow((val - min) / (max - min), pow);
  }
};

}  // namespace Lumora::Nimbra::Interaction
