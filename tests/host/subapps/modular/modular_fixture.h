/*
 * Sets up a BundleSubAppManager over the test's catalog and gives tests short ways to install and
 * look. Start adds the modules and starts a download, Outcome waits for its end and gives the
 * error text, and Run does both. Installed, HasMarker, Asked and Told then read the folder, the
 * server's requests and the last analytics event.
 */
#pragma once

#include "host/subapps/installations.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"
#include "host/subapps/modular/catalog_modules.h"
#include "host/subapps/modular/modular_sub_app_downloader.h"

namespace App::Main {

/// The app's own way to install: modules, over the real manager.
struct ModularTest : InstallTest {
  using ModulePtr = ISubAppDownloadModulePtr;
  using DownloadPtr = std::shared_ptr<ModularSubAppDownloader>;

  void SetUp() override {
    InstallTest::SetUp();
    manager = std::make_shared<BundleSubAppManager>();
    SubAppSystem::Configure([&](const auto& system) { SubAppSystemIOCExtensions::SetSubAppManager(system, manager); });
    SubAppDataService::SetCurrent(catalog);
  }

  /// A segment of one file, "<name>.txt".
  Model::KeyResourceModelPtr PublishSegment(const Text& name, const Text& content) {
    // For "a" the path is /a.zip and the key is default[s$a].
    return server.Publish(fmt::format("/{}.zip", name), fmt::format("default[s${}]", name), {{name + ".txt", content}});
  }

  static ModulePtr MainPart(bool hasAll = false) { return std::make_shared<SubAppMainPartDownloader>("s1", hasAll); }
  static ModulePtr Segments(std::initializer_list<Text> names) {
    return std::make_shared<SubAppSegmentsDownloader>("s1", Array<Text>(names));
  }
  static DownloadPtr Start(const std::vector<ModulePtr>& modules) {
    auto download = std::make_shared<ModularSubAppDownloader>("s1");
    // Modules go in first, since AddModule throws once the download has started.
    for (const auto& module : modules) download->AddModule(module);
    download->StartDownload();
    return download;
  }
  /// The message of what ended a download, or none.
  template <class T>
  Text Outcome(const std::shared_ptr<T>& download) {
    const ISubAppSuperDownloader& running = *download;
    EXPECT_TRUE(Becomes([&] { return running.IsDone(); }));
    // A good end gives a null Text, which tests compare with nullptr.
    return running.Exception() ? running.Exception()->Message() : nullptr;
  }
  Text Run(const std::vector<ModulePtr>& modules) { return Outcome(Start(modules)); }
  /// Stops a download when the marker has gone, and before the first file changes.
  template <class T>
  void StopAtUnpacking(const std::shared_ptr<T>& download) {
    // The download is stopped from within its own console line that mentions unzip, so it is told
    // to stop before it goes on to unpack.
    Console::MessageReceived() += [download](const Text& line, const Text&, Console::Level) {
      if (line.View().find("unzip") != std::string_view::npos) download->Stop();
    };
    // The marker must exist beforehand, or this wait would be over at once.
    EXPECT_TRUE(Becomes([&] { return !HasMarker(); }));
  }

  std::string Installed(std::string_view file) const { return Content(fmt::format("{}/{}", folder, file)); }
  bool HasMarker(const Text& segment = nullptr) const {
    return Files::FileExists(SubAppManageUtil::GetIntegrityFileName(folder, segment));
  }
  std::vector<std::string> Asked(std::string_view method = "GET") const {
    std::vector<std::string> paths;
    for (const auto& request : server.Requests(method)) paths.push_back(request.target.String());
    return paths;
  }
  /// What analytics were told at the last end.
  std::shared_ptr<Lumora::Corla::LMJsonDictionary> LastEvent() const {
    const std::string& call = shell->calls.back();
    // A recorded call is a name, a blank and a JSON text, and parsing starts at the first blank.
    // At least one call must have been recorded, since back() needs one.
    return LMJson::Deserialize(call.substr(call.find(' ')))->AsDictionary()->Get("customMap")->AsDictionary();
  }
  std::string Told(const char* key) const { return LastEvent()->Get(key)->AsString().String(); }

  std::shared_ptr<BundleSubAppManager> manager;
};

}  // namespace App::Main
