/*
 * Runs banner, reward video, interstitial and native ads against the scripted shell of ProductApp.
 * Tell sets how the shell replies, Send delivers its events, and Calls hands over the calls made
 * since it was last asked. Showing a banner takes effect with the frames, so those tests step
 * frames before they look, while the other ads are checked right after the call.
 */
#include "host/product/ads/ads.h"

#include "engine/gpu/screen.h"
#include "engine/ui/ui_transform.h"
#include "host/base/jobs/background_jobs.h"
#include "host/product/product_app.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {
namespace {

class AdsTest : public ProductApp {
 protected:
  AdsTest() {
    Corla::BackgroundJobs::Initialize(0);
    Frame::Step(0);
    Pivra::Sys::Info()->IsReleaseDebug();  // so that it is settled
    // Drops the calls made while starting up, so each test sees its own.
    Calls();
  }
  static constexpr const char* kRemove = R"({"call":"removeAd","arguments":[]})";
  // Doubled braces are literal ones for fmt: Add(6) gives {"call":"addAd","arguments":[6]}.
  static std::string Add(int position) { return fmt::format(R"({{"call":"addAd","arguments":[{}]}})", position); }
  Lines CallsOfFrame() {
    Frame::Step(0);
    Frame::Step(0);
    return Calls();
  }
};

TEST_F(AdsTest, TheBannerWaitsAndTheLastWordCounts) {
  const auto banner = Ads::BannerAD();
  banner->Show(ADPosition::TOP_LEFT);
  banner->Show(ADPosition::BOTTOM_RIGHT);
  EXPECT_THAT(Calls(), IsEmpty());
  // Two wishes within one frame become a single call, for the later position. Likewise, Show
  // followed by Hide below sends a removal and no addAd.
  EXPECT_THAT(CallsOfFrame(), ElementsAre(Add(6)));
  EXPECT_TRUE(banner->IsShown);
  banner->Show(ADPosition::TOP_LEFT);
  banner->Hide();
  EXPECT_THAT(CallsOfFrame(), ElementsAre(kRemove));
  EXPECT_FALSE(banner->IsShown);
}

TEST_F(AdsTest, ASuppressedBannerRemembersWhatIsWanted) {
  const auto banner = Ads::BannerAD();
  std::optional<bool> shown;
  banner->SuppressADFromShowing(true);
  banner->ShowCallback([&](bool isShown) { shown = isShown; }, ADPosition::TOP_LEFT);
  EXPECT_THAT(CallsOfFrame(), IsEmpty());
  // The callback is told true although nothing went to the shell, because the banner is
  // suppressed. The wish is kept and sent once the suppression ends.
  EXPECT_EQ(shown, true);
  banner->SuppressADFromShowing(false);
  EXPECT_THAT(CallsOfFrame(), ElementsAre(Add(1)));
  banner->Hide();
  banner->SuppressADFromShowing(false);
  // No frame is stepped: removal goes out at once. Lifting the suppression when no banner is
  // wanted sends a removal too.
  EXPECT_THAT(Calls(), ElementsAre(kRemove, kRemove));
}

TEST_F(AdsTest, ADebugBuildMarksThePlaceOfTheBanner) {
  // Must come before Show, since the placeholder is for debug builds.
  App::Configure({.data = folder.Path(), .isDebugBuild = true});
  Screen::SetSize(1920, 1080);
  const auto banner = Ads::BannerAD();
  banner->Show(ADPosition::TOP_LEFT);
  CallsOfFrame();
  const Ref<SceneObject> canvas = SceneObject::Find("__Bannder_AD_Placholder__");
  ASSERT_TRUE(canvas);
  const auto corners = canvas->FindChild("Image")->GetComponent<UiTransform>()->WorldCorners();
  // The marker is 800 wide and 125 high and touches the top edge. It is centred, as (1920 - 800) /
  // 2 = 560, although TOP_LEFT was asked for.
  EXPECT_EQ(corners[0], (Vector3{560, 955, 0}));
  EXPECT_EQ(corners[2], (Vector3{1360, 1080, 0}));
  banner->Hide();
  EXPECT_FALSE(SceneObject::Find("__Bannder_AD_Placholder__"));
}

TEST_F(AdsTest, ARewardIsGivenOnce) {
  const auto video = Ads::RewardVideo();
  Tell("reply business/showInspireVideo");
  Lines log;
  const auto show = [&](const std::string& name) {
    // The name is captured by value because the callbacks outlive the call of show. The log is a
    // reference and lives as long as the test.
    video->ShowVideoAD(
        "scene", [&log, name](bool granted) { log.push_back(name + (granted ? " granted" : " refused")); },
        [&log, name] { log.push_back(name + " closed"); }, true, false);
  };
  show("a");
  EXPECT_THAT(Calls(), ElementsAre(R"({"call":"business/showInspireVideo","payload":{"isOpenNetworkValidation":true,)"
                                   R"("isOpenTrafficValidation":false}})"));
  Send("REWARD_INCENTIVE_VIDEO_BACK 1");
  // A repeated event finds its callback already used, so the log has one grant and one close.
  Send("REWARD_INCENTIVE_VIDEO_BACK 1");
  Send("REWARD_CALLBACK_CLOSE_NAME whatever");
  Send("REWARD_CALLBACK_CLOSE_NAME");
  EXPECT_THAT(log, ElementsAre("a granted", "a closed"));
  // Nothing but a plain 1 grants the reward; even "true" and a quoted 1 with a space are refusals.
  for (const char* wrong : {"0", "", "true", "\"1 \""}) {
    log.clear();
    show("b");
    Send(fmt::format("REWARD_INCENTIVE_VIDEO_BACK {}", wrong));
    EXPECT_THAT(log, ElementsAre("b refused")) << wrong;
  }
  // The next one may be asked for in the callback.
  video->ShowVideoAD(nullptr, [&](bool) { show("next"); }, nullptr, true, true);
  Send("REWARD_INCENTIVE_VIDEO_BACK 0");
  log.clear();
  Send("REWARD_INCENTIVE_VIDEO_BACK 1");
  EXPECT_THAT(log, ElementsAre("next granted"));
}

TEST_F(AdsTest, AbsentAnswersAreNo) {
  // A refusal, an empty reply, an unknown word and an empty raw answer must each count as no for
  // all three questions.
  for (const char* command : {"refuse {}", "reply {}", "reply {} maybe", "raw {}"}) {
    for (const char* path : {"business/isInspireOpen", "business/isPlayInspireVideo", "ad/isInterstitialLoad"}) {
      Tell(fmt::format(fmt::runtime(command), path));
    }
    EXPECT_FALSE(Ads::RewardVideo()->IsEnabled() || Ads::RewardVideo()->IsVideoADLoaded(nullptr) ||
                 Ads::InsertAD()->IsAbleToShow())
        << command;
  }
  Tell("reply ad/isInterstitialLoad true");
  EXPECT_TRUE(Ads::InsertAD()->IsAbleToShow());
  Calls();
  Ads::NativeAD()->Show();  // the shell says that this is no international edition
  EXPECT_EQ(Calls().back(), R"({"call":"showNative","arguments":[]})");
}

TEST_F(AdsTest, AbroadTheShellShowsItsOwnInterstitial) {
  Tell("reply base/isInternationalApp true");
  Ads::InsertAD()->Show(true);
  // Looks at the last call, as the question about the edition may come before it. The flag given
  // to Show arrives as isLoading.
  EXPECT_EQ(Calls().back(), R"({"call":"ad/showInterstitial","payload":{"isLoading":true}})");
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
