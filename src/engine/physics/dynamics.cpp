#include "engine/physics/dynamics.h"

#include <algorithm>
#include <cmath>

#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>
#include <BulletCollision/NarrowPhaseCollision/btMinkowskiPenetrationDepthSolver.h>

#include "engine/physics/collider_tree.h"
#include "engine/physics/moved_bodies.h"
#include "engine/physics/seams.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

/// Who meets whom. Two that stand still tell nobody anything.
enum Group { Fixed = 1, Kinematic = 2, Falling = 4, FixedTrigger = 8, MovingTrigger = 16 };
int PartnersOf(Group group) {
  switch (group) {
    case Fixed: return Falling | MovingTrigger;
    case Kinematic: return Falling | FixedTrigger | MovingTrigger;
    case FixedTrigger: return Kinematic | Falling | MovingTrigger;
    default: return Fixed | Kinematic | Falling | FixedTrigger | MovingTrigger;
  }
}

bool IsSame(const btTransform& a, const btTransform& b) {
  constexpr float kSame = 1e-4f;
  return a.getOrigin().distance(b.getOrigin()) < kSame &&
         std::fabs(a.getRotation().dot(b.getRotation())) > 1 - kSame * kSame;
}
bool IsSame(const Vector3& a, const Vector3& b) { return (a - b).Length() <= 1e-4f * (1 + b.Length()); }
bool IsFinite(const btTransform& place) {
  return std::isfinite(place.getOrigin().length2()) && std::isfinite(place.getRotation().length2());
}

/// Half of the smallest side of a shape.
btScalar RadiusOf(const btCollisionShape& shape) {
  btVector3 min, max;
  shape.getAabb(btTransform::getIdentity(), min, max);
  const btVector3 half = (max - min) / 2;
  return half[half.minAxis()];
}

Surface SurfaceOf(const Collider& collider, const Rigidbody* body) {
  return Surface::Of(collider.SharedMaterial().get(), body ? body->sharedMaterial.get() : nullptr);
}

/// Finds several contacts at once, without which what slides on one of its sides would sink into the ground. Bullet turns
/// the smaller shape a little for that, which must not be the ground.
struct ManyContacts : btConvexConvexAlgorithm::CreateFunc {
  using CreateFunc::CreateFunc;
  btCollisionAlgorithm* CreateCollisionAlgorithm(btCollisionAlgorithmConstructionInfo& info,
                                                 const btCollisionObjectWrapper* a,
                                                 const btCollisionObjectWrapper* b) override {
    const bool isFirstSmaller =
        a->getCollisionShape()->getAngularMotionDisc() < b->getCollisionShape()->getAngularMotionDisc();
    const bool isGroundSmaller = (isFirstSmaller ? a : b)->getCollisionObject()->isStaticOrKinematicObject();
    m_numPerturbationIterations = m_minimumPointsPerturbationThreshold = isGroundSmaller ? 0 : 4;
    return CreateFunc::CreateCollisionAlgorithm(info, a, b);
  }
};

const bool joined = [] {
  Frame::At(Frame::BeforeSteps) += &Dynamics::BeginFrame;
  Frame::At(Frame::Physics) += [] { Dynamics::Step(Time::FixedDelta()); };
  return true;
}();

}  // namespace

struct Collider::Solid {
  std::unique_ptr<btCollisionShape> shape;  // none for a mesh without triangles
  std::unique_ptr<btRigidBody> object;      // none where it is a part of a falling body
  Rigidbody* body = nullptr;
  btTransform center;           // of the shape, in the place of its scene object
  btTransform within;           // the place of its falling body
  btTransform goal;             // where code has put `object`
  btTransform next;             // where it is at the end of this part of a step
  uint32_t versionInFrame = 0;  // before the steps
  btScalar timeLeft = 0;        // until it is there
  btScalar speed = 0;           // of its fastest point
  Vector3 scale;
  Surface surface;
  uint32_t version = 0;

  /// Begins the way of the next part of a step. The object only moves at its end, since what stands on a lift that goes down
  /// would lose touch. Until then, Bullet reckons its velocity from where it seems to have been before.
  void Depart(btScalar seconds) {
    const btTransform& place = object->getWorldTransform();
    const btScalar share = seconds / std::exchange(timeLeft, timeLeft - seconds);
    constexpr btScalar kAll = 0.999f;
    next = share > kAll ? goal
                        : btTransform(place.getRotation().slerp(goal.getRotation(), share),
                                      place.getOrigin().lerp(goal.getOrigin(), share));
    const btMatrix3x3& turn = place.getBasis();
    object->setInterpolationWorldTransform(
        btTransform(turn * next.getBasis().transpose() * turn, 2 * place.getOrigin() - next.getOrigin()));
  }
  void Arrive() {
    object->setWorldTransform(next);
    object->setInterpolationWorldTransform(next);
  }
};

struct Rigidbody::Body {
  btCompoundShape shape;
  std::unique_ptr<btRigidBody> object;  // none when it has to be built
  std::vector<Collider*> parts;
  btVector3 center{0, 0, 0};  // of its mass, in the place of its scene object
  float mass = 0;
  uint32_t version = 0;
  bool isAwake = true;
};

Dynamics::Dynamics() : _dispatcher(&_settings), _world(&_dispatcher, &_broadphase, &_solver, &_settings) {
  gContactAddedCallback = &Rub;
  _dispatcher.setNearCallback(&Meet);
  static auto& manyContacts = *new ManyContacts(new btMinkowskiPenetrationDepthSolver());
  const std::pair<int, int> flat[] = {
      {BOX_SHAPE_PROXYTYPE, TRIANGLE_SHAPE_PROXYTYPE},
      {CONVEX_HULL_SHAPE_PROXYTYPE, TRIANGLE_SHAPE_PROXYTYPE},
      {CONVEX_HULL_SHAPE_PROXYTYPE, BOX_SHAPE_PROXYTYPE}};
  for (const auto& [a, b] : flat) {
    _dispatcher.registerCollisionCreateFunc(a, b, &manyContacts);
    _dispatcher.registerCollisionCreateFunc(b, a, &manyContacts);
  }
  gDeactivationTime = 0.5f;  // as in 2D; in a large pile, something still settles every other second
  // With friction along one direction only, high towers begin to sway. With the contacts always in the same order, large
  // piles hardly come to rest.
  btContactSolverInfo& solving = _world.getSolverInfo();
  solving.m_erp2 = 0.1f;
  solving.m_linearSlop = 1e-3f;  // Bullet sometimes loses contacts of bodies that sink in no deeper than 0
  solving.m_solverMode |=
      SOLVER_USE_2_FRICTION_DIRECTIONS | SOLVER_ENABLE_FRICTION_DIRECTION_CACHING | SOLVER_RANDMIZE_ORDER;
}

void Dynamics::Add(Rigidbody& body) {
  if (!started) started = new Dynamics();
  body._body = std::make_shared<Rigidbody::Body>();
  started->_bodies.push_back(&body);
  for (const Ref<Collider>& collider : body.Owner()->GetComponentsInChildren<Collider>(true)) Forget(*collider);
}

void Dynamics::Remove(Rigidbody& body) {
  Forget(body);
  std::erase(started->_bodies, &body);
  body._body = nullptr;
}

void Dynamics::Forget(Collider& collider) {
  if (collider._solid) started->Unmount(collider);
}
void Dynamics::Forget(Rigidbody& body) {
  if (!body._body) return;
  for (Collider* collider : ColliderTree::The().All()) {
    if (collider->_solid && collider->_solid->body == &body) started->Unmount(*collider);
  }
  started->Dismantle(body);
}

void Dynamics::Dismantle(Rigidbody& rigid) {
  Rigidbody::Body& body = *rigid._body;
  if (body.object) {
    WakeBeside(*body.object);
    _world.removeRigidBody(body.object.get());
  }
  body.object = nullptr;
  while (body.shape.getNumChildShapes() > 0) body.shape.removeChildShapeByIndex(body.shape.getNumChildShapes() - 1);
}

void Dynamics::VisitBeside(const btRigidBody& object, btScalar distance, btBroadphaseAabbCallback& visitor) {
  const btVector3 edge(distance, distance, distance);
  btVector3 min, max;
  object.getAabb(min, max);
  _broadphase.aabbTest(min - edge, max + edge, visitor);
}

/// Wakes all that may rest on this object, wait to be told of it, or be pushed on its way.
void Dynamics::WakeBeside(const btRigidBody& object, btScalar way) {
  struct : btBroadphaseAabbCallback {
    bool process(const btBroadphaseProxy* proxy) override {
      const auto& beside = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
      if (!beside.isStaticObject()) beside.activate(true);
      return true;
    }
  } wake;
  constexpr float kBeside = 0.05f;
  VisitBeside(object, way + kBeside, wake);
}

void Dynamics::Unmount(Collider& collider) {
  const Collider::Solid& solid = *collider._solid;
  if (solid.object) {
    WakeBeside(*solid.object);
    _world.removeRigidBody(solid.object.get());
  }
  if (solid.body && std::erase(solid.body->_body->parts, &collider) > 0) Dismantle(*solid.body);
  collider._hearing = {};
  collider._solid = nullptr;
}

void Dynamics::Mount(Collider& collider) {
  collider._solid = std::make_shared<Collider::Solid>();
  Collider::Solid& solid = *collider._solid;
  const Ref<Rigidbody> body = collider.GetBody();
  const bool falls = body && !body->IsKinematic() && !collider.IsTrigger();
  const Ref<Transform> transform = collider.GetTransform();
  const btTransform place = PlaceOf(*transform);
  solid.scale = transform->WorldScale();
  solid.version = transform->Version();
  solid.body = body.Get();
  solid.surface = SurfaceOf(collider, solid.body);
  if (!ColliderTree::IsFinite(collider.Bounds())) return;  // until it moves again
  Vector3 center;
  solid.shape = collider.MakeShape(falls, center);
  if (!solid.shape) return;
  solid.shape->setUserPointer(&collider);
  solid.center = btTransform(btQuaternion::getIdentity(), ToBullet(center));
  if (falls) {
    solid.within = PlaceOf(*body->GetTransform()).inverse() * place * solid.center;
    body->_body->parts.push_back(&collider);
    Dismantle(*body);
    return;
  }
  btRigidBody::btRigidBodyConstructionInfo info(0, nullptr, solid.shape.get());
  info.m_startWorldTransform = solid.goal = place * solid.center;
  solid.object = std::make_unique<btRigidBody>(info);
  solid.object->setUserPointer(&collider);
  int flags = btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK;
  flags |= body ? btCollisionObject::CF_KINEMATIC_OBJECT : btCollisionObject::CF_STATIC_OBJECT;
  if (collider.IsTrigger()) {
    flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    solid.object->setCcdSweptSphereRadius(RadiusOf(*solid.shape));
  }
  solid.object->setCollisionFlags(flags);
  const Group group = collider.IsTrigger() ? body ? MovingTrigger : FixedTrigger : body ? Kinematic : Fixed;
  _world.addRigidBody(solid.object.get(), group, PartnersOf(group));
  WakeBeside(*solid.object);
}

void Dynamics::BeginFrame() {
  if (!started || started->_bodies.empty()) return;
  started->_following.BeginFrame();
  for (Collider* collider : ColliderTree::The().All()) {
    if (!collider->_solid || !collider->_solid->object || !collider->_solid->body) continue;
    if (const Ref<Transform> transform = collider->GetTransform())
      collider->_solid->versionInFrame = Following::VersionOf(*transform);
  }
}

void Dynamics::FollowScene() {
  _led.clear();
  for (Collider* collider : ColliderTree::The().All()) {
    const Ref<Transform> transform = collider->GetTransform();
    if (!transform || collider->IsDestroyed()) continue;
    if (!collider->_solid) Mount(*collider);
    const bool isSame = collider->_solid->surface == SurfaceOf(*collider, collider->_solid->body);
    if (!isSame || (collider->_solid->version != transform->Version() && !Follow(*collider))) {
      const std::shared_ptr<Collider::Solid> before = collider->_solid;
      Unmount(*collider);
      Mount(*collider);
      if (before->object && collider->_solid->object)
        collider->_solid->object->setWorldTransform(before->object->getWorldTransform());
    }
    Lead(*collider);
  }
  for (Rigidbody* body : _bodies) {
    if (!body->IsDestroyed() && body->GetTransform()) Prepare(*body);
  }
}

/// After a collider's object, or one above, has moved. False when it needs another shape.
bool Dynamics::Follow(Collider& collider) {
  Collider::Solid& solid = *collider._solid;
  const Ref<Transform> transform = collider.GetTransform();
  const btTransform place = PlaceOf(*transform);
  if (!solid.shape || !IsSame(transform->WorldScale(), solid.scale)) return false;
  solid.version = transform->Version();
  if (!IsFinite(place)) return true;
  if (solid.object) {
    solid.goal = place * solid.center;
    return true;
  }
  return IsSame(PlaceOf(*solid.body->GetTransform()).inverse() * place * solid.center, solid.within);
}

/// Brings a collider to where code has put it. A kinematic one goes there in the next steps, and pushes what it meets.
void Dynamics::Lead(Collider& collider) {
  Collider::Solid& solid = *collider._solid;
  if (!solid.object || solid.object->getWorldTransform() == solid.goal) return;
  const btTransform& place = solid.object->getWorldTransform();
  btVector3 center;
  btScalar around;
  solid.shape->getBoundingSphere(center, around);
  const btScalar turn = place.getRotation().angleShortestPath(solid.goal.getRotation());
  const btScalar way = place.getOrigin().distance(solid.goal.getOrigin()), most = way + turn * around;
  constexpr btScalar kTiny = 1e-3f;
  solid.timeLeft =
      most < kTiny ? Time::FixedDelta() : _following.TimeLeft(*collider.GetTransform(), solid.versionInFrame);
  solid.speed = most / solid.timeLeft;
  if (solid.body && solid.body->IsKinematic() && !Following::IsLeap(way, turn)) {
    WakeBeside(*solid.object, most);
    _led.push_back(&solid);
    return;
  }
  WakeBeside(*solid.object);
  solid.object->setWorldTransform(solid.goal);
  solid.object->setInterpolationWorldTransform(solid.goal);
  WakeBeside(*solid.object);
}

/// Puts a body together of its colliders' shapes.
void Dynamics::Build(Rigidbody& rigid) {
  Rigidbody::Body& body = *rigid._body;
  // All parts weigh the same for each piece of their volume.
  float volume = 0;
  bool hasSize = body.parts.empty();
  body.center = {0, 0, 0};
  for (const Collider* part : body.parts) {
    btVector3 min, max;
    part->_solid->shape->getAabb(part->_solid->within, min, max);
    const btVector3 size = max - min;
    hasSize |= !size.fuzzyZero();
    const float own = std::max(size.x() * size.y() * size.z(), 1e-9f);
    body.center += part->_solid->within.getOrigin() * own;
    volume += own;
  }
  if (volume > 0) body.center /= volume;
  for (const Collider* part : body.parts) {
    btTransform within = part->_solid->within;
    within.setOrigin(within.getOrigin() - body.center);
    body.shape.addChildShape(within, part->_solid->shape.get());
  }
  body.mass = rigid.mass;
  // Without a size, such as with the scale 0, a body would fall through the floor. It waits, and keeps its speed.
  const float mass = !hasSize ? 0 : std::isfinite(rigid.mass) ? std::max(rigid.mass, 1e-6f) : 1;
  btVector3 inertia(mass, mass, mass);
  if (!body.parts.empty()) body.shape.calculateLocalInertia(mass, inertia);
  btRigidBody::btRigidBodyConstructionInfo info(mass, nullptr, &body.shape, inertia);
  info.m_startWorldTransform = PlaceOf(*rigid.GetTransform()) * btTransform(btQuaternion::getIdentity(), body.center);
  body.object = std::make_unique<btRigidBody>(info);
  body.object->setCollisionFlags(body.object->getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
  body.object->setSleepingThresholds(0.05f, 0.05f);
  if (!body.parts.empty()) body.object->setCcdSweptSphereRadius(RadiusOf(body.shape));
  body.isAwake = true;
  _world.addRigidBody(body.object.get(), Falling, PartnersOf(Falling));
  body.version = rigid.GetTransform()->Version();
}

/// Tells Bullet what code has changed since the last step.
void Dynamics::Prepare(Rigidbody& rigid) {
  Rigidbody::Body& body = *rigid._body;
  if (rigid.IsKinematic()) return;
  const Ref<Transform> transform = rigid.GetTransform();
  const btTransform place = PlaceOf(*transform);
  if (!IsFinite(place)) return;
  if (body.object && body.mass != rigid.mass) Dismantle(rigid);
  if (!body.object) {
    Build(rigid);
    rigid._isPushed = true;
  } else if (body.version != transform->Version()) {
    WakeBeside(*body.object);
    body.object->setWorldTransform(place * btTransform(btQuaternion::getIdentity(), body.center));
    body.object->setInterpolationWorldTransform(body.object->getWorldTransform());
    body.object->activate();
  }
  // A part of its speed that is lost in a second.
  auto damping = [](float drag) { return drag > 0 ? 1 - std::exp(-drag) : 0; };
  body.object->setDamping(damping(rigid.drag), damping(rigid.angularDrag));
  const btVector3 pull = rigid.useGravity ? ToBullet(gravity) : btVector3(0, 0, 0);
  if (body.object->getGravity() != pull) {
    body.object->setGravity(pull);
    body.object->activate();
  }
  if (std::exchange(rigid._isPushed, false)) {
    body.object->setLinearVelocity(ToBullet(rigid._velocity));
    body.object->setAngularVelocity(ToBullet(rigid._angularVelocity));
    body.object->activate();
  }
}

/// Brings a body's scene object to where Bullet has moved it.
void Dynamics::Move(Rigidbody& rigid) {
  Rigidbody::Body& body = *rigid._body;
  const bool wasAwake = std::exchange(body.isAwake, body.object->isActive());
  if (!wasAwake && !body.isAwake && body.version == rigid.GetTransform()->Version()) return;
  const btTransform place = body.object->getWorldTransform() * btTransform(btQuaternion::getIdentity(), -body.center);
  if (!IsFinite(place)) return;
  const btQuaternion turn = place.getRotation();
  if (!body.object->isStaticObject()) {
    rigid._velocity = body.isAwake ? FromBullet(body.object->getLinearVelocity()) : Vector3{};
    rigid._angularVelocity = body.isAwake ? FromBullet(body.object->getAngularVelocity()) : Vector3{};
  }
  const Ref<Transform> transform = rigid.GetTransform();
  transform->SetRotation({turn.x(), turn.y(), turn.z(), turn.w()});
  transform->SetPosition(FromBullet(place.getOrigin()));
  transform->ToWorld();  // so that the version tells the next move
  body.version = transform->Version();
  for (Collider* part : body.parts) {
    const Ref<Transform> moved = part->GetTransform();
    if (!moved) continue;
    moved->ToWorld();
    part->_solid->version = moved->Version();
  }
}

void Dynamics::Step(float seconds) {
  if (started && (!started->_bodies.empty() || !started->_touches.IsEmpty())) started->StepWorld(seconds);
}
void Dynamics::StepWorld(float seconds) {
  _following.BeginStep();
  FollowScene();
  _touches.BeginStep();
  const int parts = PartsOf(seconds);
  // With fewer rounds, high towers begin to sway. Small steps need fewer.
  _world.getSolverInfo().m_numIterations = std::max(30 / parts, 9);
  for (int i = 0; i < parts; ++i) {
    const float part = seconds / static_cast<float>(parts);
    for (Collider::Solid* solid : _led) solid->Depart(part);
    _world.stepSimulation(part, 0);
    for (Collider::Solid* solid : _led) solid->Arrive();
    FindTouches();  // while bodies still say how fast they were before
  }
  for (const Rigidbody* rigid : _bodies) FindPassedTriggers(*rigid);
  MoveBodies(
      _bodies,
      [](const Rigidbody& rigid) { return rigid._body->object && !rigid.IsDestroyed() && rigid.GetTransform(); },
      [](const Rigidbody& rigid) {
        return !rigid.IsKinematic() && rigid._body->version != rigid.GetTransform()->Version();
      },
      [this](Rigidbody& rigid) { Move(rigid); });
  _touches.Tell();
}

Collider* Dynamics::ColliderOf(const btCollisionObject& object, int part) {
  if (object.getUserPointer()) return static_cast<Collider*>(object.getUserPointer());
  const auto& shape = static_cast<const btCompoundShape&>(*object.getCollisionShape());
  if (part < 0 || part >= shape.getNumChildShapes()) return nullptr;
  return static_cast<Collider*>(shape.getChildShape(part)->getUserPointer());
}

/// Finds the contacts of two objects that are near each other, as Bullet does it by itself, but for the seams of the ground.
void Dynamics::Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  struct Contacts : btManifoldResult {
    using btManifoldResult::btManifoldResult;
    void addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) override {
      FoundContact contact{normal, point, distance};
      const btCollisionObjectWrapper *a = getBody0Wrap(), *b = getBody1Wrap();
      if (getPersistentManifold()->getBody0() != a->getCollisionObject()) std::swap(a, b);
      if (SmoothSeam(contact, *a, *b, started->_broadphase))
        btManifoldResult::addContactPoint(contact.normal, contact.point, contact.distance);
    }
  };
  const auto* a = static_cast<const btCollisionObject*>(pair.m_pProxy0->m_clientObject);
  const auto* b = static_cast<const btCollisionObject*>(pair.m_pProxy1->m_clientObject);
  if (!dispatcher.needsCollision(a, b)) return;
  const btCollisionObjectWrapper first(nullptr, a->getCollisionShape(), a, a->getWorldTransform(), -1, -1);
  const btCollisionObjectWrapper second(nullptr, b->getCollisionShape(), b, b->getWorldTransform(), -1, -1);
  if (!pair.m_algorithm) {
    pair.m_algorithm = dispatcher.findAlgorithm(&first, &second, nullptr, BT_CONTACT_POINT_ALGORITHMS);
    if (!pair.m_algorithm) return;
  }
  Contacts contacts(&first, &second);
  pair.m_algorithm->processCollision(&first, &second, info, &contacts);
}

/// Completes a new contact. Two surfaces rub and bounce as Box2D has it.
bool Dynamics::Rub(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int partOfA,
                   const btCollisionObjectWrapper* b, int, int partOfB) {
  const Collider* first = ColliderOf(*a->getCollisionObject(), partOfA);
  const Collider* second = ColliderOf(*b->getCollisionObject(), partOfB);
  if (!first || !second) return false;
  const Surface &one = first->_solid->surface, &other = second->_solid->surface;
  point.m_combinedFriction = std::sqrt(one.friction * other.friction);
  point.m_combinedRestitution = std::max(one.bounciness, other.bounciness);
  return true;
}

/// The number of parts in which this step has to be done, so that kinematic colliders push whatever they meet, and pass
/// no trigger unnoticed.
int Dynamics::PartsOf(float seconds) {
  struct Smallest : btBroadphaseAabbCallback {
    const Rigidbody* except = nullptr;
    btScalar radius = BT_LARGE_FLOAT;
    bool process(const btBroadphaseProxy* proxy) override {
      const auto& beside = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
      const btScalar own = beside.getCcdSweptSphereRadius();
      if (own > 0 && ColliderOf(beside, 0)->_solid->body != except) radius = std::min(radius, own);
      return true;
    }
  };
  int parts = 1;
  for (const Collider::Solid* solid : _led) {
    const btScalar way = solid->speed * seconds, radius = RadiusOf(*solid->shape);
    if (way <= radius) continue;
    Smallest beside;
    beside.except = solid->body;
    VisitBeside(*solid->object, way, beside);
    parts = std::max(parts, Following::PartsOf(way, radius + beside.radius));
  }
  return parts;
}

void Dynamics::FindTouches() {
  _touches.BeginPart();
  for (int i = 0; i < _dispatcher.getNumManifolds(); ++i) {
    const btPersistentManifold& manifold = *_dispatcher.getManifoldByIndexInternal(i);
    for (int k = 0; k < manifold.getNumContacts(); ++k) {
      const btManifoldPoint& point = manifold.getContactPoint(k);
      Collider* a = ColliderOf(*manifold.getBody0(), point.m_index0);
      Collider* b = ColliderOf(*manifold.getBody1(), point.m_index1);
      if (!a || !b || a->IsDestroyed() || b->IsDestroyed()) continue;
      // What rests on something may hover a little above it.
      if (point.getDistance() > (a->IsTrigger() || b->IsTrigger() ? 0 : 0.02f)) continue;
      float side = 1;
      if (a->InstanceId() > b->InstanceId()) {
        std::swap(a, b);
        side = -1;
      }
      const Rigidbody *ofA = a->_solid->body, *ofB = b->_solid->body;
      if (ofA && ofA == ofB) continue;
      auto* touch = _touches.Note(*a, *b);
      if (!touch) continue;
      const auto velocity = [](const Collider& collider) {
        const Collider::Solid& solid = *collider._solid;
        if (!solid.body) return Vector3{};
        return solid.body->IsKinematic() ? FromBullet(solid.object->getLinearVelocity()) : solid.body->_velocity;
      };
      touch->velocity = velocity(*b) - velocity(*a);
      touch->contacts.push_back({FromBullet(point.getPositionWorldOnB()), FromBullet(point.m_normalWorldOnB) * side});
    }
  }
}

/// Bullet only knows the triggers in which a body is at the end of a step.
void Dynamics::FindPassedTriggers(const Rigidbody& rigid) {
  const Rigidbody::Body& body = *rigid._body;
  if (!body.object || !body.object->isActive() || rigid.IsDestroyed() || !rigid.GetTransform()) return;
  const btVector3 from = PlaceOf(*rigid.GetTransform()) * body.center,
                  to = body.object->getWorldTransform().getOrigin();
  if (from.distance(to) <= body.object->getCcdSweptSphereRadius()) return;
  struct Passed : btCollisionWorld::RayResultCallback {
    const Rigidbody& rigid;
    Touches<In3D>& touches;
    Passed(const Rigidbody& rigid, Touches<In3D>& touches) : rigid(rigid), touches(touches) {
      m_collisionFilterGroup = Falling;
      m_collisionFilterMask = PartnersOf(Falling);
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool) override {
      const int part = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : 0;
      Collider* passed = ColliderOf(*result.m_collisionObject, part);
      if (!passed || passed->_solid->body == &rigid) return 1;
      for (Collider* own : rigid._body->parts) touches.NotePassing(*own, *passed);
      return 1;
    }
  } passed(rigid, _touches);
  _world.rayTest(from, to, passed);
}

}  // namespace Engine
