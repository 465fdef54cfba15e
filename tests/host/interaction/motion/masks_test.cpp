/*
 * Checks full-screen masks by looking at pixels of the drawn picture: a transition that closes to
 * a circle and opens again, and a guide that leaves a hole over one spot and waits for presses on
 * it. The camera clears to red, so a red pixel means that the mask is open there. Callbacks write
 * names into a log, which shows their order. Time moves only through frame steps, so each wait can
 * be set against the length of a motion. The last test wraps Arabic text in a label.
 */
#include "engine/application/app.h"
#include "engine/input/touch_input.h"
#include "engine/pictures/picture.h"
#include "engine/scene/world.h"
#include "engine/ui/event_system.h"
#include "host/interaction/motion/guide_mask.h"
#include "host/interaction/motion/international_tool.h"
#include "host/interaction/motion/scene_trans.h"
#include "support/as_game.h"
#include "support/built_in_package.h"
#include "support/pixels.h"

namespace Lumora::Nimbra::Interaction {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

/// A white picture that is opaque where `isOpaque(distance from the centre)` says so. The edge is at a distance of 1.
Text PictureFile(bool (*isOpaque)(float)) {
  constexpr int32_t kSize = 128;
  Picture picture;
  picture.Resize(kSize, kSize);
  for (int32_t y = 0; y < kSize; ++y) {
    for (int32_t x = 0; x < kSize; ++x) {
      // The middle of 128 pixels lies between 63 and 64, hence 63.5. Dividing by 64 puts the edge
      // of the picture at 1, and the corners at about 1.4.
      const float distance = Vector2{static_cast<float>(x) - 63.5f, static_cast<float>(y) - 63.5f}.Length() / 64;
      picture.pixels[static_cast<size_t>(y) * kSize + static_cast<size_t>(x)] = {
          255, 255, 255, uint8_t(isOpaque(distance) ? 255 : 0)};
    }
  }
  return Text(ViewOf(picture.ToPng()));
}

class Masks : public World {
 protected:
  Masks() {
    Engine::App::Configure({});
    Screen::SetSize(400, 200);
    SceneObject::Create("Camera")->AddComponent<Camera>()->background = {1, 0, 0, 1};
    SceneObject::Create("Events")->AddComponent<EventSystem>();
  }
  static void Wait(float seconds) {
    // Rounding matters: 0.35 / 0.05 may come out just below 7 in floating point, and cutting it
    // off would lose a frame.
    for (int frames = static_cast<int>(std::lround(seconds / 0.05f)); frames > 0; --frames) Frame::Step(0.05f);
  }
  static bool IsOpen(int32_t x, int32_t y) { return PixelOf(nullptr, x, y) == Color32{255, 0, 0, 255}; }
  // The name is copied into the action, because the action runs long after this call has returned.
  Action<> Note(std::string name) {
    return [this, name] { log.push_back(name); };
  }

  // The circle is opaque inside its edge. The hole is the reverse, clear up to 0.9 and opaque
  // beyond.
  BuiltInPackage package{
      {{"assets/builtin/SceneTrans/circle.png", PictureFile([](float distance) { return distance < 1; })},
       {"assets/builtin/Guide/hole.png", PictureFile([](float distance) { return distance > 0.9f; })}}};
};

class SceneTransTest : public Masks {
 protected:
  // A transition is reached through static calls and not through the fixture, so one still running
  // has to be ended here before the next test.
  ~SceneTransTest() override { SceneTrans::Kill(); }
};

TEST_F(SceneTransTest, ClosesAndOpensByItself) {
  EXPECT_FALSE(SceneTrans::IsRuning());
  SceneTrans::Shrink(Note("covered"), false, 1);
  // A transition is already running, so this call is ignored and its callback is not called.
  SceneTrans::Shrink(Note("never"));
  Wait(0.5f);
  EXPECT_TRUE(IsOpen(200, 100));
  EXPECT_TRUE(IsOpen(200, 190));
  Wait(0.35f);
  EXPECT_TRUE(IsOpen(200, 100));
  // After 0.85 of 1 second the radius is 0.15 * 600 = 90, just as far as this pixel is from the
  // centre.
  EXPECT_FALSE(IsOpen(200, 190)) << "at " << 0.15 * 3 * 400 / 2 << " pixels from the centre";
  EXPECT_FALSE(IsOpen(390, 100));
  Wait(0.15f);
  EXPECT_THAT(log, ElementsAre("covered"));
  EXPECT_FALSE(IsOpen(200, 100));
  Wait(0.75f);
  EXPECT_TRUE(SceneTrans::IsRuning());
  // Nobody called Expand: unless told otherwise, a transition opens again by itself after the
  // callback.
  EXPECT_TRUE(IsOpen(200, 100));
  Wait(0.1f);
  EXPECT_FALSE(SceneTrans::IsRuning());
  EXPECT_FALSE(SceneObject::Find("(SceneTrans)"));
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(SceneTransTest, ClosesWhereItIsTold) {
  auto options = std::make_shared<SceneTrans::Options>();
  options->shrinkScreenPosition = Vector2{50, 150};
  options->maskColor = {0, 0, 1, 1};
  SceneTrans::Shrink(nullptr, false, 1, false, options);
  Wait(0.95f);
  EXPECT_TRUE(IsOpen(50, 150));
  EXPECT_EQ(PixelOf(nullptr, 200, 100), (Color32{0, 0, 255, 255}));
  SceneTrans::SetMaskCenter({300, 50});
  // A step without time draws the new centre and leaves the progress as it is.
  Frame::Step(0);
  EXPECT_TRUE(IsOpen(300, 50));
  EXPECT_FALSE(IsOpen(50, 150));
  Wait(1);
  EXPECT_FALSE(IsOpen(300, 50));
  EXPECT_TRUE(SceneObject::Find("(SceneTrans)")) << "it stays until somebody opens it";
  // With a duration of 0 the callback runs and the object goes away within the call, without a
  // frame in between.
  SceneTrans::Expand(false, 0, Note("open"));
  EXPECT_THAT(log, ElementsAre("open"));
  EXPECT_FALSE(SceneObject::Find("(SceneTrans)"));
}

TEST_F(SceneTransTest, TurnsRoundFromWhereItIs) {
  SceneTrans::Shrink(nullptr, false, 1, false);
  Wait(0.9f);
  SceneTrans::Expand(true, 1, Note("open"));
  // Closing had reached 0.9, so opening from there takes 0.9 of its second: not done after 0.8,
  // done after 0.9.
  Wait(0.8f);
  EXPECT_THAT(log, IsEmpty());
  Wait(0.1f);
  EXPECT_THAT(log, ElementsAre("open")) << "a tenth of the way was open already";
}

// Each transition is started inside the callback of the one before, while that one is just ending.
// The inner Expand takes the place of the automatic opening, so "open" appears once.
TEST_F(SceneTransTest, ACallbackStartsTheNextTransition) {
  SceneTrans::Shrink([&] {
    log.push_back("covered");
    SceneTrans::Expand(false, 0.2f, [&] {
      log.push_back("open");
      SceneTrans::Shrink(Note("covered again"), false, 0.2f, false);
    });
  });
  Wait(0.5f);
  EXPECT_THAT(log, ElementsAre("covered"));
  Wait(0.2f);
  EXPECT_THAT(log, ElementsAre("covered", "open"));
  Wait(0.3f);
  EXPECT_THAT(log, ElementsAre("covered", "open", "covered again"));
  EXPECT_FALSE(IsOpen(200, 100));
}

TEST_F(SceneTransTest, OpensWhenTheGameThatClosedItIsOver) {
  {
    const AsGame game;
    SceneTrans::Shrink({}, false, 0.2f, false);
    Wait(0.5f);
    EXPECT_FALSE(IsOpen(200, 100));
  }
  // The game went out of scope with the screen still covered and nobody left to open it, so the
  // end of the game must do so.
  Wait(0.1f);
  EXPECT_TRUE(IsOpen(200, 100));
}

class GuideMaskTest : public Masks {
 protected:
  // Touching and lifting each get a frame of their own, so that both are seen.
  static void Press(Vector2 place) {
    Hands::Touch(0, place);
    Frame::Step(0.05f);
    Hands::Lift(0);
    Frame::Step(0.05f);
  }
};

TEST_F(GuideMaskTest, WaitsForPressesOnItsSpot) {
  // The game's time stands still, and the mask has to move and count presses all the same.
  Time::SetScale(0);
  GuideMask::Ins()->Focus({300, 100}, Note("pressed"))->SetTimes(2)->OnFocusComplete(Note("focused"));
  Frame::Step(0.05f);
  Press({300, 100});
  EXPECT_THAT(log, IsEmpty());
  EXPECT_TRUE(IsOpen(300, 20)) << "it is still closing";
  Wait(0.4f);
  EXPECT_THAT(log, ElementsAre("focused"));
  EXPECT_TRUE(IsOpen(300, 100));
  EXPECT_FALSE(IsOpen(100, 100));
  EXPECT_FALSE(IsOpen(10, 190));
  // A press beside the spot does not count, and neither did the one during the closing. The next
  // two on the spot make up the required 2.
  Press({100, 100});
  Press({300, 100});
  EXPECT_THAT(log, ElementsAre("focused"));
  Press({300, 100});
  EXPECT_THAT(log, ElementsAre("focused", "pressed"));
  Press({300, 100});
  EXPECT_THAT(log, ElementsAre("focused", "pressed")) << "it is opening";
  const Ref<GuideMask> before = GuideMask::Ins();
  // The old mask is ending when this runs, so Ins has to return a new one. It must not inherit the
  // 2 presses of the old mask.
  before->OnSpreadComplete([&] { GuideMask::Ins()->Focus({100, 100}, Note("next")); });
  Wait(0.4f);
  EXPECT_FALSE(before);
  Wait(0.5f);
  EXPECT_TRUE(IsOpen(100, 100));
  Press({100, 100});
  EXPECT_EQ(log.back(), "next") << "a new mask takes one press";
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(GuideMaskTest, LeadsFromOneSpotToTheNext) {
  const auto next = [&](float delay) {
    const auto focus = [&] { GuideMask::Ins()->Focus({100, 100}, Note("second")); };
    // The callback runs after next has returned, so it copies delay and focus.
    GuideMask::Ins()->Focus({300, 100}, [=] {
      if (delay > 0) GuideMask::Ins()->InvokeAfter(delay, focus);
      else focus();
    });
  };
  for (const float delay : {0.f, 0.1f}) {  // from the callback, and while the mask opens
    next(delay);
    Wait(0.5f);
    Press({300, 100});
    Wait(0.6f);
    EXPECT_TRUE(IsOpen(100, 100));
    EXPECT_FALSE(IsOpen(300, 100));
    Press({100, 100});
    // Taking the log also empties it for the second round.
    EXPECT_THAT(std::exchange(log, {}), ElementsAre("second"));
    Wait(0.5f);
    EXPECT_TRUE(IsOpen(300, 100));
  }
}

TEST_F(GuideMaskTest, KeepsItsSpotInTheCornerWhenTheScreenIsTurned) {
  GuideMask::Ins()->Focus({380, 180}, Note("pressed"));
  Wait(0.5f);
  Screen::SetSize(200, 400);
  Frame::Step(0.05f);
  // The spot keeps its share of the screen: 380 of 400 becomes 190 of 200, and 180 of 200 becomes
  // 360 of 400.
  EXPECT_TRUE(IsOpen(190, 360));
  EXPECT_FALSE(IsOpen(100, 200));
  Press({190, 360});
  EXPECT_THAT(log, ElementsAre("pressed"));
}

TEST_F(GuideMaskTest, BeginsWithAnOpenScreenOfAnyShape) {
  for (const auto& [width, height] : {std::pair{400, 180}, {200, 400}, {180, 400}, {300, 300}}) {
    Screen::SetSize(width, height);
    GuideMask::Ins()->Focus({5, 5});
    Frame::Step(0.01f);
    Frame::Step(0);
    // The spot is in one corner and this pixel in the opposite one, so the first hole must reach
    // across the whole screen, whatever its shape.
    EXPECT_TRUE(IsOpen(width - 2, height - 2)) << width << " x " << height;
    Wait(0.5f);
    EXPECT_FALSE(IsOpen(width - 2, height - 2));
    GuideMask::Ins()->Spread();
    Wait(0.5f);
  }
  GuideMask::Ins()->OnSpreadComplete(Note("gone"))->Spread();
  Wait(0.5f);
  EXPECT_THAT(log, ElementsAre("gone")) << "also without a focus";
}

TEST_F(Masks, ArabicIsWrappedFromItsEnd) {
  const Ref<Label> label = SceneObject::Create("Label")->AddComponent<Label>();
  // The width has room for two words and one unit to spare, so rounding cannot push the second
  // word out.
  const float two = label->Measure("W W").x + 1;
  struct Case {
    const char* text;
    float width;
    const char* expected;
  };
  // Lines are filled from the last word backwards, so "A W W" puts "W W" on the first line and A
  // on the second. A word wider than the label stays whole and gets a line to itself.
  for (const Case& of :
       {Case{"W W W W", two, "W W\nW W"},
        {"A W W", two, "W W\nA"},
        {"W W W W", 1000, "W W W W"},
        {"WWWWWWWW", two, "WWWWWWWW"},
        {"W WWWWWWWW", two, "WWWWWWWW\nW"}}) {
    label->GetRectangle()->SetSizeDelta({of.width, 50});
    InternationalTool::ArabicMultiLine(label, of.text);
    EXPECT_EQ(label->GetText(), Text(of.expected));
  }
  InternationalTool::ArabicMultiLine(label, "");
  // An empty text leaves the label with the result of the last case.
  EXPECT_EQ(label->GetText(), Text("WWWWWWWW\nW"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
