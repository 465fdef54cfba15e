/*
 * Starts the whole app with different settings and packages, and checks which launch procedure
 * runs, in which order the sections of the start come, and what is on the screen in the end. Other
 * tests leave games through cheats and the back key, or let the first start of the shelf fail. The
 * developer's procedure is registered by hand before its starts. Several cases run in a process of
 * their own, since a start fills state that belongs to the whole process.
 */
#include <filesystem>

#include "host/assets/loaders/catalog_asset_loader.h"
#include "host/base/easing/ease.h"
#include "host/launch/developer/dev_mode_launch_procedure.h"
#include "host/launch/starting_app.h"
#include "host/scenes/scene_switch_session_base.h"
#include "host/services/aud/aud.h"
#include "host/story/common/story_model.h"
#include "support/new_process.h"

namespace App::Launcher {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;

/// The sections of a start with these of the procedure's own.
Lines Sections(const Lines& own, const char* procedure) {
  // The sections common to all the procedures come first, then the own ones, then the common rest.
  // The name of the procedure itself is the last but one, just before "AppLaunch".
  Lines all = {
      "Custom Pivra Bootstrapper Registeration",
      "Pivra.Impl.PivraBootstrapStarter",
      "App.Launcher.DebugPanelStarter",
      "Custom Pivra Initialization",
      "AppGlobal.Initialize",
      "Lumora.Nimbra.Product.ProductStarter",
      "NimbraCaching.Initialize",
      "BackgroundJobs.Initialize"};
  all.insert(all.end(), own.begin(), own.end());
  for (const char* section :
       {"LoadingDebuggerMiddleware.Init", "AutoWelcome.Init", "Quality", "PluginInitilizer",
        "MainSubAppCtrl.Initialize", "SubAppCachingSystem.Initialize", "SubAppSuperDownloadMan.Initialize",
        "SubAppSystem Add StageHandlers", "AppGlobal.Startup", "AirTest.Startup", "Print Nimbra Version", procedure,
        "AppLaunch"}) {
    all.emplace_back(section);
  }
  return all;
}

// Exists only to reach a member of the base class that is not public; no Session is ever created.
struct Session : Pivra::Impl::Scene::Nimbra::SceneSwitchSessionBase {
  static Lines Middlewares(const Switch::ISwitchSessionPtr& session) {
    Lines names;
    // Naming the member through the derived class satisfies the access check, and the resulting
    // pointer to a member can be applied to any object of the base class.
    for (const auto& each : dynamic_cast<SceneSwitchSessionBase&>(*session).*&Session::_middlewares) {
      names.emplace_back(Types::Of(*each).Name());
    }
    return names;
  }
};

TEST(LaunchProcedures, EachStartsItsSubApp) {
  // The settings alone choose the procedure. Without a project_code it is the bundle, with "x" the
  // standalone one, and with "ue" the one whose sub-app has a fixed id in place of the code_name.
  const struct {
    const char *settings, *folder, *id, *procedure;
    Lines sections;
  } cases[] = {
      {"code_name = main",
       "app-launch",
       "main",
       "App.Launcher.BundleLaunchProcedure",
       {"Pivra Override", "Halv Startup", "SubAppSystem Startup", "CrossLoading.LoadAssembly",
        "Listening: SubAppDataService.OnServiceStopped"}},
      {"project_code = x\ncode_name = farm",
       "app-launch",
       "farm",
       "App.Launcher.StandaloneLaunchProcedure",
       {"Halv Startup", "SubAppSystem Startup", "CrossLoading Redirect"}},
      {"project_code = ue\ncode_name = farm",
       "subapp/s997.module-user-experience",
       "s997.module-user-experience",
       "App.Launcher.UELaunchProcedure",
       {"Halv Startup", "SubAppSystem Startup", "CrossLoading Redirect", "UEToolkit Startup"}},
  };
  for (const auto& c : cases) {
    InNewProcess([&] {
      StartingApp app(c.settings, GameIn(c.folder, c.id));
      app.Start("__Launch__");
      EXPECT_THAT(app.sections, ElementsAreArray(Sections(c.sections, c.procedure)));
      const auto session = Switch::GetOrCreateSession("any");
      EXPECT_THAT(
          Session::Middlewares(session),
          ElementsAre("ActionMiddleware", "DestroyAddedScenesMiddleware", "SwitchSceneGCMiddleware",
                      "HalvSceneSwitchingMiddleware", "HalvUnloadCurrentSceneMiddleware", "LoadingEnterMiddleware",
                      "LoadingLeaveMiddleware", "AutoWelcomeEnterMiddleware", "AutoWelcomeLeaveMiddleware"));

      ASSERT_TRUE(StartingApp::Shows("meadow")) << testing::PrintToString(app.console.Take());
      EXPECT_EQ(SubAppSystem::CurrentSubApp()->Id(), c.id);
      EXPECT_EQ(Lumora::Nimbra::Loaders::ResManagerCache::GetHotfixResMan(), Pivra::Res::GetManager("App"));
      // Waits for the last mark, so that the list compared below is complete.
      ASSERT_TRUE(StartingApp::FramesUntil([&] { return app.Marks().back() == "85"; }));
      Lines marks = app.Marks();
      std::erase(marks, "55");  // the splash may end before the scene is there
      EXPECT_THAT(marks, ElementsAre("20", "25", "27", "30", "40", "44", "47", "60", "70", "71", "85"));

      EXPECT_TRUE(Pivra::Aud::GetChannel("music"));
      // Halfway from 2 to 4 a quadratic start has covered a quarter of the way: 2 + 2 * 0.5 * 0.5
      // = 2.5.
      EXPECT_EQ(Pivra::Aud::EvaluteEase(Lumora::Corla::Ease::InQuad, 2, 4, 0.5f), 2.5f);

      Lines asked;
      // Set only after the start, so that the recorded lines are those that follow the key.
      app.shell->SetRecorder([&](const Text& line) { asked.push_back(line.String()); });
      StartingApp::Press(Key::Escape);
      EXPECT_THAT(asked, Contains(HasSubstr("showExitGameDialog"))) << "there is no other way out of the first sub-app";
    });
  }
}

TEST(LaunchProcedures, AShelfWhoseFirstStartFailsIsSeenAfterTheSecond) {
  const TemporaryFolder sources;
  // The counter is saved before the exception is thrown: the first start reads 0 and fails, the
  // second reads 1 and goes through.
  Files::WriteAll(sources / "Moody.cs", BytesOf(R"(
    static partial class HotfixStartup {
      static partial void OnStart(System.Collections.Generic.Dictionary<string, Lumora.Corla.LMJsonObject> options) {
        if (Pivra.Save.Regions["moody"].IntValue["starts"]++ == 0) throw new System.Exception("not today");
      }
    })"));
  const std::string code = CompileGuestFiles(fmt::format("{} {}", kContract, sources / "Moody.cs"));
  StartingApp app("code_name = main", GameIn("app-launch", "main", code));
  app.shell->Run("reply startSplash");  // it ends only when the test says so
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Shows("meadow")) << testing::PrintToString(app.console.Take());
  app.shell->Run("send END_SPLASH");
  // The scene is already there while the splash still lasts, so this mark can only be the last one
  // once the splash has been ended above.
  EXPECT_TRUE(StartingApp::FramesUntil([&] { return app.Marks().back() == "71"; })) << "the splash covers it";
}

TEST(LaunchProcedures, AButtonLeadsBackToTheBeginning) {
  InNewProcess([] {
    StartingApp app("code_name = main", GameIn("app-launch", "main"));
    app.Start("__Launch__");
    ASSERT_TRUE(StartingApp::Shows("meadow"));
    // Kept because the shelf is started anew, and the current sub-app is then no longer this one.
    const SubAppPtr before = SubAppSystem::CurrentSubApp();
    Switch::DirectSwitch("scenes/pond.scene", Switch::LoadFrom::AssetBundle);
    EXPECT_TRUE(Pivra::Cheat::Invoke("NIMBRA", "返回主体子包")) << "even during a switch";
    // The meadow was on the screen before, so seeing it proves a new start only once the old
    // sub-app is unloaded.
    ASSERT_TRUE(StartingApp::FramesUntil([&] { return before->State() == SubApp::StateValue::Unloaded; }));
    EXPECT_TRUE(StartingApp::Shows("meadow")) << testing::PrintToString(app.console.Take());
  });
  InNewProcess([] {
    StartingApp app("project_code = x\ncode_name = farm", GameIn("app-launch", "farm"));
    app.Start("__Launch__");
    ASSERT_TRUE(StartingApp::Shows("meadow"));
    const SubAppPtr farm = SubAppSystem::CurrentSubApp();
    Switch::DirectSwitch("scenes/pond.scene", Switch::LoadFrom::AssetBundle);
    ASSERT_TRUE(StartingApp::Shows("pond"));
    EXPECT_TRUE(Pivra::Cheat::Invoke("NIMBRA", "返回首场景"));
    EXPECT_TRUE(StartingApp::Shows("meadow")) << testing::PrintToString(app.console.Take());
    // In contrast to the shelf above, the sub-app stays the same and only its scene changes.
    EXPECT_EQ(SubAppSystem::CurrentSubApp(), farm);
    // The way back must be empty as well, or the back key would lead from the first scene to the
    // pond.
    EXPECT_FALSE(Switch::GoBackManager()->Peek(Switch::Tag::Normal));
  });
}

TEST(LaunchProcedures, TheBackKeyLeadsOutOfAGameWithoutAButton) {
  PackageFiles files = GameIn("app-launch", "main");
  for (const char* game : {"game", "story"}) {
    for (auto& [name, content] : GameIn(fmt::format("subapp/{}", game), game)) {
      // Only the list of entries is replaced, so both games begin at the pond; their other files
      // stay as they were made.
      const bool isEntry = name.View().ends_with("entries.json");
      files.emplace_back(name, isEntry ? R"([{"resKey": "scenes/pond.scene"}])" : content);
    }
  }
  StartingApp app("code_name = main", std::move(files));
  app.Start("__Launch__");
  ASSERT_TRUE(StartingApp::Plays("main"));
  ASSERT_TRUE(StartingApp::Opens("game"));
  // Multiple leaves the game loaded below the story, which is what the check after the unloading
  // needs.
  ASSERT_TRUE(StartingApp::Opens("story", SubAppLaunchMode::Multiple));
  SubAppSystem::Unload("story");
  // Gives the unloading one second of game time, in ten frames.
  for (int i = 0; i < 10; ++i) Frame::Step(0.1f);
  EXPECT_EQ(Lumora::Nimbra::Story::StoryModel::GetSubAppID(), "game") << "which may be a story, too, and goes on";
  StartingApp::Press(Key::Escape);
  EXPECT_TRUE(StartingApp::Plays("main")) << testing::PrintToString(app.console.Take());

  ASSERT_TRUE(StartingApp::Opens("story", SubAppLaunchMode::Multiple));
  StartingApp::Press(Key::Escape);
  ASSERT_TRUE(StartingApp::Plays("main"));
  // The key has left the story without unloading it. The next press must therefore ask about
  // leaving the app, and not turn to the story that is still loaded.
  EXPECT_TRUE(SubAppSystem::GetSubApp("story")) << "it isn't on the screen any more";
  Lines asked;
  app.shell->SetRecorder([&](const Text& line) { asked.push_back(line.String()); });
  StartingApp::Press(Key::Escape);
  EXPECT_THAT(asked, Contains(HasSubstr("showExitGameDialog")));
}

/// A project with an open scene, which the working folder holds.
struct Project {
  // The folder below is built before this body runs, so Put can use it. The sources are needed
  // only while compiling and vanish at the end.
  Project() {
    const TemporaryFolder sources;
    Files::WriteAll(sources / "Barn.cs", BytesOf("class Barn : Brannock.SScene {}"));
    Put("Library/Assemblies/_Hotfix.dll", CompileGuestFiles(fmt::format("{} {}", kContract, sources / "Barn.cs")));
    Put("Assets/Hotfix/~Config/entries.json", R"([{"resKey": "scenes/barn.scene"}])");
    Put("Assets/Hotfix/~Config/launchOptions.json", "[]");
  }
  void Put(std::string_view name, std::string_view content) const {
    // The names contain several folders, which don't exist yet in the new temporary one.
    Files::CreateParent(folder / name);
    Files::WriteAll(folder / name, BytesOf(content));
  }
  TemporaryFolder folder;
};

TEST(LaunchProcedures, ADeveloperStartsWithTheOpenScene) {
  const Lines own = {"Pivra Override", "Halv Startup", "SubAppSystem Startup", "UEToolkit Startup"};
  constexpr const char* kProcedure = "App.Launcher.DevModeLaunchProcedure";
  InNewProcess([&] {
    const Project project;
    StartingApp app("project_code = __dev__\ncode_name = farm",
                    {{"assets/builtin/scenes/Barn.scene", R"({"objects": [{"name": "Hay"}]})"}});
    // The procedure finds the project through the working folder. That belongs to the whole
    // process, which is why this case has one to itself.
    std::filesystem::current_path(project.folder.Path().String());
    // Must come before the start, which chooses among the registered procedures.
    LaunchProcedure::Register(std::make_shared<DevModeLaunchProcedure>());
    app.Start("Barn");
    EXPECT_THAT(app.sections, ElementsAreArray(Sections(own, kProcedure)));
    ASSERT_TRUE(StartingApp::Shows("Barn")) << testing::PrintToString(app.console.Take());
    EXPECT_EQ(SubAppSystem::CurrentSubApp()->Id(), "__dev__");
    EXPECT_FALSE(SubAppSystem::CurrentSubApp()->LaunchArgs()->Options);
  });
  InNewProcess([&] {
    StartingApp app("project_code = __dev__\ncode_name = main", {});
    LaunchProcedure::Register(std::make_shared<DevModeLaunchProcedure>());
    app.Start("__Launch__");
    Lines ofMain = own;
    // Goes before the last entry, thus between "SubAppSystem Startup" and "UEToolkit Startup".
    ofMain.insert(ofMain.end() - 1, "DaemonAssembly and CrossLoading");
    EXPECT_THAT(app.sections, ElementsAreArray(Sections(ofMain, kProcedure)));
    // With the launch scene in place of one of the project's, the start runs through its sections
    // but loads no sub-app.
    EXPECT_TRUE(SubAppSystem::LoadedSubApps().empty());
  });
}

}  // namespace
}  // namespace App::Launcher
