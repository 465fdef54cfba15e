/*
 * Does the arithmetic of tweens: eases, bends and weighted sums of rotations. Such a sum is kept
 * as a plain quaternion of any length, so whoever adds up the rotations has to normalize the
 * result.
 */
#include "host/animation/tracks/tween_math.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;
using Corla::Ease;
using Corla::IEaseEvaluatorPtr;

const Array<IEaseEvaluatorPtr>& TweenMathProxy::EasingCurve() {
  // The position is the stored number, so inserting or reordering entries would change the ease of
  // existing clips.
  static const auto& all = *new Array<IEaseEvaluatorPtr>{
      nullptr,         Ease::Linear,     Ease::InSine,    Ease::OutSine,    Ease::InOutSine,    Ease::InQuad,
      Ease::OutQuad,   Ease::InOutQuad,  Ease::InCubic,   Ease::OutCubic,   Ease::InOutCubic,   Ease::InQuart,
      Ease::OutQuart,  Ease::InOutQuart, Ease::InQuint,   Ease::OutQuint,   Ease::InOutQuint,   Ease::InExpo,
      Ease::OutExpo,   Ease::InOutExpo,  Ease::InCirc,    Ease::OutCirc,    Ease::InOutCirc,    Ease::InBack,
      Ease::OutBack,   Ease::InOutBack,  Ease::InElastic, Ease::OutElastic, Ease::InOutElastic, Ease::InBounce,
      Ease::OutBounce, Ease::InOutBounce};
  return all;
}

float TweenMathProxy::GetCurve(const std::shared_ptr<AnimationCurve>& curve, int32_t curveSelect, float time,
                               float from, float to) {
  // Without a curve the number is ignored, even if it selects an ease.
  if (!curve) return AnimationCurve::EaseInOut(from, from, to, to).Evaluate(time);
  if (curveSelect == 0) return curve->Evaluate(time);
  // Has to come before the cast, which would turn -1 into a huge index.
  if (curveSelect < 0) throw IndexOutOfRangeException();
  return EasingCurve()[static_cast<size_t>(curveSelect)]->Evaluate(from, to, time);
}

template <class V>
static V Bezier(const V& start, const V& mid, const V& end, float t) {
  // The three factors add up to 1: at t = 0.5 they are 0.25, 0.5 and 0.25.
  const float u = 1 - t;
  return start * (u * u) + mid * (2 * u * t) + end * (t * t);
}
Vector3 TweenMathProxy::BezierCurve(const Vector3& start, const Vector3& mid, const Vector3& end, float t) {
  return Bezier(start, mid, end, t);
}
Vector2 TweenMathProxy::BezierCurve(const Vector2& start, const Vector2& mid, const Vector2& end, float t) {
  return Bezier(start, mid, end, t);
}

Vector3 TweenMathProxy::CalcNormalPoint(const Vector3& start, const Vector3& end, const Vector3& direction) {
  const Vector3 way = end - start;
  // The second product takes away the part of `direction` along the way: (1, 0, 0) with (1, 1, 0)
  // gives (0, 0, 1), then (0, 1, 0).
  return Vector3::Cross(Vector3::Cross(way, direction), way).Normalized();
}

Quaternion TweenMathProxy::RotationBlend(const Quaternion& start, const Quaternion& end, const Quaternion& accum,
                                         float progress, float weight) {
  // Normalized before it is weighted, so that the length of the interpolated value doesn't change
  // the clip's share.
  return Blend(accum, NormalizeSafe(Quaternion::LerpUnclamped(start, end, progress)), weight);
}

Quaternion TweenMathProxy::Blend(const Quaternion& q1, const Quaternion& q2, float weight) {
  return Add(q1, Scale(q2, weight));
}

Quaternion TweenMathProxy::Scale(const Quaternion& q, float s) { return {q.x * s, q.y * s, q.z * s, q.w * s}; }

Quaternion TweenMathProxy::NormalizeSafe(const Quaternion& q) {
  const float square = Quaternion::Dot(q, q);
  // A length near 0 has no usable direction, and dividing by it would give huge or invalid
  // components.
  return square > k_FloatMin ? Scale(q, 1 / std::sqrt(square)) : Quaternion::Identity();
}

Quaternion TweenMathProxy::Add(const Quaternion& rhs, const Quaternion& lhs) {
  // q and -q are the same rotation, but adding them as they are would cancel out. An empty sum has
  // a dot product of 0 and takes `lhs` unchanged.
  const float s = Quaternion::Dot(rhs, lhs) >= 0 ? 1.f : -1.f;
  return {rhs.x + lhs.x * s, rhs.y + lhs.y * s, rhs.z + lhs.z * s, rhs.w + lhs.w * s};
}

}  // namespace Lumora::Nimbra::Timeline
