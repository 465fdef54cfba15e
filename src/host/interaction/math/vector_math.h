#pragma once

#include "engine/math/vector.h"

namespace Lumora::Nimbra::Math {

/// Projections, signed angles and turns. Angles are in degrees.
///
///     VectorMath::GetProjectionAngle(eyes->Forward(), target - eyes->Position(), Vector3::Up());
namespace STATIC_CLASS VectorMath {

/// The part of `origin` that points along `target`. A `target` of length zero gives no finite numbers.
Engine::Vector2 VectorProjection(const Engine::Vector2& origin, const Engine::Vector2& target);
Engine::Vector3 VectorProjection(const Engine::Vector3& origin, const Engine::Vector3& target);
/// The part of `origin` that lies in the plane with this normal.
Engine::Vector3 VectorProjectionSurface(const Engine::Vector3& origin, const Engine::Vector3& normal);

/// The angle from `origin` to `target`, positive when the turn goes round `axis`. Opposite vectors give -180, and a
/// vector of length zero gives 0.
float GetVectorAngle(const Engine::Vector3& origin, const Engine::Vector3& target, const Engine::Vector3& axis);
/// The same angle, seen along `axis`.
float GetProjectionAngle(const Engine::Vector3& origin, const Engine::Vector3& target, const Engine::Vector3& axis);

Engine::Vector3 GetVector3Rotate(const Engine::Vector3& originVector, const Engine::Quaternion& offset);
/// Turns by `offset1` and then by `offset2`.
Engine::Vector3 GetVector3Rotate(const Engine::Vector3& originVector, const Engine::Quaternion& offset1,
                                 const Engine::Quaternion& offset2);
Engine::Vector3 GetPositionAfterRotate(const Engine::Vector3& originPos, const Engine::Vector3& centrePos,
                                       const Engine::Quaternion& rotation);
Engine::Quaternion GetOffsetByAngleAxis(const Engine::Vector3& axis, float angle);

}  // namespace VectorMath
}  // namespace Lumora::Nimbra::Math
