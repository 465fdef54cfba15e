/*
 * Samples a curve shaped by a list of control points into a cache, and answers later questions
 * from that cache alone. Points go in first, then GenerateCache fills the cache, then Evaluate
 * blends two neighbouring samples. A point added after that changes nothing until Reset has
 * emptied both lists and all points are entered anew.
 */
#include "host/interaction/math/omber/bezier_curve.h"

#include <algorithm>
#include <cmath>

#include "engine/core/console.h"
#include "host/interaction/math/bezier_util.h"

namespace Omber::Tween {

using namespace Engine;

void BezierCurve::Reset() { *this = {}; }

void BezierCurve::GenerateCache(int32_t segmentCount) {
  if (!_cachedPoints.empty()) throw ArgumentException("The curve has been calculated. Reset it first.");
  if (_points.size() < 2) {
    Console::Error("needs at least 2 points");
    return;
  }
  const int32_t precision = std::max(segmentCount, 1);
  std::vector<Vector3> temp(_points.size());
  for (int32_t i = 0; i <= precision; ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(precision);
    _cachedPoints.push_back(Lumora::Nimbra::Math::BezierUtil::PointOf(t, _points, temp, _points.size()));
  }
}

std::optional<Vector3> BezierCurve::Evaluate(float t) const {
  if (!(t >= 0 && t <= 1)) {
    Console::Error("t must be [0, 1]");
    return std::nullopt;
  }
  if (_cachedPoints.empty()) throw KeyNotFoundException("The curve hasn't been calculated. Call GenerateCache first.");
  // With 21 samples, t = 0.52 gives place 10.4, so the result lies 0.4 of the way from sample 10
  // to sample 11. At t = 1 both indexes are the last one.
  const float place = t * static_cast<float>(_cachedPoints.size() - 1);
  const float before = std::floor(place);
  return Vector3::Lerp(
      _cachedPoints[static_cast<size_t>(before)], _cachedPoints[static_cast<size_t>(std::ceil(place))], place - before);
}

int64_t BezierCurve::GetCombination(int32_t m, int32_t n) {
  if (n < 0 || m < n) return 0;
  // For 5 and 2 the loop makes 5, then 5 * 4 / 2 = 10. The wide type holds each product until it
  // has been divided and checked against the 64-bit limit.
  __int128 ways = 1;
  for (int32_t i = 1; i <= std::min(n, m - n); ++i) {
    ways = ways * (m + 1 - i) / i;  // the ways to choose i things, so there is no remainder
    if (ways > std::numeric_limits<int64_t>::max()) throw OverflowException();
  }
  return static_cast<int64_t>(ways);
}

}  // namespace Omber::Tween
