/*
 * Ends a SimpleTask along with its parent task and brings whatever awaits it to the main thread.
 */
#include "host/services/task_util/simple_task.h"

namespace Pivra {

using namespace Engine;

SimpleTask::SimpleTask(Task<> parentTask) : _parentTask(std::move(parentTask)), _complete(std::make_shared<Event<>>()) {
  // Captures the event rather than `this`, so the callback doesn't depend on the SimpleTask's
  // lifetime.
  _parentTask.Then([complete = _complete] { (*complete)(); });
}

void SimpleTaskAwaiter::OnCompleted(Action<> continuation) const {
  MainThread::RunOrPost([st = _st, continuation = std::move(continuation)] {
    // The event is raised only once, so a continuation added after the end would never run.
    if (!st->IsDone()) st->Complete() += continuation;
    else if (continuation) continuation();
  });
}

}  // namespace Pivra
