/*
 * Checks the GUI that is drawn anew by code in every frame: its buttons, its windows and how it
 * keeps touches from the canvases below. A test gives its drawing code to the Tool component,
 * steps frames with simulated touches, and then looks at return values, the transcript and pixels.
 */
#include "engine/ui/gui.h"

#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"
#include "support/pixels.h"

namespace Engine {
namespace {

class Tool : public Component {
 public:
  // OnGui calls this without a check, so a test sets it through Draw before it steps a frame.
  Action<> draw;

 protected:
  void OnGui() override { draw(); }
};

class GuiTest : public World {
 protected:
  GuiTest() {
    Screen::SetSize(200, 100);
    // On black, a pixel of another colour must come from the GUI.
    camera->background = {0, 0, 0, 1};
  }
  void Draw(Action<> draw) { tool->draw = std::move(draw); }
  /// From the upper left corner, as the GUI counts.
  static void Drag(const Vector2& from, const Vector2& to) {
    // Touches count rows from below: on a screen 100 high, row 12 from above is row 87.
    Hands::Touch(0, {from.x, 99 - from.y});
    Frame::Step(0.02f);
    Hands::Move(0, {to.x, 99 - to.y});
    Frame::Step(0.02f);
    Hands::Lift(0);
    for (int i = 0; i < 2; ++i) Frame::Step(0.02f);
  }
  static void Tap(const Vector2& point) { Drag(point, point); }

  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<Tool> tool = SceneObject::Create("Tool")->AddComponent<Tool>();
};

TEST_F(GuiTest, AButtonIsPressedWhereBothEndsOfAClickAre) {
  int clicks = 0;
  Draw([&] { clicks += Gui::Button({10, 10, 40, 20}, "Skip"); });
  Frame::Step(0.02f);
  EXPECT_EQ(Gui::Transcript(), "[Skip]\n");
  // Row 88 from below is row 11 from above, inside the button. The next check makes sure that it
  // isn't drawn upside down.
  EXPECT_NE(PixelOf(nullptr, 12, 88), (Color32{0, 0, 0, 255}));
  EXPECT_EQ(PixelOf(nullptr, 12, 12), (Color32{0, 0, 0, 255}));
  Tap({12, 12});
  EXPECT_EQ(clicks, 1);
  // Only one end of each drag is on the button, and the tap at 31 is just below its edge at 30.
  Drag({12, 12}, {80, 12});
  Drag({80, 12}, {12, 12});
  Tap({12, 31});
  EXPECT_EQ(clicks, 1);
  tool->SetEnabled(false);
  Frame::Step(0.02f);
  EXPECT_EQ(Gui::Transcript(), "");
}

TEST_F(GuiTest, WindowsAreDraggedAndLieOverWhatIsBehind) {
  int inside = 0, behind = 0;
  Rect place{20, 20, 100, 60};
  Draw([&] {
    behind += Gui::Button({0, 0, 200, 100}, "behind");
    // The returned place goes in again in the next frame, which is how a drag lasts.
    place = Gui::Window(
        7, place,
        [&](int32_t id) {
          Gui::Label({5, 5, 90, 20}, fmt::format("window {}", id), {.color = {1, 1, 0, 1}});
          inside += Gui::Button({0, 30, 40, 20}, "inside");
          // The handle is far larger than the window, so the window's own edges must limit it.
          Gui::DragWindow({0, 0, 10000, 10000});
        },
        "Tools");
  });
  Frame::Step(0.02f);
  EXPECT_EQ(Gui::Transcript(), "[behind]\nTools\nwindow 7\n[inside]\n");
  // Inside, places count from the window's corner: the button covers 20 to 60 across and 50 to 70
  // down.
  Tap({25, 55});
  EXPECT_EQ(std::pair(inside, behind), std::pair(1, 0));
  Drag({25, 55}, {90, 55});
  EXPECT_EQ(place, (Rect{20, 20, 100, 60})) << "a button's press drags nothing";
  // The way is 30 right and 10 up, so the corner goes from (20, 20) to (50, 10).
  Drag({100, 30}, {130, 20});
  EXPECT_EQ(place, (Rect{50, 10, 100, 60}));
  Drag({10, 90}, {30, 95});
  EXPECT_EQ(place, (Rect{50, 10, 100, 60})) << "whatever its handle is, one drags it only where it is";
  EXPECT_EQ(std::pair(inside, behind), std::pair(1, 1));
}

// The canvas button reacts at (100, 50), but not at (12, 12), where the GUI's button lies over it.
TEST_F(GuiTest, CanvasesBelowDoNotFeelThePointer) {
  SceneObject::Create("Events")->AddComponent<EventSystem>();
  Ref<SceneObject> object = SceneObject::Create("Canvas");
  object->AddComponent<Canvas>();
  object->AddComponent<Image>();
  int clicks = 0;
  object->AddComponent<Button>()->onClick->AddListener([&] { ++clicks; });
  Draw([] { Gui::Button({10, 10, 40, 20}, "Skip"); });
  Frame::Step(0.02f);
  Tap({12, 12});
  EXPECT_EQ(clicks, 0);
  Tap({100, 50});
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace Engine
