#include "engine/scene/routine_runner.h"

#include <algorithm>
#include <set>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/tasks/async_operation.h"

namespace Engine::RoutineRunner {
namespace {

struct Running {
  Ref<Component> owner;
  RoutinePtr started;
  std::vector<RoutinePtr> stack;  // that one, then what it waits for
  bool stopped = false;

  // The wait:
  Stage stage = NextFrame;
  int64_t frame = 0;  // in which it began
  uint64_t sequence = 0;
  Delegate<bool()> condition;

  bool IsOver() const { return stopped || !owner; }
  bool IsReady(Stage now) const {
    return stage == now && (stage != NextFrame || Frame::Count() > frame) && (!condition || condition());
  }
};

std::vector<std::shared_ptr<Running>>& All() {
  static auto& all = *new std::vector<std::shared_ptr<Running>>();
  return all;
}

/// The routines by their owner's handle and by what was started, so that nobody looks through all others.
using Entry = std::pair<const void*, std::shared_ptr<Running>>;
std::set<Entry>& Index() {
  static auto& index = *new std::set<Entry>();
  return index;
}

std::array<Entry, 2> EntriesOf(const std::shared_ptr<Running>& routine) {
  return {Entry(routine->owner.Handle().get(), routine), Entry(routine->started.get(), routine)};
}

std::vector<std::shared_ptr<Running>> With(const void* key) {
  std::vector<std::shared_ptr<Running>> found;
  for (auto next = Index().lower_bound({key, nullptr}); next != Index().end() && next->first == key; ++next)
    found.push_back(next->second);
  return found;
}

std::shared_ptr<Running> Find(const RoutinePtr& routine) {
  for (const auto& running : With(routine.get())) {
    if (!running->IsOver()) return running;
  }
  return nullptr;
}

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
  if (wait.Is<RoutinePtr>()) {
    return [other = Find(wait.As<RoutinePtr>())] { return other->IsOver(); };
  }
  return nullptr;
}

void Wait(Running& routine, const Value& wait) {
  static uint64_t sequence = 0;
  routine.stage = wait.Is<WaitForEndOfFrame>() ? EndOfFrame : wait.Is<WaitForFixedStep>() ? FixedStep : NextFrame;
  routine.frame = Frame::Count();
  routine.sequence = ++sequence;
  routine.condition = ConditionOf(wait);
}

/// Goes on to the next wait; false at the end.
bool Advance(Running& routine) {
  while (!routine.IsOver() && !routine.stack.empty()) {
    RoutinePtr innermost = routine.stack.back();
    if (!innermost->MoveNext()) {
      routine.stack.pop_back();
      continue;
    }
    Value wait = innermost->Current();
    if (!wait.Is<RoutinePtr>() || Find(wait.As<RoutinePtr>())) {
      Wait(routine, wait);
      return true;
    }
    routine.stack.push_back(wait.As<RoutinePtr>());
  }
  return false;
}

void Run(Running& routine) {
  bool waits = false;
  Guarded([&] { waits = Advance(routine); });
  if (!waits) routine.stopped = true;
}

}  // namespace

void Start(Component& owner, RoutinePtr routine) {
  auto running = std::make_shared<Running>(Running{.owner = &owner, .started = routine, .stack = {routine}});
  All().push_back(running);
  for (Entry& entry : EntriesOf(running)) Index().insert(std::move(entry));
  Run(*running);
}

void Stop(const Component& owner, const IRoutine* routine) {
  for (const auto& running : With(Ref<const Component>(&owner).Handle().get())) {
    if (!routine || running->started.get() == routine) running->stopped = true;
  }
}

void Resume(Stage stage) {
  std::vector<std::shared_ptr<Running>> ready, over;  // go last: what ends with a routine may come back here
  std::ranges::copy_if(All(), std::back_inserter(ready), [&](const auto& routine) { return routine->IsReady(stage); });
  std::ranges::sort(ready, {}, [](const auto& routine) { return routine->sequence; });
  for (const auto& routine : ready) Run(*routine);

  std::ranges::copy_if(All(), std::back_inserter(over), [](const auto& routine) { return routine->IsOver(); });
  std::erase_if(All(), [](const auto& routine) { return routine->IsOver(); });
  for (const auto& routine : over) {
    for (const Entry& entry : EntriesOf(routine)) Index().erase(entry);
  }
}

}  // namespace Engine::RoutineRunner
