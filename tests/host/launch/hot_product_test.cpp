/*
 * Lets a C# guest talk to a simulated native shell, whose answers the test scripts with text
 * commands. A command is sent, some frames pass, and the guest's output is compared and emptied.
 * The order matters, since a scripted reply stays in force until the shell is told to forget it.
 */
#include <gtest/gtest.h>

#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "engine/tasks/manual_clock.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "shell/device_shell.h"
#include "support/console_lines.h"

namespace Engine::Hot {
namespace {

TEST(HotProduct, TalksToTheNativeShell) {
  const ManualClock clock;
  const Installation app;
  ConsoleLines console;
  const auto shell = std::make_shared<Shell::DeviceShell>();
  Native::Install(shell);
  AppStartup::RegisterServices();
  Lumora::Nimbra::Product::NativeMessageHandlerCtrl::Startup();
  Guest guest(CompileGuestFiles("tests/host/launch/Product.cs"));
  // Steps three frames of one second each before taking the output, so that pending answers can
  // arrive.
  const auto printed = [&] {
    for (int i = 0; i < 3; ++i) Frame::Step(1);
    return std::exchange(guest.printed, "");
  };

  guest.Call("Play", "Talk");
  shell->Run("send LoginCallback Mia");
  EXPECT_EQ(printed(), "hidden; True hidden; hidden; False; no floats; heard Mia; ");

  shell->Run("reply business/showVerify");  // and nothing else happens
  guest.Call("Play", "AskParent");
  // The first request is still open here, as the shell stays silent until the callback is sent
  // below.
  EXPECT_EQ(printed(), "one at a time; ");
  shell->Run("send VERIFY_CALLBACK 1");
  EXPECT_EQ(printed(), "passed; ");
  shell->Run("forget");  // by itself it lets nobody through, and has no ads
  guest.Call("Play", "AskParent");
  EXPECT_EQ(printed(), "one at a time; not passed; ");
  guest.Call("Play", "Watch");
  EXPECT_EQ(printed(), "reward False; closed; ");
}

}  // namespace
}  // namespace Engine::Hot
