/*
 * Times the installation of one archive from a local web server, beside command-line tools that
 * fetch, check and unpack it. The setup builds the archive, hashes it, and puts its address, hash
 * and size into the model of the current catalog. Our download runs inside a frame loop, so that
 * the longest stall can be reported as well, and each run on either side works in a folder of its
 * own.
 */
#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/application/app.h"
#include "engine/files/digest.h"
#include "frames.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/install/bundle_sub_app_downloader.h"
#include "support/csharp.h"
#include "support/make_archive.h"
#include "support/test_device.h"
#include "support/web_server.h"

namespace Engine {
namespace {

using namespace ::App::Main;
using Model = BundleSubAppDataModel;

/// Knows one sub-app.
struct OneSubApp : ISubAppDataService {
  bool HasData() const override { return true; }
  bool HasServerData() const override { return true; }
  int32_t FailRetryTimes() const override { return 1; }
  void SetFailRetryTimes(int32_t) override {}
  void Request() override {}
  Task<bool> RequestAsync() override { return Task<bool>::Completed(true); }
  // Gives the same model whatever is asked for, so the "s1" of the download needs no entry.
  Model::SubAppModelPtr GetData(const Text&) const override { return model; }
  // The pointer is fixed, but not what it points to: Install fills in the resource after the
  // catalog is made.
  const Model::SubAppModelPtr model = std::make_shared<Model::SubAppModel>();
};

/// Installs a game of 200 MB in 5,000 files; `ratio` compares with `curl`, `md5sum` and `unzip` one after another.
void Install(benchmark::State& state) {
  constexpr int kFiles = 5000, kFileSize = 40'000;
  const TemporaryFolder data;
  App::Configure({.data = data.Path()});
  Pivra::Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Pivra::Impl::FiDi::Bootstrapper>());
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  TestDevice::Install();
  SubAppManageUtil::CheckInit();

  std::vector<std::pair<Text, Text>> files;
  for (int i = 0; i < kFiles; ++i) {
    // Each of 50 folders gets 100 files, and each file has its own seed: file 120 is res/20/120
    // with seed 121.
    files.emplace_back(fmt::format("res/{}/{}", i % 50, i), Noise(kFileSize, static_cast<uint32_t>(i) + 1));
  }
  MakeArchive(data / "archive", files);
  // Drops the 200 MB of sources before anything is measured. From here on only the archive is
  // needed.
  files = {};
  const Bytes archive = Files::ReadAll(data / "archive");
  const Text md5 = Digest::Hex(Digest::Of(Digest::Kind::Md5, archive.Span()).Span());
  WebServer server;
  // The body is a view of the archive, which is declared before the server and therefore outlives
  // it.
  server.Serve("/game.zip", {.body = ViewOf(archive)});
  const Text url = server.Url("/game.zip");
  const auto catalog = std::make_shared<OneSubApp>();
  auto& resource = catalog->model->DefaultResource = std::make_shared<Model::ResourceModel>();
  resource->FileHash = md5;
  resource->FileSize = static_cast<int64_t>(archive.Length());
  resource->DownloadUrls = {url};
  SubAppDataService::SetCurrent(catalog);

  Frames frames;
  const ExtraMemory memory;
  auto ours = [&] {
    auto folder = std::make_unique<TemporaryFolder>();
    const auto download = std::make_shared<BundleSubAppDownloader>(nullptr, "s1", *folder / "game", false);
    // The task lives outside both functions below, as the first assigns it and the second asks
    // whether it has completed.
    Task<> run;
    frames.Run([&] { run = download->StartDownload(); }, [&] { return run.IsCompleted(); });
    if (download->Exception()) state.SkipWithError(download->Exception()->what());
    return folder;
  };
  auto theirs = [&] {
    auto folder = std::make_unique<TemporaryFolder>();
    // Each step runs only if the one before succeeds. Of the three, md5sum is the one that prints,
    // so a failed curl leaves the output empty, and the check of its beginning below reports that.
    const std::string printed = OutputOf(fmt::format(
        "curl -sf -o {0} {1} && md5sum {0} && unzip -qo {0} -d {2}", *folder / "archive", url, *folder / "game"));
    if (!printed.starts_with(md5.View())) state.SkipWithError("curl got another file.");
    return folder;
  };
  Compare(state, ours, theirs);
  state.counters["extra_mb"] = memory.Mb();
  state.counters["longest_stall_ms"] = frames.LongestStallMs();
}
BENCHMARK(Install)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
