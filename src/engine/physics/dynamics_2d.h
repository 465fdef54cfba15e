#pragma once

#include "engine/physics/contacts_2d.h"
#include "engine/physics/following.h"
#include "engine/physics/seams_2d.h"
#include "engine/physics/touches.h"

namespace Engine {

/// Moves the bodies in 2D and tells what touches. It is made for the first body, because colliders alone don't need it.
///
/// A body has all its colliders in one object of Box2D's, every other collider has one of its own. A change makes it
/// forget a body or a collider, and the next step makes that anew.
class Dynamics2D {
 public:
  inline static Vector2 gravity{0, -9.81f};

  static void Add(Rigidbody2D& body);
  static void Remove(Rigidbody2D& body);
  static void Forget(Collider2D& collider);
  static void Forget(Rigidbody2D& body);  // with its colliders
  static void BeginFrame();
  static void Step(float seconds);

 private:
  struct In2D {
    using Collider = Collider2D;
    using Collision = Collision2D;
    using CollisionReceiver = ICollisionReceiver2D;
    using TriggerReceiver = ITriggerReceiver2D;
    static constexpr std::array kCollisionCalls{
        &ICollisionReceiver2D::OnCollisionEnter2D, &ICollisionReceiver2D::OnCollisionStay2D,
        &ICollisionReceiver2D::OnCollisionExit2D};
    static constexpr std::array kTriggerCalls{
        &ITriggerReceiver2D::OnTriggerEnter2D, &ITriggerReceiver2D::OnTriggerStay2D,
        &ITriggerReceiver2D::OnTriggerExit2D};
    static Hearing& HearingOf(Collider2D& collider) { return collider._hearing; }
  };

  /// Box2D gets kinematic bodies as dynamic ones of great mass, because kinematic triggers wouldn't notice bodies that
  /// stand still. This filter keeps other bodies from stopping them.
  struct Filter : b2ContactFilter {
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
  };

  Dynamics2D();
  void FollowScene(float seconds);
  void Mount(Collider2D& collider);
  void Unmount(Collider2D& collider);
  void Dismantle(Rigidbody2D& body);
  void Build(Rigidbody2D& body);
  void Prepare(Rigidbody2D& body, float seconds);
  static void Watch(b2Body& a, b2Body& b);
  void StepWorld(float seconds);
  int PartsOf(float seconds) const;
  void FindTouches();
  void FindPassedTriggers(const Rigidbody2D& body);
  void Move(Rigidbody2D& body);

  inline static Dynamics2D* started = nullptr;
  b2World _world;
  Filter _filter;
  Seams2D _seams;
  std::vector<Rigidbody2D*> _bodies;
  Following _following;
  Touches<In2D> _touches;
};

}  // namespace Engine
