/*
 * Splits vectors into parts along and across a direction, measures signed angles and applies
 * rotations. The projection functions share one template, and GetProjectionAngle combines the
 * plane projection with GetVectorAngle.
 */
#include "host/interaction/math/vector_math.h"

#include "engine/math/angles.h"

namespace Lumora::Nimbra::Math {

using namespace Engine;

namespace {

template <class V>
V Project(const V& origin, const V& target) {
  // Dividing by the squared length cancels the length of the target, so only its direction counts.
  // (3, 4) onto (2, 0) gives 6 * (2, 0) / 4 = (3, 0).
  return V::Dot(origin, target) * target / (target.Length() * target.Length());
}

}  // namespace

Vector2 VectorMath::VectorProjection(const Vector2& origin, const Vector2& target) { return Project(origin, target); }
Vector3 VectorMath::VectorProjection(const Vector3& origin, const Vector3& target) { return Project(origin, target); }
Vector3 VectorMath::VectorProjectionSurface(const Vector3& origin, const Vector3& normal) {
  return origin - VectorProjection(origin, normal);
}

float VectorMath::GetVectorAngle(const Vector3& origin, const Vector3& target, const Vector3& axis) {
  if (origin.Length() == 0 || target.Length() == 0) return 0;
  const float cosine = Vector3::Dot(origin.Normalized(), target.Normalized());
  // Infinite or NaN parts get past the length check above and can surface here.
  if (std::isnan(cosine)) return 0;
  const float angle = Angles::Acos(cosine) * Angles::kToDegrees;
  // The arc cosine has no sign, so the cross product supplies it. From x to y round z the cross
  // product is z itself, which gives 90; the other way round gives -90.
  return Vector3::Dot(Vector3::Cross(origin, target), axis) > 0 ? angle : -angle;
}

float VectorMath::GetProjectionAngle(const Vector3& origin, const Vector3& target, const Vector3& axis) {
  // Removing the parts along the axis first makes differences in height irrelevant. A vector that
  // runs exactly along the axis leaves nothing over, and the angle is then 0.
  return GetVectorAngle(VectorProjectionSurface(origin, axis), VectorProjectionSurface(target, axis), axis);
}

Vector3 VectorMath::GetVector3Rotate(const Vector3& originVector, const Quaternion& offset) {
  return Quaternion::IsSame(offset, {}) ? originVector : offset * originVector;
}
Vector3 VectorMath::GetVector3Rotate(const Vector3& originVector, const Quaternion& offset1,
                                     const Quaternion& offset2) {
  // The rightmost factor acts on the vector first, so swapping the two offsets changes the result.
  return offset2 * offset1 * originVector;
}

Vector3 VectorMath::GetPositionAfterRotate(const Vector3& originPos, const Vector3& centrePos,
                                           const Quaternion& rotation) {
  // Returns the position untouched, without the rounding of subtracting and adding the centre.
  if (Quaternion::IsSame(rotation, {})) return originPos;
  return centrePos + GetVector3Rotate(originPos - centrePos, rotation);
}

Quaternion VectorMath::GetOffsetByAngleAxis(const Vector3& axis, float angle) {
  return Quaternion::AngleAxis(angle, axis);
}

}  // namespace Lumora::Nimbra::Math
