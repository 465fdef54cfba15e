#pragma once

#include "engine/tasks/workers.h"

namespace Pivra::Impl::DL::Default {

class DownloadStream;

/// A place in the line of those who work on one destination. It is left with this object.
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

/// Runs slow work on a download's files on a worker, after all that was asked for earlier for that destination. So a
/// download that is stopped and started again in one frame never meets its predecessor's open files. With a token that
/// has fired by then, the job doesn't run.
template <class F, class T = std::invoke_result_t<F&>>
Engine::Task<T> OnDisk(Engine::Text destPath, F job, Engine::CancelToken token = {}) {
  DiskTurn turn(std::move(destPath));
  co_await turn.Wait().OnAnyThread();
  co_return co_await Engine::Workers::Run(std::move(job), std::move(token)).OnAnyThread();
}

/// Closes it at once, or when a write that is under way returns. The caller doesn't wait for that; later turns do.
void CloseInTurn(Engine::Text destPath, std::shared_ptr<DownloadStream> stream);

}  // namespace Pivra::Impl::DL::Default
