#pragma once

#include <box2d/box2d.h>

#include "engine/physics/rigidbody_2d.h"

/// Between our values and those of Box2D.
namespace Engine {

inline b2Vec2 ToBox2D(const Vector2& v) { return {v.x, v.y}; }
inline Vector2 FromBox2D(const b2Vec2& v) { return {v.x, v.y}; }

/// The component to which a body belongs; none for colliders that stand still.
inline Rigidbody2D* RigidbodyOf(const b2Body& body) {
  return reinterpret_cast<Rigidbody2D*>(const_cast<b2Body&>(body).GetUserData().pointer);
}
/// Kinematic bodies don't fall, though Box2D has them as dynamic ones.
inline bool Falls(const b2Body& body) {
  const Rigidbody2D* rigid = RigidbodyOf(body);
  return rigid && !rigid->IsKinematic();
}

}  // namespace Engine
