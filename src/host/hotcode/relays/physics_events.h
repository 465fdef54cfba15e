/*
 * Passes physics contacts on as events, in four families that are built alike: collisions and
 * triggers, each in 3D and in 2D. A family starts with a base that implements the engine's
 * receiver interface with empty bodies for enter, stay and exit. Three relays then override one
 * callback each, and a fourth overrides them all. Every override hands its argument unchanged to
 * its event, whose listeners get it as their single value. `SceneObjectRelayExtensions` attaches
 * the relays for one phase, not the combined ones.
 */
#pragma once

#include "engine/physics/contacts.h"
#include "engine/physics/contacts_2d.h"
#include "host/hotcode/relays/mono_event_handler.h"

/// The relays of what bodies bump into, with the engine's record of the collision, and of what triggers meet, with the
/// other collider.
namespace Brannock {

// Answers the whole receiver interface with nothing, so that a relay below overrides only the
// phase it passes on. The phases left empty here reach no event. A relay that misspells a callback
// would fall back to these bodies in silence, were it not for `override`, which makes that a
// compile error.
class HIDDEN CollisionRelay : public MonoEventHandler, public Engine::ICollisionReceiver {
 public:
  void OnCollisionEnter(const Engine::CollisionPtr&) override {}
  void OnCollisionStay(const Engine::CollisionPtr&) override {}
  void OnCollisionExit(const Engine::CollisionPtr&) override {}
};

// Declares its event itself rather than taking it from `CollisionRelay`: the extension methods
// work out which component to attach from the class in which the event is declared.
class MonoEventPhysicsCollisionEnter : public CollisionRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionEnterEvent = Make<SimpleEvent1>();
  void OnCollisionEnter(const Engine::CollisionPtr& collision) override { OnCollisionEnterEvent->Trigger(collision); }
};

class MonoEventPhysicsCollisionStay : public CollisionRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionStayEvent = Make<SimpleEvent1>();
  void OnCollisionStay(const Engine::CollisionPtr& collision) override { OnCollisionStayEvent->Trigger(collision); }
};

class MonoEventPhysicsCollisionExit : public CollisionRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionExitEvent = Make<SimpleEvent1>();
  void OnCollisionExit(const Engine::CollisionPtr& collision) override { OnCollisionExitEvent->Trigger(collision); }
};

/// All three in one.
class MonoEventPhysicsCollision : public CollisionRelay {
  REFLECT()
 public:
  // These events belong to this relay alone. It derives from `CollisionRelay`, not from the relays
  // for one phase, so a listener added here is not found by `UnHandleOnCollisionEnterEvent`, which
  // looks for a `MonoEventPhysicsCollisionEnter`. `UnHandleAll` does clear it.
  const SimpleEvent1Ptr OnCollisionEnterEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnCollisionStayEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnCollisionExitEvent = Make<SimpleEvent1>();

  void OnCollisionEnter(const Engine::CollisionPtr& collision) override { OnCollisionEnterEvent->Trigger(collision); }
  void OnCollisionStay(const Engine::CollisionPtr& collision) override { OnCollisionStayEvent->Trigger(collision); }
  void OnCollisionExit(const Engine::CollisionPtr& collision) override { OnCollisionExitEvent->Trigger(collision); }
};

// The same empty ground for triggers. It is a base of its own because the receiver interface
// differs, and its callbacks carry the other collider instead of a collision record.
class HIDDEN TriggerRelay : public MonoEventHandler, public Engine::ITriggerReceiver {
 public:
  void OnTriggerEnter(const Engine::Ref<Engine::Collider>&) override {}
  void OnTriggerStay(const Engine::Ref<Engine::Collider>&) override {}
  void OnTriggerExit(const Engine::Ref<Engine::Collider>&) override {}
};

class MonoEventPhysicsTriggerEnter : public TriggerRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerEnterEvent = Make<SimpleEvent1>();
  // The listener gets the collider that was met, not the object that carries this relay; one that
  // needs both has to keep its own object itself.
  void OnTriggerEnter(const Engine::Ref<Engine::Collider>& other) override { OnTriggerEnterEvent->Trigger(other); }
};

class MonoEventPhysicsTriggerStay : public TriggerRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerStayEvent = Make<SimpleEvent1>();
  void OnTriggerStay(const Engine::Ref<Engine::Collider>& other) override { OnTriggerStayEvent->Trigger(other); }
};

class MonoEventPhysicsTriggerExit : public TriggerRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerExitEvent = Make<SimpleEvent1>();
  void OnTriggerExit(const Engine::Ref<Engine::Collider>& other) override { OnTriggerExitEvent->Trigger(other); }
};

/// All three in one.
class MonoEventPhysicsTrigger : public TriggerRelay {
  REFLECT()
 public:
  // With this relay and `MonoEventPhysicsTriggerEnter` on one object, both receive the same
  // contact, and each triggers its own event. A callback added to both is therefore called twice
  // for one enter.
  const SimpleEvent1Ptr OnTriggerEnterEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnTriggerStayEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnTriggerExitEvent = Make<SimpleEvent1>();

  void OnTriggerEnter(const Engine::Ref<Engine::Collider>& other) override { OnTriggerEnterEvent->Trigger(other); }
  void OnTriggerStay(const Engine::Ref<Engine::Collider>& other) override { OnTriggerStayEvent->Trigger(other); }
  void OnTriggerExit(const Engine::Ref<Engine::Collider>& other) override { OnTriggerExitEvent->Trigger(other); }
};

// 2D contacts arrive through a separate interface with types of their own, so a relay from the 3D
// families hears nothing of them, and these hear nothing of 3D contacts.
class HIDDEN Collision2DRelay : public MonoEventHandler, public Engine::ICollisionReceiver2D {
 public:
  void OnCollisionEnter2D(const Engine::Collision2DPtr&) override {}
  void OnCollisionStay2D(const Engine::Collision2DPtr&) override {}
  void OnCollisionExit2D(const Engine::Collision2DPtr&) override {}
};

class MonoEventPhysicsCollisionEnter2D : public Collision2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionEnter2DEvent = Make<SimpleEvent1>();
  void OnCollisionEnter2D(const Engine::Collision2DPtr& collision) override {
    // Listeners take a general value, so nothing checks at compile time that they expect a
    // `Collision2DPtr` here and not the `CollisionPtr` of the 3D relay.
    OnCollisionEnter2DEvent->Trigger(collision);
  }
};

class MonoEventPhysicsCollisionStay2D : public Collision2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionStay2DEvent = Make<SimpleEvent1>();
  void OnCollisionStay2D(const Engine::Collision2DPtr& collision) override {
    OnCollisionStay2DEvent->Trigger(collision);
  }
};

class MonoEventPhysicsCollisionExit2D : public Collision2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnCollisionExit2DEvent = Make<SimpleEvent1>();
  void OnCollisionExit2D(const Engine::Collision2DPtr& collision) override {
    OnCollisionExit2DEvent->Trigger(collision);
  }
};

/// All three in one.
class MonoEventPhysicsCollision2D : public Collision2DRelay {
  REFLECT()
 public:
  // Three events from three calls of `Make` leave three clearings in the base, so one
  // `UnHandleAll` empties enter, stay and exit together.
  const SimpleEvent1Ptr OnCollisionEnter2DEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnCollisionStay2DEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnCollisionExit2DEvent = Make<SimpleEvent1>();

  void OnCollisionEnter2D(const Engine::Collision2DPtr& collision) override {
    OnCollisionEnter2DEvent->Trigger(collision);
  }
  void OnCollisionStay2D(const Engine::Collision2DPtr& collision) override {
    OnCollisionStay2DEvent->Trigger(collision);
  }
  void OnCollisionExit2D(const Engine::Collision2DPtr& collision) override {
    OnCollisionExit2DEvent->Trigger(collision);
  }
};

// Completes the pattern for 2D triggers; a phase that a derived relay does not override ends in
// these empty bodies.
class HIDDEN Trigger2DRelay : public MonoEventHandler, public Engine::ITriggerReceiver2D {
 public:
  void OnTriggerEnter2D(const Engine::Ref<Engine::Collider2D>&) override {}
  void OnTriggerStay2D(const Engine::Ref<Engine::Collider2D>&) override {}
  void OnTriggerExit2D(const Engine::Ref<Engine::Collider2D>&) override {}
};

class MonoEventPhysicsTriggerEnter2D : public Trigger2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerEnter2DEvent = Make<SimpleEvent1>();
  void OnTriggerEnter2D(const Engine::Ref<Engine::Collider2D>& other) override {
    OnTriggerEnter2DEvent->Trigger(other);
  }
};

class MonoEventPhysicsTriggerStay2D : public Trigger2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerStay2DEvent = Make<SimpleEvent1>();
  void OnTriggerStay2D(const Engine::Ref<Engine::Collider2D>& other) override { OnTriggerStay2DEvent->Trigger(other); }
};

class MonoEventPhysicsTriggerExit2D : public Trigger2DRelay {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnTriggerExit2DEvent = Make<SimpleEvent1>();
  void OnTriggerExit2D(const Engine::Ref<Engine::Collider2D>& other) override { OnTriggerExit2DEvent->Trigger(other); }
};

/// All three in one.
class MonoEventPhysicsTrigger2D : public Trigger2DRelay {
  REFLECT()
 public:
  // Separate from the events of the relays for one phase, even where the names are the same, so a
  // listener has to be removed from the relay it was added to.
  const SimpleEvent1Ptr OnTriggerEnter2DEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnTriggerStay2DEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnTriggerExit2DEvent = Make<SimpleEvent1>();

  void OnTriggerEnter2D(const Engine::Ref<Engine::Collider2D>& other) override {
    OnTriggerEnter2DEvent->Trigger(other);
  }
  void OnTriggerStay2D(const Engine::Ref<Engine::Collider2D>& other) override { OnTriggerStay2DEvent->Trigger(other); }
  void OnTriggerExit2D(const Engine::Ref<Engine::Collider2D>& other) override { OnTriggerExit2DEvent->Trigger(other); }
};

}  // namespace Brannock
