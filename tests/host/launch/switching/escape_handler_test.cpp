/*
 * Drives the device's back key by simulated presses and checks who gets to answer it. Registered
 * handlers are asked from the newest to the oldest until one takes the press, then the default
 * handler; without either, the app goes back to a module or asks whether to leave, depending on
 * platform and channel. The tests read the handlers' notes and the calls made to the shell, with
 * the time between presses set exactly, because presses that follow too closely are dropped.
 */
#include "host/launch/switching/escape_handler.h"

#include "engine/input/touch_input.h"
#include "host/product/product_app.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/scene/scene.h"
#include "support/built_in_package.h"
#include "support/cheat_buttons.h"
#include "support/test_device.h"

namespace App::Main {
namespace {

using namespace Engine;
using Lumora::Nimbra::Product::Lines;
using Lumora::Nimbra::Product::ProductApp;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Device : TestDevice, Pivra::Sys::IChannelInfo, std::enable_shared_from_this<Device> {
  std::shared_ptr<IChannelInfo> ChannelInfo() const override {
    // ChannelInfo is const but hands out a pointer to a mutable object, hence the cast.
    // shared_from_this requires that the device is held by a shared_ptr, as in the fixture below.
    return std::const_pointer_cast<Device>(shared_from_this());
  }
  bool IsMainlandChannel() const override { return !isForeign; }
  bool IsMainlandChannelOversea() const override { return false; }
  bool IsForeignChannel() const override { return isForeign; }
  bool IsPureMainlandChannel() const override { return !isForeign; }
  bool isForeign = false;
};

class BackKey : public ProductApp {
 protected:
  BackKey() {
    CheatButtons::Register();
    Pivra::Bootstrapper::AddBootstrapper("Scene", std::make_shared<Pivra::Impl::Scene::Bootstrapper>());
    Pivra::Sys::SetInstance(std::shared_ptr<Pivra::Sys::IInfo>(device));
    EscapeHandler::__Startup__();
    // A second startup must not make one press count twice; the order "b!a" in the first test
    // would show it.
    EscapeHandler::__Startup__();
    Frame::Step(0);
  }

  /// What the shell was asked for that.
  Lines Press(float secondsBefore = 3) {
    // The default of 3 seconds is long enough for the press to be accepted and for an earlier
    // request to leave to have lapsed.
    Frame::Step(secondsBefore);
    Calls();
    Hands::Press(Key::Escape);
    Frame::Step(0);
    Hands::Release(Key::Escape);
    // The frame after the release lets the key be seen as up, so the next press counts as a new
    // one.
    Frame::Step(0);
    return Calls();
  }
  EscapeHandler::Handler Noted(std::string name, bool takesIt) {
    return [this, name, takesIt] {
      asked += name;
      return takesIt;
    };
  }

  std::shared_ptr<Device> device = std::make_shared<Device>();
  std::string asked;
};

TEST_F(BackKey, AsksTheNewestHandlerFirstAndEndsWithWhoeverTakesIt) {
  const auto taking = Noted("a", true), passing = Noted("b", false);
  EscapeHandler::RegisterHandler(taking);
  // Registered twice, this handler is still asked only once, and keeps its place as the oldest.
  EscapeHandler::RegisterHandler(taking);
  EscapeHandler::RegisterHandler([this]() -> bool {
    asked += "!";
    // A handler that throws counts as not having taken the press: the exception is logged and the
    // next one is asked.
    throw InvalidOperationException("stuck");
  });
  EscapeHandler::RegisterHandler(passing);
  EXPECT_THAT(Press(), IsEmpty());
  EXPECT_EQ(asked, "b!a");
  EXPECT_THAT(console.Take(), testing::Contains("Exception: stuck"));

  asked.clear();
  Press(0.5f);
  EXPECT_EQ(asked, "") << "too soon after the last one";
  // The simulated key obeys the same minimum interval as the real one.
  Pivra::Cheat::Invoke("NIMBRA", "模拟设备返回键");
  EXPECT_EQ(asked, "");
  EscapeHandler::UnRegisterHandler(passing);
  // This comes 0.8 s after the last accepted press and is taken, although it is only 0.3 s after
  // the ignored ones. Ignored presses therefore do not start the interval anew.
  Press(0.3f);
  EXPECT_EQ(asked, "!a");

  // One removal is enough, although it was registered twice. With nobody left to take the press,
  // the default handler comes after the one that throws.
  EscapeHandler::UnRegisterHandler(taking);
  EscapeHandler::SetDefaultHandler([this] { asked += "default"; });
  Press();
  EXPECT_EQ(asked, "!a!default");
}

TEST_F(BackKey, AsksWhetherToLeaveOnAndroidAlone) {
  const BuiltInPackage package;
  setenv("LC_ALL", "fr_FR.UTF-8", 1);
  EXPECT_THAT(Press(), ElementsAre(HasSubstr("showExitGameDialog")));
  EXPECT_THAT(console.Take(), testing::Contains("Info: Toast: Appuyez encore une fois pour quitter"));
  EXPECT_THAT(Press(0.4f), IsEmpty()) << "too soon after the first one";
  // In total 0.9 s after the first press, so it is accepted, and the dialog is requested again;
  // the app itself keeps no count here.
  EXPECT_THAT(Press(0.5f), ElementsAre(HasSubstr("showExitGameDialog"))) << "the shell waits for a second press";
  device->isAndroid = false;
  EXPECT_THAT(Press(), IsEmpty());
  device->isAndroid = true;
  const auto session = Pivra::Scene::GetOrCreateSession("Map");
  EXPECT_THAT(Press(), IsEmpty()) << "a scene switch is about to begin";
  session->Dispose();
  EXPECT_THAT(Press(), ElementsAre(HasSubstr("showExitGameDialog")));
}

TEST_F(BackKey, AbroadASecondPressInTimeLeaves) {
  const BuiltInPackage package;
  device->isForeign = true;
  device->language = "EN";
  EXPECT_THAT(Press(), ElementsAre(AllOf(HasSubstr("util/showToast"), HasSubstr("Press again to exit"))));
  device->language = "zh";
  // The default wait of 3 seconds has passed, so this is a first press again. The next one comes 2
  // seconds later and is still in time to leave.
  EXPECT_THAT(Press(), ElementsAre(HasSubstr("再按一次退出"))) << "the first one is forgotten";
  EXPECT_THAT(Press(2), ElementsAre(HasSubstr("base/exit")));
  // Leaving also ends the count, so this press starts over with a hint. The one ignored after 0.4
  // s neither leaves nor spoils the attempt: 0.5 s later the app exits.
  EXPECT_THAT(Press(), ElementsAre(HasSubstr("util/showToast")));
  EXPECT_THAT(Press(0.4f), IsEmpty()) << "too soon after the first one";
  EXPECT_THAT(Press(0.5f), ElementsAre(HasSubstr("base/exit")));
}

TEST_F(BackKey, AbroadItGoesBackToTheLastModule) {
  const BuiltInPackage package({{"assets/builtin/scenes/Map.scene", R"({"objects": []})"}});
  device->isForeign = true;
  Pivra::Scene::SetCurrentSceneTag("Map", Pivra::Scene::LoadFrom::BuiltIn, Pivra::Scene::Tag::Module);
  // Making Shop the current scene puts Map behind it as the latest module, which is where the key
  // then leads instead of to the hint about leaving.
  Pivra::Scene::SetCurrentSceneTag("Shop");
  EXPECT_THAT(Press(), IsEmpty());
  ASSERT_TRUE(Pivra::Scene::CurrentSession());
  EXPECT_EQ(Pivra::Scene::CurrentSession()->TargetScene(), "Map");
}

}  // namespace
}  // namespace App::Main
