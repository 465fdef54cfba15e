/*
 * Creates timers, ties each to an object and drives them all from the frame and physics updates.
 * The public functions end in Add, which files an item under both its timer and its object, so
 * that RemoveTimer can find it by either. Removal only sets a mark; Pass skips marked items and
 * drops them from the list once its loop is done.
 */
#include "host/interaction/timers/timer_system.h"

#include <algorithm>

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

/// Calls an action that doesn't want to know the count.
struct Uncounted final : Action<int32_t>::Target {
  explicit Uncounted(Action<> of) : action(std::move(of)) {}
  void Call(int32_t) override { action(); }
  // Passes on the state of the wrapped action, since IsOver would otherwise not notice that its
  // code is gone.
  bool IsAlive() const override { return action.IsAlive(); }
  Action<> action;
};
Action<int32_t> WithoutCount(Action<> action) {
  if (!action) return nullptr;
  return Action<int32_t>(std::make_shared<Uncounted>(std::move(action)));
}

// Add and RemoveTimer must hash alike. Different timers may share a hash, so the visitors compare
// the timer itself too.
size_t HashOf(const SimpleTimerPtr& timer) { return std::hash<SimpleTimerPtr>()(timer); }

}  // namespace

SimpleTimerPtr TimerSystem::Timeout(float timeout, Action<> onComplete, Ref<Object> refObj) {
  return Add(SimpleTimerMode::Timeout, refObj, timeout, WithoutCount(std::move(onComplete)));
}
SimpleTimerPtr TimerSystem::Interval(float interval, Action<int32_t> onTrigger, Ref<Object> refObj) {
  return Add(SimpleTimerMode::Interval, refObj, interval, std::move(onTrigger));
}
// The 0 has no effect: SimpleTimer fires both kinds of frame loop without looking at the time.
SimpleTimerPtr TimerSystem::FrameLoop(Action<> onFrameLoop, Ref<Object> refObj) {
  return Add(SimpleTimerMode::FrameLoop, refObj, 0, WithoutCount(std::move(onFrameLoop)));
}
SimpleTimerPtr TimerSystem::FixedFrameLoop(Action<> onFrameLoop, Ref<Object> refObj) {
  return Add(SimpleTimerMode::FixedFrameLoop, refObj, 0, WithoutCount(std::move(onFrameLoop)));
}

SimpleTimerPtr TimerSystem::Timeout(const Value& refObj, float timeout, Action<> onComplete) {
  return Add(SimpleTimerMode::Timeout, refObj, timeout, WithoutCount(std::move(onComplete)));
}
SimpleTimerPtr TimerSystem::Interval(const Value& refObj, float interval, Action<int32_t> onTrigger) {
  return Add(SimpleTimerMode::Interval, refObj, interval, std::move(onTrigger));
}
SimpleTimerPtr TimerSystem::FrameLoop(const Value& refObj, Action<> onFrameLoop) {
  return Add(SimpleTimerMode::FrameLoop, refObj, 0, WithoutCount(std::move(onFrameLoop)));
}
SimpleTimerPtr TimerSystem::FixedFrameLoop(const Value& refObj, Action<> onFrameLoop) {
  return Add(SimpleTimerMode::FixedFrameLoop, refObj, 0, WithoutCount(std::move(onFrameLoop)));
}

SimpleTimerPtr TimerSystem::Add(SimpleTimerMode mode, Value refObj, float time, Action<int32_t> onTrigger) {
  const Ref<TimerSystem> system = Ins();
  if (!refObj) refObj = system->GeneralRefObj();
  auto timer = std::make_shared<SimpleTimer>(mode);
  const auto& item = system->items.emplace_back(std::make_shared<Item>(timer, std::move(refObj)));
  system->_found.Add(item->ofTimer, HashOf(timer));
  system->_found.Add(item->ofObject, item->refObject.Hash());
  timer->OnTrigger += std::move(onTrigger);
  timer->Start(time);
  return timer;
}

// Takes effect at once, even from a callback in the middle of a pass. An empty refObj removes
// nothing, not even the timers tied to the general object.
void TimerSystem::RemoveTimer(const Value& refObj) {
  if (!_instance || !refObj) return;
  _instance->_found.Visit(refObj.Hash(), [&](Item& item) { item.isRemoved |= item.refObject == refObj; });
}

// The timer itself isn't stopped: it still reads as running, but the system no longer drives it.
void TimerSystem::RemoveTimer(const SimpleTimerPtr& timer) {
  if (!_instance) return;
  _instance->_found.Visit(HashOf(timer), [&](Item& item) { item.isRemoved |= item.timer == timer; });
}

void TimerSystem::OnAwake() {
  SetName("[TimerSystem]");
  Owner()->KeepAcrossLoads();
}

/// What timers without an object are tied to. It outlives scenes.
const Ref<SceneObject>& TimerSystem::GeneralRefObj() {
  if (!_generalRefObj) {
    _generalRefObj = SceneObject::Create("TimerSystemRefObj");
    _generalRefObj->hideFlags = kHideAndDontSave;
  }
  return _generalRefObj;
}

// Both passes visit every timer; SimpleTimer ignores the step that doesn't suit its mode.
void TimerSystem::OnUpdate() { Pass(&SimpleTimer::Update); }
void TimerSystem::OnFixedUpdate() { Pass(&SimpleTimer::FixedUpdate); }

/// Callbacks may add timers, which wait for the next pass, and remove any. What is removed stays in the list until the
/// end, so that no timer is passed over or called twice.
void TimerSystem::Pass(void (SimpleTimer::*step)()) {
  // Going backwards keeps new timers out of this pass: with three items, one added by a callback
  // gets index 3, which is already behind.
  for (size_t i = items.size(); i-- > 0;) {
    // A copy, because a callback that adds a timer can move the list's storage.
    const std::shared_ptr<Item> item = items[i];
    // A time-out that fires below is only judged in the next pass, so a listener that starts it
    // again keeps it.
    item->isRemoved |= item->IsOver();
    if (!item->isRemoved) (item->timer.get()->*step)();
  }
  Items removed;  // what ends with them may add timers
  std::erase_if(items, [&](const auto& item) {
    if (item->isRemoved) removed.push_back(item);
    return item->isRemoved;
  });
}

/// A destroyed object reads as none. Listeners of hot code end with its domain.
bool TimerSystem::Item::IsOver() const {
  if (timer->Completed() || !refObject) return true;
  const auto listeners = timer->OnTrigger.Snapshot();
  // A timer without listeners goes on, and one living listener is enough to keep it.
  return listeners && !listeners->empty() && std::ranges::none_of(*listeners, &Action<int32_t>::IsAlive);
}

}  // namespace Lumora::Nimbra::Interaction
