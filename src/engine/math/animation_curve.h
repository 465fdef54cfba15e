#pragma once

#include <cstddef>
#include <cstdint>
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
  static AnimationCurve EaseInOut(float timeStart, float valueStart, float timeEnd, float valueEnd);

  PROPERTY const std::vector<Keyframe>& Keys() const { return _keys; }
  void SetKeys(std::vector<Keyframe> keys);  ///< In any order.
  PROPERTY int32_t Length() const { return static_cast<int32_t>(_keys.size()); }
  /// Smooths it and its neighbours: each gets the mean slope of the lines to those beside it, at an end that of its one.
  /// Gives its index. A key at the same time is replaced.
  int32_t AddKey(float time, float value);
  int32_t AddKey(const Keyframe& key);  ///< With the slopes that it has.
  void Clear() { _keys.clear(); }
  float Evaluate(float time) const;

 private:
  void Smooth(size_t index);

  MARK(Stored) std::vector<Keyframe> _keys;
};

}  // namespace Engine
