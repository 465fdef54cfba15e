/*
 * Drives the drawn shell screens with touches, keys and frame steps, and judges them by the scene
 * objects they leave and the callbacks they make. AskParent opens a gate whose outcome goes into a
 * log that Log empties as it reads, so an expectation sees only what came since the last one. Type
 * and Tap look for keys among the open gate's children and therefore need one. The splash and
 * toast tests enter through the platform class instead.
 */
#include "shell_screens/drawn_screens.h"

#include "engine/core/numbers.h"
#include "engine/gpu/screen.h"
#include "engine/input/touch_input.h"
#include "engine/ui/label.h"
#include "host/product/parent/parent_verification.h"
#include "host/product/product_app.h"
#include "shell/screens.h"

namespace Lumora::Nimbra::Product {
namespace {

/// The app beside a shell that draws.
class ShellScreens : public ProductApp {
 protected:
  ShellScreens() {
    Screen::SetSize(160, 90);
    ::Shell::IScreens::Install(std::make_shared<::Shell::DrawnScreens>());
  }

  static Ref<SceneObject> Gate() { return SceneObject::Find("ParentGate"); }
  static void Tap(std::string_view key) {
    // Touches the key's own position, with one frame while the finger is down and one after it
    // lifts.
    const Vector3 place = Gate()->FindChild(key)->GetTransform()->Position();
    Hands::Touch(0, {place.x, place.y});
    Frame::Step(0.02f);
    Hands::Lift(0);
    Frame::Step(0.02f);
  }
  static void Type(int64_t number) {
    for (char digit : fmt::to_string(number)) Tap({&digit, 1});
  }
  /// Solves the sum that the gate shows: "275 + 386 =".
  static int64_t RightAnswer() {
    const std::string sum = Gate()->FindChild("Sum/Text")->GetComponent<Label>()->GetText().String();
    // In "275 + 386 =" the numbers start at characters 0 and 6, so the answer is 661. Both must
    // have three digits.
    return *Numbers::TryInt64(sum.substr(0, 3)) + *Numbers::TryInt64(sum.substr(6, 3));
  }
  void AskParent() {
    ParentVerification::Show(
        ParentVerification::Type::ParentVerify, [this] { log.push_back("passed"); },
        [this] { log.push_back("not passed"); });
    // Lets 25 seconds pass to show that a gate doesn't end by itself; the test of the waiting time
    // counts on them too.
    for (int i = 0; i < 5; ++i) Frame::Step(5);
    EXPECT_THAT(Log(), IsEmpty()) << "nobody has answered yet";
  }
  Lines Log() { return std::exchange(log, {}); }

  Lines log;
};

TEST_F(ShellScreens, OnlyTheRightSumPassesTheParentGate) {
  AskParent();
  Type(RightAnswer());
  EXPECT_THAT(Log(), IsEmpty());
  Tap("OK");
  EXPECT_THAT(Log(), ElementsAre("passed"));
  EXPECT_FALSE(Gate());

  const std::pair<const char*, Action<>> wrongWays[] = {
      {"nothing typed", [] { Tap("OK"); }},
      {"a wrong sum",
       [] {
         Type(RightAnswer() + 1);
         Tap("OK");
       }},
      {"a digit too many",
       [] {
         // For 661 this types 6610, so a gate that dropped the extra digit would wrongly pass.
         Type(RightAnswer() * 10);
         Tap("OK");
       }},
      {"given up",
       [] {
         Type(RightAnswer());
         Tap("Close");
       }},
      {"ended from outside", [] {
         Destroy(Gate());
         // The other ways run frames inside Tap; this one has to give the gate time to report its
         // end.
         for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
       }}};
  for (const auto& [way, answer] : wrongWays) {
    AskParent();
    answer();
    EXPECT_THAT(Log(), ElementsAre("not passed")) << way;
    EXPECT_FALSE(Gate()) << way;
  }
}

TEST_F(ShellScreens, AfterWrongSumsTheParentGateTakesNoAnswerForAWhile) {
  const auto answer = [this](int64_t difference) {
    Type(RightAnswer() + difference);
    Tap("OK");
    return Log();
  };
  for (int wrong = 0; wrong < 4; ++wrong) {
    AskParent();
    EXPECT_THAT(answer(10), ElementsAre("not passed"));
  }
  AskParent();
  // AskParent has spent about 25 of the 40 seconds since the last wrong sum, so even the right one
  // goes unanswered and the gate stays. The 20 seconds below bring it to 45.
  EXPECT_THAT(answer(0), IsEmpty()) << "40 seconds have to pass";
  Frame::Step(20);
  EXPECT_THAT(answer(0), ElementsAre("passed"));
}

/// A game that counts what it hears of.
class Game : public Component {
 public:
  int heard = 0;

 protected:
  void OnUpdate() override {
    Input::SetTypingPlace(Rect{0, 0, 10, 10});
    heard += Input::IsKeyPressed(Key::Escape) + Input::IsKeyPressed(Key::Return) + Input::IsMouseDown(0);
    heard += !(Input::ScrollDelta() == Vector2{});
  }
};

TEST_F(ShellScreens, TheAppHearsNothingBehindTheParentGateWhichTheBackKeyCloses) {
  const Ref<Game> game = SceneObject::Create("game")->AddComponent<Game>();
  AskParent();
  const auto press = [](Key key) {
    Hands::Press(key);
    Frame::Step(0.02f);
  };
  Hands::Scroll({0, 1});
  press(Key::Return);
  Tap("7");
  EXPECT_TRUE(Gate());
  EXPECT_FALSE(Input::TypingPlace()) << "a tablet's keyboard would cover the gate";
  Hands::Release(Key::Return);
  press(Key::Escape);
  press(Key::Escape);  // it's held
  Frame::Step(0.02f);
  EXPECT_FALSE(Gate());
  EXPECT_THAT(Log(), ElementsAre("not passed"));
  // This includes the frames in which Escape was held on; the fresh press below proves that the
  // game does listen.
  EXPECT_EQ(game->heard, 0);
  Hands::Release(Key::Escape);
  press(Key::Escape);
  EXPECT_EQ(game->heard, 1);
}

TEST_F(ShellScreens, AParentGateWorksWhereAnotherHasJustEnded) {
  AskParent();
  Destroy(Gate());
  ::Shell::Screens::AskParent();
  // The second gate was opened without callbacks into the log, so the one entry has to come from
  // the first.
  for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
  EXPECT_THAT(Log(), ElementsAre("not passed"));
  Tap("Close");
  EXPECT_FALSE(Gate());
}

TEST_F(ShellScreens, TheSplashStaysUntilTheAppIsEntered) {
  const auto platform = Native::Class("com.lumora.lmmodule.system.jni.PlatformSystem");
  platform->Call("startSplash");
  for (int i = 0; i < 20; ++i) Frame::Step(1);
  EXPECT_TRUE(SceneObject::Find("Splash"));
  platform->Call("intoGame");
  EXPECT_FALSE(SceneObject::Find("Splash"));
}

TEST_F(ShellScreens, AToastGoesByItself) {
  const auto platform = Native::Class("com.lumora.lmmodule.system.jni.PlatformSystem");
  platform->Call("showToast", {"one"});
  Frame::Step(1);
  platform->Call("showToast", {"two"});
  // The first toast would be 2.5 seconds old now, the second is 1.5. It must still show here and
  // be gone a second later, so its time counts from its own call.
  Frame::Step(1.5f);
  const Ref<SceneObject> toast = SceneObject::Find("Toast");
  ASSERT_TRUE(toast);
  EXPECT_EQ(toast->FindChild("Box/Text")->GetComponent<Label>()->GetText(), "two");
  Frame::Step(1);
  EXPECT_FALSE(SceneObject::Find("Toast"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
