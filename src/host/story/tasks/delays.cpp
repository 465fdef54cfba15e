/*
 * Calls actions after a wait, in three ways. The `Delays` methods pack Once or Repeatedly into a
 * factory and give it to one of three CoroutineTask setters. The component extensions start Once
 * or Times directly as a routine of the component. The tween extension uses delayed tweens
 * instead, and its chained calls share a handle whose flag they read when they come due.
 */
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

namespace {

using SetTask = CoroutineTaskPtr(const CoroutineTask::Factory&, const Text&, bool);
// The setters have one signature in common, so the helpers below take one as a pointer, and each
// kind of wait is written once for all three.
constexpr SetTask* kShared = &CoroutineTask::SetCoroutineTask;
constexpr SetTask* kSingle = &CoroutineTask::SingleSetCoroutineTask;
constexpr SetTask* kKept = &CoroutineTask::DontDestorySetCoroutineTask;

// A task that survives all scenes may wait for a game that has ended.
Routine Once(Value wait, Action<> action) {
  co_yield std::move(wait);
  // Asked after the wait and not before it, since what the action belongs to can go away in the
  // meantime.
  if (action.IsAlive()) action();
}
// With an interval of 5 the calls come at 0, 5 and 10 seconds after the first step, or with
// `waitsFirst` at 5, 10 and 15. The loop yields before it tests again, so IsAlive is asked after
// each wait. Parameters come by value because the coroutine keeps them in its frame; a reference
// could dangle once it is suspended.
Routine Repeatedly(Action<> action, WaitForSeconds interval, bool waitsFirst) {
  if (waitsFirst) co_yield interval;
  for (; action.IsAlive(); co_yield interval) {
    if (action) action();
  }
}

// The names are those that the tasks bear.
CoroutineTaskPtr After(SetTask* set, float seconds, Action<> action) {
  // The factory holds copies and copies the action again into each routine, so it can be called
  // more than once, and each routine it makes waits the full time.
  return set([=] { return RoutinePtr(Once(WaitForSeconds{seconds}, action)); }, "DelayToInvokeDo", true);
}
CoroutineTaskPtr AfterReal(SetTask* set, float seconds, Action<> action) {
  return set([=] { return RoutinePtr(Once(WaitForRealSeconds{seconds}, action)); }, "DelayIgnoreTimeToDo", true);
}
CoroutineTaskPtr AtEndOfFrame(SetTask* set, Action<> action) {
  return set([=] { return RoutinePtr(Once(WaitForEndOfFrame{}, action)); }, "DelayEndOfFrame", true);
}
CoroutineTaskPtr Every(SetTask* set, Action<> action, float seconds, bool waitsFirst) {
  return set([=] { return RoutinePtr(Repeatedly(action, {seconds}, waitsFirst)); }, "RepeatDelayIe", true);
}

}  // namespace

using Delays = DeLayWantToExtenSion;

CoroutineTaskPtr Delays::InvokeWaitForSeconds(float InvokeTime, Action<> action) {
  return After(kShared, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::SingleInvokeWaitForSeconds(float InvokeTime, Action<> action) {
  return After(kSingle, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::DontDestoryInvokeWaitForSeconds(float InvokeTime, Action<> action) {
  return After(kKept, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::InvokeWaitForRealtimeSeconds(float InvokeTime, Action<> action) {
  return AfterReal(kShared, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::SingleInvokeWaitForRealtimeSeconds(float InvokeTime, Action<> action) {
  return AfterReal(kSingle, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::DontDestoryInvokeWaitForRealtimeSeconds(float InvokeTime, Action<> action) {
  return AfterReal(kKept, InvokeTime, std::move(action));
}
CoroutineTaskPtr Delays::InvokeWaitForEndOfFrame(Action<> action) { return AtEndOfFrame(kShared, std::move(action)); }
CoroutineTaskPtr Delays::SingleInvokeWaitForEndOfFrame(Action<> action) {
  return AtEndOfFrame(kSingle, std::move(action));
}
CoroutineTaskPtr Delays::DontDestoryInvokeWaitForEndOfFrame(Action<> action) {
  return AtEndOfFrame(kKept, std::move(action));
}
CoroutineTaskPtr Delays::InvokeRepeating(Action<> action, float Repeattime, bool startWait) {
  return Every(kShared, std::move(action), Repeattime, startWait);
}
CoroutineTaskPtr Delays::SingleInvokeRepeating(Action<> action, float Repeattime, bool startWait) {
  return Every(kSingle, std::move(action), Repeattime, startWait);
}
CoroutineTaskPtr Delays::DontDestoryInvokeRepeating(Action<> action, float Repeattime, bool startWait) {
  return Every(kKept, std::move(action), Repeattime, startWait);
}

// Both helpers have the same signature, so the flag picks the function and the arguments are
// written once.
RoutinePtr Delays::DelayToDo(float delayTime, Action<> action, bool ignoreTimeScale) {
  (ignoreTimeScale ? AfterReal : After)(kShared, delayTime, std::move(action));
  // Null even though the call is under way, so the result can't be used to tell whether it was
  // accepted.
  return nullptr;
}
// The component is there for the extension syntax and isn't read.
RoutinePtr Delays::DelayToDo(Ref<Component>, float delayTime, Action<> action, bool ignoreTimeScale) {
  return DelayToDo(delayTime, std::move(action), ignoreTimeScale);
}

namespace {
// With a count of 3 and an interval of 2 the calls come after 2, 4 and 6 seconds. A count of 0
// ends at once, without a wait or a call.
Routine Times(Action<> action, WaitForSeconds interval, int32_t count) {
  while (count != 0) {
    co_yield interval;
    action();
    // A negative count is left as it is, so it never reaches 0 and can't overflow however long the
    // loop runs.
    if (count > 0) --count;
  }
}
}  // namespace

RoutinePtr StoryBehaviourExtension::InvokeWaitForSeconds(Ref<Component> component, Action<> action, float time) {
  return action ? component->StartRoutine(Once(WaitForSeconds{time}, std::move(action))) : nullptr;
}
RoutinePtr StoryBehaviourExtension::InvokeRepeatingWaitForSeconds(Ref<Component> component, Action<> action, float time,
                                                                  int32_t count) {
  return action ? component->StartRoutine(Times(std::move(action), {time}, count)) : nullptr;
}
RoutinePtr StoryBehaviourExtension::InvokeWaitForEndOfFrame(Ref<Component> component, Action<> action) {
  return InvokeWaitForYieldInstruction(component, std::move(action), WaitForEndOfFrame{});
}
RoutinePtr StoryBehaviourExtension::InvokeWaitForFixedUpdate(Ref<Component> component, Action<> action) {
  return InvokeWaitForYieldInstruction(component, std::move(action), WaitForFixedStep{});
}
RoutinePtr StoryBehaviourExtension::InvokeWaitForYieldInstruction(Ref<Component> component, Action<> action,
                                                                  Value waitInstruction) {
  // Unlike the two methods above that take a time, this one still starts a routine without an
  // action, so the caller gets one that lasts as long as the wait.
  if (!action) action = [] {};
  return component->StartRoutine(Once(std::move(waitInstruction), std::move(action)));
}

void MaskTweenExtension::DelayInvoketTween::KillTween() {
  if (tween) tween->Kill();
  // `tween` holds one call at a time. Chained calls that aren't due yet find this flag when their
  // time comes.
  Kill = true;
}

MaskTweenExtension::DelayInvoketTweenPtr MaskTweenExtension::DelayInvoke(const TweenPtr&, float time,
                                                                         Action<> callback) {
  auto made = std::make_shared<DelayInvoketTween>();
  made->tween = Tweens::Delayed(time, std::move(callback), true);
  return made;
}
MaskTweenExtension::DelayInvoketTweenPtr MaskTweenExtension::DelayInvoke(const DelayInvoketTweenPtr& delayInvoketTween,
                                                                         float time, Action<> callback) {
  // The callback has to know its own tween, which doesn't exist until Delayed returns, so it gets
  // a shared cell that is filled afterwards. The cell is weak, or the tween would keep itself
  // alive through its callback.
  const auto own = std::make_shared<std::weak_ptr<Tween>>();
  *own = Tweens::Delayed(
      time,
      [own, waiting = delayInvoketTween, callback = std::move(callback)]() mutable {
        const auto handle = std::move(waiting);  // else it and its tween would keep each other
        // From here on the handle names the tween of the call that has just come due, or none if
        // that tween is already gone.
        handle->tween = own->lock();
        if (!handle->Kill && callback) callback();
      },
      true);
  // The same handle goes back, so a whole chain shares one `Kill` flag.
  return delayInvoketTween;
}

}  // namespace Lumora::Nimbra::StoryPlus
