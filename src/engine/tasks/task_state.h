#pragma once

#include <atomic>
#include <optional>

#include "engine/core/exception.h"

namespace Engine {

enum class HIDDEN TaskStatus { Running, Succeeded, Cancelled, Failed };

/// What the handles of one task share: the outcome and who waits for it. Lives in the coroutine's own frame, so a task
/// costs one allocation. Nothing here locks.
class TaskState {
 public:
  /// Waits for the task. It lies in the frame of the waiting coroutine, or on the heap for a callback.
  struct Waiter {
    virtual void Completed() = 0;
    virtual void Abandoned() {}  ///< Called when the task is freed without having finished.
    Waiter* next = nullptr;

   protected:
    ~Waiter() = default;
  };

  TaskState() = default;
  TaskState(const TaskState&) = delete;
  TaskState& operator=(const TaskState&) = delete;

  TaskStatus Status() const { return _status.load(std::memory_order_acquire); }
  const ErrorPtr& Error() const { return _error; }
  /// False when the task has finished already: the waiter isn't kept then.
  bool AddWaiter(Waiter& waiter);
  void Block() const;  ///< Stops the calling thread until the outcome is there.

  void Retain() { _references.fetch_add(1, std::memory_order_relaxed); }
  void Release() {
    if (_references.fetch_sub(1, std::memory_order_acq_rel) == 1) Destroy();
  }

  /// Claims the right to finish; the first caller gets it. Then set the outcome and call `Finish`.
  bool Claim() { return !_claimed.exchange(true, std::memory_order_acq_rel); }
  /// Sets the status and calls every waiter, in the order of waiting, inside this call.
  void Finish(ErrorPtr error);

 protected:
  virtual ~TaskState();
  virtual void Destroy() { delete this; }

 private:
  std::atomic<uint32_t> _references{1};
  std::atomic<TaskStatus> _status{TaskStatus::Running};
  std::atomic<bool> _claimed{false};
  std::atomic<Waiter*> _waiters{nullptr};
  ErrorPtr _error;
};

template <class T>
class TaskStateOf : public TaskState {
 public:
  std::optional<T> result;
};
template <>
class TaskStateOf<void> : public TaskState {};

}  // namespace Engine
