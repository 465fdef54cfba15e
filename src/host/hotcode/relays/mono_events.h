/*
 * Turns engine callbacks on one object into events that code elsewhere can listen to. A relay
 * creates its events through `Make` while it is being constructed, and its override of an engine
 * callback triggers the matching event. `Make` also records how to clear each event, so
 * `UnHandleAll`, and with it the end of the component, reaches them without the relay having to
 * list them. Some callbacks are overrides of the component base, others come through receiver
 * interfaces that the relay implements besides.
 */
#pragma once

#include "engine/drawing/renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/ui/pointer_events.h"
#include "host/hotcode/relays/mono_event_handler.h"

/// The relays of an object's life, of its frames, and of what is seen and dragged.
namespace Brannock {

class MonoEventStart : public MonoEventHandler {
  REFLECT()
 public:
  // `Make` can run in this initializer because the base, with its list of clearings, is
  // constructed before the members here. Being const, the pointer stays on the very event that the
  // recorded clearing holds; one put in its place later would escape `UnHandleAll`.
  const SimpleEventPtr StartEvent = Make<SimpleEvent>();

 protected:
  void OnStart() override { StartEvent->Trigger(); }
};

class MonoEventUpdate : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr UpdateEvent = Make<SimpleEvent>();

 protected:
  void OnUpdate() override { UpdateEvent->Trigger(); }
};

class MonoEventFixedUpdate : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr FixedUpdateEvent = Make<SimpleEvent>();

 protected:
  void OnFixedUpdate() override { FixedUpdateEvent->Trigger(); }
};

class MonoEventLateUpdate : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr LateUpdateEvent = Make<SimpleEvent>();

 protected:
  void OnLateUpdate() override { LateUpdateEvent->Trigger(); }
};

class MonoEventOnDestroy : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr OnDestroyEvent = Make<SimpleEvent>();

 protected:
  void OnDestroy() override {
    // Listeners are told first, because the base call takes them all off; in the other order
    // nobody would hear of the end.
    OnDestroyEvent->Trigger();
    MonoEventHandler::OnDestroy();
  }
};

class MonoEventOnEnableDisable : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr OnEnableEvent = Make<SimpleEvent>();
  const SimpleEventPtr OnDisableEvent = Make<SimpleEvent>();

 protected:
  void OnEnable() override { OnEnableEvent->Trigger(); }
  void OnDisable() override { OnDisableEvent->Trigger(); }
};

class MonoEventOnPause : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnPauseEvent = Make<SimpleEvent1>();  ///< With true when the app goes to the background.

 protected:
  void OnPause(bool paused) override { OnPauseEvent->Trigger(paused); }
};

class MonoEventOnGUI : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr OnGUIEvent = Make<SimpleEvent>();

 protected:
  void OnGui() override { OnGUIEvent->Trigger(); }
};

/// For scene editors, which draw marks there. The app has none, so its events never come.
class MonoEventOnDrawGizmos : public MonoEventHandler {
  REFLECT()
 public:
  const SimpleEventPtr OnDrawGizmosEvent = Make<SimpleEvent>();
  const SimpleEventPtr OnDrawGizmosSelectedEvent = Make<SimpleEvent>();
};

class MonoEventOnBecameVisibleInvisible : public MonoEventHandler, public Engine::IVisibilityReceiver {
  REFLECT()
 public:
  const SimpleEventPtr OnBecameVisibleEvent = Make<SimpleEvent>();
  const SimpleEventPtr OnBecameInvisibleEvent = Make<SimpleEvent>();
  bool IsVisible MARK(Unsaved) = false;

  void OnBecameVisible() override {
    // Set before the trigger, so a listener that reads `IsVisible` finds the new state. Until the
    // first such call the flag is false.
    IsVisible = true;
    OnBecameVisibleEvent->Trigger();
  }
  void OnBecameInvisible() override {
    IsVisible = false;
    OnBecameInvisibleEvent->Trigger();
  }
  // The interface brings this callback along; `MonoEventOnWillRenderObject` is the relay that
  // forwards it.
  void OnWillBeDrawn() override {}
};

class MonoEventOnWillRenderObject : public MonoEventHandler, public Engine::IVisibilityReceiver {
  REFLECT()
 public:
  const SimpleEventPtr OnWillRenderObjectEvent = Make<SimpleEvent>();
  void OnBecameVisible() override {}
  void OnBecameInvisible() override {}
  void OnWillBeDrawn() override { OnWillRenderObjectEvent->Trigger(); }
};

class MonoEventParticleCollisionEvent : public MonoEventHandler, public Engine::IParticleCollisionReceiver {
  REFLECT()
 public:
  const SimpleEvent1Ptr OnParticleCollisionEvent = Make<SimpleEvent1>();  ///< With the other scene object.
  void OnParticleCollision(Engine::Ref<Engine::SceneObject> other) override {
    OnParticleCollisionEvent->Trigger(other);
  }
};

// One relay receives the whole drag, so listening to a single phase still makes the object a
// receiver of all three. Phases nobody listens to trigger events without listeners.
class MonoEventDrag
    : public MonoEventHandler,
      public Engine::IBeginDragReceiver,
      public Engine::IDragReceiver,
      public Engine::IEndDragReceiver {
  REFLECT()
 public:
  // With the `PointerEventData`.
  const SimpleEvent1Ptr OnBeginDragEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnDragEvent = Make<SimpleEvent1>();
  const SimpleEvent1Ptr OnEndDragEvent = Make<SimpleEvent1>();

  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override { OnBeginDragEvent->Trigger(data); }
  void OnDrag(const Engine::PointerEventDataPtr& data) override { OnDragEvent->Trigger(data); }
  void OnEndDrag(const Engine::PointerEventDataPtr& data) override { OnEndDragEvent->Trigger(data); }
};

}  // namespace Brannock
