#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/core/reflect.h"

namespace Engine {

struct Keyframe {
  REFLECT(struct)
  float time = 0, value = 0;
  /// The curve's slopes before and after the key. An infinite slope makes a step.
  float inTangent = 0, outTangent = 0;

  friend bool operator==(const Keyframe&, const Keyframe&) = default;
};

/// A smooth curve through keys. Before the first key and after the last one, the curve keeps their values.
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
  void SetKeys(std::vector<Keyframe> keys);  ///< Replaces all keys. They may be given in any order.
  PROPERTY int32_t Length() const { return static_cast<int32_t>(_keys.size()); }
  /// Adds a key and returns its index. The new key and its neighbours are smoothed: each gets the mean slope of the
  /// straight lines to the keys beside it. A key at the same time is replaced.
  int32_t AddKey(float time, float value);
  int32_t AddKey(const Keyframe& key);  ///< Adds a key and keeps its slopes.
  void Clear() { _keys.clear(); }
  float Evaluate(float time) const;

 private:
  void Smooth(size_t index);

  MARK(Stored) std::vector<Keyframe> _keys;
};

}  // namespace Engine
