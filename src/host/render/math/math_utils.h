#pragma once

#include "engine/math/matrix.h"

namespace Vesko {

/// Small calculations for drawing. Functions on unsigned numbers wrap as those do.
namespace STATIC_CLASS MathUtils {

using Engine::Matrix4x4;
using Engine::Quaternion;
using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector4;

HIDDEN inline constexpr float kPi = 3.1415927f;

/// Layer masks. Layer n has the bit n.
struct Constants {
  REFLECT()
  static constexpr int32_t Nothing = 0;
  static constexpr int32_t Everything = -1;
  static constexpr int32_t Layer0 = 1 << 0, Layer1 = 1 << 1, Layer2 = 1 << 2, Layer3 = 1 << 3, Layer4 = 1 << 4,
                           Layer5 = 1 << 5, Layer6 = 1 << 6, Layer7 = 1 << 7, Layer8 = 1 << 8, Layer9 = 1 << 9,
                           Layer10 = 1 << 10, Layer11 = 1 << 11, Layer12 = 1 << 12, Layer13 = 1 << 13,
                           Layer14 = 1 << 14, Layer15 = 1 << 15, Layer16 = 1 << 16, Layer17 = 1 << 17,
                           Layer18 = 1 << 18, Layer19 = 1 << 19, Layer20 = 1 << 20, Layer21 = 1 << 21,
                           Layer22 = 1 << 22, Layer23 = 1 << 23, Layer24 = 1 << 24, Layer25 = 1 << 25,
                           Layer26 = 1 << 26, Layer27 = 1 << 27, Layer28 = 1 << 28, Layer29 = 1 << 29,
                           Layer30 = 1 << 30, Layer31 = 1 << 31;
};

struct Matrices {
  /// Leads x and y from -1 to 1 to texture coordinates, and keeps z.
  static constexpr Matrix4x4 NDCToUV{0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 1, 0, 0.5f, 0.5f, 0, 1};
  /// Shows a cube of size 1 around the origin.
  static constexpr Matrix4x4 BoxOrtho{2, 0, 0, 0, 0, 2, 0, 0, 0, 0, -2, 0, 0, 0, 0, 1};
};

// Powers of two.
bool IsTwoPower(uint32_t value);  ///< True for 0, too.
bool IsTwoPower(int32_t value);
uint32_t GNearestTwoPower(uint32_t value);  ///< The smallest power of two above the value.
int32_t GNearestTwoPower(int32_t value);
uint32_t GENearestTwoPower(uint32_t value);  ///< The smallest power of two that isn't below the value. 0 stays 0.
int32_t GENearestTwoPower(int32_t value);
uint32_t MinNearestTwoPower(uint32_t value);  ///< The largest power of two that isn't above the value. 0 stays 0.
int32_t MinNearestTwoPower(int32_t value);
uint32_t TwoPower(uint32_t value);  ///< The exponent of the largest power of two in the value; all bits for 0.
int32_t TwoPower(int32_t value);    ///< The same; -1 for 0 and below.
uint32_t AlignUp(uint32_t value, uint32_t powerOfTwo);
uint32_t AlignDown(uint32_t value, uint32_t powerOfTwo);
uint32_t Clz(uint32_t value);  ///< The number of leading zero bits; 32 for 0.

// Morton codes, which mix the bits of three numbers so that near places get near codes.
uint32_t ExpandBits(uint32_t value);           ///< Puts two zero bits between any two of the lowest ten.
uint32_t ToMorton(float x, float y, float z);  ///< For numbers from 0 to 1.
void FromMorton(uint32_t mortonCode, MARK(Out) float& x, MARK(Out) float& y, MARK(Out) float& z);

// Fast and rough: the third digit is off.
float FastSqrt(float value);
float FastAcosPostive(float x);
float FastAcos(float x);
float FastASin(float x);
float FastATanPositive(float x);
float FastATan(float x);
float FastATan2(float y, float x);
/// The inverse of a matrix that only turns and moves.
Matrix4x4 FastInverse(const Matrix4x4& matrix);

/// A point, and its speed, on the way from `p0` to `p1` with the speeds `v0` and `v1` there.
void HermiteInterpolation(const Vector3& p0, const Vector3& v0, const Vector3& p1, const Vector3& v1,
                          MARK(Out) Vector3& position, MARK(Out) Vector3& velocity, float t);
/// One step of a movement, with the accelerations at its beginning and its end.
void VerletIteration(const Vector3& x0, const Vector3& v0, const Vector3& a0, const Vector3& a1, float deltaTime,
                     MARK(Out) Vector3& x1, MARK(Out) Vector3& v1);
int32_t Cycled(int32_t min, int32_t max, int32_t value);  ///< Wraps the value into the range, without `max`.
float Cycled(float min, float max, float value);          ///< Wraps the value into the range, with `max`.
float NormalizeRad(float angle);                          ///< The same angle from -pi to pi.
float NormalizeDeg(float angle, float range = 360);
Vector3 NormalizeDeg(const Vector3& angles, const Vector3& range);
float Remap(float value, float fromStart, float fromEnd, float toStart, float toEnd);
/// The sum of a geometric series, of its first and last term and the ratio of neighbours, which isn't 1.
float SnRatio(float first, float last, float ratio);
int32_t SnRatio(int32_t first, int32_t last, int32_t ratio);
int32_t Factorial(int32_t n, int32_t value = 1, int32_t first = 2);

Quaternion Subtract(const Quaternion& to, const Quaternion& from);  ///< The turn that leads from one to the other.
Quaternion Power(const Quaternion& rotation, float power);          ///< Turns so many times as far.
Vector3 ToEuler(const Quaternion& rotation);                        ///< In radians, about x, z and y.

// Cube textures. Their faces are numbered +x, -x, +y, -y, +z, -z.
float SolidAngle(float x, float y);  ///< What a face's rectangle from its centre to this point covers.
float DifferentialSolidAngle(float u, float v, float delta);  ///< What one texel with this corner and this size covers.
Vector3 DirectionFromCubemapTexel(int32_t face, float u, float v);
int32_t CubemapFaceFromDirection(const Vector3& direction);

// Points that are spread evenly, and numbers that look random but depend only on what they are made of.
float RadicalInverse(uint32_t bits);  ///< The number's digits behind the point, in reverse order.
Vector2 Hammersley(uint32_t i, uint32_t n);
/// Throws `ArgumentOutOfRangeException` for a radix below 2.
float HaltonSeq(int32_t index, int32_t radix);
/// A direction. `u` from 0 to 1 gives the half with z above 0, up to 2 the whole sphere.
Vector3 SphereSample(float u, float v);
float Noise0(const Vector2& xy, const Vector2& seed);
float Noise1(float x, float y);
float InterleavedGradientNoise(const Vector2& coord, int32_t index);

}  // namespace MathUtils

/// Three directions at right angles, of which `z` is given.
struct ONB {
  explicit ONB(const Engine::Vector3& normal);
  /// Leads from these directions to the space in which they are given.
  Engine::Vector3 Local(const Engine::Vector3& a) const { return x * a.x + y * a.y + z * a.z; }

  Engine::Vector3 x, y, z;
};

}  // namespace Vesko
