#pragma once

#include <cmath>
#include <cstdint>

#include "engine/core/reflect.h"

/// Plain values. Space is left-handed: x to the right, y up, z forward. Numbers keep the precision of a float throughout.
///
///     Vector3 halfway = (a + b) / 2;
///     float way = Vector3::Distance(a, b);
///
/// `==` compares exactly; `IsSame` allows for rounding, up to a distance of 1e-5. Vectors up to that length normalise to
/// zero. A `Vector2` never turns into a `Vector3` by itself: overloads tell points of the screen from those of the world.
///
/// C# has operators of its own, in `vector.cs`, which the interpreter inlines.
namespace Engine {

struct Vector2 {
  REFLECT(struct)
  float x = 0, y = 0;

  friend bool operator==(const Vector2&, const Vector2&) = default;
  HIDDEN friend Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.x + b.x, a.y + b.y}; }
  HIDDEN friend Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.x - b.x, a.y - b.y}; }
  HIDDEN friend Vector2 operator-(const Vector2& a) { return {-a.x, -a.y}; }
  HIDDEN friend Vector2 operator*(const Vector2& a, float s) { return {a.x * s, a.y * s}; }
  HIDDEN friend Vector2 operator*(float s, const Vector2& a) { return {a.x * s, a.y * s}; }
  HIDDEN friend Vector2 operator/(const Vector2& a, float s) { return {a.x / s, a.y / s}; }
  Vector2& operator+=(const Vector2& b) { return *this = *this + b; }
  Vector2& operator-=(const Vector2& b) { return *this = *this - b; }
  Vector2& operator*=(float s) { return *this = *this * s; }

  PROPERTY static Vector2 Zero() { return {}; }
  PROPERTY static Vector2 One() { return {1, 1}; }
  PROPERTY static Vector2 Right() { return {1, 0}; }
  PROPERTY static Vector2 Up() { return {0, 1}; }

  static float Dot(const Vector2& a, const Vector2& b) { return a.x * b.x + a.y * b.y; }
  static float Distance(const Vector2& a, const Vector2& b) { return (a - b).Length(); }
  static float Angle(const Vector2& from, const Vector2& to);  ///< The angle between the two in degrees, from 0 to 180.
  static Vector2 Multiply(const Vector2& a, const Vector2& b) { return {a.x * b.x, a.y * b.y}; }
  /// Goes from `a` to `b` in a straight line. `t` is limited to 0 to 1.
  static Vector2 Lerp(const Vector2& a, const Vector2& b, float t);
  static Vector2 MoveTowards(const Vector2& from, const Vector2& to, float most);
  static bool IsSame(const Vector2& a, const Vector2& b) { return (a - b).SquaredLength() < 1e-10f; }

  PROPERTY float Length() const { return std::sqrt(SquaredLength()); }
  PROPERTY float SquaredLength() const { return x * x + y * y; }
  PROPERTY Vector2 Normalized() const;
};

struct Vector3 {
  REFLECT(struct)
  float x = 0, y = 0, z = 0;

  friend bool operator==(const Vector3&, const Vector3&) = default;
  HIDDEN friend Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  HIDDEN friend Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  HIDDEN friend Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
  HIDDEN friend Vector3 operator*(const Vector3& a, float s) { return {a.x * s, a.y * s, a.z * s}; }
  HIDDEN friend Vector3 operator*(float s, const Vector3& a) { return {a.x * s, a.y * s, a.z * s}; }
  HIDDEN friend Vector3 operator/(const Vector3& a, float s) { return {a.x / s, a.y / s, a.z / s}; }
  Vector3& operator+=(const Vector3& b) { return *this = *this + b; }
  Vector3& operator-=(const Vector3& b) { return *this = *this - b; }
  Vector3& operator*=(float s) { return *this = *this * s; }

  PROPERTY static Vector3 Zero() { return {}; }
  PROPERTY static Vector3 One() { return {1, 1, 1}; }
  PROPERTY static Vector3 Right() { return {1, 0, 0}; }
  PROPERTY static Vector3 Up() { return {0, 1, 0}; }
  PROPERTY static Vector3 Forward() { return {0, 0, 1}; }

  static float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
  static Vector3 Cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
  }
  static float Distance(const Vector3& a, const Vector3& b) { return (a - b).Length(); }
  static float Angle(const Vector3& from, const Vector3& to);  ///< The angle between the two in degrees, from 0 to 180.
  static float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);
  static Vector3 Multiply(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
  static Vector3 Min(const Vector3& a, const Vector3& b) {
    return {std::fmin(a.x, b.x), std::fmin(a.y, b.y), std::fmin(a.z, b.z)};
  }
  static Vector3 Max(const Vector3& a, const Vector3& b) {
    return {std::fmax(a.x, b.x), std::fmax(a.y, b.y), std::fmax(a.z, b.z)};
  }
  static Vector3 Project(const Vector3& vector, const Vector3& onto);
  static Vector3 ProjectOnPlane(const Vector3& vector, const Vector3& normal);
  /// Goes from `a` to `b` in a straight line. `t` is limited to 0 to 1.
  static Vector3 Lerp(const Vector3& a, const Vector3& b, float t);
  static Vector3 LerpUnclamped(const Vector3& a, const Vector3& b, float t) { return a + (b - a) * t; }
  /// Turns evenly from the direction of `a` to that of `b`, and changes the length evenly, too.
  static Vector3 Slerp(const Vector3& a, const Vector3& b, float t);
  static Vector3 MoveTowards(const Vector3& from, const Vector3& to, float most);
  static bool IsSame(const Vector3& a, const Vector3& b) { return (a - b).SquaredLength() < 1e-10f; }

  PROPERTY float Length() const { return std::sqrt(SquaredLength()); }
  PROPERTY float SquaredLength() const { return x * x + y * y + z * z; }
  PROPERTY Vector3 Normalized() const;
  PROPERTY Vector2 XY() const { return {x, y}; }
};

struct Vector4 {
  REFLECT(struct)
  float x = 0, y = 0, z = 0, w = 0;

  friend bool operator==(const Vector4&, const Vector4&) = default;
  HIDDEN friend Vector4 operator+(const Vector4& a, const Vector4& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
  }
  HIDDEN friend Vector4 operator-(const Vector4& a, const Vector4& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
  }
  HIDDEN friend Vector4 operator*(const Vector4& a, float s) { return {a.x * s, a.y * s, a.z * s, a.w * s}; }
  HIDDEN friend Vector4 operator*(float s, const Vector4& a) { return a * s; }
  HIDDEN friend Vector4 operator/(const Vector4& a, float s) { return {a.x / s, a.y / s, a.z / s, a.w / s}; }

  static float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
  /// Goes from `a` to `b` in a straight line. `t` is limited to 0 to 1.
  static Vector4 Lerp(const Vector4& a, const Vector4& b, float t);
  PROPERTY float Length() const { return std::sqrt(Dot(*this, *this)); }
  PROPERTY Vector3 XYZ() const { return {x, y, z}; }
};

struct Vector2Int {
  REFLECT(struct)
  PROPERTY int32_t x = 0;
  PROPERTY int32_t y = 0;
  friend bool operator==(const Vector2Int&, const Vector2Int&) = default;
  friend Vector2Int operator+(const Vector2Int& a, const Vector2Int& b) { return {a.x + b.x, a.y + b.y}; }
  friend Vector2Int operator-(const Vector2Int& a, const Vector2Int& b) { return {a.x - b.x, a.y - b.y}; }
};
struct Vector3Int {
  REFLECT(struct)
  PROPERTY int32_t x = 0;
  PROPERTY int32_t y = 0;
  PROPERTY int32_t z = 0;
  friend bool operator==(const Vector3Int&, const Vector3Int&) = default;
  friend Vector3Int operator+(const Vector3Int& a, const Vector3Int& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vector3Int operator-(const Vector3Int& a, const Vector3Int& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
};

/// A rotation. `a * b` turns by `b` first. Euler angles are degrees; the turn about z comes first, then x, then y.
struct Quaternion {
  REFLECT(struct)
  float x = 0, y = 0, z = 0, w = 1;

  friend bool operator==(const Quaternion&, const Quaternion&) = default;
  friend Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
  }
  friend Vector3 operator*(const Quaternion& rotation, const Vector3& vector) {
    const Vector3 axis{rotation.x, rotation.y, rotation.z};
    const Vector3 twice = Vector3::Cross(axis, vector) * 2;
    return vector + twice * rotation.w + Vector3::Cross(axis, twice);
  }

  PROPERTY static Quaternion Identity() { return {}; }
  static Quaternion Euler(float x, float y, float z);
  static Quaternion Euler(const Vector3& degrees) { return Euler(degrees.x, degrees.y, degrees.z); }
  static Quaternion AngleAxis(float degrees, const Vector3& axis);
  /// The shortest turn from one direction to another.
  static Quaternion FromTo(const Vector3& from, const Vector3& to);
  /// The rotation that points the z axis along `forward` and the y axis as nearly along `up` as possible. It is no
  /// rotation when `forward` is zero.
  static Quaternion LookRotation(const Vector3& forward, const Vector3& up = {0, 1, 0});
  static Quaternion Inverse(const Quaternion& rotation);
  static float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
  static float Angle(const Quaternion& a, const Quaternion& b);  ///< The angle between the two rotations in degrees.
  static bool IsSame(const Quaternion& a, const Quaternion& b) { return Dot(a, b) > 0.999999f; }
  // All go the shorter way. `t` counts from 0 to 1, except in the last one.
  static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
  static Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
  static Quaternion LerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
  static Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float mostDegrees);

  PROPERTY Vector3 EulerAngles() const;  ///< The angles about x, y and z in degrees, each from 0 to 360.
  PROPERTY Quaternion Normalized() const;
};

}  // namespace Engine
