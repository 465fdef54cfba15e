#pragma once

#include <btBulletDynamicsCommon.h>

namespace Engine {

/// Bullet's world, in which fast bodies don't pass through anything. Bullet itself only watches over bodies that have a
/// single shape. Bodies that fall have half of their smallest extent as `setCcdSweptSphereRadius`, and so have triggers. Others
/// have none.
class BodyWorld : public btDiscreteDynamicsWorld {
 public:
  using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

 protected:
  void integrateTransforms(btScalar seconds) override;
};

}  // namespace Engine
