#include "engine/scene/routine_runner.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/frame.h"
#include "engine/tasks/async_operation.h"

namespace Engine::RoutineRunner {
namespace {

struct Running {
  Ref<Component> owner;
  std::vector<RoutinePtr> stack;  // the started one, then what it waits for
  bool stopped = false;

  // The wait:
  int64_t sinceFrame = 0;
  uint64_t sequence = 0;
  double until = 0;
  bool endOfFrame = false;
  std::shared_ptr<AsyncOperation> operation;

  bool IsReady() const {
    return Frame::Count() > sinceFrame && Time::Now() >= until && (!operation || operation->IsDone());
  }
};

std::vector<std::shared_ptr<Running>>& All() {
  static auto& all = *new std::vector<std::shared_ptr<Running>>();
  return all;
}

void Wait(Running& routine, const Value& wait) {
  static uint64_t sequence = 0;
  routine.sinceFrame = Frame::Count();
  routine.sequence = ++sequence;
  routine.endOfFrame = wait.Is<WaitForEndOfFrame>();
  routine.until = wait.Is<WaitForSeconds>() ? Time::Now() + wait.As<WaitForSeconds>().seconds : 0;
  routine.operation =
      wait.Is<std::shared_ptr<AsyncOperation>>() ? wait.As<std::shared_ptr<AsyncOperation>>() : nullptr;
}

void Advance(Running& routine) {
  try {
    while (!routine.stopped && !routine.stack.empty()) {
      RoutinePtr innermost = routine.stack.back();
      if (!innermost->MoveNext()) {
        routine.stack.pop_back();
        continue;
      }
      Value wait = innermost->Current();
      if (!wait.Is<RoutinePtr>()) return Wait(routine, wait);
      routine.stack.push_back(wait.As<RoutinePtr>());
    }
  } catch (...) {
    Console::Exception();
  }
  routine.stopped = true;
}

void Resume(std::vector<std::shared_ptr<Running>> ready) {
  for (const auto& routine : ready) {
    if (!routine->stopped && routine->owner) Advance(*routine);
  }
  std::erase_if(All(), [](const auto& routine) { return routine->stopped || !routine->owner; });
}

}  // namespace

void Start(Component& owner, RoutinePtr routine) {
  auto running = std::make_shared<Running>(Running{.owner = &owner, .stack = {std::move(routine)}});
  All().push_back(running);
  Advance(*running);
}

void Stop(const Component& owner, const IRoutine* routine) {
  for (const auto& running : All()) {
    if (running->owner.Get() == &owner && (!routine || running->stack.front().get() == routine)) running->stopped = true;
  }
}

void ResumeFrame() {
  std::vector<std::shared_ptr<Running>> ready;
  std::ranges::copy_if(All(), std::back_inserter(ready),
                       [](const auto& routine) { return !routine->endOfFrame && routine->IsReady(); });
  Resume(std::move(ready));
}

void ResumeEndOfFrame() {
  std::vector<std::shared_ptr<Running>> ready;
  std::ranges::copy_if(All(), std::back_inserter(ready), [](const auto& routine) { return routine->endOfFrame; });
  std::ranges::sort(ready, {}, [](const auto& routine) { return routine->sequence; });
  Resume(std::move(ready));
}

}  // namespace Engine::RoutineRunner
