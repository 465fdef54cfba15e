#pragma once

#include "engine/tasks/cancellation.h"

namespace Engine {

/// Thrown in whoever awaits something that was given up.
class TaskCanceledException : public ErrorOf<TaskCanceledException, OperationCanceledException> {
  REFLECT(name("System.Threading.Tasks.TaskCanceledException"))
 public:
  explicit TaskCanceledException(CancelToken token = {}) : ErrorOf(std::move(token), "A task was canceled.") {}
};

}  // namespace Engine
