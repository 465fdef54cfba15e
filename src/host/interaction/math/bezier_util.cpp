/*
 * Evaluates Bézier curves, places points or objects along them, and turns the objects of a line in
 * the xy plane. `GetPoint` and both forms of `DrawCurve` end in `PointOf`, which writes its
 * intermediate results to `tempPoints`. Nothing is kept between calls.
 */
#include "host/interaction/math/bezier_util.h"

#include "host/interaction/math/vector_math.h"

namespace Lumora::Nimbra::Math {

using namespace Engine;

namespace {

// With a `count` of 4, `t` is 0, 0.25, 0.5 and 0.75. `inPoints` is read again for each place, so
// `tempPoints` must be another array here, or the first point would overwrite the control points.
template <class Place>
void Spread(const BezierUtil::Points& inPoints, const BezierUtil::Points& tempPoints, size_t count, Place place) {
  float t = 0;
  for (size_t i = 0; i < count; ++i, t += 1 / static_cast<float>(count)) {
    place(i, BezierUtil::GetPoint(t, inPoints, tempPoints));
  }
}

}  // namespace

Vector3 BezierUtil::GetPoint(float t, const Points& points, const Points& tempPoints, int32_t length) {
  // A negative `length` counts as 0, for which `PointOf` returns a zero vector without reading a
  // point. A `length` above the number of points isn't limited.
  return PointOf(t, points, tempPoints, points.Length() == 0 ? 0 : static_cast<size_t>(std::max(length, 0)));
}
Vector3 BezierUtil::GetPoint(float t, const Points& points, const Points& tempPoints) {
  return PointOf(t, points, tempPoints, points.Length());
}

Vector3 BezierUtil::EvaluateCubicCurveDerivative(const Points& points, float t) {
  return EvaluateCubicCurveDerivative(points[0], points[1], points[2], points[3], t);
}
Vector3 BezierUtil::EvaluateCubicCurveDerivative(const Vector3& a1, const Vector3& c1, const Vector3& c2,
                                                 const Vector3& a2, float t) {
  // Blends the three differences between neighbouring control points: `t` = 0 gives `c1 - a1`, and
  // `t` = 1 gives `a2 - c2`.
  return (1 - t) * (1 - t) * (c1 - a1) + 2 * (1 - t) * t * (c2 - c1) + t * t * (a2 - c2);
}

void BezierUtil::DrawCurve(const Points& inPoints, const Points& outPoints, const Points& tempPoints) {
  Spread(inPoints, tempPoints, outPoints.Length(), [&](size_t i, const Vector3& point) { outPoints[i] = point; });
}
void BezierUtil::DrawCurve(const Points& inPoints, const Array<Ref<Transform>>& transforms, const Points& tempPoints) {
  Spread(inPoints, tempPoints, transforms.Length(),
         [&](size_t i, const Vector3& point) { transforms[i]->SetPosition(point); });
}

void BezierUtil::CheckLineRotation(const Array<Ref<Transform>>& points, const Vector3& axis, float rotX, float rotY) {
  // Without this, `last` would wrap round to a huge index.
  if (points.Length() == 0) return;
  const auto turnOf = [&](const Ref<Transform>& from, const Ref<Transform>& to) {
    Vector3 way = to->Position() - from->Position();
    way.z = 0;
    return 180 - VectorMath::GetVectorAngle({0, 1, 0}, way, axis);
  };
  const size_t last = points.Length() - 1;
  for (size_t i = 0; i < last; ++i) points[i]->SetEulerAngles({0, 0, turnOf(points[i], points[i + 1])});
  points[last]->SetEulerAngles({rotX, rotY, turnOf(points[0], points[last])});
}

}  // namespace Lumora::Nimbra::Math
