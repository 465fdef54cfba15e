#pragma once

#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default::Test {

/// A download of a random kind, from the server of `StressTestScript`. Some are to be cancelled after a random time. All
/// of them draw from one generator, so each run makes the same choices.
class DownloadThread {
 public:
  /// The kinds from 0 on are: a file in one piece (0 and 1), a file in several pieces, a queue of files, and a queue of
  /// files in several pieces. Below zero the kind is random.
  DownloadThread(float failPossibility, int32_t lockDownloadIndex);
  DownloadThread(const DownloadThread&) = delete;
  ~DownloadThread() { Dispose(); }

  void PerformAction();  ///< Cancels the download when its time has come.
  void Dispose();        ///< Stops it. One that hasn't ended by itself has failed then.

  bool WillFail() const { return _failTime.has_value(); }
  bool Failed() const { return _isCancelled || _download->Exception(); }
  bool Finished() const { return _isCancelled || _download->IsDone(); }

  static Engine::Text Folder();  ///< Where the files go.

 private:
  DL::IDownloadDetailPtr _download;
  std::optional<double> _failTime;  // by the clock for durations
  bool _isCancelled = false;
};

}  // namespace Pivra::Impl::DL::Default::Test
