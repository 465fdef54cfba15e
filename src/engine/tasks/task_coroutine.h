/*
 * Connects `Task` to C++ coroutines. The promise is itself the task state, so returning or
 * throwing stores the outcome in it, and the final suspension publishes that and calls the
 * waiters. An awaiter is such a waiter: it lies in the awaiting coroutine's frame, joins the list
 * on suspension and resumes its coroutine when called.
 */
#pragma once

#include "engine/tasks/task.h"

/// What the compiler needs to make coroutines of `Task`. Nobody includes this but task.h.
namespace Engine {
namespace Detail {

/// Resumes the waiting coroutine on the thread that `Task` promises.
template <class T>
class TaskAwaiter final : TaskState::Waiter {
 public:
  TaskAwaiter(Task<T> task, bool anyThread) : _task(std::move(task)), _anyThread(anyThread) {}
  // The waiter list keeps this object's address, so a copy would not be the one that is called.
  TaskAwaiter(const TaskAwaiter&) = delete;

  bool await_ready() const { return _task.IsCompleted(); }
  bool await_suspend(std::coroutine_handle<> waiting) {
    _waiting = waiting;
    // Set before joining the list: from then on another thread may resume the coroutine and
    // destroy this awaiter, so nothing here touches it afterwards.
    _returnToMain = !_anyThread && MainThread::IsCurrent();
    // False when the task ended after `await_ready` had looked; the coroutine then goes on without
    // suspending.
    return _task.State().AddWaiter(*this);
  }
  T await_resume() const {
    if (const ErrorPtr& error = _task.State().Error()) error->Throw();
    if constexpr (!std::is_void_v<T>) return *_task.State().result;
  }

 private:
  void Completed() override {
    // Only a coroutine that began waiting on the main thread is sent back there; others resume on
    // the finishing thread.
    if (_returnToMain && !MainThread::IsCurrent()) MainThread::Post([waiting = _waiting] { waiting.resume(); });
    else _waiting.resume();
  }

  Task<T> _task;
  std::coroutine_handle<> _waiting;
  bool _anyThread;
  bool _returnToMain = false;
};

/// The coroutine's promise is the task's state: one allocation holds both. The running coroutine owns one reference and
/// the handles the others; the frame goes with the last.
template <class T, class Promise>
class TaskPromise : public TaskStateOf<T> {
 public:
  Task<T> get_return_object() {
    // The count starts at 1 for the running coroutine, and this makes it 2 for the returned
    // handle.
    this->Retain();
    return Task<T>(static_cast<TaskStateOf<T>*>(this));
  }
  std::suspend_never initial_suspend() const noexcept { return {}; }
  auto final_suspend() noexcept {
    struct Finisher {
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<Promise> self) const noexcept {
        TaskPromise& promise = self.promise();
        // Runs once the coroutine is suspended, because a waiter may drop the last handle. The
        // coroutine's own reference keeps the frame until `Release`; if no handle is left, that
        // takes the count from 1 to 0 and destroys the frame.
        promise.Finish(std::move(promise._thrown));
        promise.Release();
      }
      void await_resume() const noexcept {}
    };
    return Finisher{};
  }
  // Only kept here; waiters learn of it at the final suspension. Without an error it stays empty,
  // and the task counts as succeeded.
  void unhandled_exception() { _thrown = CurrentError(); }

 private:
  // The promise lies inside the coroutine frame, so the frame has to be destroyed as a whole
  // instead of deleting this object.
  void Destroy() override { std::coroutine_handle<Promise>::from_promise(static_cast<Promise&>(*this)).destroy(); }
  ErrorPtr _thrown;
};

}  // namespace Detail

struct Task<void>::promise_type : Detail::TaskPromise<void, promise_type> {
  void return_void() const noexcept {}
};

template <class T>
struct Task<T>::promise_type : Detail::TaskPromise<T, typename Task<T>::promise_type> {
  template <class U>
  void return_value(U&& result) {
    // Stored before `Finish` sets the status, so whoever sees the task as succeeded finds the
    // result.
    this->result.emplace(std::forward<U>(result));
  }
};

inline auto Task<void>::operator co_await() const { return Detail::TaskAwaiter<void>(*this, false); }
inline auto Task<void>::OnAnyThread() const { return Detail::TaskAwaiter<void>(*this, true); }
template <class T>
auto Task<T>::operator co_await() const {
  return Detail::TaskAwaiter<T>(*this, false);
}
template <class T>
auto Task<T>::OnAnyThread() const {
  return Detail::TaskAwaiter<T>(*this, true);
}

template <class T>
Task<T> Task<T>::Completed(T result) {
  TaskSource<T> source;
  source.SetResult(std::move(result));
  return source.Get();
}
template <class T>
Task<T> Task<T>::Failed(ErrorPtr error) {
  TaskSource<T> source;
  source.SetError(std::move(error));
  return source.Get();
}

}  // namespace Engine
