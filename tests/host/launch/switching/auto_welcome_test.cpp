/*
 * Checks when the welcome screen appears as scenes are left and entered: at the first entry scene
 * of the first sub-app, and nowhere else. The fixture takes the splash screen through its whole
 * course before Init names the sub-app, and IsShownAfter then plays the part of a scene switch.
 * Further tests cover a game with an equally named scene and the modes that suppress the screen.
 */
#include "host/launch/switching/auto_welcome.h"

#include "host/launch/switching/host_app.h"

namespace App::Main {
namespace {

using Lumora::Nimbra::Product::Welcome;

struct AutoWelcomeTest : HostApp {
  AutoWelcomeTest() {
    Tell("reply startSplash");
    Welcome::StartSplashScreen();
    Send("END_SPLASH");
    Welcome::CloseSplashScreen();
    AutoWelcome::Init(Enter("main", {"Shelf", "Parents"}));
  }
  /// What every scene switch does.
  static bool IsShownAfter(const char* scene) {
    // Leaving comes before entering, as in a switch. The frame afterwards gives the screen time to
    // appear or go, so the result reflects the scene entered last.
    AutoWelcome::TryLeave(scene);
    AutoWelcome::TryEnter(scene);
    Frame::Step(0.2f);
    return Welcome::IsShown();
  }
};

TEST_F(AutoWelcomeTest, IsShownAtTheFirstEntryOfTheFirstSubApp) {
  EXPECT_TRUE(IsShownAfter("Shelf"));
  EXPECT_TRUE(IsShownAfter("Shelf"));
  EXPECT_FALSE(IsShownAfter("Parents"));
  EXPECT_TRUE(IsShownAfter("Shelf"));
  // On the way into another sub-app, the first one is the current one until the target is loaded.
  AutoWelcome::TryLeave("Map");
  EXPECT_FALSE(Welcome::IsShown());
  Enter("game");
  EXPECT_FALSE(IsShownAfter("Shelf")) << "another sub-app may have a scene of that name";
}

TEST_F(AutoWelcomeTest, LeavesForAGameWhoseFirstSceneHasTheSameName) {
  ASSERT_TRUE(IsShownAfter("Shelf"));
  struct Loader : ISubAppLoader {
    // A synchronous loader, so CreateAsync has to go through Load; LoadAsync would throw.
    bool IsAsyncLoader() const override { return false; }
    SubAppPtr Load(const Text& id, SubAppLaunchMode) override { return Made(id, {"Shelf"}); }
    Task<SubAppPtr> LoadAsync(Text, SubAppLaunchMode) override { throw NotSupportedException(); }
  };
  SubAppSystem::Configure([](const auto& shell) {
    SubAppSystemIOCExtensions::SetSubAppLoader(shell, std::make_shared<Loader>());
  });
  const SubAppPtr game = SubAppSystem::CreateAsync("game").Result();
  const auto session = Switch::GetOrCreateSession("Shelf");
  game->SetStartupSession(std::make_shared<Lumora::Corla::Pellix>());
  // The target is called "Shelf" in both sub-apps, so the name cannot tell them apart. Finding
  // this session among the game's startup objects is what shows that the switch leads away, hence
  // it must be set before the middleware runs.
  game->StartupSession()->Set<Switch::ISwitchSession>().ToSingleInstance(session);
  AutoWelcomeLeaveMiddleware().Process(session);
  EXPECT_FALSE(Welcome::IsShown());
}

TEST_F(AutoWelcomeTest, CanBeSkippedAndSwitchedOff) {
  AutoWelcome::SetEnterMode(AutoWelcome::EnterMode::Skip);
  // Drops the calls made so far, so that the check below sees only those caused by skipping.
  Calls();
  EXPECT_FALSE(IsShownAfter("Shelf"));
  EXPECT_FALSE(Calls().empty()) << "the product layer went through it";
  EXPECT_FALSE(IsShownAfter("Parents"));
  EXPECT_THAT(Calls(), IsEmpty());
  AutoWelcome::SetEnterMode(AutoWelcome::EnterMode::Disabled);
  console.Take();
  EXPECT_FALSE(IsShownAfter("Shelf"));
  // IsShownAfter both leaves and enters, which gives two lines.
  EXPECT_THAT(console.Take(), ElementsAre("Info: AutoWelcome.Disabled", "Info: AutoWelcome.Disabled"));
}

}  // namespace
}  // namespace App::Main
