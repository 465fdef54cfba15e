using System;
using System.Collections.Generic;
using Engine;

namespace Brannock {

/// <summary>What happens to a scene object, for hot code that has no component there.
/// <code>
/// lamp.HandleUpdateEvent(Flicker);
/// lamp.HandleOnDestroyEvent(() => lamps.Remove(this));
/// lamp.UnHandleUpdateEvent(Flicker);
/// </code>
/// A callback that is added twice is called twice, and taken off once at a time. Objects that are destroyed or missing
/// are passed over. Callbacks with an argument get what the event of the relay gives: see there.</summary>
public static class SceneObjectRelayExtensions {
  public static void HandleStartEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventStart>(obj)?.StartEvent.AddListener(callback);
  public static void UnHandleStartEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventStart>(obj)?.StartEvent.RemoveListener(callback);
  public static void HandleUpdateEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventUpdate>(obj)?.UpdateEvent.AddListener(callback);
  public static void UnHandleUpdateEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventUpdate>(obj)?.UpdateEvent.RemoveListener(callback);
  public static void UnHandUpdateEvent(this SceneObject obj, Action callback) => obj.UnHandleUpdateEvent(callback);
  public static void HandleFixedUpdateEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventFixedUpdate>(obj)?.FixedUpdateEvent.AddListener(callback);
  public static void UnHandleFixedUpdateEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventFixedUpdate>(obj)?.FixedUpdateEvent.RemoveListener(callback);
  public static void HandleLateUpdateEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventLateUpdate>(obj)?.LateUpdateEvent.AddListener(callback);
  public static void UnHandleLateUpdateEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventLateUpdate>(obj)?.LateUpdateEvent.RemoveListener(callback);
  public static void HandleOnDestroyEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnDestroy>(obj)?.OnDestroyEvent.AddListener(callback);
  public static void UnHandleOnDestroyEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnDestroy>(obj)?.OnDestroyEvent.RemoveListener(callback);
  public static void HandleOnEnableEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnEnableDisable>(obj)?.OnEnableEvent.AddListener(callback);
  public static void UnHandleOnEnableEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnEnableDisable>(obj)?.OnEnableEvent.RemoveListener(callback);
  public static void HandleOnDisableEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnEnableDisable>(obj)?.OnDisableEvent.AddListener(callback);
  public static void UnHandleOnDisableEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnEnableDisable>(obj)?.OnDisableEvent.RemoveListener(callback);
  public static void HandleApplicationPauseEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventOnPause>(obj)?.OnPauseEvent.AddListener(callback);
  public static void UnHandleApplicationPauseEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventOnPause>(obj)?.OnPauseEvent.RemoveListener(callback);
  public static void HandleOnCollisionEnterEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionEnter>(obj)?.OnCollisionEnterEvent.AddListener(callback);
  public static void UnHandleOnCollisionEnterEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionEnter>(obj)?.OnCollisionEnterEvent.RemoveListener(callback);
  public static void HandleOnCollisionStayEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionStay>(obj)?.OnCollisionStayEvent.AddListener(callback);
  public static void UnHandleOnCollisionStayEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionStay>(obj)?.OnCollisionStayEvent.RemoveListener(callback);
  public static void HandleOnCollisionExitEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionExit>(obj)?.OnCollisionExitEvent.AddListener(callback);
  public static void UnHandleOnCollisionExitEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionExit>(obj)?.OnCollisionExitEvent.RemoveListener(callback);
  public static void HandleOnTriggerEnterEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerEnter>(obj)?.OnTriggerEnterEvent.AddListener(callback);
  public static void UnHandleOnTriggerEnterEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsTriggerEnter>(obj)?.OnTriggerEnterEvent.RemoveListener(callback);
  public static void HandleOnTriggerStayEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerStay>(obj)?.OnTriggerStayEvent.AddListener(callback);
  public static void UnHandleOnTriggerStayEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsTriggerStay>(obj)?.OnTriggerStayEvent.RemoveListener(callback);
  public static void HandleOnTriggerExitEvent(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerExit>(obj)?.OnTriggerExitEvent.AddListener(callback);
  public static void UnHandleOnTriggerExitEvent(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsTriggerExit>(obj)?.OnTriggerExitEvent.RemoveListener(callback);
  public static void HandleOnCollisionEnter2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionEnter2D>(obj)?.OnCollisionEnter2DEvent.AddListener(callback);
  public static void UnHandleOnCollisionEnter2D(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionEnter2D>(obj)?.OnCollisionEnter2DEvent.RemoveListener(callback);
  public static void HandleOnCollisionStay2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionStay2D>(obj)?.OnCollisionStay2DEvent.AddListener(callback);
  public static void UnHandleOnCollisionStay2D(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionStay2D>(obj)?.OnCollisionStay2DEvent.RemoveListener(callback);
  public static void HandleOnCollisionExit2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsCollisionExit2D>(obj)?.OnCollisionExit2DEvent.AddListener(callback);
  public static void UnHandleOnCollisionExit2D(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventPhysicsCollisionExit2D>(obj)?.OnCollisionExit2DEvent.RemoveListener(callback);
  public static void HandleOnTriggerEnter2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerEnter2D>(obj)?.OnTriggerEnter2DEvent.AddListener(callback);
  public static void HandleOnTriggerStay2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerStay2D>(obj)?.OnTriggerStay2DEvent.AddListener(callback);
  public static void HandleOnTriggerExit2D(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventPhysicsTriggerExit2D>(obj)?.OnTriggerExit2DEvent.AddListener(callback);
  public static void HandleOnDrawGizmosEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnDrawGizmos>(obj)?.OnDrawGizmosEvent.AddListener(callback);
  public static void UnHandleOnDrawGizmosEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnDrawGizmos>(obj)?.OnDrawGizmosEvent.RemoveListener(callback);
  public static void HandleOnDrawGizmosSelectedEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnDrawGizmos>(obj)?.OnDrawGizmosSelectedEvent.AddListener(callback);
  public static void UnHandleOnDrawGizmosSelectedEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnDrawGizmos>(obj)?.OnDrawGizmosSelectedEvent.RemoveListener(callback);
  public static void HandleOnBeginDrag(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventDrag>(obj)?.OnBeginDragEvent.AddListener(callback);
  public static void UnHandleOnBeginDrag(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventDrag>(obj)?.OnBeginDragEvent.RemoveListener(callback);
  public static void HandleOnDrag(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventDrag>(obj)?.OnDragEvent.AddListener(callback);
  public static void UnHandleOnDrag(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventDrag>(obj)?.OnDragEvent.RemoveListener(callback);
  public static void HandleOnEndDrag(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventDrag>(obj)?.OnEndDragEvent.AddListener(callback);
  public static void UnHandleOnEndDrag(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventDrag>(obj)?.OnEndDragEvent.RemoveListener(callback);
  public static void HandleOnGUI(this SceneObject obj, Action callback) =>
      Add<MonoEventOnGUI>(obj)?.OnGUIEvent.AddListener(callback);
  public static void UnHandleOnGUI(this SceneObject obj, Action callback) =>
      Find<MonoEventOnGUI>(obj)?.OnGUIEvent.RemoveListener(callback);
  public static void HandleOnParticleCollision(this SceneObject obj, Action<object> callback) =>
      Add<MonoEventParticleCollisionEvent>(obj)?.OnParticleCollisionEvent.AddListener(callback);
  public static void UnHandleOnParticleCollision(this SceneObject obj, Action<object> callback) =>
      Find<MonoEventParticleCollisionEvent>(obj)?.OnParticleCollisionEvent.RemoveListener(callback);
  public static void HandleOnBecameVisibleEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnBecameVisibleInvisible>(obj)?.OnBecameVisibleEvent.AddListener(callback);
  public static void UnHandleOnBecameVisibleEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnBecameVisibleInvisible>(obj)?.OnBecameVisibleEvent.RemoveListener(callback);
  public static void HandleOnBecameInvisibleEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnBecameVisibleInvisible>(obj)?.OnBecameInvisibleEvent.AddListener(callback);
  public static void UnHandleOnBecameInvisibleEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnBecameVisibleInvisible>(obj)?.OnBecameInvisibleEvent.RemoveListener(callback);
  public static void HandleOnWillRenderObjectEvent(this SceneObject obj, Action callback) =>
      Add<MonoEventOnWillRenderObject>(obj)?.OnWillRenderObjectEvent.AddListener(callback);
  public static void UnHandleOnWillRenderObjectEvent(this SceneObject obj, Action callback) =>
      Find<MonoEventOnWillRenderObject>(obj)?.OnWillRenderObjectEvent.RemoveListener(callback);

  /// <summary>Takes off all of the above.</summary>
  public static void UnHandleAllMonoEvents(this SceneObject obj) {
    if (!obj) return;
    foreach (MonoEventHandler relay in obj.GetComponents<MonoEventHandler>()) relay.UnHandleAll();
  }

  // What hands do to an object of the user interface: see `UIEventHandleManager`.
  public static void HandleUIEvent(this SceneObject obj, UIEventHandleData data) =>
      UIEventHandleManager.RegisterHandler(obj, data);
  public static void HandleUIEvents(this SceneObject obj, IEnumerable<UIEventHandleData> dataList) =>
      UIEventHandleManager.RegisterHandlers(obj, dataList);
  public static void UnHandleUIEvent(this SceneObject obj, UIEventHandleData data) =>
      UIEventHandleManager.UnRegisterHandler(obj, data);
  public static void UnHandleUIEvents(this SceneObject obj, IEnumerable<UIEventHandleData> dataList) =>
      UIEventHandleManager.UnRegisterHandlers(obj, dataList);

  static T Find<T>(SceneObject obj) where T : MonoEventHandler => obj ? obj.GetComponent<T>() : null;
  static T Add<T>(SceneObject obj) where T : MonoEventHandler => obj ? MonoEventHandler.On<T>(obj) : null;
}

partial class MonoEventHandler {
  internal static T On<T>(SceneObject obj) where T : MonoEventHandler => (T)On(obj, typeof(T));
}

}
