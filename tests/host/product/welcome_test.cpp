/*
 * Checks the order in which splash and welcome screen start, end and close. The shell ends the
 * splash when a test sends END_SPLASH, and only then may it be closed; leaving the welcome screen
 * has to wait for that. Steps reduces the recorded calls to short names and codes, so a whole
 * sequence can be compared at once.
 */
#include "host/product/welcome/welcome.h"

#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

class WelcomeTest : public ProductApp {
 protected:
  WelcomeTest() { Tell("reply startSplash"); }  // and the shell ends it when the test says so

  /// "startSplash", "30": the calls by their names, and the markers by their codes.
  Lines Steps() {
    Lines steps;
    for (const std::string& call : Calls()) {
      // The name starts after the 9 characters of {"call":" and runs to the next quote. A marker's
      // two-digit code follows the 17 characters searched for below.
      const std::string name = call.substr(9, call.find('"', 9) - 9);
      const size_t code = call.find("NIMBRA_STARTUP\",\"");
      steps.push_back(code == call.npos ? name : call.substr(code + 17, 2));
    }
    return steps;
  }
};

TEST_F(WelcomeTest, TheSplashEndsOnceAndIsClosedAfterwards) {
  Send("END_SPLASH");  // too early: nobody has asked for a splash
  const auto splash = Welcome::StartSplashScreen();
  EXPECT_EQ(Welcome::StartSplashScreen(), splash);
  EXPECT_TRUE(Welcome::StartSplashScreenAsync().IsCompleted());
  EXPECT_THAT(Steps(), ElementsAre("30", "startSplash"));
  int completions = 0;
  // Adds 1 if the splash already counts as done inside the callback and 100 if not. A total of 1
  // thus proves both the right state and a single call, despite two END_SPLASH messages.
  splash->AddComplete([&] { completions += splash->IsDone() ? 1 : 100; });
  Frame::Step(60);
  EXPECT_FALSE(splash->IsDone());
  Send("END_SPLASH \"\"");
  Send("END_SPLASH");
  EXPECT_EQ(completions, 1);
  EXPECT_EQ(Welcome::InitState(), Welcome::InitializeState::Initialized);
  Welcome::CloseSplashScreen();
  Welcome::CloseSplashScreen();
  EXPECT_THAT(Steps(), ElementsAre("55", "70", "71", "intoGame"));
}

TEST_F(WelcomeTest, ClosingTooEarlyIsAnErrorAndCountsAllTheSame) {
  Welcome::StartSplashScreen();
  EXPECT_THROW(Welcome::CloseSplashScreen(), InvalidOperationException);
  // The failed attempt above has already used up the closing, so this call does nothing and "70"
  // appears once.
  EXPECT_NO_THROW(Welcome::CloseSplashScreen());
  EXPECT_THAT(Steps(), ElementsAre("30", "startSplash", "70"));
}

TEST_F(WelcomeTest, TheWelcomeScreenComesAndGoes) {
  Welcome::StartSplashScreen();
  Welcome::Enter();
  EXPECT_FALSE(Welcome::IsShown());
  // Enter takes effect with the next frame, not at once.
  Frame::Step(0.1f);
  EXPECT_TRUE(Welcome::IsShown());
  Welcome::Leave();  // not before the splash is closed
  EXPECT_TRUE(Welcome::IsShown());
  // Discards the steps so far; the list at the end starts with END_SPLASH.
  Steps();
  Send("END_SPLASH");
  Welcome::CloseSplashScreen();
  Welcome::Leave();
  EXPECT_FALSE(Welcome::IsShown());
  // Skip brings the screen up for a moment and the next frame takes it away, hence the last three
  // steps.
  Welcome::Skip();
  EXPECT_TRUE(Welcome::IsShown());
  Frame::Step(0.1f);
  EXPECT_FALSE(Welcome::IsShown());
  EXPECT_THAT(
      Steps(), ElementsAre("55", "70", "71", "intoGame", "intoGame", "business/removeWelcomeUI", "goBackToHomePage",
                           "business/addWelcomeUI", "intoGame", "business/removeWelcomeUI"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
