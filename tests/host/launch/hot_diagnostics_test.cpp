/*
 * Drives the debug panel as a user would, while a C# guest adds cheats, prints and builds objects
 * to inspect. The checks read the texts on the panel and what the guest printed in answer to the
 * taps. A second test runs the panel's starter for a release and a debug build.
 */
#include "engine/application/app.h"
#include "engine/hot/guest.h"
#include "host/diagnostics/panel/object_inspector.h"
#include "host/launch/app_startup.h"
#include "host/launch/startup/debug_panel_starter.h"
#include "host/services/log/log.h"
#include "shell/device_shell.h"
#include "support/built_in_package.h"
#include "support/console_lines.h"
#include "support/panel_user.h"

namespace Engine::Hot {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

using Lumora::Nimbra::Debugging::ObjectInspector;
namespace Widgets = Lumora::Nimbra::Debugging::Widgets;

TEST(HotDiagnostics, GamesHaveCheatsOnThePanel) {
  const BuiltInPackage package;
  const TemporaryFolder data;
  App::Configure({.package = package.Path(), .data = data.Path(), .isDebugBuild = true});
  ConsoleLines console;
  Native::Install(std::make_shared<Shell::DeviceShell>());
  AppStartup::RegisterServices();
  Pivra::Log::DefaultLogger();
  PanelUser user;
  // Optional, so that the test can end the game with reset() while the panel stays.
  std::optional<Guest> guest(CompileGuestFiles("tests/host/launch/Diagnostics.cs"));
  const auto printed = [&] { return std::exchange(guest->printed, ""); };

  guest->Call("Fishing", "AddCheats");
  user.Tap("DebugTab");
  user.Tap("Catch all");
  user.Tap("Speed/Value/More");
  user.Tap("Fish/Value/Next");
  // One entry for each of the three taps on the cheats, in their order.
  EXPECT_EQ(printed(), "caught; speed 2; pike; ");
  guest->Call("Fishing", "Leave");
  // The panel gets some frames to take the options away before its texts are read.
  user.Frames();
  EXPECT_THAT(user.Texts("OptionsPage"), Not(Contains("Fishing")));

  // Both printers are switched on before the guest prints, and the texts below show that each gets
  // only its own line.
  user.Tap("屏显日志开关");
  user.Tap("显示字幕");
  guest->Call("Fishing", "Print");
  user.Frames();
  EXPECT_THAT(user.Texts("LogPrinter"), ElementsAre("a line"));
  EXPECT_THAT(user.Texts("SubtitlePrinter"), ElementsAre("Which one bites?"));
  EXPECT_EQ(printed(), "no questions; ");
  user.Tap("Close");

  guest->Call("Fishing", "Cast");
  const auto inspector = SceneObject::Create("Inspector");
  Widgets::MakeCanvas(inspector, 100);
  inspector->AddComponent<ObjectInspector>();
  user.Frames();
  for (const auto& label : inspector->GetComponentsInChildren<Label>()) {
    if (label->GetText() == "Boat") user.Tap(label->Owner());
  }
  // Invokes the button's event directly instead of tapping; afterwards the details must show the
  // raised depth of 4.
  user.Find("depth/Value/More")->GetComponent<Button>()->onClick->Invoke();
  EXPECT_THAT(user.Texts("Inspector/Window/Details"), IsSupersetOf({"Boat", "Net", "depth", "4"}));
  DestroyNow(inspector);

  // Leave has removed the cheats, so they are added again. Otherwise their absence after the reset
  // would prove nothing.
  guest->Call("Fishing", "AddCheats");
  guest.reset();
  user.Tap("DebugTab");
  EXPECT_THAT(user.Texts("OptionsPage"), Not(Contains("Fishing"))) << "its game has ended";
}

TEST(DebugPanelStarter, LeavesReleaseBuildsWithoutPanel) {
  using Lumora::Nimbra::Debugging::DebugPanel;
  const TemporaryFolder data;
  // The release build must come first, while there is no panel yet; one made by the debug round
  // could still be there.
  for (const bool isDebugBuild : {false, true}) {
    App::Configure({.data = data.Path(), .isDebugBuild = isDebugBuild});
    ::App::Launcher::DebugPanelStarter().Execute();
    EXPECT_EQ(static_cast<bool>(DebugPanel::Current()), isDebugBuild);
    EXPECT_EQ(static_cast<bool>(SceneObject::Find("DebugTab")), isDebugBuild);
  }
}

}  // namespace
}  // namespace Engine::Hot
