#pragma once

#include "engine/core/array.h"
#include "engine/scene/transform.h"

namespace Lumora::Nimbra::Math {

/// Formulas of Bézier curves of any degree. `tempPoints` is working memory for the calculation, one point shorter than
/// the curve or longer.
class BezierUtil {
  REFLECT()
 public:
  using Points = Engine::Array<Engine::Vector3>;

  /// The point at `t` on the curve with the first `length` of these control points.
  static Engine::Vector3 GetPoint(float t, const Points& points, const Points& tempPoints, int32_t length);
  static Engine::Vector3 GetPoint(float t, const Points& points, const Points& tempPoints);
  /// The same for any lists of points. `temp` may be `points` itself, whose points are lost then.
  template <class P, class T>
  HIDDEN static Engine::Vector3 PointOf(float t, const P& points, T& temp, size_t length) {
    if (length == 0) return {};
    if (length == 1) return points[0];
    for (size_t i = 0; i + 1 < length; ++i) temp[i] = (1 - t) * points[i] + t * points[i + 1];
    for (size_t count = length - 1; count > 1; --count) {
      for (size_t i = 0; i + 1 < count; ++i) temp[i] = (1 - t) * temp[i] + t * temp[i + 1];
    }
    return temp[0];
  }

  /// A third of the slope of a curve with four control points. Its direction is that of the curve.
  static Engine::Vector3 EvaluateCubicCurveDerivative(const Points& points, float t);
  static Engine::Vector3 EvaluateCubicCurveDerivative(const Engine::Vector3& a1, const Engine::Vector3& c1,
                                                      const Engine::Vector3& c2, const Engine::Vector3& a2, float t);

  /// Spreads points, or the positions of objects, along the curve. The last one comes before the curve's end.
  static void DrawCurve(const Points& inPoints, const Points& outPoints, const Points& tempPoints);
  static void DrawCurve(const Points& inPoints, const Engine::Array<Engine::Ref<Engine::Transform>>& transforms,
                        const Points& tempPoints);
  /// Turns each of the objects of a line towards the next one in the xy plane, and the last one as the whole line goes.
  static void CheckLineRotation(const Engine::Array<Engine::Ref<Engine::Transform>>& points,
                                const Engine::Vector3& axis, float rotX = 0, float rotY = 0);
};

}  // namespace Lumora::Nimbra::Math
