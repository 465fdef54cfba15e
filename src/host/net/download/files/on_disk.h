#pragma once

#include "engine/tasks/workers.h"

namespace Pivra::Impl::DL::Default {

class DownloadStream;

/// A place in the queue of jobs for one destination's files. The next job may start when this object is destroyed.
class DiskTurn {
 public:
  explicit DiskTurn(Engine::Text destPath);
  DiskTurn(const DiskTurn&) = delete;
  ~DiskTurn();

  Engine::Task<> Wait() const { return _before; }

 private:
  Engine::Text _destPath;
  Engine::Task<> _before;
  Engine::TaskSource<> _over;
};

/// Runs slow work on a download's files on a worker, after all earlier jobs for that destination. So a download that is
/// stopped and started again in one frame never finds the files still open. When the token has fired by then, the job
/// doesn't run.
template <class F, class T = std::invoke_result_t<F&>>
Engine::Task<T> OnDisk(Engine::Text destPath, F job, Engine::CancelToken token = {}) {
  DiskTurn turn(std::move(destPath));
  co_await turn.Wait().OnAnyThread();
  co_return co_await Engine::Workers::Run(std::move(job), std::move(token)).OnAnyThread();
}

/// Closes the stream at once, or when a write that is running returns. Later jobs for the destination wait for that;
/// the caller doesn't.
void CloseInTurn(Engine::Text destPath, std::shared_ptr<DownloadStream> stream);

/// Blocks until no job for a destination in this folder is left. What was stopped writes nothing there from then on.
void WaitForJobsIn(std::string_view folder);

}  // namespace Pivra::Impl::DL::Default
