/*
 * Opens the statistics overlay in a small scene and judges it by what it draws. Frames are stepped
 * by hand with chosen lengths, which makes the frame rate and the loading times exact. The tests
 * read the overlay's text from the GUI transcript, its warning colours from the screen's pixels
 * and its place from the points it covers.
 */
#include "host/diagnostics/statistics/system_stat.h"

#include <gmock/gmock.h>

#include "engine/drawing/camera.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/tasks/manual_clock.h"
#include "support/console_lines.h"

namespace App::Main {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

class Overlay : public testing::Test {
 protected:
  Overlay() {
    Screen::SetSize(640, 360);
    SceneObject::Create("Camera")->AddComponent<Camera>();
  }
  // The overlay is reached through a static instance, so it is closed here to keep it out of the
  // next test.
  ~Overlay() override { SystemStat::Close(); }

  /// Whether the screen shows anything in this colour.
  static bool Shows(const Color32& color) {
    // Looks for the exact colour; a pixel blended with its background does not count.
    std::vector<Color32> pixels;
    ScreenPicture::Read(pixels);
    return std::ranges::count(pixels, color) > 0;
  }

  ManualClock clock;
  ConsoleLines console;
};

TEST_F(Overlay, ThereIsOnlyOne) {
  SystemStat::Open();
  const auto first = SystemStat::Instance();
  SystemStat::Show();
  EXPECT_EQ(SystemStat::Instance(), first);
  // Eleven frames of 0.05 seconds make 0.55 seconds, at 1 / 0.05 = 20 frames per second.
  for (int i = 0; i < 11; ++i) Frame::Step(0.05f);
  EXPECT_THAT(Gui::Transcript().String(), HasSubstr("M\n             FPS:  20.0")) << "within the window";
  SystemStat::Toggle();
  EXPECT_FALSE(SceneObject::Find("[SystemStats]"));
  SystemStat::Toggle();
  EXPECT_TRUE(SystemStat::Instance());
}

TEST_F(Overlay, ItTellsHowSceneChangesGo) {
  SystemStat::LoadingEnterMiddleware enter;
  enter.Process(nullptr);  // nobody measures
  SystemStat::Open();
  constexpr Color32 kYellow{255, 255, 0, 255}, kRed{255, 0, 0, 255};
  const struct {
    float seconds;
    // Eight seconds are still fine, nine are shown in yellow and fifteen in red, without any
    // yellow.
    bool isYellow, isRed;
  } cases[] = {{8, false, false}, {9, true, false}, {15, false, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.seconds);
    // Starts the measurement anew in each round. For the first case the text reads 7.0s after one
    // frame of seven seconds, and the log then tells 8s.
    enter.Process(nullptr);
    Frame::Step(c.seconds - 1);
    EXPECT_THAT(Gui::Transcript().String(), HasSubstr(fmt::format("Loading:  {:.1f}s", c.seconds - 1))) << "already";
    Frame::Step(1);
    // Drops what was written so far, so that the line from `EndLoading` stands alone.
    console.Take();
    SystemStat::Instance()->EndLoading("Map");
    EXPECT_THAT(console.Take(), ElementsAre(fmt::format("Info: [EndLoading] 加载场景Map耗时{}s", c.seconds)));
    // The colour can be seen only after another frame has been drawn.
    Frame::Step(1);
    EXPECT_EQ(Shows(kYellow), c.isYellow);
    EXPECT_EQ(Shows(kRed), c.isRed);
  }
}

TEST_F(Overlay, ItCanBeDragged) {
  SystemStat::Open();
  Frame::Step(0.02f);
  const auto covers = [](float x) { return Gui::Covers({x, 300}); };
  EXPECT_TRUE(covers(220));
  // Press, move and release get a frame each, so that the GUI sees them one after another. The
  // finger goes 300 to the right, and the window has to leave its old place entirely.
  Hands::Touch(0, {220, 300});
  Frame::Step(0.02f);
  Hands::Move(0, {520, 300});
  Frame::Step(0.02f);
  Hands::Lift(0);
  Frame::Step(0.02f);
  Frame::Step(0.02f);
  EXPECT_FALSE(covers(220));
  EXPECT_TRUE(covers(520));
}

}  // namespace
}  // namespace App::Main
