#pragma once

#include "engine/core/array.h"
#include "engine/math/vector.h"
#include "host/base/easing/ease.h"

namespace Lumora::Nimbra::Timeline {

/// Calculations of the tween tracks.
class TweenMathProxy {
  REFLECT()
 public:
  PROPERTY static Engine::Quaternion QuaternionZero() { return {0, 0, 0, 0}; }
  static constexpr float k_FloatMin = 1e-10f;
  /// The eases by the numbers that clips store. 0 stands for a curve of the clip's own.
  PROPERTY static const Engine::Array<Corla::IEaseEvaluatorPtr>& EasingCurve();

  /// The value at `time` on the way between the two, by the ease with this number. With 0 it is that of `curve` alone.
  static float GetCurve(const std::shared_ptr<Engine::AnimationCurve>& curve, int32_t curveSelect, float time,
                        float from, float to);
  static Engine::Vector3 BezierCurve(const Engine::Vector3& start, const Engine::Vector3& mid,
                                     const Engine::Vector3& end, float t);
  static Engine::Vector2 BezierCurve(const Engine::Vector2& start, const Engine::Vector2& mid,
                                     const Engine::Vector2& end, float t);
  /// The direction across the way from `start` to `end`, on the side of `direction`. Zero when both are parallel.
  static Engine::Vector3 CalcNormalPoint(const Engine::Vector3& start, const Engine::Vector3& end,
                                         const Engine::Vector3& direction);

  // Rotations are summed by their weights, and end as a rotation only when all is added.
  static Engine::Quaternion RotationBlend(const Engine::Quaternion& start, const Engine::Quaternion& end,
                                          const Engine::Quaternion& accum, float progress, float weight);
  static Engine::Quaternion Blend(const Engine::Quaternion& q1, const Engine::Quaternion& q2, float weight);
  MARK(Extension) static Engine::Quaternion Scale(const Engine::Quaternion& q, float s);
  MARK(Extension) static Engine::Quaternion NormalizeSafe(const Engine::Quaternion& q);
  /// Adds `lhs` in the one of its two forms that is nearer to `rhs`.
  MARK(Extension) static Engine::Quaternion Add(const Engine::Quaternion& rhs, const Engine::Quaternion& lhs);
};

}  // namespace Lumora::Nimbra::Timeline
