/*
 * Lets code without a component on a scene object listen to what happens to it. A `Handle` method
 * names one event of one relay class by a pointer to member and leaves the rest to `Add`, which
 * finds or attaches that relay and adds the callback; `Take` undoes this without ever attaching
 * anything. The class keeps no state: listeners live in the events, and the events in the relays
 * on the object. Handlers for the user interface go another way, to `UIEventHandleManager`, with
 * data records in place of bare callbacks.
 */
#pragma once

#include "engine/scene/get_or_add.h"
#include "engine/scene/scene_object.h"
#include "host/hotcode/relays/mono_events.h"
#include "host/hotcode/relays/physics_events.h"
#include "host/hotcode/relays/ui_event_handle_manager.h"

namespace Brannock {

/// What happens to a scene object, for hot code that has no component there.
///
///     lamp.HandleUpdateEvent(Flicker);
///     lamp.HandleOnDestroyEvent(() => lamps.Remove(this));
///     lamp.UnHandleUpdateEvent(Flicker);
///
/// A callback that is added twice is called twice, and taken off once at a time. Objects that are destroyed or missing
/// are passed over. Callbacks with an argument get what the event of the relay gives: see there.
class SceneObjectRelayExtensions {
  // The aliases below are references to const, so a parameter written `Object obj` copies nothing.
  // Although they are private, definitions outside the class can use them in their parameter
  // lists, which are looked up in the scope of the class.
  REFLECT()
  using Object = const Engine::Ref<Engine::SceneObject>&;
  using Callback = const Engine::Action<>&;
  using Callback1 = const Engine::Action<Engine::Value>&;

 public:
  MARK(Extension) static void HandleStartEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventStart::StartEvent, callback);
  }
  MARK(Extension) static void UnHandleStartEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventStart::StartEvent, callback);
  }
  // Take a lamp without relays: the first call attaches a `MonoEventUpdate` and adds the callback
  // to its `UpdateEvent`, which `OnUpdate` then triggers. A second call with another callback
  // finds the same relay, so the lamp still has one component, now with two listeners.
  MARK(Extension) static void HandleUpdateEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventUpdate::UpdateEvent, callback);
  }
  MARK(Extension) static void UnHandleUpdateEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventUpdate::UpdateEvent, callback);
  }
  // A second spelling of `UnHandleUpdateEvent` with the same effect; removing it would break
  // callers that use this name.
  MARK(Extension) static void UnHandUpdateEvent(Object obj, Callback callback) { UnHandleUpdateEvent(obj, callback); }
  MARK(Extension) static void HandleFixedUpdateEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventFixedUpdate::FixedUpdateEvent, callback);
  }
  MARK(Extension) static void UnHandleFixedUpdateEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventFixedUpdate::FixedUpdateEvent, callback);
  }
  MARK(Extension) static void HandleLateUpdateEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventLateUpdate::LateUpdateEvent, callback);
  }
  MARK(Extension) static void UnHandleLateUpdateEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventLateUpdate::LateUpdateEvent, callback);
  }
  // The relay triggers this event before it clears its listeners, so the callback is still heard
  // at the end. `UnHandleAllMonoEvents` takes it off as well, and clean-up that relies on it will
  // then not run.
  MARK(Extension) static void HandleOnDestroyEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnDestroy::OnDestroyEvent, callback);
  }
  MARK(Extension) static void UnHandleOnDestroyEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnDestroy::OnDestroyEvent, callback);
  }
  // Enable and disable share one relay but have separate events, so a callback that is to hear
  // both has to be added with both methods and taken off with both.
  MARK(Extension) static void HandleOnEnableEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnEnableDisable::OnEnableEvent, callback);
  }
  MARK(Extension) static void UnHandleOnEnableEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnEnableDisable::OnEnableEvent, callback);
  }
  MARK(Extension) static void HandleOnDisableEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnEnableDisable::OnDisableEvent, callback);
  }
  MARK(Extension) static void UnHandleOnDisableEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnEnableDisable::OnDisableEvent, callback);
  }
  // The callback gets the relay's `paused` flag as its value. It is tied to the object: once that
  // is destroyed, the relay's listeners are gone.
  MARK(Extension) static void HandleApplicationPauseEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventOnPause::OnPauseEvent, callback);
  }
  MARK(Extension) static void UnHandleApplicationPauseEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventOnPause::OnPauseEvent, callback);
  }
  // Each phase of a collision has a relay of its own here. Listening to enter and exit on one
  // object therefore attaches two components, and `UnHandleOnCollisionExitEvent` leaves the enter
  // listeners alone.
  MARK(Extension) static void HandleOnCollisionEnterEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionEnter::OnCollisionEnterEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionEnterEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionEnter::OnCollisionEnterEvent, callback);
  }
  MARK(Extension) static void HandleOnCollisionStayEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionStay::OnCollisionStayEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionStayEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionStay::OnCollisionStayEvent, callback);
  }
  MARK(Extension) static void HandleOnCollisionExitEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionExit::OnCollisionExitEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionExitEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionExit::OnCollisionExitEvent, callback);
  }
  // The value is the other collider, not a collision record as with the methods above, so one
  // callback cannot serve both without telling the two apart.
  MARK(Extension) static void HandleOnTriggerEnterEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerEnter::OnTriggerEnterEvent, callback);
  }
  MARK(Extension) static void UnHandleOnTriggerEnterEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsTriggerEnter::OnTriggerEnterEvent, callback);
  }
  MARK(Extension) static void HandleOnTriggerStayEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerStay::OnTriggerStayEvent, callback);
  }
  MARK(Extension) static void UnHandleOnTriggerStayEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsTriggerStay::OnTriggerStayEvent, callback);
  }
  MARK(Extension) static void HandleOnTriggerExitEvent(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerExit::OnTriggerExitEvent, callback);
  }
  MARK(Extension) static void UnHandleOnTriggerExitEvent(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsTriggerExit::OnTriggerExitEvent, callback);
  }
  // The 2D methods lead to relays with 2D receiver interfaces. A callback that is to hear both
  // kinds of contact has to be added to both.
  MARK(Extension) static void HandleOnCollisionEnter2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionEnter2D::OnCollisionEnter2DEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionEnter2D(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionEnter2D::OnCollisionEnter2DEvent, callback);
  }
  MARK(Extension) static void HandleOnCollisionStay2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionStay2D::OnCollisionStay2DEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionStay2D(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionStay2D::OnCollisionStay2DEvent, callback);
  }
  MARK(Extension) static void HandleOnCollisionExit2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsCollisionExit2D::OnCollisionExit2DEvent, callback);
  }
  MARK(Extension) static void UnHandleOnCollisionExit2D(Object obj, Callback1 callback) {
    Take(obj, &MonoEventPhysicsCollisionExit2D::OnCollisionExit2DEvent, callback);
  }
  // The callback receives a `Collider2D` reference, as the relay's event passes on the engine's
  // argument unchanged.
  MARK(Extension) static void HandleOnTriggerEnter2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerEnter2D::OnTriggerEnter2DEvent, callback);
  }
  MARK(Extension) static void HandleOnTriggerStay2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerStay2D::OnTriggerStay2DEvent, callback);
  }
  MARK(Extension) static void HandleOnTriggerExit2D(Object obj, Callback1 callback) {
    Add(obj, &MonoEventPhysicsTriggerExit2D::OnTriggerExit2DEvent, callback);
  }
  // Adding a callback still attaches the relay and stores the listener, although the relay has no
  // override that would trigger the event.
  MARK(Extension) static void HandleOnDrawGizmosEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnDrawGizmos::OnDrawGizmosEvent, callback);
  }
  MARK(Extension) static void UnHandleOnDrawGizmosEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnDrawGizmos::OnDrawGizmosEvent, callback);
  }
  MARK(Extension) static void HandleOnDrawGizmosSelectedEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnDrawGizmos::OnDrawGizmosSelectedEvent, callback);
  }
  MARK(Extension) static void UnHandleOnDrawGizmosSelectedEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnDrawGizmos::OnDrawGizmosSelectedEvent, callback);
  }
  // The three drag phases share `MonoEventDrag`, so adding callbacks for begin, drag and end
  // leaves a single component on the object. Each callback gets the pointer data of its phase.
  MARK(Extension) static void HandleOnBeginDrag(Object obj, Callback1 callback) {
    Add(obj, &MonoEventDrag::OnBeginDragEvent, callback);
  }
  MARK(Extension) static void UnHandleOnBeginDrag(Object obj, Callback1 callback) {
    Take(obj, &MonoEventDrag::OnBeginDragEvent, callback);
  }
  MARK(Extension) static void HandleOnDrag(Object obj, Callback1 callback) {
    Add(obj, &MonoEventDrag::OnDragEvent, callback);
  }
  MARK(Extension) static void UnHandleOnDrag(Object obj, Callback1 callback) {
    Take(obj, &MonoEventDrag::OnDragEvent, callback);
  }
  MARK(Extension) static void HandleOnEndDrag(Object obj, Callback1 callback) {
    Add(obj, &MonoEventDrag::OnEndDragEvent, callback);
  }
  MARK(Extension) static void UnHandleOnEndDrag(Object obj, Callback1 callback) {
    Take(obj, &MonoEventDrag::OnEndDragEvent, callback);
  }
  MARK(Extension) static void HandleOnGUI(Object obj, Callback callback) {
    Add(obj, &MonoEventOnGUI::OnGUIEvent, callback);
  }
  MARK(Extension) static void UnHandleOnGUI(Object obj, Callback callback) {
    Take(obj, &MonoEventOnGUI::OnGUIEvent, callback);
  }
  MARK(Extension) static void HandleOnParticleCollision(Object obj, Callback1 callback) {
    Add(obj, &MonoEventParticleCollisionEvent::OnParticleCollisionEvent, callback);
  }
  MARK(Extension) static void UnHandleOnParticleCollision(Object obj, Callback1 callback) {
    Take(obj, &MonoEventParticleCollisionEvent::OnParticleCollisionEvent, callback);
  }
  // The relay updates its `IsVisible` before it calls the listeners. Visible and invisible share
  // that relay, while each has its own list of listeners.
  MARK(Extension) static void HandleOnBecameVisibleEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnBecameVisibleInvisible::OnBecameVisibleEvent, callback);
  }
  MARK(Extension) static void UnHandleOnBecameVisibleEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnBecameVisibleInvisible::OnBecameVisibleEvent, callback);
  }
  MARK(Extension) static void HandleOnBecameInvisibleEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnBecameVisibleInvisible::OnBecameInvisibleEvent, callback);
  }
  MARK(Extension) static void UnHandleOnBecameInvisibleEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnBecameVisibleInvisible::OnBecameInvisibleEvent, callback);
  }
  // Uses a relay apart from the one for visibility, so listening to visibility alone does not
  // trigger an event for every draw callback.
  MARK(Extension) static void HandleOnWillRenderObjectEvent(Object obj, Callback callback) {
    Add(obj, &MonoEventOnWillRenderObject::OnWillRenderObjectEvent, callback);
  }
  MARK(Extension) static void UnHandleOnWillRenderObjectEvent(Object obj, Callback callback) {
    Take(obj, &MonoEventOnWillRenderObject::OnWillRenderObjectEvent, callback);
  }

  // Works on whole relays, so it also removes listeners that other code has added to the same
  // object, and those of the combined physics relays. To take off only your own, use the single
  // methods.
  MARK(Extension) static void UnHandleAllMonoEvents(Object obj);  ///< Takes off all of the above.

  // What hands do to an object of the user interface: see `UIEventHandleManager`.
  MARK(Extension) static void HandleUIEvent(Object obj, const UIEventHandleDataPtr& data);
  // The list goes to the manager in one call, past `Add` and `Take`, so none of the event members
  // named above is involved.
  MARK(Extension) static void HandleUIEvents(Object obj, const std::vector<UIEventHandleDataPtr>& dataList);
  MARK(Extension) static void UnHandleUIEvent(Object obj, const UIEventHandleDataPtr& data);
  MARK(Extension) static void UnHandleUIEvents(Object obj, const std::vector<UIEventHandleDataPtr>& dataList);

 private:
  // `Relay` is deduced from the pointer to member and names the class that declares the event, not
  // one that inherits it. With `&MonoEventDrag::OnDragEvent` it is `MonoEventDrag`. If an event
  // moved up into a shared base such as `CollisionRelay`, that base would be looked up and
  // attached instead. `Event` and `Callback` are deduced too, so one body serves events with and
  // without an argument, and a callback of the wrong kind fails to compile at `AddListener`.
  template <class Relay, class Event, class Callback>
  static void Add(Object obj, const std::shared_ptr<Event> Relay::* event, const Callback& callback) {
    // Without an object there is nothing to attach a relay to, so the callback is dropped without
    // a message.
    if (!obj) return;
    ((*Engine::GetOrAdd<Relay>(obj)).*event)->AddListener(callback);
  }
  // Looks the relay up with `GetComponent` instead of `GetOrAdd`, so taking off a callback that
  // was never added leaves no new component behind. A relay that loses its last listener stays and
  // goes on receiving callbacks.
  template <class Relay, class Event, class Callback>
  static void Take(Object obj, const std::shared_ptr<Event> Relay::* event, const Callback& callback) {
    // A missing object gives a null relay, so the one check below covers both a missing object and
    // an object without this relay.
    const Engine::Ref<Relay> relay = obj ? obj->GetComponent<Relay>() : nullptr;
    if (relay) (*relay.*event)->RemoveListener(callback);
  }
};

}  // namespace Brannock
