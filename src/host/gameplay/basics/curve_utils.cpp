/*
 * Evaluates a curve made of cubic Hermite pieces, one between neighbouring points, and gives the
 * place and its derivative together. The span version does the work. The array version checks the
 * length, wraps points and shape, and passes them on.
 */
#include "host/gameplay/basics/curve_utils.h"

#include "engine/core/exception.h"

namespace Lumora::GamePlay {

using Engine::Vector3;

void CurveUtils::SampleCurve(float t, std::span<const Vector3> list, Vector3& pos, Vector3& velocity,
                             const CurveShape& shape) {
  pos = velocity = {};
  if (list.empty()) return;
  if (list.size() == 1) {
    pos = list[0];
    velocity = shape.vs;
    return;
  }
  t = t < 1 ? std::max(t, 0.f) : 1;  // not a number counts as 1
  const size_t last = list.size() - 1;
  if (t == 1 && last > 1) {
    pos = list[last];
    velocity = shape.ve;
    return;
  }

  const float place = t * static_cast<float>(last);
  // The last piece starts at `last - 1`, so a `place` that rounds up to `last` can't lead to a
  // read past the end. With 5 points and t = 0.625, `place` is 2.5: piece 2, halfway.
  const size_t from = last == 1 ? 0 : std::min(static_cast<size_t>(place), last - 1);
  const float u = place - static_cast<float>(from);
  const Vector3 &p0 = list[from], &p1 = list[from + 1], way = p1 - p0;

  // With a neutral shape both weights are 1/2, so the slope at an inner point is half the way from
  // its predecessor to its successor.
  const float after = (1 - shape.tension) * (1 + shape.bias) / 2, before = (1 - shape.tension) * (1 - shape.bias) / 2;
  const float corner = 1 - shape.continuity, smooth = 1 + shape.continuity;
  // The ends lack an outer neighbour, so they take the given velocities.
  const Vector3 m0 = from == 0 ? shape.vs : (p0 - list[from - 1]) * (after * corner) + way * (before * smooth);
  const Vector3 m1 = from + 1 == last ? shape.ve : way * (after * smooth) + (list[from + 2] - p1) * (before * corner);

  const float u2 = u * u, u3 = u2 * u;
  pos = p0 * (2 * u3 - 3 * u2 + 1) + m0 * (u3 - 2 * u2 + u) + p1 * (3 * u2 - 2 * u3) + m1 * (u3 - u2);
  velocity = p0 * (6 * u2 - 6 * u) + m0 * (3 * u2 - 4 * u + 1) + p1 * (6 * u - 6 * u2) + m1 * (3 * u2 - 2 * u);
}

void CurveUtils::SampleCurve(float t, const Engine::Array<Vector3>& list, int32_t length, Vector3& pos,
                             Vector3& velocity, Vector3 vs, Vector3 ve, float tension, float continuity, float bias) {
  if (length < 0 || static_cast<size_t>(length) > list.Length()) throw Engine::ArgumentOutOfRangeException("length");
  SampleCurve(t, std::span<const Vector3>(list.begin(), static_cast<size_t>(length)), pos, velocity,
              {vs, ve, tension, continuity, bias});
}

}  // namespace Lumora::GamePlay
