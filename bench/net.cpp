#include <fstream>
#include <thread>

#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/core/clock.h"
#include "engine/files/digest.h"
#include "engine/scene/frame.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/dl/dl.h"
#include "support/csharp.h"
#include "support/web_server.h"

/// Downloads over loopback beside curl's, while frames run at 60 Hz.
namespace Engine {
namespace {

using Pivra::DL;

/// The app's main thread, with a watch on everything that it does.
class Frames {
 public:
  /// Calls `start`, and runs frames until `isDone`.
  void Run(const auto& start, const auto& isDone) {
    Watch(start);
    for (auto next = std::chrono::steady_clock::now(); !isDone();) {
      std::this_thread::sleep_until(next += std::chrono::microseconds(1'000'000 / 60));
      Watch([] { Frame::Step(1 / 60.f); });
    }
  }
  double LongestStallMs() const { return _longestStall; }

 private:
  void Watch(const auto& work) {
    const double start = Clock::Milliseconds();
    work();
    _longestStall = std::max(_longestStall, Clock::Milliseconds() - start);
  }

  double _longestStall = 0;
};

/// How far the resident memory has ever been above what it was when this was made.
class ExtraMemory {
 public:
  ExtraMemory() {
    std::ofstream("/proc/self/clear_refs") << "5";  // forgets the peak so far
    _before = PeakMb();
  }
  double Mb() const { return PeakMb() - _before; }

 private:
  static double PeakMb() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word && word != "VmHWM:";) continue;
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
  }

  double _before;
};

/// `ratio` compares with `curl -o` followed by `md5sum`.
void OneGigabyte(benchmark::State& state) {
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  const Text body = Noise(size_t{1} << 30);
  const Text md5 =
      Digest::Hex(Digest::Of(Digest::Kind::Md5, {reinterpret_cast<const uint8_t*>(body.CString()), 1 << 30}));
  WebServer server;
  server.Serve("/big", {.body = body, .eTag = "\"1\""});
  const Text url = server.Url("/big");

  Frames frames;
  const ExtraMemory memory;
  auto ours = [&] {
    auto folder = std::make_unique<TemporaryFolder>();
    auto options = std::make_shared<DL::ComplexDownloadOptions>("md5", md5, true);
    DL::IDownloadDetailPtr download;
    frames.Run([&] { download = DL::DownloadFile(url, *folder / "big", options); }, [&] { return download->IsDone(); });
    if (download->Exception()) state.SkipWithError(download->Exception()->what());
    return folder;
  };
  auto theirs = [&] {
    auto folder = std::make_unique<TemporaryFolder>();
    const std::string printed = OutputOf(fmt::format("curl -sf -o {0} {1} && md5sum {0}", *folder / "big", url));
    if (!printed.starts_with(md5.View())) state.SkipWithError("curl got another file.");
    return folder;
  };
  Compare(state, ours, theirs);
  state.counters["extra_mb"] = memory.Mb();
  state.counters["longest_stall_ms"] = frames.LongestStallMs();
}
BENCHMARK(OneGigabyte)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
