#pragma once

#include "engine/tasks/cancellation.h"
#include "engine/tasks/task.h"

/// Threads for work that may block: files, archives, digests. A thread is added when all are busy, so one blocked job
/// never holds up another. The main thread and that of the sounds go before them.
///
///     Bytes content = co_await Workers::Run([path] { return Files::ReadAll(path); });
namespace Engine::Workers {

void Post(Action<> job);  ///< Runs `job` on a worker. If `job` throws, the error is reported as unhandled.
/// The same for a job that needs the processor and much memory, such as decoding a picture. Only as many of these run at a
/// time as there are fast cores, less one for the frames.
void PostComputation(Action<> job);

/// `co_await Workers::Enter{}` lets a coroutine go on on a worker.
struct Enter : std::suspend_always {
  void await_suspend(std::coroutine_handle<> waiting) const {
    Post([waiting] { waiting.resume(); });
  }
};

/// Runs `job` on a worker and gives its result or error. If the token fires before the job starts, the job is never
/// run.
template <class F, class T = std::invoke_result_t<F&>>
Task<T> Run(F job, CancelToken token = {}, void (*post)(Action<>) = &Post) {
  TaskSource<T> source;
  post([source, job = std::move(job), token = std::move(token)]() mutable {
    try {
      token.ThrowIfCancellationRequested();
      if constexpr (std::is_void_v<T>) {
        job();
        source.SetResult();
      } else {
        source.SetResult(job());
      }
    } catch (...) {
      source.SetError(CurrentError());
    }
  });
  return source.Get();
}

/// The same through `PostComputation`.
template <class F>
auto Compute(F job) {
  return Run(std::move(job), {}, &PostComputation);
}

}  // namespace Engine::Workers
