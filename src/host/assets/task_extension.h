#pragma once

#include <cmath>

#include "engine/tasks/cancellation.h"

namespace Lumora::Nimbra::Assets {

/// `task_extension.cs` has the same for C#.
class TaskExtension {
 public:
  /// The task's result, or a `TimeoutException` when it takes longer. The task itself goes on then.
  template <class T>
  static Engine::Task<T> TimeoutAfter(Engine::Task<T> task, double seconds) {
    const Engine::TaskSource<> ended;
    const auto end = [ended] { ended.SetResult(); };
    const Engine::CancelSource limit;
    const auto registration = limit.Token().Register(end);
    limit.CancelAfter(std::round(seconds * 1000) / 1000);
    task.Then(end);
    co_await ended.Get();
    limit.Dispose();
    if (!task.IsCompleted()) throw Engine::TimeoutException("The operation has timed out.");
    co_return co_await task;
  }
};

}  // namespace Lumora::Nimbra::Assets
