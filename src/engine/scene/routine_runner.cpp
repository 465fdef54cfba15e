/*
 * Keeps the started routines in one list and drives each from wait to wait. `Start` runs a routine
 * at once up to its first wait, and `Resume` runs on those whose wait is over at the given stage.
 * A yielded routine that isn't running goes on a stack and is stepped until it ends, while one
 * that runs already is waited for. `Stop` only sets a flag; the end of `Resume` drops what is
 * over. The lists are shared without a lock.
 */
#include "engine/scene/routine_runner.h"

#include <algorithm>
#include <set>

#include "engine/core/by_hash.h"
#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/tasks/async_operation.h"

namespace Engine::RoutineRunner {
namespace {

struct Running : std::enable_shared_from_this<Running> {
  Running(Component* owner, RoutinePtr routine) : owner(owner), started(std::move(routine)) {}

  Ref<Component> owner;
  RoutinePtr started;
  std::vector<RoutinePtr> inner;  // what that one waits for, and so on
  bool stopped = false;

  // The wait:
  Stage stage = NextFrame;
  int64_t frame = 0;  // in which it began
  uint64_t sequence = 0;
  Delegate<bool()> condition;

  ByHash<Running>::Entry ofOwner{*this}, ofStarted{*this};

  bool IsOver() const { return stopped || !owner; }
  // A plain wait that began in frame 7 isn't ready before frame 8, even if `NextFrame` is resumed
  // again in frame 7. The other stages don't look at the frame. The condition comes last, so it is
  // asked only when stage and frame fit.
  bool IsReady(Stage now) const {
    return stage == now && (stage != NextFrame || Frame::Count() > frame) && (!condition || condition());
  }
};

std::vector<std::shared_ptr<Running>>& All() {
  static auto& all = *new std::vector<std::shared_ptr<Running>>();
  return all;
}

/// The routines by their owner's number, and by the address of what was started.
ByHash<Running>& Owned() {
  static auto& owned = *new ByHash<Running>();
  return owned;
}
ByHash<Running>& Started() {
  static auto& started = *new ByHash<Running>();
  return started;
}
size_t AddressOf(const IRoutine* routine) { return reinterpret_cast<size_t>(routine); }

// Knows only what was passed to `Start`: a routine that runs inside another one isn't found, nor
// is one that is over.
std::shared_ptr<Running> Find(const RoutinePtr& routine) {
  std::shared_ptr<Running> found;
  Started().Visit(AddressOf(routine.get()), [&](Running& running) {
    if (!running.IsOver()) found = running.shared_from_this();
  });
  return found;
}

std::vector<Value (*)(const Value&)>& Translations() {
  static auto& translations = *new std::vector<Value (*)(const Value&)>();
  return translations;
}

// The first translation that gives a value wins, so the order of the `AddWaits` calls counts. What
// none of them knows stays as it is.
Value WaitFor(Value yielded) {
  for (const auto translate : Translations()) {
    if (Value wait = translate(yielded)) return wait;
  }
  return yielded;
}

/// Authors would look for the reason for long. Each type is named once, since a routine may yield it in every frame.
void ReportUnknown(const TypeInfo& type) {
  static auto& reported = *new std::set<const TypeInfo*>();
  if (!reported.insert(&type).second) return;
  Console::Warning(fmt::format("A routine can't wait for a {}, so it goes on in the next frame.", type.FullName()));
}

// Gives the question that `IsReady` asks, or null when stage and frame alone decide. The end of a
// timed wait is fixed here: 0.5 seconds yielded at 10.0 end at 10.5.
Delegate<bool()> ConditionOf(const Value& wait) {
  if (wait.Is<WaitForSeconds>()) {
    return [end = Time::Now() + wait.As<WaitForSeconds>().seconds] { return Time::Now() >= end; };
  }
  if (wait.Is<WaitForRealSeconds>()) {
    return [end = Time::UnscaledNow() + wait.As<WaitForRealSeconds>().seconds] { return Time::UnscaledNow() >= end; };
  }
  if (wait.Is<std::shared_ptr<AsyncOperation>>()) {
    return [operation = wait.As<std::shared_ptr<AsyncOperation>>()] { return operation->IsDone(); };
  }
  // `Advance` lets a routine get this far only if `Find` knows it, so `other` isn't null. Sharing
  // the entry keeps its state readable after `Resume` has dropped it from the list.
  if (wait.Is<RoutinePtr>()) {
    return [other = Find(wait.As<RoutinePtr>())] { return other->IsOver(); };
  }
  if (wait && !wait.Is<WaitForEndOfFrame>() && !wait.Is<WaitForFixedStep>()) ReportUnknown(*wait.Type());
  return nullptr;
}

void Wait(Running& routine, const Value& wait) {
  static uint64_t sequence = 0;
  routine.stage = wait.Is<WaitForEndOfFrame>() ? EndOfFrame : wait.Is<WaitForFixedStep>() ? FixedStep : NextFrame;
  routine.frame = Frame::Count();
  // Grows with each wait, which lets `Resume` sort by the order in which the waits began.
  routine.sequence = ++sequence;
  routine.condition = ConditionOf(wait);
}

/// Goes on to the next wait; false at the end.
bool Advance(Running& routine) {
  // Starting and ending an inner routine costs no frame: when the outer one yields it, it is
  // pushed and stepped in the next round, and when it ends, it is popped and the outer one goes on
  // at once. Each round checks `IsOver` again, because a step may stop the routine or destroy its
  // owner.
  while (!routine.IsOver()) {
    const RoutinePtr innermost = routine.inner.empty() ? routine.started : routine.inner.back();
    if (!innermost->MoveNext()) {
      if (routine.inner.empty()) return false;
      routine.inner.pop_back();
      continue;
    }
    const Value wait = WaitFor(innermost->Current());
    if (!wait.Is<RoutinePtr>() || Find(wait.As<RoutinePtr>())) {
      Wait(routine, wait);
      return true;
    }
    routine.inner.push_back(wait.As<RoutinePtr>());
  }
  return false;
}

void Run(Running& routine) {
  // Stays false when the step throws, so a routine that fails is marked as stopped just like one
  // that has ended.
  bool waits = false;
  Guarded([&] { waits = Advance(routine); });
  if (!waits) routine.stopped = true;
}

}  // namespace

void AddWaits(Value (*translate)(const Value& yielded)) { Translations().push_back(translate); }

void Start(Component& owner, RoutinePtr routine) {
  // A copy of the pointer, since the first step may start further routines and so move the list's
  // elements. The entry is in the list and both indexes before that step, which can therefore find
  // or stop it.
  const auto running = All().emplace_back(std::make_shared<Running>(&owner, std::move(routine)));
  Owned().Add(running->ofOwner, static_cast<size_t>(owner.InstanceId()));
  Started().Add(running->ofStarted, AddressOf(running->started.get()));
  Run(*running);
}

// Removes nothing, so a routine may stop itself or others in the middle of a step. Only what was
// passed to `Start` is compared, not the inner routines.
void Stop(const Component& owner, const IRoutine* routine) {
  Owned().Visit(static_cast<size_t>(owner.InstanceId()), [&](Running& running) {
    if (!routine || running.started.get() == routine) running.stopped = true;
  });
}

void Resume(Stage stage) {
  std::vector<std::shared_ptr<Running>> ready, over;  // go last: what ends with a routine may come back here
  std::ranges::copy_if(All(), std::back_inserter(ready), [&](const auto& routine) { return routine->IsReady(stage); });
  std::ranges::sort(ready, {}, [](const auto& routine) { return routine->sequence; });
  // `ready` is a copy, so routines started during these steps don't disturb the loop. One that an
  // earlier step has stopped is still in it, but `Advance` finds it over and doesn't step it.
  for (const auto& routine : ready) Run(*routine);

  std::ranges::copy_if(All(), std::back_inserter(over), [](const auto& routine) { return routine->IsOver(); });
  std::erase_if(All(), [](const auto& routine) { return routine->IsOver(); });
}

}  // namespace Engine::RoutineRunner
