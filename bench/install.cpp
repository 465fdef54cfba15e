#include <benchmark/benchmark.h>

#include "compare.h"
#include "engine/application/app.h"
#include "engine/files/digest.h"
#include "frames.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/fidi/file_directory_provider.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"
#include "host/subapps/modular/factories.h"
#include "support/console_log.h"
#include "support/csharp.h"
#include "support/web_server.h"

/// Installs a sub-app over loopback, beside the tools that anybody would do it with, while frames run at 60 Hz.
namespace App::Main {
namespace {

using namespace Engine;
using Model = BundleSubAppDataModel;

constexpr int kFiles = 5000;
constexpr size_t kFileSize = 40'000;

/// The same sub-app under every id.
struct Catalog : ISubAppDataService {
  bool HasData() const override { return true; }
  bool HasServerData() const override { return true; }
  int32_t FailRetryTimes() const override { return 0; }
  void SetFailRetryTimes(int32_t) override {}
  void Request() override {}
  Task<bool> RequestAsync() override { return Task<bool>::Completed(true); }
  Model::SubAppModelPtr GetData(const Text&) const override { return offered; }
  Model::SubAppModelPtr offered = std::make_shared<Model::SubAppModel>();
};

Text MakeArchive(const TemporaryFolder& folder) {
  Files::CreateDirectories(folder / "content");
  for (int i = 0; i < kFiles; ++i) {
    const Text content = Noise(kFileSize, static_cast<uint32_t>(i));
    const Text path = folder / fmt::format("content/{}/{}", i % 50, i);
    Files::CreateParent(path);
    Files::Open(path, Files::Mode::Create, Files::Access::Write)->Write(BytesOf(content).Span());
  }
  OutputOf(fmt::format("cd {}/content && zip -qr ../archive.zip .", folder.Path()));
  return ViewOf(Files::ReadAll(folder / "archive.zip"));
}

/// 200 MB in 5,000 files. `ratio` compares with `curl`, `md5sum` and `unzip`, one after another.
void SubAppOf200Megabytes(benchmark::State& state) {
  static const TemporaryFolder data;
  Engine::App::Configure({.data = data.Path()});
  Console::SetOutput([](const Console::Line&) {});  // each run would write a page
  ConsoleLog::Register();
  RegisterModule("Request");
  RegisterModule("FiDi");
  Pivra::FiDi::SetInstance(std::make_shared<Pivra::Impl::FiDi::Default::FileDirectoryProvider>());
  Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Pivra::Impl::DL::Bootstrapper>());
  SubAppManageUtil::CheckInit();
  SubAppSystem::Configure([](const auto& shell) {
    SubAppSystemIOCExtensions::SetSubAppManager(shell, std::make_shared<BundleSubAppManager>());
  });
  const auto catalog = std::make_shared<Catalog>();
  SubAppDataService::SetCurrent(catalog);

  WebServer server;
  const Text archive = MakeArchive(TemporaryFolder());
  const std::span bytes(reinterpret_cast<const uint8_t*>(archive.CString()), archive.Length());
  server.Serve("/game.zip", {.body = archive, .eTag = "\"1\""});
  const auto resource = catalog->offered->DefaultResource = std::make_shared<Model::ResourceModel>();
  resource->FileHash = Digest::Hex(Digest::Of(Digest::Kind::Md5, bytes).Span());
  resource->FileSize = static_cast<int64_t>(archive.Length());
  resource->DownloadUrls = {server.Url("/game.zip")};

  Frames frames;
  const ExtraMemory memory;
  ModularSuperDownloaderFactory factory;
  static int count = 0;  // nothing is deleted before the end, so that neither pays for it
  const auto ours = [&] {
    ISubAppSuperDownloaderPtr download;
    const auto options = DownloadOptions::ForSubApp(fmt::format("s{}", ++count));
    frames.Run([&] { download = factory.CreateDownloader(options); }, [&] { return download->IsDone(); });
    if (download->Exception()) state.SkipWithError(download->Exception()->what());
    return 0;
  };
  const auto theirs = [&] {
    const Text folder = data / fmt::format("theirs{}", ++count);
    Files::CreateDirectories(folder);
    OutputOf(fmt::format("cd {} && curl -sf -o game.zip {} && md5sum game.zip && unzip -q game.zip && rm game.zip",
                         folder, server.Url("/game.zip")));
    return 0;
  };
  Compare(state, ours, theirs);
  state.counters["extra_mb"] = memory.Mb();
  state.counters["longest_stall_ms"] = frames.LongestStallMs();
}
BENCHMARK(SubAppOf200Megabytes)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace App::Main
