/*
 * Gives tests an installed app to run sub-apps in, and a catalog held in memory. The fixture's
 * constructor installs the package and registers the services; after that a test writes files into
 * the app's folders, offers catalog entries as JSON and makes a sub-app the current one. The
 * catalog, the bootstrappers and the current sub-app are set through static calls, and nothing
 * here sets them back, because each test normally has a process of its own.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/files/files.h"
#include "host/base/installation.h"
#include "host/base/json/lm_json.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/cast/bootstrapper.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/services/fidi/fidi.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_cache_info_center.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "support/cheat_buttons.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/test_device.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::LMJson;
using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

using Model = BundleSubAppDataModel;
using SubAppModel = Model::SubAppModel;
using SubAppModelPtr = Model::SubAppModelPtr;

/// A catalog that a test writes as JSON.
struct TestCatalog : ISubAppDataService {
  static std::shared_ptr<TestCatalog> Install() {
    auto catalog = std::make_shared<TestCatalog>();
    SubAppDataService::SetCurrent(catalog);
    return catalog;
  }
  // The key is the id within the JSON. The JSON must yield a model, as its id is read at once.
  void Offer(const Text& json) {
    const auto model = LMJson::Deserialize(json)->To<SubAppModelPtr>();
    byId.Set(model->Id, model);
  }

  // False until the first offer.
  bool HasData() const override { return !byId.IsEmpty(); }
  bool HasServerData() const override { return HasData(); }
  int32_t FailRetryTimes() const override { return 1; }
  void SetFailRetryTimes(int32_t) override {}
  void Request() override {}
  // A test can replace `onRequest` to make a request fail or wait. By default it completes at once
  // with true, even when nothing has been offered. `Request` doesn't call it.
  Task<bool> RequestAsync() override { return onRequest(); }
  SubAppModelPtr GetData(const Text& id) const override { return byId.Get(id); }

  Dictionary<Text, SubAppModelPtr> byId;
  Delegate<Task<bool>()> onRequest = [] { return Task<bool>::Completed(true); };
};

/// An installed app, with the services that sub-apps need.
struct SubAppTest : testing::Test {
  // The members below are already constructed when this body runs, so it can use `app` and
  // `console`.
  explicit SubAppTest(std::initializer_list<std::pair<Text, Text>> package = {{"assets/corla.cfg", "[app]\n"}}) {
    app.Install("base.apk", package);
    ConsoleLog::Register();
    CheatButtons::Register();
    Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Impl::FiDi::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Cast", std::make_shared<Impl::Cast::Bootstrapper>());
    SubAppManageUtil::CheckInit();
    Cast::Default();
    console.Take();
  }
  static Text At(std::string_view path) { return fmt::format("{}/{}", SubAppManageUtil::PersistantDataPath, path); }
  static Text InPackage(std::string_view path) {
    return fmt::format("{}/{}", SubAppManageUtil::StreamingAssetDataPath, path);
  }
  static void Put(const Text& path, std::string_view content = "") {
    Files::CreateParent(path);
    Files::WriteAll(path, BytesOf(content).Span());
  }
  // A missing file gives "no file" and an empty one gives "", so a single comparison tells them
  // apart.
  static std::string Content(const Text& path) {
    return Files::FileExists(path) ? std::string(ViewOf(Files::ReadAll(path))) : "no file";
  }
  /// All that an installed sub-app must have.
  static void PutSubApp(const Text& folder, std::string_view version = "1.0.0", std::string_view revision = "0") {
    for (const char* name : {"entries.json", "catalog.json", "hotfix.dll.bytes", ".integrity"})
      Put(folder + "/" + name, "own");
    // Doubled braces are how fmt writes a single one: the defaults give
    // {"version":"1.0.0","revision":"0"}. Both values are put in unescaped, as JSON strings.
    Put(folder + "/app.version.json", fmt::format(R"({{"version":"{}","revision":"{}"}})", version, revision));
  }
  static void Run(const Text& id, SubAppLaunchArgsPtr arguments = nullptr) {
    // Without arguments the sub-app gets default ones, not null.
    if (!arguments) arguments = std::make_shared<SubAppLaunchArgs>();
    SubAppSystem::SetCurrentSubApp(std::make_shared<SubApp>(id, SubAppLaunchMode::Single, arguments, nullptr));
  }

  Installation app;
  ConsoleLines console;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
};

}  // namespace App::Main
