#pragma once

#include <vector>

#include "engine/core/reflect.h"

namespace Engine {

struct Keyframe {
  REFLECT(struct)
  float time = 0, value = 0;
  float inTangent = 0, outTangent = 0;  ///< Slopes before and after the key; an infinite one makes a step.
};

/// A smooth line through keys. Before the first and after the last one it keeps their values.
///
///     AnimationCurve::Linear(0, 0, 2, 10).Evaluate(1);      // 5
class AnimationCurve {
  REFLECT()
 public:
  AnimationCurve() = default;
  explicit AnimationCurve(std::vector<Keyframe> keys);
  static AnimationCurve Linear(float timeStart, float valueStart, float timeEnd, float valueEnd);
  static AnimationCurve Constant(float timeStart, float timeEnd, float value);

  PROPERTY const std::vector<Keyframe>& Keys() const { return _keys; }
  void SetKeys(std::vector<Keyframe> keys);  ///< In any order.
  float Evaluate(float time) const;

 private:
  std::vector<Keyframe> _keys;
};

}  // namespace Engine
