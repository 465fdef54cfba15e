/*
 * Checks the state that AppGlobal keeps across starts, the rule for which sub-app counts as the
 * root, and the life of the singletons and texts offered to sub-apps. The tests write the
 * configuration and the saved region first, then run Initialize and Startup in that order, and
 * read the results back from the region, the crash tags and the console.
 */
#include "host/launch/switching/app_global.h"

#include "engine/hot/guest.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/crash/crash_reporter.h"
#include "host/launch/switching/conductor.h"
#include "host/launch/switching/host_app.h"
#include "host/launch/switching/localization.h"
#include "support/cheat_buttons.h"
#include "support/test_device.h"

namespace App::Main {
namespace {

using Lumora::Corla::CorlaCfg;

// The fixture is itself the receiver of the crash reporter's tags, so that a test can look them up
// in a map.
struct AppGlobalTest : HostApp, Lumora::Corla::ICrashReportInfoSetter {
  AppGlobalTest() {
    CheatButtons::Register();
    RegisterModule("Res");
    TestDevice::Install();
    // The empty owner makes this a pointer that does not own the fixture. An owning one would
    // delete an object that the test framework deletes as well.
    Lumora::Corla::CrashReporter::SetInfoSetter({std::shared_ptr<void>(), this});
  }
  void SetCustomInfo(const Text& key, const Text& value) override { tags[key.String()] = value.String(); }
  std::map<std::string, std::string> tags;
};

TEST_F(AppGlobalTest, RemembersTheVersionThatRanBefore) {
  const auto region = (*Pivra::Save::Regions())[".nimbra"];
  region->StringValue()["lastVersion"] = Text("1.0");
  region->StringValue()["lastVersionData"] = Text("0.9");
  CorlaCfg::App().Raw()["version"] = "1.1";
  AppGlobal::Initialize();
  AppGlobal::Startup();
  // The second Startup must not move the versions again. The first one shifts 1.0 into
  // lastVersionData and stores 1.1 as lastVersion; another shift would leave 1.1 in both and lose
  // the version that ran before.
  AppGlobal::Startup();
  EXPECT_EQ(region->StringValue()["lastVersion"].Get(), "1.1");
  EXPECT_EQ(region->StringValue()["lastVersionData"].Get(), "1.0");
  EXPECT_EQ(tags["LastVer"], "1.0");
  EXPECT_EQ(tags["Lang"], "zh");
  EXPECT_FALSE(Pivra::Log::GlobalEnabled());
  EXPECT_THAT(console.Take(), testing::Contains("Info: release debug:False"));
}

TEST_F(AppGlobalTest, AFreshInstallHasNoEarlierVersion) {
  CorlaCfg::App().Raw()["version"] = "1.1";
  AppGlobal::Initialize();
  AppGlobal::Startup();
  EXPECT_EQ(AppGlobal::DataSave()->StringValue()["lastVersion"].Get(), "1.1");
  EXPECT_EQ(AppGlobal::DataSave()->StringValue()["lastVersionData"].Get(), "");
  // With no version saved, the tag is left out altogether instead of being sent empty.
  EXPECT_FALSE(tags.contains("LastVer"));
}

TEST_F(AppGlobalTest, KnowsTheSubAppThatTheAppBeginsWith) {
  EXPECT_FALSE(AppGlobal::IsRootSubApp());
  CorlaCfg::App().Raw()["code_name"] = "story";
  const struct {
    const char *project, *id;
    // The code name is "story" throughout. It makes "story" the root for project "x" but not for
    // "sample", while "main" and "__dev__" count as root without matching it.
    bool isRoot;
  } kCases[] = {{"x", "story", true},
                {"sample", "story", false},
                {"x", "main", true},
                {"x", "__dev__", true},
                {"x", "game", false}};
  for (const auto& [project, id, isRoot] : kCases) {
    CorlaCfg::App().Raw()["project_code"] = project;
    Enter(id);
    EXPECT_EQ(AppGlobal::IsRootSubApp(), isRoot) << project << " " << id;
  }
}

TEST_F(AppGlobalTest, OffersSubAppsTheirTextsAndSingletons) {
  struct Texts : ILocalizable {
    Text DebugName() const override { return "texts"; }
    Text GetText(const Text& id, const Text& language) override {
      // A null language means that the caller named none. It is made visible as "any", so the test
      // can tell it from a language that was passed on.
      return id + "-" + (language == nullptr ? "any" : language);
    }
    void Dispose() override { isDisposed = true; }
    bool isDisposed = false;
  };
  // Until a source of texts is set, the id itself comes back.
  EXPECT_EQ(LocalizationManager::GetText("hello"), "hello");
  const auto texts = std::make_shared<Texts>();
  LocalizationManager::Init(texts);
  EXPECT_EQ(LocalizationManager::GetText("hello"), "hello-any");
  EXPECT_EQ(LocalizationManager::GetText("hello", "en"), "hello-en");
  LocalizationManager::ClearUp();
  EXPECT_TRUE(texts->isDisposed);
  EXPECT_FALSE(LocalizationManager::Current());

  const Ref<Conductor> conductor = Conductor::Instance();
  EXPECT_EQ(conductor->Name(), "[App.Main.Conductor]");
  EXPECT_EQ(Conductor::Instance(), conductor);
  // Destroying the owner takes the component with it, and the next call to Instance has to make a
  // new one instead of handing out the dead reference.
  DestroyNow(conductor->Owner());
  EXPECT_TRUE(Conductor::Instance());

  const auto plugins = PluginInitilizer::Instance();
  EXPECT_EQ(PluginInitilizer::Instance(), plugins);
  // Dispose must also make the class let go of the instance, or the next caller would get a
  // disposed object.
  plugins->Dispose();
  EXPECT_NE(PluginInitilizer::Instance(), plugins);
}

TEST_F(AppGlobalTest, OffersHotCodeSingletonsToo) {
  Guest guest(CompileGuestFiles("tests/host/launch/switching/Singletons.cs"));
  guest.Call("Game", "Run");
  EXPECT_EQ(guest.printed, "3 [Conductor]; 1; ");
}

}  // namespace
}  // namespace App::Main
