/*
 * Builds the ready-made tasks, callbacks, combinations and delays on top of `TaskSource` and the
 * waiter list of `TaskState`. Where several events may end one task, the source's claim lets the
 * first win.
 */
#include "engine/tasks/task.h"

#include "engine/tasks/cancellation.h"
#include "engine/tasks/timers.h"

namespace Engine {
namespace {

// Owns itself on the heap: it is freed after its action has run, or when the task is freed
// unfinished.
struct Callback final : TaskState::Waiter {
  explicit Callback(Action<> a) : action(std::move(a)) {}
  void Completed() override {
    std::unique_ptr<Callback> self(this);
    GuardedWork(action);
  }
  void Abandoned() override { delete this; }
  Action<> action;
};

}  // namespace

Task<> Task<>::Completed() {
  TaskSource<> source;
  source.SetResult();
  return source.Get();
}

Task<> Task<>::Failed(ErrorPtr error) {
  TaskSource<> source;
  source.SetError(std::move(error));
  return source.Get();
}

void Task<>::Wait() const {
  State().Block();
  if (const ErrorPtr& error = State().Error()) error->Throw();
}

void Task<>::Then(Action<> action) const {
  TaskState& state = State();
  auto* callback = new Callback(std::move(action));
  // A finished task doesn't keep the waiter, so it runs and frees itself here.
  if (!state.AddWaiter(*callback)) callback->Completed();
}

void Forget(Task<> task) {
  // Captures a reference, not the task: a handle inside the task's own waiter would keep an
  // unfinished task alive for good.
  task.Then([&state = task.State()] {
    ErrorPtr error = state.Error();
    if (!error) return;
    if (MainThread::IsCurrent()) ReportUnhandled(error);
    else MainThread::Post([error] { ReportUnhandled(error); });
  });
}

Task<> WhenAll(std::vector<Task<>> tasks) {
  ErrorPtr first;
  for (const Task<>& task : tasks) {
    try {
      // Waits in list order and goes on after an error. If task 2 fails before task 0 does, the
      // error of task 0 is still the one thrown.
      co_await task;
    } catch (...) {
      if (!first) first = CurrentError();
    }
  }
  if (first) first->Throw();
}

Task<size_t> WhenAny(std::vector<Task<>> tasks) {
  if (tasks.empty()) throw ArgumentException("There is no task to wait for.", "tasks");
  TaskSource<size_t> source;
  // Finished tasks call back inside `Then`, so if 1 and 2 have both ended already, the result is
  // 1.
  for (size_t i = 0; i < tasks.size(); ++i) tasks[i].Then([source, i] { source.SetResult(i); });
  return source.Get();
}

Task<> Yield() {
  TaskSource<> source;
  MainThread::Post([source] { source.SetResult(); });
  return source.Get();
}

Task<> Delay(double seconds) { return Delay(seconds, {}); }

Task<> Delay(double seconds, CancelToken token) {
  TaskSource<> source;
  uint64_t timer = Timers::Start(seconds, [source] { MainThread::Post([source] { source.SetResult(); }); });
  // Lives in the coroutine's frame until the wait is over, then unregisters. If the timer has
  // posted already, whichever outcome is set first counts.
  auto registration = token.Register([source, token, timer] {
    Timers::Stop(timer);
    source.SetError(OperationCanceledException(token).Share());
  });
  co_await source.Get();
}

}  // namespace Engine
