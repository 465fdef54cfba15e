#include "engine/math/animation_curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

AnimationCurve::AnimationCurve(std::vector<Keyframe> keys) { SetKeys(std::move(keys)); }

AnimationCurve AnimationCurve::Linear(float timeStart, float valueStart, float timeEnd, float valueEnd) {
  const float slope = timeStart == timeEnd ? 0 : (valueEnd - valueStart) / (timeEnd - timeStart);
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
  const Keyframe &a = next[-1], &b = *next;
  if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;

  // Cubic Hermite
  const float span = b.time - a.time;
  const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +  //
         (3 * t2 - 2 * t3) * b.value + (t3 - t2) * span * b.inTangent;
}

}  // namespace Engine
