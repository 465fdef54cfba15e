/*
 * Lines up the jobs for each destination as a chain of tasks. A new DiskTurn puts its own end into
 * the shared map and waits for the one that it replaces, and its destructor completes that end.
 * The map is touched only under its mutex.
 */
#include "host/net/download/files/on_disk.h"

#include <mutex>

#include "engine/core/dictionary.h"
#include "engine/files/files.h"
#include "host/net/download/files/download_stream.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

struct Lines {
  std::mutex mutex;
  Dictionary<Text, Task<>> last;  // the end of each destination's latest turn
};

Lines& AllLines() {
  // Not freed, so that turns which end while the process exits still find the mutex.
  static Lines& lines = *new Lines();
  return lines;
}

}  // namespace

DiskTurn::DiskTurn(Text destPath) : _destPath(std::move(destPath)) {
  std::lock_guard lock(AllLines().mutex);
  _before = std::exchange(AllLines().last[_destPath], _over.Get());
  if (!_before) _before = Task<>::Completed();
}

DiskTurn::~DiskTurn() {
  {
    std::lock_guard lock(AllLines().mutex);
    // A later turn may have taken the entry; removing it then would let the next job overtake that
    // turn.
    if (AllLines().last.Get(_destPath) == _over.Get()) AllLines().last.Remove(_destPath);
  }
  _over.SetResult();
}

void CloseInTurn(Text destPath, std::shared_ptr<DownloadStream> stream) {
  stream->Close();
  Forget(OnDisk(std::move(destPath), [stream] { stream->WaitUntilClosed(); }));
}

void WaitForJobsIn(std::string_view folder) {
  // Searches anew after each wait, which happens without the lock, so that jobs can leave the map.
  const auto findOne = [&]() -> Task<> {
    std::lock_guard lock(AllLines().mutex);
    for (const auto& [destPath, last] : AllLines().last) {
      if (Files::IsInside(destPath, folder)) return last;
    }
    return nullptr;
  };
  while (const Task<> job = findOne()) job.Wait();
}

}  // namespace Pivra::Impl::DL::Default
