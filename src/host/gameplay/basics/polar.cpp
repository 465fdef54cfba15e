/*
 * Converts between vectors and (radius, azimuth, elevation), with y as the upward axis. At the
 * poles the azimuth has no meaning, so it is set to 0 there.
 */
#include "host/gameplay/basics/polar.h"

#include <numbers>

#include "engine/math/angles.h"

namespace Lumora::GamePlay {

using Engine::Vector3;
namespace Angles = Engine::Angles;

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

bool IsUpright(float elevation) { return std::fabs(std::fabs(elevation) - kPi / 2) <= 1e-6f; }

}  // namespace

// Angles within the range, both ends included, come back unchanged. 4 becomes 4 - 2π, about -2.28.
float WrapRadians(float angle) {
  return std::fabs(angle) > kPi ? angle - std::floor((angle + kPi) / (2 * kPi)) * (2 * kPi) : angle;
}

Vector3 SPolar::FromDecare(const Vector3& v) {
  const float radius = v.Length();
  if (!(radius > 0)) return {radius, 0, 0};
  // Rounding can push the quotient slightly past 1, where asin has no result, hence the limits.
  const auto elevation =
      static_cast<float>(std::asin(static_cast<double>(std::fmin(std::fmax(v.y / radius, -1.f), 1.f))));
  return {radius, IsUpright(elevation) ? 0 : Angles::Atan2(v.z, v.x), elevation};
}

Vector3 SPolar::ToDecare(const Vector3& s) {
  const float flat = s.x * Angles::Cos(s.z);
  return {flat * Angles::Cos(s.y), s.x * Angles::Sin(s.z), flat * Angles::Sin(s.y)};
}

void SPolar::Normalize(Vector3& s) {
  // A radius of 0 has no direction, so the x axis stands in for it.
  if (s.x == 0) {
    s = {1, 0, 0};
    return;
  }
  const float stored = s.z, elevation = s.x < 0 ? -s.z : s.z;
  if (std::fabs(elevation) < kPi / 2) {
    s.z = elevation;
  } else {
    const float turned = elevation + kPi / 2;
    const float reduced = turned - std::floor(turned / (2 * kPi)) * (2 * kPi);
    s.z = reduced <= kPi ? reduced - kPi / 2 : 3 * kPi / 2 - stored;
  }
  s.y = IsUpright(stored) ? 0 : WrapRadians(s.y);
  s.x = 1;
}

}  // namespace Lumora::GamePlay
