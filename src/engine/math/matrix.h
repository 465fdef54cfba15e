#pragma once

#include "engine/math/vector.h"

namespace Engine {

struct Matrix2x2 {
  REFLECT(struct)
  float m00 = 0, m10 = 0, m01 = 0, m11 = 0;
  friend bool operator==(const Matrix2x2&, const Matrix2x2&) = default;
  friend Vector2 operator*(const Matrix2x2& m, const Vector2& v) {
    return {m.m00 * v.x + m.m01 * v.y, m.m10 * v.x + m.m11 * v.y};
  }
};

/// A matrix of four columns that converts points from one space to another; `m23` is in row 2, column 3. `a * b`
/// applies `b` first.
struct Matrix4x4 {
  REFLECT(struct)
  float m00 = 0, m10 = 0, m20 = 0, m30 = 0;
  float m01 = 0, m11 = 0, m21 = 0, m31 = 0;
  float m02 = 0, m12 = 0, m22 = 0, m32 = 0;
  float m03 = 0, m13 = 0, m23 = 0, m33 = 0;

  friend bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
  friend Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
  friend Vector4 operator*(const Matrix4x4& m, const Vector4& v);

  PROPERTY static Matrix4x4 Identity();
  static Matrix4x4 Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
  static Matrix4x4 Translate(const Vector3& by) { return Place(by, {}, {1, 1, 1}); }
  static Matrix4x4 Rotate(const Quaternion& rotation) { return Place({}, rotation, {1, 1, 1}); }
  static Matrix4x4 Scale(const Vector3& by) { return Place({}, {}, by); }
  // Projections as GL has them: the view looks along -z, and depth goes from -1 to 1.
  static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far);
  static Matrix4x4 Perspective(float fieldOfView, float aspect, float near, float far);

  PROPERTY Matrix4x4 Inverse() const;  ///< The inverse, or a matrix of zeros when there is none.
  PROPERTY Matrix4x4 Transposed() const;
  PROPERTY float Determinant() const;
  PROPERTY Quaternion Rotation() const;
  PROPERTY Vector3 LossyScale() const;
  Vector4 GetColumn(int32_t index) const;  ///< Throws `ArgumentOutOfRangeException` unless `index` is 0 to 3.
  void SetColumn(int32_t index, const Vector4& column);
  Vector4 GetRow(int32_t index) const;
  void SetRow(int32_t index, const Vector4& row);

  Vector3 TransformPoint(const Vector3& p) const {  ///< Converts a point. Use it for matrices without a projection.
    return {m00 * p.x + m01 * p.y + m02 * p.z + m03, m10 * p.x + m11 * p.y + m12 * p.z + m13,
            m20 * p.x + m21 * p.y + m22 * p.z + m23};
  }
  Vector3 ProjectPoint(const Vector3& point) const;  ///< Converts a point and divides by w, as projections need it.
  Vector3 TransformVector(const Vector3& v) const {
    return {m00 * v.x + m01 * v.y + m02 * v.z, m10 * v.x + m11 * v.y + m12 * v.z, m20 * v.x + m21 * v.y + m22 * v.z};
  }

  HIDDEN const float* Data() const { return &m00; }
};

}  // namespace Engine
