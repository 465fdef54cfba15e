/*
 * Completes the mixers whose result needs more than a weighted sum: integers are rounded, and
 * rotations are normalized once the present one has filled up the weight.
 */
#include "host/animation/tracks/value_mixers.h"

#include "engine/core/numbers.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;

int32_t IntMixer::ApplyFrame(int32_t current) {
  const auto before = static_cast<float>(current);  // not exact for great numbers
  const float blended = _mixer.ApplyFrame(before);
  // An unchanged value is returned from the integer, since 16777217 would come back from the float
  // as 16777216.
  return blended == before ? current : Numbers::Truncate(std::floor(static_cast<double>(blended)));
}

void QuaternionMixer::SetupFrame() {
  _blendedValue = TweenMathProxy::QuaternionZero();
  _totalWeight = 0;
}

void QuaternionMixer::Blend(const Vector3& start, const Vector3& end, float progress, float weight) {
  Blend(Quaternion::Euler(start), Quaternion::Euler(end), progress, weight);
}

void QuaternionMixer::Blend(const Quaternion& start, const Quaternion& end, float progress, float weight) {
  _totalWeight += weight;
  _blendedValue = TweenMathProxy::RotationBlend(start, end, _blendedValue, progress, weight);
}

Quaternion QuaternionMixer::ApplyFrame(const Quaternion& current) {
  if (_totalWeight == 0) return current;
  // Weights of 0.25 and 0.5 leave 0.25 for the present rotation.
  _blendedValue = TweenMathProxy::Blend(_blendedValue, current, 1 - _totalWeight).Normalized();
  return _blendedValue;
}

}  // namespace Lumora::Nimbra::Timeline
