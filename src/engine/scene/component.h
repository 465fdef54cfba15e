#pragma once

#include "engine/core/ref.h"
#include "engine/scene/routine.h"

namespace Engine {

class SceneObject;
class Transform;

/// Behaviour on a scene object. Derive, override what you need, and add it:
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
  PROPERTY Ref<Transform> GetTransform() const;  ///< Of its object.
  PROPERTY Text Name() const override;           ///< Of its object.
  void SetName(Text name) override;

  PROPERTY bool Enabled() const { return _enabled; }
  void SetEnabled(bool enabled);
  PROPERTY bool IsActiveAndEnabled() const { return _running; }

  /// Calls on the game clock, which follows the time scale. They end with the component.
  void InvokeAfter(float seconds, Action<> action);
  void InvokeEvery(float first, float period, Action<> action);
  void CancelInvokes(const Action<>& action);
  void CancelInvokes();

  /// Runs the routine up to its first wait, then on, step by step, as long as the object is active. A stopped routine
  /// can be started again and goes on where it stood. Gives the routine back.
  RoutinePtr StartRoutine(RoutinePtr routine);
  void StopRoutine(const RoutinePtr& routine);
  void StopRoutines();

 protected:
  // In the order of a component's life:
  virtual void OnCreate() {}  ///< Once, as soon as the object is active; inside `AddComponent` when it is.
  virtual void OnEnable() {}  ///< Whenever it begins to take part in the frames.
  virtual void OnStart() {}   ///< Once, before the first of the next four.
  // An override of these four doesn't call the base's, which tells the engine that there is no override.
  virtual void OnFixedUpdate();     ///< Every step of the physics.
  virtual void OnUpdate();          ///< Every frame.
  virtual void OnLateUpdate();      ///< Every frame, when all `OnUpdate` and routines have run.
  virtual void OnGui();             ///< Every frame, after drawing, for what is drawn on top.
  virtual void OnParentChange() {}  ///< Its object or one above has got another parent.
  /// The app goes to the background, and before it quits; false when it comes back.
  virtual void OnPause([[maybe_unused]] bool paused) {}
  virtual void OnQuit() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  ///< Only for components that were created.

  /// Lower ones get their per-frame callbacks earlier; equal ones in the order in which they were enabled.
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
