/*
 * Evaluates a curve as a cubic between each two neighbouring keys, made from their values and the
 * slopes that face each other. `Evaluate` finds the pair by binary search, so the keys must stay
 * sorted by time. `SetKeys` sorts the whole list, while `AddKey` puts one key in its place.
 */
#include "engine/math/animation_curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

AnimationCurve::AnimationCurve(std::vector<Keyframe> keys) { SetKeys(std::move(keys)); }

AnimationCurve AnimationCurve::Linear(float timeStart, float valueStart, float timeEnd, float valueEnd) {
  // Two equal times would divide by zero, so the slope is then 0.
  float slope = timeEnd == timeStart ? 0 : (valueEnd - valueStart) / (timeEnd - timeStart);
  return AnimationCurve({{timeStart, valueStart, slope, slope}, {timeEnd, valueEnd, slope, slope}});
}

AnimationCurve AnimationCurve::Constant(float timeStart, float timeEnd, float value) {
  return Linear(timeStart, value, timeEnd, value);
}

AnimationCurve AnimationCurve::EaseInOut(float timeStart, float valueStart, float timeEnd, float valueEnd) {
  return AnimationCurve({{timeStart, valueStart}, {timeEnd, valueEnd}});
}

int32_t AnimationCurve::AddKey(const Keyframe& key) {
  auto place = std::ranges::lower_bound(_keys, key.time, {}, &Keyframe::time);
  // A key at a time already present takes its place. With keys at 0, 1 and 3, a new one at 2 gets
  // index 2.
  if (place != _keys.end() && place->time == key.time) *place = key;
  else place = _keys.insert(place, key);
  return static_cast<int32_t>(place - _keys.begin());
}

int32_t AnimationCurve::AddKey(float time, float value) {
  const int32_t index = AddKey({time, value});
  // The neighbours' slopes depend on the new key, so they are replaced too, even if they were set
  // by hand.
  for (int32_t near = std::max(index - 1, 0); near <= std::min(index + 1, Length() - 1); ++near) Smooth(near);
  return index;
}

void AnimationCurve::Smooth(size_t index) {
  Keyframe& key = _keys[index];
  const Keyframe& before = _keys[index > 0 ? index - 1 : index];
  const Keyframe& after = _keys[std::min(index + 1, _keys.size() - 1)];
  auto slope = [](const Keyframe& from, const Keyframe& to) { return (to.value - from.value) / (to.time - from.time); };
  // An end key uses its only line, and a lone key is flat. For (0, 0), (1, 2), (3, 2) the middle
  // slope is (2 + 0) / 2 = 1.
  if (&before == &after) key.inTangent = 0;
  else if (&before == &key) key.inTangent = slope(key, after);
  else if (&after == &key) key.inTangent = slope(before, key);
  else key.inTangent = (slope(before, key) + slope(key, after)) / 2;
  key.outTangent = key.inTangent;
}

void AnimationCurve::SetKeys(std::vector<Keyframe> keys) {
  std::ranges::stable_sort(keys, {}, &Keyframe::time);
  _keys = std::move(keys);
}

float AnimationCurve::Evaluate(float time) const {
  if (_keys.empty()) return 0;
  // This gives a.time <= time < b.time, so `length` below is never 0.
  auto next = std::ranges::upper_bound(_keys, time, {}, &Keyframe::time);
  if (next == _keys.begin()) return _keys.front().value;
  if (next == _keys.end()) return _keys.back().value;
  const Keyframe &a = *(next - 1), &b = *next;
  // An infinite slope holds the value until the next key.
  if (!std::isfinite(a.outTangent) || !std::isfinite(b.inTangent)) return a.value;
  float length = b.time - a.time;
  float t = (time - a.time) / length, s = 1 - t;
  // `Linear(0, 0, 2, 10)` at 1 has t = s = 0.5 and slopes 5: 0.25 * 5 + 0.25 * 15 = 5.
  return s * s * ((1 + 2 * t) * a.value + t * length * a.outTangent) +
         t * t * ((1 + 2 * s) * b.value - s * length * b.inTangent);
}

}  // namespace Engine
