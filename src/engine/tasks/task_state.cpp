/*
 * Keeps a task's waiters in a linked list without locks and hands them the outcome. Waiters push
 * themselves at the front until `Finish` swaps in a marker that closes the list, so each is either
 * called or told that it came too late.
 */
#include "engine/tasks/task_state.h"

#include "engine/core/assert.h"
#include "engine/tasks/cancellation.h"

namespace Engine {
namespace {

/// Stands in the list of waiters once the task has finished.
struct Finished final : TaskState::Waiter {
  void Completed() override {}
} finished;

}  // namespace

TaskState::~TaskState() {
  // Steps on before the call, since `Abandoned` may delete the waiter.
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
    // Derived errors such as `TaskCanceledException` count as cancelled too.
    bool cancelled = dynamic_cast<const OperationCanceledException*>(error.get()) != nullptr;
    status = cancelled ? TaskStatus::Cancelled : TaskStatus::Failed;
    _error = std::move(error);
  }
  // Stored after the error, with release order, so a thread that sees the new status also sees the
  // error and result.
  _status.store(status, std::memory_order_release);
  _status.notify_all();

  Waiter* newest = _waiters.exchange(&finished, std::memory_order_acq_rel);
  ENGINE_ASSERT(newest != &finished);  // A task finishes once.
  Waiter* oldest = nullptr;
  // Waiters A, B and C are linked as C, B, A; turning the links round calls A first.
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

}  // namespace Engine
