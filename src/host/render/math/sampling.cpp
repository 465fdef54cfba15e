#include "host/render/math/sampling.h"

#include <algorithm>

#include "host/render/foundation/global_utils.h"

namespace Vesko {
namespace {

float Fraction(float x) { return x - std::floor(x); }

float RandomOf(float angle) { return Fraction(static_cast<float>(std::sin(static_cast<double>(angle))) * 43758.5453f); }

}  // namespace

namespace MathUtils {

float RadicalInverse(uint32_t bits) {
  bits = bits << 16 | bits >> 16;
  bits = (bits & 0x00FF00FFu) << 8 | (bits & 0xFF00FF00u) >> 8;
  bits = (bits & 0x0F0F0F0Fu) << 4 | (bits & 0xF0F0F0F0u) >> 4;
  bits = (bits & 0x33333333u) << 2 | (bits & 0xCCCCCCCCu) >> 2;
  bits = (bits & 0x55555555u) << 1 | (bits & 0xAAAAAAAAu) >> 1;
  return static_cast<float>(bits) * 2.3283064e-10f;
}
Vector2 Hammersley(uint32_t i, uint32_t n) {
  return {static_cast<float>(i) / static_cast<float>(n), RadicalInverse(i)};
}
float HaltonSeq(int32_t index, int32_t radix) {
  if (radix < 2) throw Engine::ArgumentOutOfRangeException("radix");
  float part = 1, sum = 0;
  for (; index > 0; index /= radix) {
    part /= static_cast<float>(radix);
    sum += part * static_cast<float>(index % radix);
  }
  return sum;
}
Vector3 SphereSample(float u, float v) {
  const float z = std::clamp(1 - u, -1.f, 1.f), radius = std::sqrt(1 - z * z), angle = 2 * 3.1415927f * v;
  return {radius * std::cos(angle), radius * std::sin(angle), z};
}
float Noise0(const Vector2& xy, const Vector2& seed) { return RandomOf(Vector2::Dot(xy, seed)); }
float Noise1(float x, float y) { return RandomOf(x * 17.13f + y * 3.71f); }
float InterleavedGradientNoise(const Vector2& coord, int32_t index) {
  const Vector2 place = coord + Vector2{2.083f, 4.867f} * static_cast<float>(index);
  return Fraction(52.9829189f * Fraction(0.06711056f * place.x + 0.00583715f * place.y));
}

namespace Job {

JobHandle ComputeSprialSequence(const NativeArray<Vector2>& points, float radius, const JobHandle& dependency) {
  return Engine::Jobs::Schedule(
      [points, radius] {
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
        to.Data()[i] = SphereSample(point.x * scale, point.y);
      },
      dependency);
}
JobHandle ComputeHaltonSequence(int32_t count, int32_t radix, NativeArray<float>& sequence, Allocator allocator,
                                const JobHandle& dependency) {
  if (radix < 2) throw Engine::ArgumentOutOfRangeException("radix");
  sequence = NativeArray<float>(count, allocator, Engine::NativeContents::Uninitialized);
  return Engine::Jobs::ScheduleEach(
      count, GlobalUtils::GetAutoInternalLoopCount(count),
      [to = sequence, radix](int32_t i) { to.Data()[i] = HaltonSeq(i, radix); }, dependency);
}

}  // namespace Job
}  // namespace MathUtils

Engine::Vector2 Sprial::Next() {
  static constexpr Engine::Matrix2x2 rot{-0.7373689f, -0.6754903f, 0.6754903f, -0.7373689f};
  _r += 1 / _r;
  _angle = rot * _angle;
  return _angle * (_r - 1);
}

}  // namespace Vesko
