/*
 * Fills native arrays with sample points in scheduled jobs. Each function passes `dependency` on
 * to its job and returns that job's handle. The spiral writes to an array the caller brings; the
 * other three put a new one in the caller's reference at once, before its contents are ready.
 */
#include "host/render/math/sampling.h"

#include "host/render/foundation/global_utils.h"

namespace Vesko {

namespace MathUtils::Job {

JobHandle ComputeSprialSequence(const NativeArray<Vector2>& points, float radius, const JobHandle& dependency) {
  return Engine::Jobs::Schedule(
      [points, radius] {
        // One job runs through all points, since each is derived from the one before.
        Sprial spiral = Sprial::Create(radius);
        for (Vector2& point : points) point = spiral.Next();
      },
      dependency);
}
JobHandle ComputeHammersleySequence(int32_t samples, NativeArray<Vector2>& points, Allocator allocator,
                                    const JobHandle& dependency) {
  points = NativeArray<Vector2>(samples, allocator, Engine::NativeContents::Uninitialized);
  return Engine::Jobs::ScheduleEach(
      samples, GlobalUtils::GetAutoInternalLoopCount(samples),
      [to = points](int32_t i) {
        to.Data()[i] = Hammersley(static_cast<uint32_t>(i), static_cast<uint32_t>(to.Length()));
      },
      dependency);
}
JobHandle ComputeSSSequence(const NativeArray<Vector2>& points, NativeArray<Vector3>& sequence, Allocator allocator,
                            bool halfSphere, const JobHandle& dependency) {
  sequence = NativeArray<Vector3>(points.Length(), allocator, Engine::NativeContents::Uninitialized);
  return Engine::Jobs::ScheduleEach(
      points.Length(), GlobalUtils::GetAutoInternalLoopCount(points.Length()),
      [from = points, to = sequence, scale = halfSphere ? 1.f : 2.f](int32_t i) {
        const Vector2& point = from.Data()[i];
        // `SphereSample` reaches the equator at 1 and the far pole at 2: an x of 0.75 scaled by 2
        // gives z = -0.5.
        to.Data()[i] = SphereSample(point.x * scale, point.y);
      },
      dependency);
}
JobHandle ComputeHaltonSequence(int32_t count, int32_t radix, NativeArray<float>& sequence, Allocator allocator,
                                const JobHandle& dependency) {
  // Checked here so that the caller gets the exception before an array is made, rather than
  // `HaltonSeq` throwing inside the job.
  if (radix < 2) throw Engine::ArgumentOutOfRangeException("radix");
  sequence = NativeArray<float>(count, allocator, Engine::NativeContents::Uninitialized);
  return Engine::Jobs::ScheduleEach(
      count, GlobalUtils::GetAutoInternalLoopCount(count),
      [to = sequence, radix](int32_t i) { to.Data()[i] = HaltonSeq(i, radix); }, dependency);
}

}  // namespace MathUtils::Job

Engine::Vector2 Sprial::Next() {
  static constexpr Engine::Matrix2x2 rot{-0.7373689f, -0.6754903f, 0.6754903f, -0.7373689f};
  // `_r` goes 1, 2, 2.5, 2.9, and its square rises by a little over 2 a step, which keeps the area
  // per point nearly even. The first point lies `radius` from the centre.
  _r += 1 / _r;
  _angle = rot * _angle;
  return _angle * (_r - 1);
}

}  // namespace Vesko
