/*
 * Changes the size, safe area and orientation of a simulated screen and checks how cameras,
 * canvases and a container adapt. Cameras widen their view on screens narrower than 16:9, canvases
 * switch the side they match, and the container keeps inside the safe area. The adapters react
 * while frames pass, so a test changes the screen, steps and then compares. The safe area tests
 * share one canvas with a container inside it and count the container's change events.
 */
#include "engine/gpu/screen.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "host/interaction/screen/camera_screen_adapter.h"
#include "host/interaction/screen/canvas_screen_adapter.h"
#include "host/interaction/screen/safe_area_container.h"

namespace Engine {
namespace {

using namespace Lumora::Nimbra::Interaction;

class ScreenAdaptation : public World {
 protected:
  /// Gives the window another size, and everybody the time to notice.
  static void Resize(int32_t width, int32_t height) {
    Screen::SetSize(width, height);
    // This makes 1.1 seconds, enough for an adapter that doesn't look at the screen in every
    // frame.
    for (int i = 0; i < 11; ++i) Frame::Step(0.1f);
  }
};

TEST_F(ScreenAdaptation, KeepsTheWidthThatCamerasSee) {
  Screen::SetSize(1920, 1080);
  // The null pointer carries just the adapter's type to the template and is never followed.
  const auto add = [&]<class Adapter>(Adapter*, bool orthographic) {
    Ref<Camera> camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->orthographic = orthographic;
    camera->Owner()->AddComponent<Adapter>();
    return camera;
  };
  const Ref<Camera> flat = add((CameraScreenAdapter*)nullptr, true), deep = add((CameraScreenAdapter*)nullptr, false);
  const Ref<Camera> flat2 = add((CameraScreenAdapterV2*)nullptr, true);
  const Ref<Camera> deep2 = add((CameraScreenAdapterV2*)nullptr, false);
  // 2048 x 1536 is narrower than 16:9 by 1.7778 / 1.3333 = 1.3333. The size grows by that factor,
  // and the first adapter scales the angle itself: 60 * 1.3333 = 80. The second scales its
  // tangent: 2 * atan(tan(30) * 1.3333) = 75.178. Wider screens, as in the last case, change
  // nothing.
  for (const auto& [width, height, size, angle, angle2] :
       {std::tuple(1920, 1080, 5.f, 60.f, 60.f),
        {2048, 1536, 5 * 1.3333334f, 80.f, 75.178f},
        {1080, 2340, 5 * 3.8518519f, 131.577f, 131.577f},
        {2400, 1080, 5.f, 60.f, 60.f}}) {
    SCOPED_TRACE(width);
    Resize(width, height);
    EXPECT_NEAR(flat->orthographicSize, size, 1e-3f);
    EXPECT_NEAR(flat2->orthographicSize, size, 1e-3f);
    EXPECT_NEAR(deep->fieldOfView, angle, 0.01f);
    EXPECT_NEAR(deep2->fieldOfView, angle2, 0.01f);
  }
  flat2->orthographicSize = 3;
  // The ratio grows by just 2 / 1080, under 0.002. Had the adapter reacted, it would have
  // overwritten the 3.
  Resize(2402, 1080);
  EXPECT_EQ(flat2->orthographicSize, 3) << "so small a change is none";
}

TEST_F(ScreenAdaptation, ConvertsWhatASceneSetsItself) {
  Screen::SetSize(1024, 768);
  Ref<Camera> camera = SceneObject::Create("camera")->AddComponent<Camera>();
  Ref<CameraScreenAdapterV2> adapter = camera->Owner()->AddComponent<CameraScreenAdapterV2>();
  // Takes the angle meant for 16:9 and widens it for the present 4:3 screen; CalFOVTo16x9 is the
  // way back. Sizes go by the factor 4 / 3, so 6 becomes 8.
  adapter->CheckScaleApplyFOV(40);
  EXPECT_NEAR(CameraScreenAdapterV2::CalFOVTo16x9(camera->fieldOfView), 40, 1e-3f);
  adapter->CheckScaleApplyOrthographicSize(6);
  EXPECT_NEAR(camera->orthographicSize, 8, 1e-3f);
  EXPECT_NEAR(CameraScreenAdapterV2::CalOrthographicSizeTo16x9(8), 6, 1e-3f);
}

TEST_F(ScreenAdaptation, LetsCanvasesFollowTheNarrowSide) {
  using Type = Lumora::Nimbra::Interaction::ScreenAdapterType;
  // A screen at least as wide as the type's ratio gives 1, a narrower one 0. Exactly 16:9 or 4:3
  // counts as wide enough.
  for (const auto& [type, width, height, match] :
       {std::tuple(Type::Adapter16x9, 1920, 1080, 1),
        {Type::Adapter16x9, 2048, 1536, 0},
        {Type::Adapter4x3, 2048, 1536, 1},
        {Type::Adapter4x3, 1000, 1000, 0}}) {
    Ref<SceneObject> canvas = SceneObject::Create("canvas");
    // The object is off while the adapter gets its type, so that it becomes active with the type
    // in place.
    canvas->SetActive(false);
    canvas->AddComponent<CanvasScreenAdapter>()->ScreenAdapterType = type;
    canvas->SetActive(true);
    Resize(width, height);
    EXPECT_EQ(canvas->GetComponent<CanvasScaler>()->match, match) << width << " x " << height;
  }
}

class SafeArea : public ScreenAdaptation {
 protected:
  SafeArea() {
    scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
    scaler->referenceResolution = {1000, 500};
    container->Owner()->SetParent(scaler->Owner(), false);
    container->OnSafeAreaChange += [this] { ++changes; };
  }
  Rect Area() const {
    // Corners 0 and 2 lie opposite each other, and on this canvas they come out in screen pixels,
    // not in units of the reference resolution.
    const Array<Vector3> corners = container->GetTransform().As<UiTransform>()->WorldCorners();
    return Rect::FromCorners(corners[0].XY(), corners[2].XY());
  }
  Ref<CanvasScaler> scaler = SceneObject::Create("canvas")->AddComponent<CanvasScaler>();
  Ref<SafeAreaContainer> container = SceneObject::Create("content")->AddComponent<SafeAreaContainer>();
  int changes = 0;
};

TEST_F(SafeArea, HoldsTheContainer) {
  Screen::SetSize(2000, 1000);
  Screen::SetSafeArea({100, 40, 1800, 960});
  Frame::Step(0.1f);
  EXPECT_EQ(Area(), (Rect{100, 40, 1800, 960}));
  // A new mode alone triggers nothing: the count stays at 1 until the orientation changes.
  // MakeSafeArea below applies a mode at once, without a frame.
  container->fitMode = SafeAreaContainer::FitMode::Width;
  Frame::Step(0.1f);
  EXPECT_EQ(changes, 1);
  Screen::SetOrientation(ScreenOrientation::LandscapeRight, ScreenOrientation::LandscapeRight);
  Frame::Step(0.1f);
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(Area(), (Rect{100, 0, 1800, 1000}));
  container->fitMode = SafeAreaContainer::FitMode::Height;
  container->MakeSafeArea();
  EXPECT_EQ(Area(), (Rect{0, 40, 2000, 960}));
}

TEST_F(SafeArea, IsGuessedWhereTheDeviceTellsNone) {
  for (const auto& [width, height, margin] :
       {std::tuple(1080, 2340, 52.18f), {2340, 1080, 92.8125f}, {1920, 1080, 0.f}}) {
    Screen::SetSize(width, height);
    const Rect area = container->GetSafeAreaCustom();
    EXPECT_NEAR(area.x, margin, 0.01f);
    EXPECT_NEAR(area.width, static_cast<float>(width) - 2 * margin, 0.02f);
  }
  Resize(3000, 1000);
  // The margin in landscape is the same share of the height as above: 92.8125 / 1080 * 1000 =
  // 85.9.
  EXPECT_NEAR(Area().x, 85.9f, 3) << "in whole units of the canvas";
}

TEST_F(SafeArea, FollowsTheScreenTogetherWithItsCanvas) {
  Screen::SetSize(1280, 720);
  scaler->referenceResolution = {1280, 720};
  scaler->Owner()->AddComponent<CanvasScreenAdapter>();
  Frame::Step(0.1f);
  EXPECT_EQ(Area(), (Rect{0, 0, 1280, 720}));
  const std::pair<Vector2, Rect> turns[] = {{{720, 1280}, {34.8f, 0, 650.4f, 1280}}, {{1024, 768}, {0, 0, 1024, 768}}};
  for (const bool isHidden : {false, true}) {
    for (const auto& [screen, area] : turns) {
      scaler->Owner()->SetActive(!isHidden);
      Screen::SetSize(static_cast<int32_t>(screen.x), static_cast<int32_t>(screen.y));
      // The canvas changes its scale and the container its area in this one frame, so the
      // container must reckon with the new scale. A hidden canvas misses the change and has one
      // frame to catch up after it is shown.
      Frame::Step(0.1f);
      scaler->Owner()->SetActive(true);
      if (isHidden) Frame::Step(0.1f);
      EXPECT_NEAR(Area().x, area.x, 2) << "in whole units of the canvas";
      EXPECT_NEAR(Area().width, area.width, 2);
      EXPECT_NEAR(Area().height, area.height, 2);
    }
  }
}

TEST_F(SafeArea, NeedsACanvasThatFollowsTheScreen) {
  // The container refuses this mode: it reports the error once and raises no change event.
  scaler->screenMatch = ScreenMatch::Expand;
  Frame::Step(0.1f);
  EXPECT_THAT(console.Take(), ElementsAre("Error: SafeAreaContainer仅支持MatchWidthOrHeight模式的Canvas"));
  EXPECT_EQ(changes, 0);
}

}  // namespace
}  // namespace Engine
