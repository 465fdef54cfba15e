#pragma once

#include "engine/physics/body_world.h"
#include "engine/physics/bullet.h"
#include "engine/physics/contacts.h"
#include "engine/physics/following.h"
#include "engine/physics/touches.h"

namespace Engine {

/// Moves the bodies in 3D and tells what touches. It is made for the first body, because colliders alone don't need it.
///
/// A falling body has all its colliders in one object of Bullet's. Every other collider has one of its own, which
/// follows the scene. A change makes it forget a body or a collider, and the next step gives that to Bullet anew. Bodies
/// that rest sleep, and wake up when anything changes beside them.
class Dynamics {
 public:
  inline static Vector3 gravity{0, -9.81f, 0};

  static void Add(Rigidbody& body);
  static void Remove(Rigidbody& body);
  static void Forget(Collider& collider);
  static void Forget(Rigidbody& body);  // with its colliders
  static void BeginFrame();
  static void Step(float seconds);

 private:
  struct In3D {
    using Collider = Engine::Collider;
    using Collision = Engine::Collision;
    using CollisionReceiver = ICollisionReceiver;
    using TriggerReceiver = ITriggerReceiver;
    static constexpr std::array kCollisionCalls{
        &ICollisionReceiver::OnCollisionEnter, &ICollisionReceiver::OnCollisionStay,
        &ICollisionReceiver::OnCollisionExit};
    static constexpr std::array kTriggerCalls{
        &ITriggerReceiver::OnTriggerEnter, &ITriggerReceiver::OnTriggerStay, &ITriggerReceiver::OnTriggerExit};
    static Hearing& HearingOf(Collider& collider) { return collider._hearing; }
  };

  Dynamics();
  void FollowScene();  // brings everything to where code has put it
  void VisitBeside(const btRigidBody& object, btScalar distance, btBroadphaseAabbCallback& visitor);
  void WakeBeside(const btRigidBody& object, btScalar way = 0);
  void Mount(Collider& collider);
  void Unmount(Collider& collider);
  bool Follow(Collider& collider);
  void Lead(Collider& collider);
  void Dismantle(Rigidbody& body);
  void Build(Rigidbody& body);
  void Prepare(Rigidbody& body);
  void StepWorld(float seconds);
  int PartsOf(float seconds);
  void FindTouches();
  void FindPassedTriggers(const Rigidbody& body);
  void Move(Rigidbody& body);
  static Collider* ColliderOf(const btCollisionObject& object, int part);
  static void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info);
  static bool Rub(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int partOfA,
                  const btCollisionObjectWrapper* b, int, int partOfB);

  inline static Dynamics* started = nullptr;
  btDefaultCollisionConfiguration _settings;
  btCollisionDispatcher _dispatcher;
  btDbvtBroadphase _broadphase;
  btSequentialImpulseConstraintSolver _solver;
  BodyWorld _world;
  std::vector<Rigidbody*> _bodies;
  Following _following;
  std::vector<Collider::Solid*> _led;  // kinematic ones that are on their way in this step
  Touches<In3D> _touches;
};

}  // namespace Engine
