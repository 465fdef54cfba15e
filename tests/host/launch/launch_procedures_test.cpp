#include <filesystem>

#include <nlohmann/json.hpp>

#include "engine/application/app.h"
#include "engine/content/scene_loading.h"
#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "host/base/easing/ease.h"
#include "host/base/startup/app_startup_system.h"
#include "host/launch/developer/dev_mode_launch_procedure.h"
#include "host/launch/scenes/scene_switch_session_base.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/aud/aud.h"
#include "shell/device_shell.h"
#include "support/built_in_package.h"
#include "support/cheat_buttons.h"
#include "support/console_lines.h"
#include "support/new_process.h"
#include "support/turns.h"

namespace App::Launcher {
namespace {

using namespace App::Main;
using namespace Engine;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using Lines = std::vector<std::string>;
using PackageFiles = std::vector<std::pair<Text, Text>>;
using Switch = Pivra::Scene;

std::string Compile(const std::string& sources) {
  return CompileFiles(fmt::format("-target:library {} {}", sources, ReferenceTo("Nimbra.Reference.dll")));
}

constexpr const char* kContract = "content/hotfix/*.cs content/hotfix/Brannock/*.cs";

/// A game with the scenes "meadow" and "pond", as a folder of the app package.
PackageFiles GameIn(const std::string& folder, std::string_view id) {
  const TemporaryFolder made;
  MakeArchive(made / "game.bundle", {{"scenes/meadow.scene", R"({"objects": [{"name": "Cow"}]})"},
                                     {"scenes/pond.scene", R"({"objects": [{"name": "Duck"}]})"}});
  const std::string at = "assets/" + folder + "/";
  return {{at + "game.bundle", ViewOf(Files::ReadAll(made / "game.bundle"))},
          {at + "hotfix.dll.bytes", Compile(kContract)},
          {at + "entries.json", R"([{"resKey": "scenes/meadow.scene"}, {"resKey": "scenes/pond.scene"}])"},
          {at + "catalog.json",
           fmt::format(R"({{"id": "{0}", "bundles": {{"game.bundle": {{"path": "#{0}#/game.bundle"}}}}, "assets": {{
               "scenes/meadow.scene": {{"bundle": "game.bundle", "types": ["Engine.Scene"]}},
               "scenes/pond.scene": {{"bundle": "game.bundle", "types": ["Engine.Scene"]}}}}}})",
                       id)}};
}

/// An app that starts as on a device, but by the test's clock. Nothing takes it away again, so each needs a process of
/// its own.
struct StartingApp {
  StartingApp(std::string_view settings, PackageFiles files) : package(With(settings, std::move(files))) {
    Engine::App::Configure({.package = package.Path(), .data = data.Path(), .isDebugBuild = true});
    Native::Install(shell);
    shell->SetRecorder([this](const Text& line) { _calls.push_back(line.String()); });
    CheatButtons::Register();
    Pivra::Cheat::GetGroup("NIMBRA");  // from now on the service stays the same
  }

  void Start(const char* scene) {
    const auto loading = SceneLoading::LoadAsync(scene);
    ASSERT_TRUE(FramesUntil([&] { return loading->IsDone(); }));
    using Lumora::Corla::AppStartupSystem;
    AppStartupSystem::StartProcess();
    ASSERT_TRUE(FramesUntil([] { return AppStartupSystem::StartupContext()->IsCompleted(); }));
    for (const std::string& line : console.Take()) {
      constexpr std::string_view kSection = "Info: 步骤 ", kClass = "Info: 当前启动器全称:";
      if (line.starts_with(kSection)) {
        sections.push_back(line.substr(kSection.size(), line.find(" 消耗了") - kSection.size()));
      }
      if (line.starts_with(kClass)) sections.push_back(line.substr(kClass.size()));
      if (line.starts_with("Exception: ") && line != "Exception: test") ADD_FAILURE() << line;
    }
  }
  template <class F>
  static bool FramesUntil(F condition) {
    return Becomes([&] {
      Frame::Step(0.1f);
      return condition();
    });
  }
  /// Waits for a scene of the current sub-app, and for the end of the switch to it.
  static bool Shows(const char* scene) {
    return FramesUntil([&] {
      const SubAppPtr running = SubAppSystem::Running();
      return running && running->State() == SubApp::StateValue::Running && !Switch::HasSession() &&
             Engine::Scene::Active()->Name() == scene;
    });
  }
  /// What the analytics were told about the start.
  Lines Marks() const {
    Lines marks;
    for (const std::string& line : _calls) {
      const auto call = nlohmann::json::parse(line);
      if (call["call"] == "recordEvent" && call["arguments"][0] == "NIMBRA_STARTUP")
        marks.push_back(call["arguments"][1]);
    }
    return marks;
  }

  BuiltInPackage package;
  TemporaryFolder data;
  ManualClock clock;
  ConsoleLines console;
  std::shared_ptr<Shell::DeviceShell> shell = std::make_shared<Shell::DeviceShell>();
  Lines sections;  ///< Those that ran, in their order. Before the last one stands the class of the procedure.

 private:
  static PackageFiles With(std::string_view settings, PackageFiles files) {
    files.emplace_back("assets/corla.cfg", fmt::format("[app]\nversion = 1.0\n{}", settings));
    return files;
  }
  Lines _calls;
};

/// The sections of a start with these of the procedure's own.
Lines Sections(const Lines& own, const char* procedure) {
  Lines all = {"Custom Pivra Bootstrapper Registeration",
               "Pivra.Impl.PivraBootstrapStarter",
               "Custom Pivra Initialization",
               "AppGlobal.Initialize",
               "Lumora.Nimbra.Product.ProductStarter",
               "NimbraCaching.Initialize",
               "BackgroundJobs.Initialize"};
  all.insert(all.end(), own.begin(), own.end());
  for (const char* section :
       {"AutoWelcome.Init", "Quality", "PluginInitilizer", "MainSubAppCtrl.Initialize",
        "SubAppCachingSystem.Initialize", "SubAppSuperDownloadMan.Initialize", "SubAppSystem Add StageHandlers",
        "AppGlobal.Startup", "Print Nimbra Version", procedure, "AppLaunch"}) {
    all.emplace_back(section);
  }
  return all;
}

struct Session : Pivra::Impl::Scene::Nimbra::SceneSwitchSessionBase {
  static Lines Middlewares(const Switch::ISwitchSessionPtr& session) {
    Lines names;
    for (const auto& each : dynamic_cast<SceneSwitchSessionBase&>(*session).*&Session::_middlewares) {
      names.emplace_back(Types::Of(*each).Name());
    }
    return names;
  }
};

TEST(LaunchProcedures, EachStartsItsSubApp) {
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
       {"Halv Startup", "SubAppSystem Startup", "CrossLoading Redirect"}},
  };
  for (const auto& c : cases) {
    InNewProcess([&] {
      StartingApp app(c.settings, GameIn(c.folder, c.id));
      app.Start("__Launch__");
      EXPECT_THAT(app.sections, ElementsAreArray(Sections(c.sections, c.procedure)));
      const auto session = Switch::GetOrCreateSession("any");
      EXPECT_THAT(Session::Middlewares(session),
                  ElementsAre("ActionMiddleware", "DestroyAddedScenesMiddleware", "SwitchSceneGCMiddleware",
                              "HalvSceneSwitchingMiddleware", "HalvUnloadCurrentSceneMiddleware",
                              "AutoWelcomeEnterMiddleware", "AutoWelcomeLeaveMiddleware"));

      ASSERT_TRUE(StartingApp::Shows("meadow")) << testing::PrintToString(app.console.Take());
      EXPECT_EQ(SubAppSystem::CurrentSubApp()->Id(), c.id);
      ASSERT_TRUE(StartingApp::FramesUntil([&] { return app.Marks().back() == "85"; }));
      Lines marks = app.Marks();
      std::erase(marks, "55");  // the splash may end before the scene is there
      EXPECT_THAT(marks, ElementsAre("20", "25", "27", "30", "40", "44", "47", "60", "70", "71", "85"));

      EXPECT_TRUE(Pivra::Aud::GetChannel("music"));
      EXPECT_EQ(Pivra::Aud::EvaluteEase(Lumora::Corla::Ease::InQuad, 2, 4, 0.5f), 2.5f);
    });
  }
}

TEST(LaunchProcedures, AButtonLeadsBackToTheBeginning) {
  InNewProcess([] {
    StartingApp app("code_name = main", GameIn("app-launch", "main"));
    app.Start("__Launch__");
    ASSERT_TRUE(StartingApp::Shows("meadow"));
    const SubAppPtr before = SubAppSystem::CurrentSubApp();
    Switch::DirectSwitch("scenes/pond.scene", Switch::LoadFrom::AssetBundle);
    EXPECT_TRUE(Pivra::Cheat::Invoke("NIMBRA", "返回主体子包")) << "even during a switch";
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
    EXPECT_EQ(SubAppSystem::CurrentSubApp(), farm);
    EXPECT_FALSE(Switch::GoBackManager()->Peek(Switch::Tag::Normal));
  });
}

/// A project with an open scene, which the working folder holds.
struct Project {
  Project() {
    const TemporaryFolder sources;
    Files::WriteAll(sources / "Barn.cs", BytesOf("class Barn : Brannock.SScene {}"));
    Put("Library/Assemblies/_Hotfix.dll", Compile(fmt::format("{} {}", kContract, sources / "Barn.cs")));
    Put("Assets/Hotfix/~Config/entries.json", R"([{"resKey": "scenes/barn.scene"}])");
    Put("Assets/Hotfix/~Config/launchOptions.json", "[]");
  }
  void Put(std::string_view name, std::string_view content) const {
    Files::CreateParent(folder / name);
    Files::WriteAll(folder / name, BytesOf(content));
  }
  TemporaryFolder folder;
};

TEST(LaunchProcedures, ADeveloperStartsWithTheOpenScene) {
  const Lines own = {"Pivra Override", "Halv Startup", "SubAppSystem Startup"};
  constexpr const char* kProcedure = "App.Launcher.DevModeLaunchProcedure";
  InNewProcess([&] {
    const Project project;
    StartingApp app("project_code = __dev__\ncode_name = farm",
                    {{"assets/builtin/scenes/Barn.scene", R"({"objects": [{"name": "Hay"}]})"}});
    std::filesystem::current_path(project.folder.Path().String());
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
    ofMain.emplace_back("DaemonAssembly and CrossLoading");
    EXPECT_THAT(app.sections, ElementsAreArray(Sections(ofMain, kProcedure)));
    EXPECT_TRUE(SubAppSystem::LoadedSubApps().empty());
  });
}

}  // namespace
}  // namespace App::Launcher
