#pragma once

#include <btBulletDynamicsCommon.h>

#include "engine/scene/transform.h"

/// Between our values and those of Bullet, which computes in 3D.
namespace Engine {

inline btVector3 ToBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

/// Where an object is and how it is turned, without its size.
inline btTransform PlaceOf(const Transform& transform) {
  const Quaternion turn = transform.Rotation();
  return btTransform(btQuaternion(turn.x, turn.y, turn.z, turn.w).normalized(), ToBullet(transform.Position()));
}

}  // namespace Engine
