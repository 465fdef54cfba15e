/*
 * Runs real scene switches through AppSceneLoader, with scenes from a game's bundles and from the
 * app's package, and checks how VeskoKit picks the pipeline settings for the current sub-app. The
 * fixture installs the loader and the resource manager, loads the catalog and then empties the
 * console, so each test sees only its own messages. The drawing tests skip the scene switch: they
 * set a current sub-app with certain options and call StartUp.
 */
#include "host/launch/switching/app_scene_loader.h"

#include "host/assets/game.h"
#include "host/launch/switching/app_global.h"
#include "host/launch/switching/vesko_kit.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/scene/scene.h"
#include "support/built_in_package.h"

namespace App::Main {
namespace {

using Lumora::Nimbra::Assets::GameTest;
using Switch = Pivra::Scene;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

struct HostScenes : GameTest {
  HostScenes() {
    Bootstrapper::AddBootstrapper("Scene", std::make_shared<Impl::Scene::Bootstrapper>());
    Switch::SetInstance(std::make_shared<AppSceneLoader>());
    // Without an animation or a minimum stay, a switch takes no longer than its loading.
    Switch::SetDefaultSwitchSceneAnimation(nullptr);
    Switch::SetDefaultMinLoadingSceneStayTime(0);
    AppGlobal::SetRes(Res::GetManager("App"));
    LoadCatalog();
    console.Take();
  }
  static std::vector<std::string> LoadedScenes() {
    std::vector<std::string> names;
    for (const auto& scene : Engine::Scene::Loaded()) names.push_back(scene->Name().String());
    return names;
  }
  // Map exists only in this package and beach only in the game's bundles, so a scene's name also
  // tells where it was loaded from.
  BuiltInPackage package{{{"assets/builtin/scenes/Map.scene", R"({"objects": []})"}}};
};

TEST_F(HostScenes, ComeFromTheRunningGameAndFromTheApp) {
  Await(Switch::DirectSwitchAsync("scenes/beach.scene", Switch::LoadFrom::AssetBundle));
  EXPECT_THAT(LoadedScenes(), ElementsAre("beach"));
  EXPECT_TRUE(SceneObject::Find("Palm"));
  EXPECT_THAT(
      console.Take(), testing::IsSupersetOf({"Info: =========== LoadSceneAsync Activate Start: scenes/beach.scene",
                                             "Info: =========== LoadSceneAsync Activate End: scenes/beach.scene"}));

  // An added scene joins those already loaded, and disposing of its handle removes that one alone.
  // The direct switch further down replaces what was there.
  const auto added = Await(Switch::AddSceneAsync("Map"));
  EXPECT_THAT(LoadedScenes(), ElementsAre("beach", "Map"));
  added->Dispose();
  EXPECT_THAT(LoadedScenes(), ElementsAre("beach"));
  Await(Switch::DirectSwitchAsync("Map"));
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
}

TEST_F(HostScenes, OneThatIsMissingEndsTheSwitchWithAReason) {
  Files::DeleteFile(folder + "/common.bundle");  // which the cave needs
  for (const Text scene : {"scenes/moon.scene", "scenes/cave.scene"}) {
    // The switch is started here and its failure surfaces in Await. The moon cannot be found at
    // all, while the cave fails for want of a bundle it depends on; both must end in the same way.
    const Task<> failing = Switch::DirectSwitchAsync(scene, Switch::LoadFrom::AssetBundle);
    EXPECT_THROW(Await(failing), NullReferenceException);
    EXPECT_THAT(console.Take(), Contains(HasSubstr("加载错误： " + scene.String())));
  }
  // A session left behind by a failed switch would make the app look as if it were still
  // switching.
  EXPECT_FALSE(Switch::HasSession());
}

// Reports one level for every aspect. Evaluate does nothing, so the level set by a test stays in
// force.
struct Perf : Pivra::Sys::IPerf {
  using Level = Pivra::Sys::PerfLevel;
  Level Computing() const override { return level; }
  Level Graphics() const override { return level; }
  Level IO() const override { return level; }
  Level Memory() const override { return level; }
  Level Overall() const override { return level; }
  void Evaluate() override {}
  Level level = Level::Good;
};

TEST_F(HostScenes, AGameChoosesHowItIsDrawn) {
  MakeArchive(folder + "/common.bundle",
              {{"_com/pipeline/high.asset", R"({"type": "PipelineSettings", "name": "high"})"},
               {"_com/pipeline/low.asset", R"({"type": "PipelineSettings", "name": "low"})"}});
  // The catalog lists a high and a low asset but no medium one, which the case with the Average
  // level relies on.
  Put(folder + "/catalog.json",
      R"({"id": "drawn", "bundles": {"common.bundle": {"path": "#drawn#/common.bundle"}}, "assets": {
      "_com/pipeline/high.asset": {"bundle": "common.bundle", "types": ["Engine.PipelineSettings"]},
      "_com/pipeline/low.asset": {"bundle": "common.bundle", "types": ["Engine.PipelineSettings"]}}})");
  auto info = std::make_shared<Lumora::Nimbra::Assets::CatalogLoaderInfo>();
  info->id = "drawn";
  info->catalogPath = folder + "/catalog.json";
  info->resPaths = {folder};
  Await(Res::AddIndexerAsync(info));
  const auto perf = std::make_shared<Perf>();
  Pivra::Sys::SetInstance(std::shared_ptr<Pivra::Sys::IPerf>(perf));

  // Makes a new current sub-app with these options, starts the kit for it and returns the name of
  // the settings in force, or "none".
  const auto start = [](const char* options) {
    auto arguments = std::make_shared<SubAppLaunchArgs>();
    arguments->Options = Lumora::Corla::LMJson::Deserialize(options)->AsDictionary();
    SubAppSystem::SetCurrentSubApp(std::make_shared<SubApp>("game", SubAppLaunchMode::Single, arguments, nullptr));
    VeskoKit::StartUp();
    const auto settings = PipelineSettings::Active();
    return settings ? settings->Name().String() : "none";
  };
  // The first start after a clean state decides what later games without settings of their own
  // get. This one does not ask for any, so such games are left with none.
  EXPECT_EQ(start("{}"), "none");
  EXPECT_EQ(start(R"({"use_urp": "1"})"), "high");
  perf->level = Perf::Level::Poor;
  EXPECT_EQ(start(R"({"use_urp": "1"})"), "low");
  perf->level = Perf::Level::Average;
  // Average asks for medium.asset, which is missing. The low settings of the previous game must
  // not stay in force, so the result is "none" and an error is logged.
  EXPECT_EQ(start(R"({"use_urp": "1"})"), "none");
  EXPECT_THAT(console.Take(), Contains("Error: 加载渲染管线失败：_com/pipeline/medium.asset"));
  VeskoKit::ClearUp();
  EXPECT_TRUE(PipelineSettings::Active()) << "the app's own settings";
  // Only "1" was seen to switch the option on; "true" counts as a game that does not ask for
  // settings. The ClearUp after it therefore leaves none active, unlike the one after the games
  // above.
  EXPECT_EQ(start(R"({"use_urp": "true"})"), "none") << "the first game was none of these";
  VeskoKit::ClearUp();
  EXPECT_FALSE(PipelineSettings::Active());
}

TEST_F(HostScenes, AfterAFirstGameOfThatKindTheOthersGetTheAppsSettings) {
  auto arguments = std::make_shared<SubAppLaunchArgs>();
  arguments->Options = Lumora::Corla::LMJson::Deserialize(R"({"use_urp": "1"})")->AsDictionary();
  SubAppSystem::SetCurrentSubApp(std::make_shared<SubApp>("game", SubAppLaunchMode::Single, arguments, nullptr));
  VeskoKit::StartUp();
  // The game asks for settings, but the catalog of this fixture has none to offer, so nothing is
  // active yet.
  EXPECT_FALSE(PipelineSettings::Active()) << "it has no settings of its own";
  // The current sub-app was made with this same arguments object, so the next StartUp sees a game
  // without options. Null options must be taken like empty ones.
  arguments->Options = nullptr;
  VeskoKit::StartUp();
  EXPECT_TRUE(PipelineSettings::Active());
}

}  // namespace
}  // namespace App::Main
