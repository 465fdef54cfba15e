#pragma once

#include "engine/core/ref.h"
#include "engine/scene/routine.h"

namespace Engine {

class SceneObject;
class Transform;

/// Behaviour on a scene object. Derive a class, override the callbacks that you need, and add it to an object:
///
///     class Spinner : public Component {
///       REFLECT()
///      protected:
///       void OnUpdate() override { _angle += 90 * Time::Delta(); }
///      private:
///       float _angle = 0;
///     };
///     Ref<Spinner> spinner = object->AddComponent<Spinner>();
///
/// An error in a callback is logged, and everything else goes on. All of it happens on the main thread.
///
/// `REFLECT(Requires(Light))` has a `Light` added along with it when the object has none; with `REFLECT(Single)` an
/// object takes no second one.
class Component : public Object {
  REFLECT()
 public:
  ~Component() override;

  /// The scene object that carries this; none in the constructor.
  PROPERTY Ref<SceneObject> Owner() const;
  PROPERTY Ref<Transform> GetTransform() const;  ///< The transform of the scene object.
  PROPERTY Text Name() const override;           ///< The name of the scene object.
  MARK(SparesHost) void SetName(Text name) override;

  PROPERTY bool Enabled() const { return _enabled; }
  MARK(SparesHost) void SetEnabled(bool enabled);
  PROPERTY bool IsActiveAndEnabled() const { return _running; }

  /// Calls `action` after a time on the game clock, which follows the time scale. Calls end with the component.
  void InvokeAfter(float seconds, Action<> action);
  void InvokeEvery(float first, float period, Action<> action);
  void CancelInvokes(const Action<>& action);
  void CancelInvokes();

  /// Starts a routine and returns it. It runs up to its first wait inside this call, and then goes on, step by step, as
  /// long as the object is active. A routine that was stopped can be started again and goes on where it stood.
  RoutinePtr StartRoutine(RoutinePtr routine);
  void StopRoutine(const RoutinePtr& routine);
  void StopRoutines();

 protected:
  // In the order of a component's life:
  /// Called once, when the object becomes active. When it is active already, that is inside `AddComponent`.
  virtual void OnCreate() {}
  virtual void OnEnable() {}  ///< Called whenever the component becomes active and enabled.
  virtual void OnStart() {}   ///< Called once, before the first of the next four callbacks.
  // An override of these four doesn't call the base's, which tells the engine that there is no override.
  virtual void OnFixedUpdate();     ///< Called before every step of the physics.
  virtual void OnUpdate();          ///< Called every frame.
  virtual void OnLateUpdate();      ///< Called every frame, after all `OnUpdate` and routines.
  virtual void OnGui();             ///< Called every frame after the cameras have drawn, for `Gui` and the like.
  virtual void OnParentChange() {}  ///< Called when the object, or one above it, gets another parent.
  /// Called with true when the app goes to the background and before it quits, with false when it comes back.
  virtual void OnPause([[maybe_unused]] bool paused) {}
  virtual void OnQuit() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  ///< Called at the end, if `OnCreate` was called.

  /// Components with a lower order get their per-frame callbacks earlier. Those with the same order get them in the
  /// order in which they were enabled.
  virtual int32_t ExecutionOrder() const { return 0; }

 private:
  friend class SceneObject;
  friend class CallbackList;
  friend class Frame;

  void Refresh();  // brings it in line with what its object and its flag say
  void SetRunning(bool running);
  void ExpireHere();
  void End(bool now) override;
  void Retire();  // the last callbacks

  friend class Transform;
  SceneObject* _owner = nullptr;
  int32_t _places[4] = {-1, -1, -1, -1};  // in the lists of per-frame callbacks
  bool _hasCallbacks = true;
  MARK(Stored) bool _enabled = true;
  bool _creating = false;
  bool _created = false;
  bool _started = false;
  bool _running = false;
};

}  // namespace Engine
