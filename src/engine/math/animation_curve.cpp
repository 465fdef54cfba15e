#include "engine/math/animation_curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

AnimationCurve::AnimationCurve(std::vector<Keyframe> keys) { SetKeys(std::move(keys)); }

AnimationCurve AnimationCurve::Linear(float timeStart, float valueStart, float timeEnd, float valueEnd) {
  float slope = timeEnd == timeStart ? 0 : (valueEnd - valueStart) / (timeEnd - timeStart);
  return AnimationCurve({{timeStart, valueStart, slope, slope}, {timeEnd, valueEnd, slope, slope}});
}

AnimationCurve AnimationCurve::Constant(float timeStart, float timeEnd, float value) {
  return Linear(timeStart, value, timeEnd, value);
}

void AnimationCurve::SetKeys(std::vector<Keyframe> keys) {
  std::ranges::stable_sort(keys, {}, &Keyframe::time);
  _keys = std::move(keys);
}

float AnimationCurve::Evaluate(float time) const {
  if (_keys.empty()) return 0;
  auto next = std::ranges::upper_bound(_keys, time, {}, &Keyframe::time);
  if (next == _keys.begin()) return _keys.front().value;
  if (next == _keys.end()) return _keys.back().value;
  const Keyframe &a = *(next - 1), &b = *next;
  // An infinite slope holds the value until the next key.
  if (!std::isfinite(a.outTangent) || !std::isfinite(b.inTangent)) return a.value;
  float length = b.time - a.time;
  float t = (time - a.time) / length, s = 1 - t;
  return s * s * ((1 + 2 * t) * a.value + t * length * a.outTangent) +
         t * t * ((1 + 2 * s) * b.value - s * length * b.inTangent);
}

}  // namespace Engine
