#include "engine/physics/body_world.h"

#include <algorithm>
#include <vector>

namespace Engine {
namespace {

/// The first wall in the way of a body.
struct Wall : btCollisionWorld::ClosestConvexResultCallback {
  Wall(const btRigidBody& body, const btVector3& way)
      : ClosestConvexResultCallback(body.getWorldTransform().getOrigin(), body.getWorldTransform().getOrigin() + way) {
    m_collisionFilterGroup = body.getBroadphaseProxy()->m_collisionFilterGroup;
    m_collisionFilterMask = body.getBroadphaseProxy()->m_collisionFilterMask;
  }
  bool needsCollision(btBroadphaseProxy* proxy) const override {
    const auto& other = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
    return other.isStaticOrKinematicObject() && other.hasContactResponse() &&
           ClosestConvexResultCallback::needsCollision(proxy);
  }
  btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
    const btMatrix3x3& turn = result.m_hitCollisionObject->getWorldTransform().getBasis();
    const btVector3 normal = isInWorld ? result.m_hitNormalLocal : turn * result.m_hitNormalLocal;
    // What is stuck in a wall may leave it.
    if (normal.dot(m_convexToWorld - m_convexFromWorld) >= 0) return m_closestHitFraction;
    return ClosestConvexResultCallback::addSingleResult(result, isInWorld);
  }
};

}  // namespace

void BodyWorld::integrateTransforms(btScalar seconds) {
  std::vector<std::pair<btRigidBody*, btVector3>> stopped;
  for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
    btRigidBody& body = *m_nonStaticRigidBodies[i];
    if (!body.isActive() || body.isKinematicObject()) continue;
    btVector3 min, max;
    body.getCollisionShape()->getAabb(btTransform::getIdentity(), min, max);
    const btVector3 velocity = body.getLinearVelocity(), way = velocity * seconds, half = (max - min) / 2;
    const btScalar radius = half[half.minAxis()];
    if (radius <= 0 || way.length2() <= radius * radius) continue;  // a body without shapes passes through everything
    // A ball within the body doesn't touch the floor along which the body slides.
    const btSphereShape core(radius / 2);
    Wall wall(body, way);
    const btQuaternion upright = btQuaternion::getIdentity();
    convexSweepTest(
        &core, btTransform(upright, wall.m_convexFromWorld), btTransform(upright, wall.m_convexToWorld), wall);
    if (!wall.hasHit()) continue;
    stopped.emplace_back(&body, velocity);
    body.setLinearVelocity(velocity * wall.m_closestHitFraction);
  }
  btDiscreteDynamicsWorld::integrateTransforms(seconds);
  // The next step finds the two touching, and needs to know how fast they met.
  for (const auto& [body, velocity] : stopped) body->setLinearVelocity(velocity);
}

}  // namespace Engine
