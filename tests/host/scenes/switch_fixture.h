/*
 * Sets up scene switch tests in an app package of four small scenes, written to a temporary
 * folder. SwitchTest makes that archive the package and registers the scene bootstrapper before
 * the test body runs. A test then moves a switch on through StepUntil and can compare LoadedScenes
 * and the phase log of a NotedAnimation with what it expects. The package is global state, so the
 * destructor clears it.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/content/asset_archive.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/frame.h"
#include "engine/tasks/manual_clock.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/scene/middlewares.h"
#include "support/console_lines.h"
#include "support/make_archive.h"

namespace Pivra {

using namespace Engine;
using ::Pivra::Scene;
using testing::ElementsAre;
using testing::IsEmpty;
using Phase = Scene::MiddlewareProcessPhase;
using SessionState = Scene::SwitchSessionState;

/// An app package with the scenes "__Loading__", "Map", "Shop" and "Title", and frames that pass as the test says.
struct SwitchTest : testing::Test {
  SwitchTest() {
    MakeArchive(folder / "base.apk", {{"assets/builtin/scenes/__Loading__.scene", R"({"objects": []})"},
                                      {"assets/builtin/scenes/Map.scene", R"({"objects": [{"name": "Island"}]})"},
                                      {"assets/builtin/scenes/Shop.scene", R"({"objects": [{"name": "Till"}]})"},
                                      {"assets/builtin/scenes/Title.scene", R"({"objects": [{"name": "Logo"}]})"}});
    AssetArchives::SetPackage(folder / "base.apk");
    Bootstrapper::AddBootstrapper("Scene", std::make_shared<Impl::Scene::Bootstrapper>());
    Scene::SetDefaultMinLoadingSceneStayTime(0);
  }
  // The body runs before the members are destroyed, so the package is cleared while folder still
  // exists.
  ~SwitchTest() override { AssetArchives::SetPackage(nullptr); }

  /// False when it doesn't come true at all.
  template <class F>
  static bool StepUntil(F condition, float frame = 0.01f) {
    // The condition is looked at before the first step and once more after the last, so one that
    // holds already takes no frame. With the default frame of 0.01, the 5000 steps add up to a
    // frame time of 50.
    for (int i = 0; i < 5000 && !condition(); ++i) {
      MainThread::WaitForPost(0.001);  // workers read the scenes
      Frame::Step(frame);
    }
    return condition();
  }
  static bool StepUntilDone(const Task<>& task) {
    return StepUntil([&] { return task.IsCompleted(); });
  }
  static std::vector<std::string> LoadedScenes() {
    std::vector<std::string> names;
    for (const auto& scene : Engine::Scene::Loaded()) names.push_back(scene->Name().String());
    return names;
  }

  TemporaryFolder folder;
  ManualClock clock;
  ConsoleLines console;
};

/// Notes its phases, each of which takes a frame.
struct NotedAnimation : Scene::ISwitchSceneAnimation {
  explicit NotedAnimation(std::vector<std::string>& log) : log(log) {}
  Task<> CurrentToLoadingPhase() override { return Note("cover"); }
  Task<> LoadingPhaseComplete() override { return Note("covered"); }
  Task<> LoadingToTargetPhase() override { return Note("target loaded"); }
  Task<> TargetPhaseComplete() override { return Note("uncover"); }
  // The phase is logged when it begins, before its delay. The log belongs to the test and has to
  // outlive the animation.
  Task<> Note(const char* phase) {
    log.push_back(phase);
    return Delay(0.01);
  }
  std::vector<std::string>& log;
};

}  // namespace Pivra
