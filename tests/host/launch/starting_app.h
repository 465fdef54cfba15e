#pragma once

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

#include "engine/application/app.h"
#include "engine/content/scene_loading.h"
#include "engine/hot/guest.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "host/base/startup/app_startup_system.h"
#include "host/lifecycle/sub_app_system.h"
#include "shell/device_shell.h"
#include "support/built_in_package.h"
#include "support/cheat_buttons.h"
#include "support/console_lines.h"
#include "support/turns.h"

namespace App::Launcher {

using namespace App::Main;
using namespace Engine;
using Lines = std::vector<std::string>;
using PackageFiles = std::vector<std::pair<Text, Text>>;
using Switch = Pivra::Scene;

inline constexpr const char* kContract = "content/hotfix/*.cs content/hotfix/Brannock/*.cs content/hotfix/Buttons/*.cs";

/// A game with the scenes "meadow" and "pond", as a folder of the app package.
inline PackageFiles GameIn(const std::string& folder, std::string_view id,
                           const std::string& code = CompileGuestFiles(kContract)) {
  const TemporaryFolder made;
  MakeArchive(
      made / "game.bundle",
      {{"scenes/meadow.scene", R"({"objects": [{"name": "Cow", "components": [{"type": "Brannock.BackButton"}]}]})"},
       {"scenes/pond.scene", R"({"objects": [{"name": "Duck"}]})"}});
  const std::string at = "assets/" + folder + "/";
  return {{at + "game.bundle", ViewOf(Files::ReadAll(made / "game.bundle"))},
          {at + "hotfix.dll.bytes", code},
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
  /// Waits until this sub-app runs, and its first scene has come.
  static bool Plays(std::string_view id) {
    return FramesUntil([&] {
      const SubAppPtr running = SubAppSystem::Running();
      return running && running->Id() == id && running->State() == SubApp::StateValue::Running && !Switch::HasSession();
    });
  }
  /// Launches a sub-app, and waits until it plays.
  static bool Opens(std::string_view id, SubAppLaunchMode mode = SubAppLaunchMode::Single) {
    SubAppSystem::Launch(id, mode);
    return Plays(id);
  }
  static void Press(Key key) {
    Hands::Press(key);
    Frame::Step(0.1f);
    Hands::Release(key);
    Frame::Step(0.1f);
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

}  // namespace App::Launcher
