#pragma once

#include <optional>
#include <vector>

#include "engine/math/vector.h"

namespace Omber::Tween {

/// A Bézier curve with any number of control points. It is calculated once, at some points, and straight between them.
///
///     BezierCurve curve;
///     for (const Vector3& point : {a, b, c}) curve.AddPoint(point);
///     curve.GenerateCache(20);
///     curve.Evaluate(0.5f);
class BezierCurve {
  REFLECT()
 public:
  void Reset();  ///< Forgets all points.
  void AddPoint(const Engine::Vector3& point) { _points.push_back(point); }
  int32_t GetPointCount() const { return static_cast<int32_t>(_points.size()); }
  /// Calculates the curve in so many parts. It can be done once; `Reset` begins anew.
  void GenerateCache(int32_t segmentCount);
  /// The place at `t`, from 0 to 1; none for another `t`. Throws `KeyNotFoundException` before `GenerateCache`.
  std::optional<Engine::Vector3> Evaluate(float t) const;
  /// In how many ways `n` of `m` things can be chosen. Throws `OverflowException` when the number is too large.
  static int64_t GetCombination(int32_t m, int32_t n);

 private:
  std::vector<Engine::Vector3> _points;
  std::vector<Engine::Vector3> _cachedPoints;
};

}  // namespace Omber::Tween
