#include "engine/physics/body_world.h"

#include <algorithm>
#include <map>

namespace Engine {
namespace {

/// What is in the way of a body.
struct Obstacle : btCollisionWorld::ClosestConvexResultCallback {
  using ClosestConvexResultCallback::ClosestConvexResultCallback;
  btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
    const btMatrix3x3& turn = result.m_hitCollisionObject->getWorldTransform().getBasis();
    const btVector3 normal = isInWorld ? result.m_hitNormalLocal : turn * result.m_hitNormalLocal;
    // What is stuck in a wall may leave it.
    if (normal.dot(m_convexToWorld - m_convexFromWorld) >= 0) return m_closestHitFraction;
    return ClosestConvexResultCallback::addSingleResult(result, isInWorld);
  }
};

btVector3 WayOf(const btRigidBody& body, btScalar seconds) {
  return body.isActive() ? body.getLinearVelocity() * seconds : btVector3(0, 0, 0);
}

/// Finds where `body` meets `other` on its way, which is seen from `other`.
Obstacle FindObstacle(const btRigidBody& body, const btVector3& way, btRigidBody& other) {
  // A ball within the body doesn't touch the floor along which the body slides.
  constexpr btScalar kCore = 0.9f;
  const btSphereShape core(body.getCcdSweptSphereRadius() * kCore);
  const btVector3 from = body.getWorldTransform().getOrigin();
  btVector3 center;
  btScalar around;
  other.getCollisionShape()->getBoundingSphere(center, around);
  const btVector3 to = other.getWorldTransform() * center - from;
  const btScalar nearest = std::clamp<btScalar>(to.dot(way) / way.length2(), 0, 1);
  Obstacle obstacle(from, from + way);
  if (to.distance(way * nearest) > around + core.getRadius()) return obstacle;
  const btQuaternion upright = btQuaternion::getIdentity();
  btCollisionWorld::objectQuerySingle(&core, btTransform(upright, from), btTransform(upright, from + way), &other,
                                      other.getCollisionShape(), other.getWorldTransform(), obstacle, 0);
  return obstacle;
}

/// The part of its way that `body` can go until it meets `other`, which also moves. Where they touch already, `body` loses the
/// speed with which it presses against that, and slides on.
btScalar FreePart(btRigidBody& body, btRigidBody& other, btScalar seconds) {
  const btScalar slow = body.getCcdSweptSphereRadius() / 8, touching = slow / 10;
  btScalar part = 1;
  for (int i = 0; i < 3; ++i) {
    const btVector3 way = WayOf(body, seconds) - WayOf(other, seconds);
    if (slow <= 0 || way.length2() <= slow * slow) return 1;
    const Obstacle obstacle = FindObstacle(body, way, other);
    part = obstacle.m_closestHitFraction;
    if (part * way.length() > touching || !body.isActive()) break;
    const btVector3& normal = obstacle.m_hitNormalWorld;
    body.setLinearVelocity(body.getLinearVelocity() - normal * (normal.dot(way) / seconds));
  }
  return part;
}

}  // namespace

void BodyWorld::integrateTransforms(btScalar seconds) {
  struct Stop {
    btScalar part = 1;  // of the way, that is free
    btVector3 velocity;
  };
  std::map<btRigidBody*, Stop> stops;
  const btBroadphasePairArray& pairs = getPairCache()->getOverlappingPairArray();
  for (int i = 0; i < pairs.size(); ++i) {
    auto* body = static_cast<btRigidBody*>(pairs[i].m_pProxy0->m_clientObject);
    auto* other = static_cast<btRigidBody*>(pairs[i].m_pProxy1->m_clientObject);
    if (!body->hasContactResponse() || !other->hasContactResponse()) continue;
    // The smaller one runs into the larger one. What doesn't fall has no radius.
    const btScalar ofBody = body->getCcdSweptSphereRadius(), ofOther = other->getCcdSweptSphereRadius();
    if (ofBody <= 0 || (ofOther > 0 && ofOther < ofBody)) std::swap(body, other);
    const btScalar part = FreePart(*body, *other, seconds);
    if (part >= 1) continue;
    for (btRigidBody* each : {body, other}) {
      if (!each->isStaticOrKinematicObject()) stops[each].part = std::min(stops[each].part, part);
    }
  }
  for (auto& [body, stop] : stops) {
    stop.velocity = body->getLinearVelocity();
    body->setLinearVelocity(stop.velocity * stop.part);
  }
  btDiscreteDynamicsWorld::integrateTransforms(seconds);
  // The next step finds the two touching, and needs to know how fast they met.
  for (const auto& [body, stop] : stops) body->setLinearVelocity(stop.velocity);
}

}  // namespace Engine
