/*
 * Works out small numeric results for rendering, from bit tricks and quick trigonometry to motion,
 * rotations, cube faces and sample points. The functions keep no state, so a result depends only
 * on the arguments and calls can come in any order or from several jobs. Larger functions rest on
 * smaller ones: the next powers of two on `Smear`, the arc functions on approximations for
 * positive input, the noise on `Fraction`. Preconditions are left to the caller, except that the
 * integer `SnRatio` and `HaltonSeq` throw.
 */
#include "host/render/math/math_utils.h"

#include <algorithm>
#include <bit>

#include "engine/core/exception.h"

namespace Vesko::MathUtils {
namespace {

/// Sets all bits below the highest one.
template <class T>
T Smear(T value) {
  // Each step doubles the run of ones below the highest bit, so five steps reach all 32 bits. 18
  // (10010) becomes 11011, then 11111, which is 31.
  for (int32_t shift : {1, 2, 4, 8, 16}) value |= value >> shift;
  return value;
}

int32_t Wrapped(uint32_t value) { return static_cast<int32_t>(value); }

float Fraction(float x) { return x - std::floor(x); }

float RandomOf(float angle) { return Fraction(static_cast<float>(std::sin(static_cast<double>(angle))) * 43758.5453f); }

}  // namespace

bool IsTwoPower(uint32_t value) { return (value & (value - 1)) == 0; }
bool IsTwoPower(int32_t value) { return IsTwoPower(static_cast<uint32_t>(value)); }
uint32_t GNearestTwoPower(uint32_t value) { return Smear(value) + 1; }
// The 1 is added unsigned, because a signed sum would overflow once `Smear` gives the largest int.
int32_t GNearestTwoPower(int32_t value) { return Wrapped(static_cast<uint32_t>(Smear(value)) + 1); }
uint32_t GENearestTwoPower(uint32_t value) { return IsTwoPower(value) ? value : GNearestTwoPower(value); }
int32_t GENearestTwoPower(int32_t value) { return IsTwoPower(value) ? value : GNearestTwoPower(value); }
uint32_t MinNearestTwoPower(uint32_t value) { return (Smear(value) + 1) >> 1; }
int32_t MinNearestTwoPower(int32_t value) { return GNearestTwoPower(value) >> 1; }
uint32_t TwoPower(uint32_t value) { return 31 - static_cast<uint32_t>(std::countl_zero(value)); }
int32_t TwoPower(int32_t value) { return value > 0 ? Wrapped(TwoPower(static_cast<uint32_t>(value))) : -1; }
// `0 - powerOfTwo` is a mask without the low bits, which holds for powers of two only. 20 aligned
// to 16 is 35 & ~15, so 32.
uint32_t AlignUp(uint32_t value, uint32_t powerOfTwo) { return (value + powerOfTwo - 1) & (0 - powerOfTwo); }
uint32_t AlignDown(uint32_t value, uint32_t powerOfTwo) { return value & (0 - powerOfTwo); }
uint32_t Clz(uint32_t value) { return static_cast<uint32_t>(std::countl_zero(value)); }

// Each product adds a shifted copy, and the mask keeps each bit in just one of the two. 5 (101)
// ends as 65 (1000001). The value must not exceed 1023.
uint32_t ExpandBits(uint32_t value) {
  value = (value * 0x10001u) & 0xFF0000FFu;
  value = (value * 0x101u) & 0x0F00F00Fu;
  value = (value * 0x11u) & 0xC30C30C3u;
  return (value * 5u) & 0x49249249u;
}
uint32_t ToMorton(float x, float y, float z) {
  // 1.0 would give 1024, which needs an eleventh bit, so the clamp holds it at 1023.
  auto spread = [](float part) { return ExpandBits(static_cast<uint32_t>(std::clamp(part * 1024, 0.f, 1023.f))); };
  return spread(x) * 4 + spread(y) * 2 + spread(z);
}
void FromMorton(uint32_t mortonCode, float& x, float& y, float& z) {
  auto gather = [&](int32_t first) {
    uint32_t part = 0;
    for (int32_t bit = 0; bit < 10; ++bit) part |= (mortonCode >> (first + bit * 3) & 1) << bit;
    // `ToMorton` multiplies by 1024 but this divides by 1023, with which 1 comes back as 1, and
    // 0.5 as 512 / 1023, about 0.5005.
    return static_cast<float>(part) / 1023;
  };
  x = gather(2);
  y = gather(1);
  z = gather(0);
}

// Shifting the bits halves the float's exponent, and the sum restores its bias. 4 gives about
// 1.977; 0 gives a tiny positive number, not 0.
float FastSqrt(float value) { return std::bit_cast<float>((std::bit_cast<int32_t>(value) >> 1) + 0x1FBD1DF5); }
float FastAcosPostive(float x) {
  const float a = std::fabs(x);
  return ((a * 0.0468878f - 0.203471f) * a + 1.570796f) * std::sqrt(1 - a);
}
// acos(-x) is pi - acos(x), and the helper takes the absolute value itself. The input must stay
// from -1 to 1, or the helper's square root gives NaN.
float FastAcos(float x) { return x >= 0 ? FastAcosPostive(x) : kPi - FastAcosPostive(x); }
float FastASin(float x) { return 1.5707964f - FastAcos(x); }
float FastATanPositive(float x) {
  // The polynomial serves 0 to 1 only; larger inputs go through atan(x) = pi/2 - atan(1/x).
  const float t = x < 1 ? x : 1 / x, squared = t * t;
  const float angle = t * (1 + squared * (0.0872929f * squared - 0.301895f));
  return x < 1 ? angle : 1.5707964f - angle;
}
float FastATan(float x) { return x < 0 ? -FastATanPositive(-x) : FastATanPositive(x); }
float FastATan2(float y, float x) {
  const float angle = FastATan(y / x);
  // The quotient loses the quadrant, so a negative `x` shifts the angle by pi: y = 1, x = -1 gives
  // -0.785 + 3.142, about 2.356.
  return x < 0 ? angle + (y >= 0 ? kPi : -kPi) : angle;
}

Matrix4x4 FastInverse(const Matrix4x4& matrix) {
  Matrix4x4 inverse = Matrix4x4::Identity();
  const Vector3 moved = matrix.GetColumn(3).XYZ();
  for (int32_t i = 0; i < 3; ++i) {
    const Vector3 axis = matrix.GetColumn(i).XYZ();
    // A pure rotation's inverse is its transpose, so columns become rows. This doesn't hold for a
    // matrix with scale.
    inverse.SetRow(i, {axis.x, axis.y, axis.z, -Vector3::Dot(axis, moved)});
  }
  return inverse;
}

void HermiteInterpolation(const Vector3& p0, const Vector3& v0, const Vector3& p1, const Vector3& v1, Vector3& position,
                          Vector3& velocity, float t) {
  const float t2 = t * t, t3 = t2 * t;
  position = p0 * (2 * t3 - 3 * t2 + 1) + v0 * (t3 - 2 * t2 + t) + v1 * (t3 - t2) + p1 * (3 * t2 - 2 * t3);
  // This is the derivative of `position` by `t`, so the speeds count per unit of `t`. `position`
  // is already written here and must not share storage with an input.
  velocity = p0 * (6 * (t2 - t)) + v0 * (3 * t2 - 4 * t + 1) + v1 * (3 * t2 - 2 * t) - p1 * (6 * (t2 - t));
}
void VerletIteration(const Vector3& x0, const Vector3& v0, const Vector3& a0, const Vector3& a1, float deltaTime,
                     Vector3& x1, Vector3& v1) {
  x1 = x0 + v0 * deltaTime + a0 * (0.5f * deltaTime * deltaTime);
  v1 = v0 + (a0 + a1) * (0.5f * deltaTime);
}

int32_t Cycled(int32_t min, int32_t max, int32_t value) {
  if (min == max) return max;
  const int32_t range = max - min, place = value - min;
  if (place >= 0 && place < range) return value;
  // Integer division would round towards 0, so negative places need the floor: -3 in 0 to 10 gives
  // floor(-0.3) = -1 and ends at 7.
  return value - range * static_cast<int32_t>(std::floor(static_cast<float>(place) / static_cast<float>(range)));
}
float Cycled(float min, float max, float value) {
  if (min == max) return min;
  const float range = max - min;
  float place = value - min;
  if (place > range || place < 0) place -= range * std::floor(place * (1 / range));
  return place + min;
}
float NormalizeRad(float angle) {
  // Adding pi before the floor centres the range on 0: 4 gives floor(1.14) = 1 turn and becomes
  // about -2.283.
  return std::fabs(angle) <= kPi ? angle : angle - 6.2831855f * std::floor((angle + kPi) * 0.15915494f);
}
float NormalizeDeg(float angle, float range) {
  return std::fabs(angle) <= range * 0.5f ? angle : angle - std::floor((1 / range) * (range * 0.5f + angle)) * range;
}
Vector3 NormalizeDeg(const Vector3& angles, const Vector3& range) {
  return {NormalizeDeg(angles.x, range.x), NormalizeDeg(angles.y, range.y), NormalizeDeg(angles.z, range.z)};
}
float Remap(float value, float fromStart, float fromEnd, float toStart, float toEnd) {
  if (fromEnd == fromStart) return toStart;
  return (value - fromStart) / (fromEnd - fromStart) * (toEnd - toStart) + toStart;
}
float SnRatio(float first, float last, float ratio) { return (first - last * ratio) / (1 - ratio); }
int32_t SnRatio(int32_t first, int32_t last, int32_t ratio) {
  if (ratio == 1) throw Engine::ArgumentOutOfRangeException("ratio");
  return (first - last * ratio) / (1 - ratio);
}
int32_t Factorial(int32_t n, int32_t value, int32_t first) {
  auto product = static_cast<uint32_t>(value);
  for (; n >= first; ++first) product *= static_cast<uint32_t>(first);
  return Wrapped(product);
}

Quaternion Subtract(const Quaternion& to, const Quaternion& from) {
  return to * Quaternion{-from.x, -from.y, -from.z, from.w};
}
Quaternion Power(const Quaternion& rotation, float power) {
  // Rounding can take `w` a little beyond 1, which no angle has.
  const double angle = std::acos(std::clamp(static_cast<double>(rotation.w), -1.0, 1.0));
  // `angle` is half the turn, and the vector's length is its sine, so this factor swaps the old
  // sine for the new one. The small addend avoids 0 / 0 when there is no turn.
  const auto part = static_cast<float>(std::sin(angle * power) / (std::sin(angle) + 0.000001));
  return {rotation.x * part, rotation.y * part, rotation.z * part, static_cast<float>(std::cos(angle * power))};
}
Vector3 ToEuler(const Quaternion& q) {
  return {std::asin(std::clamp(2 * (q.x * q.w - q.y * q.z), -1.f, 1.f)),
          std::atan2(2 * (q.z * q.w + q.x * q.y), 1 - 2 * (q.x * q.x + q.z * q.z)),
          std::atan2(2 * (q.y * q.w + q.z * q.x), 1 - 2 * (q.x * q.x + q.y * q.y))};
}

float SolidAngle(float x, float y) { return std::atan2(x * y, std::sqrt(x * x + y * y + 1)); }
float DifferentialSolidAngle(float u, float v, float delta) {
  const float x = (u + delta * 0.5f) * 2 - 1, y = (v + delta * 0.5f) * 2 - 1;
  // Combines the signed rectangles from the centre to the four corners; `delta` is half the
  // texel's width here. A whole face (`u` and `v` 0, `delta` 1) gives 4 * pi/6, a sixth of the
  // sphere.
  return SolidAngle(x + delta, y + delta) - SolidAngle(x + delta, y - delta) - SolidAngle(x - delta, y + delta) +
         SolidAngle(x - delta, y - delta);
}
Vector3 DirectionFromCubemapTexel(int32_t face, float u, float v) {
  const float s = 2 * u - 1, t = 2 * v - 1;
  const Vector3 directions[] = {{1, -t, -s}, {-1, -t, s}, {s, 1, t}, {s, -1, -t}, {s, -t, 1}, {-s, -t, -1}};
  return directions[face >= 0 && face < 5 ? face : 5].Normalized();
}
int32_t CubemapFaceFromDirection(const Vector3& direction) {
  const float x = std::fabs(direction.x), y = std::fabs(direction.y), z = std::fabs(direction.z);
  // Ties go to z first, then to x, so a direction on an edge still gets one face. A zero vector
  // lands on 4.
  if (z >= x && z >= y) return direction.z < 0 ? 5 : 4;
  if (x < y) return direction.y < 0 ? 3 : 2;
  return direction.x < 0 ? 1 : 0;
}

float RadicalInverse(uint32_t bits) {
  // Swapping halves, bytes, nibbles, pairs and single bits reverses all 32 bits. The product with
  // 2^-32 then puts them behind the point: 1 becomes 0.5 and 3 becomes 0.75.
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
  // A radix of 1 would never shrink `index`, and 0 would divide by zero.
  if (radix < 2) throw Engine::ArgumentOutOfRangeException("radix");
  float part = 1, sum = 0;
  for (; index > 0; index /= radix) {
    part /= static_cast<float>(radix);
    sum += part * static_cast<float>(index % radix);
  }
  return sum;
}
Vector3 SphereSample(float u, float v) {
  // Equal steps of height cut equal areas from a sphere, so an even `u` spreads the directions
  // evenly.
  const float z = std::clamp(1 - u, -1.f, 1.f), radius = std::sqrt(1 - z * z), angle = 2 * 3.1415927f * v;
  return {radius * std::cos(angle), radius * std::sin(angle), z};
}
float Noise0(const Vector2& xy, const Vector2& seed) { return RandomOf(Vector2::Dot(xy, seed)); }
float Noise1(float x, float y) { return RandomOf(x * 17.13f + y * 3.71f); }
float InterleavedGradientNoise(const Vector2& coord, int32_t index) {
  const Vector2 place = coord + Vector2{2.083f, 4.867f} * static_cast<float>(index);
  return Fraction(52.9829189f * Fraction(0.06711056f * place.x + 0.00583715f * place.y));
}

}  // namespace Vesko::MathUtils

namespace Vesko {

ONB::ONB(const Engine::Vector3& normal) : z(normal) {
  using Engine::Vector3;
  // The helper axis must not be parallel to the normal: the y axis can't be if x isn't 0, and
  // otherwise the x axis is at right angles to it. The normal needs length 1, as `x` isn't
  // normalized below.
  y = Vector3::Cross(z, normal.x != 0 ? Vector3{0, 1, 0} : Vector3{1, 0, 0}).Normalized();
  x = Vector3::Cross(z, y);
}

}  // namespace Vesko
