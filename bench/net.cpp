#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/application/app.h"
#include "engine/files/digest.h"
#include "frames.h"
#include "host/net/cache/items/default_cache_item_factory.h"
#include "host/net/cache/nimbra_caching.h"
#include "host/net/cache/url_caching.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/dl/dl.h"
#include "support/csharp.h"
#include "support/web_server.h"

/// Downloads over loopback beside curl's, while frames run at 60 Hz.
namespace Engine {
namespace {

using Pivra::DL;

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

/// Fetches 1,000 files of 4 KiB into an empty URL cache, with its default queue, and asks for the next whenever one
/// ends; `ratio` compares with `curl --parallel`.
void ThousandSmallFiles(benchmark::State& state) {
  using namespace Lumora::Nimbra::Caching;
  constexpr size_t kFiles = 1000, kOutstanding = 24;
  static const TemporaryFolder data;
  App::Configure({.data = data.Path()});
  NimbraCaching::Intiailize(std::make_shared<DefaultCacheItemFactory>());
  const Text objects = NimbraCaching::GetPoolPath(NimbraCaching::DEFAULT_POOL_NAME) + "/objects";
  WebServer server;
  server.Serve("/small", {.body = Noise(4096), .eTag = "\"1\""});

  Frames frames;
  static size_t number = 0;  // never the same again: the pool remembers URLs
  auto fetchUpTo = [&](size_t last) -> Task<> {
    while (number < last) {
      const auto detail = UrlCaching::GetFile(server.Url(fmt::format("/small?{}.png", ++number)));
      co_await detail;
      if (detail->Exception()) state.SkipWithError(detail->Exception()->what());
    }
  };
  // Nothing is deleted before the end: a file system is slow to make files where it has just removed thousands.
  auto newFolder = [] {
    static int count = 0;
    return data / std::to_string(++count);
  };
  auto ours = [&] {
    auto start = [&, last = number + kFiles] {
      for (size_t i = 0; i < kOutstanding; ++i) Forget(fetchUpTo(last));
    };
    frames.Run(start, [] { return UrlCachingQueue::queue.empty(); });
    return std::shared_ptr<void>(nullptr, [&](void*) { Files::Move(objects, newFolder(), false); });
  };
  auto theirs = [&] {
    const Text folder = newFolder();
    Files::CreateDirectories(folder);
    const std::string printed =
        OutputOf(fmt::format("curl -sf --no-progress-meter --parallel -o '{}/#1.png' '{}' && echo done", folder,
                             server.Url(fmt::format("/small?[1-{}].png", kFiles))));
    if (!printed.starts_with("done")) state.SkipWithError("curl failed.");
    return folder;
  };
  Compare(state, ours, theirs);
  state.counters["longest_stall_ms"] = frames.LongestStallMs();
}
BENCHMARK(ThousandSmallFiles)->Iterations(9)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
