#pragma once

#include "engine/scene/component.h"
#include "engine/ui/label.h"
#include "host/diagnostics/stress/download_thread.h"

namespace Pivra::Impl::DL::Default::Test {

/// Keeps many downloads running, cancels some of them, and counts how they end. It needs a scene of its own, with labels on
/// objects called "NC", "NF" and "NB", and a server that has the files "stress-1.bin" to "stress-4.bin":
///
///     {"type": "Pivra.Impl.DL.Default.Test.StressTestScript", "url": "http://192.168.1.5:8000", "concurrentNum": 20, "failRate": 0.3}
///
/// The key S ends the run, and G frees the assets that nobody uses.
class StressTestScript : public Engine::Component {
  REFLECT()
 public:
  static inline Engine::Text targetUrl;  ///< The `url` of the newest one.

  Engine::Text url;
  int32_t lockDownloaderIndex =
      -1;                     ///< The kind of all downloads, from 0 to 4. Each is random while this is below zero.
  int32_t concurrentNum = 0;  ///< How many downloads run at the same time; at least 1.
  float failRate = 0;         ///< The share of the downloads that are cancelled on purpose, from 0 to 1.
  int32_t numComplete = 0;
  int32_t numFailed = 0;  ///< How many downloads have failed on purpose.
  int32_t numBad = 0;     ///< How many downloads have failed without being meant to.
  bool end = false;       ///< Stops all downloads and begins no others.

 protected:
  void OnCreate() override;
  void OnUpdate() override;
  void OnDestroy() override;
  void OnQuit() override { OnDestroy(); }  // which nobody else calls when the app quits

 private:
  HIDDEN void Count(const DownloadThread& download);

  HIDDEN std::vector<std::unique_ptr<DownloadThread>> _threads;
  Engine::Ref<Engine::Label> _complete, _failed, _bad;
};

}  // namespace Pivra::Impl::DL::Default::Test
