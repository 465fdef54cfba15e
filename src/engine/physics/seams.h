#pragma once

#include <btBulletDynamicsCommon.h>

namespace Engine {

/// Moves a new contact between a body and the ground to where it would be if all pieces of ground beside it were one, or
/// takes it out of reach: see `GroundPiece`. `objects` has all that may lie beside it.
void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b,
                btBroadphaseInterface& objects);

}  // namespace Engine
