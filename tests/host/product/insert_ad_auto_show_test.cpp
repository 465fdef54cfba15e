/*
 * Runs scene changes past the automatic ad and checks when it shows, what holds it back, how
 * downloads are paused around it and where it is switched on. The fixture replaces the
 * surroundings with lambdas over its own fields, and Shows() sends one change through a fresh
 * object and looks for the shell call that shows the ad. Settings and the target sub-app are
 * reached through static functions, so they carry over from one change to the next and the order
 * of steps within a test matters.
 */
#include "host/product/ads/insert_ad_auto_show.h"

#include <algorithm>

#include "host/base/jobs/background_jobs.h"
#include "host/base/json/lm_json.h"
#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

using Pivra::Scene;
using AutoShow = InsertADAutoShow;

/// Only knows where it goes.
struct Session : Scene::ISwitchSession {
  explicit Session(Text scene) : target(std::move(scene)) {}
  Text TargetScene() const override { return target; }
  Scene::Tag Tag() const override { return {}; }
  float MinLoadingSceneStayTime() const override { return 0; }
  void SetMinLoadingSceneStayTime(float) override {}
  Scene::LeaveLoadingMode LeaveLoadingMode() const override { return {}; }
  void SetLeaveLoadingMode(Scene::LeaveLoadingMode) override {}
  Engine::LoadSceneMode LoadSceneMode() const override { return {}; }
  Scene::SwitchSessionState State() const override { return {}; }
  void AddMiddlewares(const std::vector<Scene::ISwitchSceneMiddlewarePtr>&) override {}
  void AddMiddleware(const Scene::ISwitchSceneMiddlewarePtr&) override {}
  void RemoveMiddleware(const TypeInfo&, bool) override {}
  void SetAnimation(const Scene::ISwitchSceneAnimationPtr&) override {}
  void SetSceneLoader(const std::shared_ptr<Scene::ISceneLoader>&) override {}
  Task<> Begin() override { return Task<>::Completed(); }
  Task<Pivra::Res::ISceneResPtr> BeginAdditive() override { return nullptr; }
  Task<> End() override { return Task<>::Completed(); }
  void AddBeforeProcess(Action<>) override {}
  void AddBeforeProcess(Delegate<Task<>()>) override {}
  void AddBeforeProcess(Action<Scene::ISwitchSessionPtr>) override {}
  void AddBeforeProcess(Delegate<Task<>(Scene::ISwitchSessionPtr)>) override {}
  void AddAfterProcess(Action<>) override {}
  void AddAfterProcess(Delegate<Task<>()>) override {}
  void AddAfterProcess(Action<Scene::ISwitchSessionPtr>) override {}
  void AddAfterProcess(Delegate<Task<>(Scene::ISwitchSessionPtr)>) override {}
  void AddCompleteCallback(Action<>) override {}
  void Dispose() override {}
  Text target;
};

class AutoShowTest : public ProductApp {
 protected:
  AutoShowTest() {
    Corla::BackgroundJobs::Initialize(0);
    // The shell has an ad ready in these tests, so a missing ad is not what makes Shows() return
    // false.
    Tell("reply ad/isInterstitialLoad true");
    AutoShow::surroundings = {
        .currentSubApp = [this] { return current; },
        .pauseDownloads =
            [this](bool isPaused) {
              pauses.push_back(isPaused);
              // Hands back the earlier state, which lets the caller restore it after the ad
              // instead of simply resuming.
              return std::exchange(arePaused, isPaused);
            }};
  }
  // The lambdas hold a pointer to this fixture and must not outlive it.
  ~AutoShowTest() override { AutoShow::surroundings = {}; }

  static AutoShow::SubApp SubApp(const char* id, const char* options = "{}") {
    return {id, Corla::LMJson::Deserialize(options)->AsDictionary(), "maps/first"};
  }
  /// Whether a change to this scene shows an ad.
  bool Shows(const char* scene) {
    // Drops earlier calls, so that an ad from a previous change isn't counted for this one.
    Calls();
    const Task<> change = AutoShow().ProcessAsync(std::make_shared<Session>(scene));
    // The clock moves only with the frames, so waits inside the change need these steps. They
    // cover at most 10 times 0.5, or 5 seconds.
    for (int i = 0; i < 10 && !change.IsCompleted(); ++i) Frame::Step(0.5f);
    change.Wait();
    const Lines calls = Calls();
    // The whole line has to match, including the empty argument list.
    return std::ranges::find(calls, R"({"call":"showNative","arguments":[]})") != calls.end();
  }
  /// Where the shell says so of an international edition.
  int HandlersAfterInit(const char* isInternational) {
    int handlers = 0;
    // The hook and the shell's reply must be in place before Init, which reads both. The number of
    // handlers added tells whether the feature was switched on.
    AutoShow::surroundings.addStageHandler = [&] { ++handlers; };
    Tell(fmt::format("reply base/isInternationalApp {}", isInternational));
    AutoShow::Init();
    return handlers;
  }

  std::optional<AutoShow::SubApp> current;
  std::vector<bool> pauses;
  bool arePaused = false;
};

TEST_F(AutoShowTest, SettingsAndSubAppsKeepItAway) {
  EXPECT_FALSE(Shows("maps/a"));  // no sub-app runs
  // Excluded scenes are compared without regard to case, so "Maps/B" covers "maps/b". The 7 is no
  // text and is passed over without spoiling the list.
  current = SubApp("s1", R"({"insertAdAutoExcludeScenes":["Maps/B",7]})");
  EXPECT_TRUE(Shows("maps/a"));
  EXPECT_FALSE(Shows("maps/b"));

  const auto settings = AutoShow::Settings();
  settings->dontShowAtFirstEntry = true;
  // The first scene of the sub-app, "maps/first", is recognised in any case too.
  EXPECT_FALSE(Shows("MAPS/FIRST"));
  settings->dontShowWhenSwitchToSubApp = true;
  // Marks a switch to another sub-app, which holds back the next change.
  AutoShow::SetTargetSubApp(SubApp("s2"));
  EXPECT_FALSE(Shows("maps/a"));
  // Going to "main" is exempt, although the setting is still on.
  AutoShow::SetTargetSubApp(SubApp("main"));
  EXPECT_TRUE(Shows("maps/a"));

  // A start that showed nothing doesn't count for the next change either.
  settings->tempDisable = true;
  AutoShow::SetTargetSubApp(SubApp("s2"));
  // Held back by tempDisable, yet this change uses up the mark of the switch to s2. That is why
  // the next one shows an ad with dontShowWhenSwitchToSubApp still set.
  EXPECT_FALSE(Shows("maps/a"));
  settings->tempDisable = false;
  EXPECT_TRUE(Shows("maps/a"));
}

TEST_F(AutoShowTest, DownloadsRestMeanwhileAndAreLeftAsTheyWere) {
  current = SubApp("s1");
  AutoShow::Settings()->interruptSubAppDownloads = true;
  EXPECT_TRUE(Shows("maps/a"));
  EXPECT_THAT(pauses, ElementsAre(true, false));
  // Pausing now returns true, so the downloads must stay paused after the ad. Resuming regardless
  // would undo somebody else's pause.
  arePaused = true;  // by somebody else
  EXPECT_TRUE(Shows("maps/a"));
  EXPECT_TRUE(arePaused);
}

TEST_F(AutoShowTest, TheLatestTimeCounts) {
  const auto settings = AutoShow::Settings();
  settings->DisableForSeconds(30);
  // Replaces the 30 seconds instead of adding to them or keeping the longer time: still disabled
  // after 4 seconds, free again after 6.
  settings->DisableForSeconds(5);
  Frame::Step(4);
  EXPECT_TRUE(settings->Disabled());
  Frame::Step(2);
  EXPECT_FALSE(settings->Disabled());
  // A negative time lies in the past and disables nothing.
  settings->DisableForSeconds(-1);
  Frame::Step(1);
  EXPECT_FALSE(settings->Disabled());
}

TEST_F(AutoShowTest, RunsAbroad) { EXPECT_EQ(HandlersAfterInit("true"), 1); }
TEST_F(AutoShowTest, DoesNotRunAtHome) { EXPECT_EQ(HandlersAfterInit("false"), 0); }

}  // namespace
}  // namespace Lumora::Nimbra::Product
