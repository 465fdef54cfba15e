#pragma once

#include <coroutine>
#include <vector>

#include "engine/core/guarded.h"
#include "engine/core/value.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/task_state.h"

namespace Engine {

/// Work that finishes later. A function that returns one and uses `co_await` runs at once, up to its first unfinished
/// wait.
///
///     Task<Text> Fetch(Text url) {                   // parameters by value: they outlive the call
///       auto bytes = co_await Download(url);
///       co_return Unicode::Decode(ViewOf(bytes));
///     }
///
/// Awaiting something finished goes straight on. A task that finishes on the main thread resumes its waiters inside the
/// call that finishes it; one that finishes elsewhere lets the main thread's waiters go on in its next turn, and other
/// threads' waiters at once. The error arrives at the `co_await` as it was thrown. A handle may be empty: awaiting that
/// throws. Never drop a task: `Forget` it.
template <>
class [[nodiscard]] Task<void> {
 public:
  Task() noexcept = default;
  Task(std::nullptr_t) noexcept {}
  explicit Task(TaskState* state) noexcept : _state(state) {}  ///< Takes over one reference.
  Task(const Task& other) noexcept : _state(other._state) {
    if (_state) _state->Retain();
  }
  Task(Task&& other) noexcept : _state(std::exchange(other._state, nullptr)) {}
  Task& operator=(Task other) noexcept {
    std::swap(_state, other._state);
    return *this;
  }
  ~Task() {
    if (_state) _state->Release();
  }

  static Task Completed();
  static Task Failed(ErrorPtr error);

  explicit operator bool() const noexcept { return _state != nullptr; }
  TaskStatus Status() const { return State().Status(); }
  bool IsCompleted() const { return Status() != TaskStatus::Running; }
  /// The error of a failed or cancelled task, otherwise none.
  ErrorPtr Error() const { return IsCompleted() ? State().Error() : nullptr; }

  /// Blocks the calling thread until the task has ended, and throws the task's error. On the main thread, never wait
  /// for work that has to continue on the main thread: it would never end.
  void Wait() const;
  /// Calls `action` on the thread that finishes the task, inside the finishing call; at once when it is finished. An
  /// error of `action` is reported as unhandled.
  void Then(Action<> action) const;

  auto operator co_await() const;
  /// Await this in place of the task to go on on the thread that finishes it, without returning to the main thread.
  auto OnAnyThread() const;

  friend bool operator==(const Task& a, const Task& b) noexcept { return a._state == b._state; }

  struct promise_type;
  /// For sources and awaiters. Throws for an empty handle.
  TaskState& State() const {
    if (!_state) throw NullReferenceException("There is no task.");
    return *_state;
  }

 private:
  TaskState* _state = nullptr;
};

template <class T>
class [[nodiscard]] Task : public Task<void> {
 public:
  using Task<void>::Task;
  explicit Task(TaskStateOf<T>* state) noexcept : Task<void>(state) {}

  static Task Completed(T result);
  static Task Failed(ErrorPtr error);

  /// Blocks until the task has ended, and gives its result or throws its error.
  const T& Result() const {
    Wait();
    return *State().result;
  }

  auto operator co_await() const;
  auto OnAnyThread() const;

  struct promise_type;
  TaskStateOf<T>& State() const { return static_cast<TaskStateOf<T>&>(Task<void>::State()); }
};

/// Ends a task by hand. All copies stand for the same task. Only the first outcome counts; setting a second one returns
/// false.
template <class T = void>
class TaskSource {
 public:
  TaskSource() : _task(new TaskStateOf<T>()) {}

  const Task<T>& Get() const { return _task; }

  template <class U>
    requires(!std::is_void_v<T>)
  bool SetResult(U&& result) const {
    if (!_task.State().Claim()) return false;
    _task.State().result.emplace(std::forward<U>(result));
    _task.State().Finish(nullptr);
    return true;
  }
  bool SetResult() const
    requires(std::is_void_v<T>)
  {
    if (!_task.State().Claim()) return false;
    _task.State().Finish(nullptr);
    return true;
  }
  /// An `OperationCanceledException` ends the task as cancelled, any other error as failed.
  bool SetError(ErrorPtr error) const {
    if (!_task.State().Claim()) return false;
    _task.State().Finish(std::move(error));
    return true;
  }

 private:
  Task<T> _task;
};

/// Starts work whose end nobody waits for: an escaping error is reported as unhandled, on the main thread.
void Forget(Task<> task);
/// Ends when all tasks have ended. If some have failed, it fails with the error of the first of them in the list.
Task<> WhenAll(std::vector<Task<>> tasks);
/// Ends when the first of the tasks has ended, and gives its index. It doesn't fail when that task has failed.
Task<size_t> WhenAny(std::vector<Task<>> tasks);
/// Waits for this real time, whatever the game clock does. The awaiting code goes on in a later turn of the main
/// thread, never inside this call.
Task<> Delay(double seconds);
/// Goes on in the main thread's next turn.
Task<> Yield();

}  // namespace Engine

#include "engine/tasks/task_coroutine.h"
#include "engine/tasks/task_type.h"
