#pragma once

#include "engine/tweens/tween.h"
#include "host/story/tasks/coroutine_task.h"

namespace Lumora::Nimbra::StoryPlus {

/// Calls something later, as a task that can be paused, stopped and started again.
///
///     var bell = DeLayWantToExtenSion.InvokeRepeating(Ring, 5);
///     bell.Stop();
///
/// The three forms of each call differ in what ends the task: see `CoroutineTask`. "Realtime" ones ignore the time scale.
class DeLayWantToExtenSion {
  REFLECT()
 public:
  static CoroutineTaskPtr InvokeWaitForSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr SingleInvokeWaitForSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr DontDestoryInvokeWaitForSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr InvokeWaitForRealtimeSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr SingleInvokeWaitForRealtimeSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr DontDestoryInvokeWaitForRealtimeSeconds(float InvokeTime, Engine::Action<> action);
  static CoroutineTaskPtr InvokeWaitForEndOfFrame(Engine::Action<> action);
  static CoroutineTaskPtr SingleInvokeWaitForEndOfFrame(Engine::Action<> action);
  static CoroutineTaskPtr DontDestoryInvokeWaitForEndOfFrame(Engine::Action<> action);
  /// The first call comes in the next frame, or with `startWait` after the first interval.
  static CoroutineTaskPtr InvokeRepeating(Engine::Action<> action, float Repeattime, bool startWait = false);
  static CoroutineTaskPtr SingleInvokeRepeating(Engine::Action<> action, float Repeattime, bool startWait = false);
  static CoroutineTaskPtr DontDestoryInvokeRepeating(Engine::Action<> action, float Repeattime, bool startWait = false);

  // A call that these make can't be cancelled, and doesn't end with the component.
  static Engine::RoutinePtr DelayToDo(float delayTime, Engine::Action<> action, bool ignoreTimeScale = false);
  MARK(Extension)
  static Engine::RoutinePtr DelayToDo(Engine::Ref<Engine::Component> component, float delayTime,
                                      Engine::Action<> action, bool ignoreTimeScale = false);
};

/// Calls something later, as a routine of a component, which ends with the component's other routines.
///
///     var knock = door.InvokeWaitForSeconds(Knock, 2);
///     door.StopRoutine(knock);
class StoryBehaviourExtension {
  REFLECT()
 public:
  // Without an action nothing starts, and the result is none.
  MARK(Extension)
  static Engine::RoutinePtr InvokeWaitForSeconds(Engine::Ref<Engine::Component> component, Engine::Action<> action,
                                                 float time);
  /// Calls so many times, the first one after one interval. A negative `count` never ends.
  MARK(Extension)
  static Engine::RoutinePtr InvokeRepeatingWaitForSeconds(
      Engine::Ref<Engine::Component> component, Engine::Action<> action, float time, int32_t count = 268435455);

  MARK(Extension)
  static Engine::RoutinePtr InvokeWaitForEndOfFrame(Engine::Ref<Engine::Component> component, Engine::Action<> action);
  MARK(Extension)
  static Engine::RoutinePtr InvokeWaitForFixedUpdate(Engine::Ref<Engine::Component> component, Engine::Action<> action);
  /// Waits for whatever a routine can wait for.
  MARK(Extension)
  static Engine::RoutinePtr InvokeWaitForYieldInstruction(Engine::Ref<Engine::Component> component,
                                                          Engine::Action<> action, Engine::Value waitInstruction);
};

/// Calls something later in real time, through the tweens. One handle cancels all calls that were made with it.
///
///     var steps = tween.DelayInvoke(1, Wave).DelayInvoke(3, Leave);
///     steps.KillTween();
class MaskTweenExtension {
  REFLECT()
 public:
  class DelayInvoketTween {
    REFLECT()
   public:
    void KillTween();
    Engine::TweenPtr tween;
    bool Kill = false;  ///< Whether the calls that are still due do nothing.
  };
  using DelayInvoketTweenPtr = std::shared_ptr<DelayInvoketTween>;

  MARK(Extension)
  static DelayInvoketTweenPtr DelayInvoke(const Engine::TweenPtr& tween, float time, Engine::Action<> callback);
  MARK(Extension)
  static DelayInvoketTweenPtr DelayInvoke(const DelayInvoketTweenPtr& delayInvoketTween, float time,
                                          Engine::Action<> callback);
};

}  // namespace Lumora::Nimbra::StoryPlus
