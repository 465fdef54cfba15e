#include "engine/tasks/task.h"

#include "engine/tasks/cancellation.h"
#include "engine/tasks/timers.h"

namespace Engine {
namespace {

/// Stands in the list of waiters once the task has finished.
struct Finished final : TaskState::Waiter {
  void Completed() override {}
} finished;

struct Callback final : TaskState::Waiter {
  explicit Callback(Action<> a) : action(std::move(a)) {}
  void Completed() override {
    std::unique_ptr<Callback> self(this);
    try {
      action();
    } catch (...) {
      ReportUnhandled(CurrentError());
    }
  }
  void Abandoned() override { delete this; }
  Action<> action;
};

}  // namespace

TaskState::~TaskState() {
  for (Waiter* waiter = _waiters; waiter && waiter != &finished;) std::exchange(waiter, waiter->next)->Abandoned();
}

bool TaskState::AddWaiter(Waiter& waiter) {
  Waiter* first = _waiters.load(std::memory_order_acquire);
  do {
    if (first == &finished) return false;
    waiter.next = first;
  } while (!_waiters.compare_exchange_weak(first, &waiter, std::memory_order_release, std::memory_order_acquire));
  return true;
}

void TaskState::Finish(ErrorPtr error) {
  TaskStatus status = TaskStatus::Succeeded;
  if (error) {
    bool cancelled = dynamic_cast<const OperationCanceledException*>(error.get()) != nullptr;
    status = cancelled ? TaskStatus::Cancelled : TaskStatus::Failed;
    _error = std::move(error);
  }
  _status.store(status, std::memory_order_release);
  _status.notify_all();

  Waiter* newest = _waiters.exchange(&finished, std::memory_order_acq_rel);
  Waiter* oldest = nullptr;
  while (newest) {
    Waiter* next = newest->next;
    newest->next = oldest;
    oldest = newest;
    newest = next;
  }
  while (oldest) {
    Waiter* next = oldest->next;  // a waiter may be gone once it has gone on
    oldest->Completed();
    oldest = next;
  }
}

void TaskState::Block() const { _status.wait(TaskStatus::Running, std::memory_order_acquire); }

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
  if (!state.AddWaiter(*callback)) callback->Completed();
}

void Forget(Task<> task) {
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
  auto registration = token.Register([source, token, timer] {
    Timers::Stop(timer);
    source.SetError(OperationCanceledException(token).Share());
  });
  co_await source.Get();
}

}  // namespace Engine
