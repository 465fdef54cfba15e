#pragma once

#include <btBulletDynamicsCommon.h>

namespace Engine {

/// Where Bullet has found that `b` touches `a`.
struct FoundContact {
  btVector3 normal;  // of `b`, towards `a`
  btVector3 point;   // on `b`
  btScalar distance;
};

/// Moves a contact between a body and the ground to where it would be if all pieces of ground beside it were one: see
/// `GroundPiece`. False if it wouldn't be there. `objects` has all that may lie beside it.
bool SmoothSeam(FoundContact& contact, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b,
                btBroadphaseInterface& objects);

}  // namespace Engine
