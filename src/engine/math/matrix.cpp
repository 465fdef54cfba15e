/*
 * Builds, multiplies, inverts and takes apart 4x4 matrices, with glm doing the general algebra.
 * The matrix is stored column after column, as glm stores its own, so both directions are plain
 * bit copies. Row and column access relies on the same order: the item in row r, column c is at c
 * * 4 + r.
 */
#include "engine/math/matrix.h"

#include <bit>

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/mat4x4.hpp>
#include <glm/matrix.hpp>

#include "engine/core/exception.h"
#include "engine/math/angles.h"

namespace Engine {
namespace {

// `bit_cast` compiles only if both types have the same size. The order of the fields in
// `Matrix4x4` must stay by columns, or every glm result would be transposed.
glm::mat4 ToGlm(const Matrix4x4& m) { return std::bit_cast<glm::mat4>(m); }
Matrix4x4 FromGlm(const glm::mat4& m) { return std::bit_cast<Matrix4x4>(m); }

int32_t Checked(int32_t index) {
  if (index < 0 || index > 3) throw ArgumentOutOfRangeException("index");
  return index;
}

}  // namespace

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b) { return FromGlm(ToGlm(a) * ToGlm(b)); }
Vector4 operator*(const Matrix4x4& m, const Vector4& v) {
  return std::bit_cast<Vector4>(ToGlm(m) * std::bit_cast<glm::vec4>(v));
}

Matrix4x4 Matrix4x4::Identity() { return Place({}, {}, {1, 1, 1}); }

// Scales first, then rotates, then moves: each rotated axis is a column times its own scale, and
// the position is the last column. The quaternion must have length 1. A quarter turn about z has
// zz = wz = 0.5, so the first column is (0, 1, 0) and x turns to y.
Matrix4x4 Matrix4x4::Place(const Vector3& p, const Quaternion& q, const Vector3& s) {
  const float xx = q.x * q.x, yy = q.y * q.y, zz = q.z * q.z;
  const float xy = q.x * q.y, xz = q.x * q.z, yz = q.y * q.z;
  const float wx = q.w * q.x, wy = q.w * q.y, wz = q.w * q.z;
  return {(1 - 2 * (yy + zz)) * s.x,
          2 * (xy + wz) * s.x,
          2 * (xz - wy) * s.x,
          0,
          2 * (xy - wz) * s.y,
          (1 - 2 * (xx + zz)) * s.y,
          2 * (yz + wx) * s.y,
          0,
          2 * (xz + wy) * s.z,
          2 * (yz - wx) * s.z,
          (1 - 2 * (xx + yy)) * s.z,
          0,
          p.x,
          p.y,
          p.z,
          1};
}

Matrix4x4 Matrix4x4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
  return FromGlm(glm::orthoRH_NO(left, right, bottom, top, near, far));
}
Matrix4x4 Matrix4x4::Perspective(float fieldOfView, float aspect, float near, float far) {
  // `fieldOfView` is in degrees and spans the height of the view; glm wants radians.
  return FromGlm(glm::perspectiveRH_NO(fieldOfView * Angles::kToRadians, aspect, near, far));
}

// Only a determinant of exactly 0 counts as having no inverse.
Matrix4x4 Matrix4x4::Inverse() const { return Determinant() == 0 ? Matrix4x4{} : FromGlm(glm::inverse(ToGlm(*this))); }
Matrix4x4 Matrix4x4::Transposed() const { return FromGlm(glm::transpose(ToGlm(*this))); }
float Matrix4x4::Determinant() const { return glm::determinant(ToGlm(*this)); }
// The third column is the forward direction and the second is up.
Quaternion Matrix4x4::Rotation() const { return Quaternion::LookRotation({m02, m12, m22}, {m01, m11, m21}); }
Vector3 Matrix4x4::LossyScale() const {
  const Vector3 x{m00, m10, m20}, y{m01, m11, m21}, z{m02, m12, m22};
  // The sign can't be traced to one axis: a scale of (2, 3, -4) comes back as (-2, 3, 4).
  const float side = Vector3::Dot(Vector3::Cross(x, y), z) < 0 ? -1.f : 1.f;  // a mirrored one keeps its sign on x
  return {x.Length() * side, y.Length(), z.Length()};
}

Vector4 Matrix4x4::GetColumn(int32_t index) const {
  const float* column = Data() + Checked(index) * 4;
  return {column[0], column[1], column[2], column[3]};
}
void Matrix4x4::SetColumn(int32_t index, const Vector4& column) {
  std::memcpy(&m00 + Checked(index) * 4, &column, sizeof(column));
}
Vector4 Matrix4x4::GetRow(int32_t index) const {
  const float* row = Data() + Checked(index);
  // Neighbours in a row are four floats apart: row 1 is at 1, 5, 9 and 13.
  return {row[0], row[4], row[8], row[12]};
}
void Matrix4x4::SetRow(int32_t index, const Vector4& row) {
  float* first = &m00 + Checked(index);
  first[0] = row.x;
  first[4] = row.y;
  first[8] = row.z;
  first[12] = row.w;
}

Vector3 Matrix4x4::ProjectPoint(const Vector3& point) const {
  const Vector4 projected = *this * Vector4{point.x, point.y, point.z, 1};
  // With w at 0 the point is returned undivided.
  return projected.w == 0 ? projected.XYZ() : projected.XYZ() / projected.w;
}

}  // namespace Engine
