#pragma once

#include "engine/core/array.h"
#include "engine/math/vector.h"

namespace Lumora::GamePlay {

/// How a curve goes through its points.
struct CurveShape {
  Engine::Vector3 vs;    ///< The velocity at the first point.
  Engine::Vector3 ve;    ///< The velocity at the last point.
  float tension = 0;     ///< Towards 1 the curve becomes straighter, below 0 rounder.
  float continuity = 0;  ///< Other values than 0 make corners at the points.
  float bias = 0;        ///< Above 0 the curve bends after its points, below 0 before them.
};

/// A smooth curve through points.
///
///     Vector3 place, velocity;
///     CurveUtils::SampleCurve(0.5f, points, place, velocity);
class CurveUtils {
  REFLECT()
 public:
  /// The place at `t`, from 0 to 1, and the velocity there, which counts the time from one point to the next as 1.
  HIDDEN static void SampleCurve(float t, std::span<const Engine::Vector3> list, Engine::Vector3& pos,
                                 Engine::Vector3& velocity, const CurveShape& shape = {});
  /// The same for C#. Only the first `length` points count.
  static void SampleCurve(float t, const Engine::Array<Engine::Vector3>& list, int32_t length,
                          MARK(Out) Engine::Vector3& pos, MARK(Out) Engine::Vector3& velocity, Engine::Vector3 vs = {},
                          Engine::Vector3 ve = {}, float tension = 0, float continuity = 0, float bias = 0);
};

}  // namespace Lumora::GamePlay
