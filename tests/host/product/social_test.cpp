/*
 * Checks sharing and the channel-dependent screens by the calls they make to the shell. Replies
 * are set with Tell before the code under test runs, and Calls or the console show what came of
 * it. A share's outcome comes back later through a callback, so its test has to keep frames
 * running until then.
 */
#include "host/product/parent/social.h"

#include "host/product/parent/game_center.h"
#include "host/product/product_app.h"
#include "support/turns.h"

namespace Lumora::Nimbra::Product {
namespace {

using Platform = Social::Platform;

class SocialTest : public ProductApp {};

TEST_F(SocialTest, TheOutcomeArrivesOnTheMainThread) {
  std::string outcome;
  Social::DirectShare(Platform::WEIXIN, "Look!", "a.png", "Title", "https://a",
                      [&](Platform platform, int32_t status, const Text& error) {
                        EXPECT_TRUE(MainThread::IsCurrent());
                        outcome = fmt::format("{} {} {}", static_cast<int>(platform), status, error);
                      });
  // The callback isn't expected before DirectShare returns, so the condition itself steps the
  // frames that may deliver it. The lambda writes to a local variable, which is why the test must
  // not end earlier.
  ASSERT_TRUE(RunUntil([&] {
    Frame::Step(1);
    return !outcome.empty();
  }));
  // 22 is the number of WEIXIN, the same that goes to the shell as the fifth argument.
  EXPECT_EQ(outcome, "22 404 There is no app to share with.");
  EXPECT_EQ(Calls().back(), R"({"call":"directShare","arguments":["Look!","a.png","Title","https://a",22,)"
                            R"("com.lumora.listeners.ShareListener"]})");
  EXPECT_THAT(console.Take(), testing::Contains("Info: platform = WEIXIN, text = Look!, imagePath = a.png, "
                                                "title = Title, targeturl = https://a"));
}

TEST_F(SocialTest, WithoutACallbackTheUserSeesTheError) {
  Social::DefaultShareCallbak(Platform::QQ, 200, nullptr);
  EXPECT_THAT(Calls(), IsEmpty());
  EXPECT_THAT(console.Take(), testing::Contains("Info: 分享成功"));
  // Without a callback, status 200 leaves just a line in the console, whereas 500 shows its error
  // text as a toast.
  Social::DefaultShareCallbak(Platform::QQ, 500, "cancel");
  EXPECT_THAT(Calls(), ElementsAre(R"({"call":"showToast","arguments":["cancel"]})"));
}

TEST_F(SocialTest, TheAgreementDependsOnTheChannel) {
  // The same reply steers both the agreement and the parent centre: with true, the oversea
  // agreement appears and the centre stays hidden.
  Tell("reply business/isDomesticChannelInternationalApp true");
  GameCenter::ShowPrivacyAgreement();
  EXPECT_EQ(Calls().back(), R"({"call":"account/showOverseaAgreement"})");
  EXPECT_FALSE(GameCenter::CommonNeedShowParentCenter());
  Tell("reply business/isDomesticChannelInternationalApp false");
  GameCenter::ShowPrivacyAgreement();
  EXPECT_EQ(Calls().back(), R"({"call":"account/showPrivacyAgreement","payload":{"isVertical":false}})");
  EXPECT_TRUE(GameCenter::CommonNeedShowParentCenter() && GameCenter::CanShowMv());
  Tell("reply account/isLogin true");
  EXPECT_TRUE(GameCenter::IsLogin());
  // A reply without a value counts as not logged in.
  Tell("reply account/isLogin");
  EXPECT_FALSE(GameCenter::IsLogin());
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
