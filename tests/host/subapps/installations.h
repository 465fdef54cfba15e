#pragma once

#include "engine/tasks/manual_clock.h"
#include "host/net/download/bootstrapper.h"
#include "host/services/request/request.h"
#include "host/subapps/install/bundle_sub_app_downloader.h"
#include "host/subapps/package_server.h"
#include "host/subapps/sub_apps.h"
#include "support/small_disk.h"
#include "support/turns.h"

namespace App::Main {

using Status = DL::DownloadStatus;

/// Remembers what the native shell is asked, and knows the region.
struct TestShell : Request::IOpenProtocolRequestManager {
  Request::ProtocolReply Invoke(const Text& path, const Value& payload) override {
    if (path == "base/getCountry") return {true, LMJson::Deserialize("\"CN\"")};
    calls.push_back(path + " " + LMJson::Serialize(payload));
    return {true};
  }
  std::vector<std::string> calls;
};

/// A server with one sub-app, "s1", whose main archive has all that it needs, and what installs it.
struct InstallTest : SubAppTest {
  using SubAppTest::SubAppTest;
  void SetUp() override {
    clock.emplace();
    Prepare();
  }
  void Prepare() {
    Bootstrapper::AddBootstrapper("DL", std::make_shared<Impl::DL::Bootstrapper>());
    RegisterModule("Request");
    Request::SetInstance(std::shared_ptr<Request::IOpenProtocolRequestManager>(shell));
    offered->Id = "s1";
    offered->VersionCode = "1.0.0";
    PublishMain("1.0.0", "one");
    offered->CodeResource = server.Publish("/code.zip", {{"hotfix.dll.bytes", "code one"}});
    catalog->byId.Set("s1", offered);
  }
  void PublishMain(const Text& version, const Text& content) {
    offered->DefaultResource = server.Publish(
        "/main.zip", {{"entries.json", "[]"},
                      {"catalog.json", "{}"},
                      {"app.version.json", R"({"version":")" + version + "\"}"},
                      {"res/a", content}});
  }

  /// From now on, the disk has no room for the main archive. Workers that have been started by then see the old disk.
  bool FillDisk() {
    PublishMain("1.0.0", Noise(200'000));
    const Text place = SubAppManageUtil::ArchivesFolder();
    Files::CreateDirectories(place);
    return MountSmallDisk(place);
  }

  std::shared_ptr<BundleSubAppDownloader> NewDownload(SegmentsDownloadPolicy policy = SegmentsDownloadPolicy::None) {
    return std::make_shared<BundleSubAppDownloader>(nullptr, "s1", folder, policy);
  }
  /// Turns and time pass until it is done.
  template <class T>
  Task<T> Finished(Task<T> task) {
    EXPECT_TRUE(Becomes([&] { return task.IsCompleted(); }));
    return task;
  }
  /// "Success", or "Failed: [DataEmpty] …".
  std::string Install(std::shared_ptr<BundleSubAppDownloader> download = nullptr) {
    if (!download) download = NewDownload();
    Finished(download->StartDownload()).Wait();
    const Text status = Value(download->Status()).ToText();
    return download->Exception() ? status + ": " + download->Exception()->Message() : status.String();
  }

  static std::vector<std::string> Names(const Text& place) {
    std::vector<std::string> names;
    if (!Files::DirectoryExists(place)) return names;
    for (const auto& entry : Files::List(place, true)) {
      if (!entry.isDirectory) names.emplace_back(entry.path.View().substr(place.Length() + 1));
    }
    return names;
  }
  Text Record() const { return Content(folder + "/download_cache.dat"); }

  std::optional<ManualClock> clock;  ///< From `SetUp` on.
  PackageServer server;
  const std::shared_ptr<TestShell> shell = std::make_shared<TestShell>();
  const std::shared_ptr<TestCatalog> catalog = TestCatalog::Install();
  const SubAppModelPtr offered = std::make_shared<SubAppModel>();
  const Text folder = At("subapp/s1");
  const Text archives = Engine::App::TemporaryCachePath() + "/dl_temp/s1";
};

}  // namespace App::Main
