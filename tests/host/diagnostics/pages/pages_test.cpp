/*
 * Checks the system information and inspector entries that a debug build adds to the debug panel,
 * and that a release build adds none. The information goes to the test device, which records it;
 * the inspector is reached by tapping through a real panel.
 */
#include "engine/application/app.h"
#include "engine/tasks/manual_clock.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/diagnostics/pages/debug_panel_system_info.h"
#include "host/diagnostics/pages/inspector_initializer.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/cheat/cheat.h"
#include "support/built_in_package.h"
#include "support/console_lines.h"
#include "support/panel_user.h"
#include "support/test_device.h"

namespace App::Main {
namespace {

using namespace Engine;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

class Pages : public testing::Test {
 protected:
  Pages() {
    Engine::App::Configure({.package = package.Path(), .data = folder.Path()});
    device->isDebugBuild = true;
    Pivra::Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Pivra::Impl::Cheat::Bootstrapper>());
  }

  BuiltInPackage package;
  TemporaryFolder folder;
  ConsoleLines console;
  ManualClock clock;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
};

TEST_F(Pages, TellAboutTheAppAndItsSubApp) {
  const std::string now = DateTime::Now().Format("yyyy-MM-dd HH:mm").String();
  const auto told = [&] {
    DebugPanelSystemInfo::Initialize("9 (2024)");
    // Takes the recorded lines and leaves the list empty, so each call returns just what its own
    // Initialize wrote.
    return std::exchange(device->debugInfo, {});
  };
  EXPECT_THAT(
      told(),
      ElementsAre("Nimbra Engine/AppId: test.nimbra", "Nimbra Engine/Nimbra版本: 9 (2024)",
                  "Nimbra Engine/当前子包id: 当前没有正在运行的子包", "Nimbra Engine/当前子包版本: ...",
                  "Nimbra Engine/当前设备性能: Average", "Nimbra Engine/当前语言: zh", "Nimbra Engine/调试模式: False",
                  "Nimbra Engine/应用层版本: N/A", "Nimbra Engine/当前时间: " + now));
  // With a sub-app running, its id and "version (build)" replace the placeholders expected above.
  SubAppSystem::SetCurrentSubApp(std::make_shared<SubApp>(
      "farm", SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(),
      std::make_shared<SubAppVersionInfo>("1.2.0", "7")));
  const auto lines = told();
  EXPECT_THAT(lines, Contains("Nimbra Engine/当前子包id: farm"));
  EXPECT_THAT(lines, Contains("Nimbra Engine/当前子包版本: 1.2.0 (7)"));
  device->isDebugBuild = false;
  EXPECT_THAT(told(), IsEmpty());
}

TEST_F(Pages, AButtonLeadsToTheInspector) {
  PanelUser user;
  InspectorInitializer::Initialize();
  // A second call must not add a second button; the exact list of texts below would show it.
  InspectorInitializer::Initialize();
  // Initializing only registers the button. The inspector object is made when the button is
  // tapped.
  EXPECT_FALSE(SceneObject::Find("ObjectInspector"));
  user.Tap("DebugTab");
  EXPECT_THAT(user.Texts("OptionsPage"), ElementsAre("NIMBRA", "层级检视器"));
  user.Tap("层级检视器");
  EXPECT_FALSE(user.panel->IsVisible());
  // The panel is hidden but still in the scene, so the inspector lists it.
  EXPECT_THAT(user.Texts("ObjectInspector/Window/Tree"), Contains("[DebugPanel]"));
  user.Tap("ObjectInspector/Window/Close");
  EXPECT_FALSE(SceneObject::Find("ObjectInspector"));
}

TEST_F(Pages, ReleaseBuildsHaveNone) {
  device->isDebugBuild = false;
  InspectorInitializer::Initialize();
  // Invoke reports false because the button was not registered at all, rather than just hidden.
  EXPECT_FALSE(Pivra::Cheat::Invoke("NIMBRA", "层级检视器"));
}

}  // namespace
}  // namespace App::Main
