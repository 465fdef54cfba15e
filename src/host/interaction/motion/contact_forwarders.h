/*
 * Passes contact events on to callbacks that can be set from outside. ColliderExtension finds or
 * adds a forwarder component on an object and stores three callbacks in it. When the engine
 * reports a contact through a receiver interface, the forwarder gives the matching callback and
 * the contact to Tell, which decides whether to call it. The four forwarder classes differ in the
 * contact type and the interface, and share storage and calling through the ContactForwarder
 * template.
 */
#pragma once

#include "engine/physics/contacts.h"
#include "engine/physics/contacts_2d.h"

namespace Lumora::Nimbra::Interaction {

/// Hands what a scene object touches to three callbacks. `ColliderExtension` adds the four kinds below:
///
///     ball.OnCollision(hit => Bounce(), null, null);
template <class Contact>
class ContactForwarder : public Engine::Component {
 protected:
  using Callback = Engine::Action<Contact>;

  // Overwrites all three fields, also with null. A caller who wants to change one callback
  // therefore has to pass the other two again.
  void SetActions(Callback enterAction, Callback stayAction, Callback exitAction) {
    _enterAction = std::move(enterAction);
    _stayAction = std::move(stayAction);
    _exitAction = std::move(exitAction);
  }
  // The one place where callbacks are run, so the checks for null and for a dead callback hold for
  // all twelve events. A skipped callback stays stored.
  static void Tell(const Callback& action, const Contact& contact) {
    // A callback may set new actions on the same forwarder, which overwrites the field that the
    // reference points to. The copy keeps the running callback in existence until it returns.
    const Callback held = action;  // it may be replaced meanwhile
    if (held && held.IsAlive()) held(contact);
  }

  // Null, here and in the two fields below, means that nobody wants this event.
  Callback _enterAction;
  Callback _stayAction;
  Callback _exitAction;
};

/// Tells of solid colliders.
class MonoOnCollision : public ContactForwarder<Engine::CollisionPtr>, public Engine::ICollisionReceiver {
  // The contact type of the base has to match the parameter of the receiver interface, since the
  // overrides below hand the contact straight to Tell.
  REFLECT()
 public:
  /// Replaces all three callbacks.
  void OnCollision(Engine::Action<Engine::CollisionPtr> enterAction, Engine::Action<Engine::CollisionPtr> stayAction,
                   Engine::Action<Engine::CollisionPtr> exitAction) {
    // The base keeps SetActions protected, so this public method is the way in from outside, for
    // ColliderExtension as well as for holders of the returned reference.
    SetActions(std::move(enterAction), std::move(stayAction), std::move(exitAction));
  }
  void OnCollisionEnter(const Engine::CollisionPtr& collision) override { Tell(_enterAction, collision); }
  // Runs for each report of a lasting contact, so a stay callback is called far more often than
  // the other two.
  void OnCollisionStay(const Engine::CollisionPtr& collision) override { Tell(_stayAction, collision); }
  void OnCollisionExit(const Engine::CollisionPtr& collision) override { Tell(_exitAction, collision); }
};

/// Tells of triggers.
class MonoOnTrigger : public ContactForwarder<Engine::Ref<Engine::Collider>>, public Engine::ITriggerReceiver {
  // A trigger reports just the other collider, so these callbacks learn who was touched but get no
  // collision data.
  REFLECT()
 public:
  /// Replaces all three callbacks.
  void OnTrigger(Engine::Action<Engine::Ref<Engine::Collider>> enterAction,
                 Engine::Action<Engine::Ref<Engine::Collider>> stayAction,
                 Engine::Action<Engine::Ref<Engine::Collider>> exitAction) {
    // Set during a running callback, the new actions count from the next event on, as Tell
    // finishes with its own copy.
    SetActions(std::move(enterAction), std::move(stayAction), std::move(exitAction));
  }
  void OnTriggerEnter(const Engine::Ref<Engine::Collider>& other) override { Tell(_enterAction, other); }
  void OnTriggerStay(const Engine::Ref<Engine::Collider>& other) override { Tell(_stayAction, other); }
  void OnTriggerExit(const Engine::Ref<Engine::Collider>& other) override { Tell(_exitAction, other); }
};

/// Tells of solid colliders in 2D.
class MonoCollision2D : public ContactForwarder<Engine::Collision2DPtr>, public Engine::ICollisionReceiver2D {
  // The 2D kinds have contact types and receiver interfaces of their own. An object can carry
  // several kinds of forwarder side by side, each with its own three callbacks.
  REFLECT()
 public:
  /// Replaces all three callbacks.
  void OnCollision2D(Engine::Action<Engine::Collision2DPtr> enterAction,
                     Engine::Action<Engine::Collision2DPtr> stayAction,
                     Engine::Action<Engine::Collision2DPtr> exitAction) {
    SetActions(std::move(enterAction), std::move(stayAction), std::move(exitAction));
  }
  void OnCollisionEnter2D(const Engine::Collision2DPtr& collision) override { Tell(_enterAction, collision); }
  void OnCollisionStay2D(const Engine::Collision2DPtr& collision) override { Tell(_stayAction, collision); }
  void OnCollisionExit2D(const Engine::Collision2DPtr& collision) override { Tell(_exitAction, collision); }
};

/// Tells of triggers in 2D.
class MonoTrigger2D : public ContactForwarder<Engine::Ref<Engine::Collider2D>>, public Engine::ITriggerReceiver2D {
  // Like its 3D counterpart it passes on the other collider alone, here a Collider2D.
  REFLECT()
 public:
  /// Replaces all three callbacks.
  void OnTrigger2D(Engine::Action<Engine::Ref<Engine::Collider2D>> enterAction,
                   Engine::Action<Engine::Ref<Engine::Collider2D>> stayAction,
                   Engine::Action<Engine::Ref<Engine::Collider2D>> exitAction) {
    SetActions(std::move(enterAction), std::move(stayAction), std::move(exitAction));
  }
  void OnTriggerEnter2D(const Engine::Ref<Engine::Collider2D>& other) override { Tell(_enterAction, other); }
  void OnTriggerStay2D(const Engine::Ref<Engine::Collider2D>& other) override { Tell(_stayAction, other); }
  void OnTriggerExit2D(const Engine::Ref<Engine::Collider2D>& other) override { Tell(_exitAction, other); }
};

/// Each call gives an object its forwarder, or finds the one that it has, and replaces all three callbacks. Nothing comes
/// unless one of the two that touch has a body.
class ColliderExtension {
  REFLECT()
 public:
  using CollisionAction = Engine::Action<Engine::CollisionPtr>;
  using TriggerAction = Engine::Action<Engine::Ref<Engine::Collider>>;
  using Collision2DAction = Engine::Action<Engine::Collision2DPtr>;
  using Trigger2DAction = Engine::Action<Engine::Ref<Engine::Collider2D>>;

  // Stay and exit may be left out, but they are then null and still replace what was there. After
  // a call with A and B, a call with just C leaves C for enter and nothing for stay.
  MARK(Extension)
  static Engine::Ref<MonoOnCollision> OnCollision(const Engine::Ref<Engine::SceneObject>& obj,
                                                  CollisionAction enterAction, CollisionAction stayAction = nullptr,
                                                  CollisionAction exitAction = nullptr);
  // Leads to the owner of the Transform, so calls through the object and through its Transform
  // reach the same forwarder and replace each other's callbacks.
  MARK(Extension)
  static Engine::Ref<MonoOnCollision> OnCollision(const Engine::Ref<Engine::Transform>& obj,
                                                  CollisionAction enterAction, CollisionAction stayAction = nullptr,
                                                  CollisionAction exitAction = nullptr);
  // The enter action has no default. Whoever wants the exit alone passes null for the first two,
  // and Tell skips them.
  MARK(Extension)
  static Engine::Ref<MonoOnTrigger> OnTrigger(const Engine::Ref<Engine::SceneObject>& obj, TriggerAction enterAction,
                                              TriggerAction stayAction = nullptr, TriggerAction exitAction = nullptr);
  MARK(Extension)
  static Engine::Ref<MonoOnTrigger> OnTrigger(const Engine::Ref<Engine::Transform>& obj, TriggerAction enterAction,
                                              TriggerAction stayAction = nullptr, TriggerAction exitAction = nullptr);
  // The returned forwarder can be kept to replace the callbacks later without searching the object
  // again.
  MARK(Extension)
  static Engine::Ref<MonoCollision2D> OnCollision2D(
      const Engine::Ref<Engine::SceneObject>& obj, Collision2DAction enterAction,
      Collision2DAction stayAction = nullptr, Collision2DAction exitAction = nullptr);
  MARK(Extension)
  static Engine::Ref<MonoCollision2D> OnCollision2D(
      const Engine::Ref<Engine::Transform>& obj, Collision2DAction enterAction, Collision2DAction stayAction = nullptr,
      Collision2DAction exitAction = nullptr);
  MARK(Extension)
  static Engine::Ref<MonoTrigger2D> OnTrigger2D(const Engine::Ref<Engine::SceneObject>& obj,
                                                Trigger2DAction enterAction, Trigger2DAction stayAction = nullptr,
                                                Trigger2DAction exitAction = nullptr);
  // Independent of OnCollision2D on the same object: the two use different components, so setting
  // one leaves the other's callbacks alone.
  MARK(Extension)
  static Engine::Ref<MonoTrigger2D> OnTrigger2D(const Engine::Ref<Engine::Transform>& obj, Trigger2DAction enterAction,
                                                Trigger2DAction stayAction = nullptr,
                                                Trigger2DAction exitAction = nullptr);
};

}  // namespace Lumora::Nimbra::Interaction
