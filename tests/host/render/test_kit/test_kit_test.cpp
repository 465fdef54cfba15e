/*
 * Plays a joystick, a walking object and a following camera with simulated fingers, then reads the
 * texts and matrices that the instruments show. The fixture builds the canvas, the pad and its
 * knob, and its destructor takes the fingers away again. Input and time move by hand: a test
 * touches or moves a finger, steps a frame, and then looks at the knob, the walker or the camera.
 */
#include "engine/gpu/gpu_info.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "host/render/test_kit/instruments.h"
#include "host/render/test_kit/steering.h"

namespace Vesko::Test {
namespace {

using namespace Engine;

class Steering : public World {
 protected:
  Steering() {
    Screen::SetSize(960, 540);  // a unit of the joystick is half a pixel
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    const auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    const auto pad = SceneObject::Create("Pad");
    const auto place = pad->AddComponent<UiTransform>();
    place->SetParent(canvas->GetTransform(), false);
    pad->AddComponent<Image>();
    place->SetSizeDelta({200, 200});
    knob = SceneObject::Create("Knob")->AddComponent<UiTransform>();
    knob->SetParent(place, false);
    // The pad sleeps while the joystick is added, so that it wakes with its knob already assigned.
    pad->SetActive(false);
    stick = pad->AddComponent<JoyStrick>();
    stick->button = knob;
    pad->SetActive(true);
    place->SetAnchoredPosition({200, 200});
    Frame::Step(0);
  }
  // Runs even when an ASSERT has ended a test early, so no finger stays down for the next one.
  ~Steering() override {
    for (int32_t finger : {0, 1}) Hands::Lift(finger);
    Frame::Step(0);
    Frame::Step(0);
  }
  Ref<UiTransform> knob;
  Ref<JoyStrick> stick;
};

TEST_F(Steering, OneFingerHoldsTheKnobAndAnotherTurnsTheCamera) {
  const auto walker = SceneObject::Create("Walker")->AddComponent<EasyMove>();
  walker->joyStrick = stick;
  walker->speed = 10;
  walker->LookAt = false;  // or "right" would be another way in each frame
  // Centre and size: 4 wide around 0, so x ends at 2, which a second at speed 10 would overshoot.
  walker->moveBounds = {{0, 0, 0}, {4, 0, 20}};
  const auto camera = SceneObject::Create("Camera")->AddComponent<FollowCamera>();
  camera->GetTransform()->SetPosition({0, 3, -4});
  camera->target = walker->GetTransform();
  const auto drag = SceneObject::Create("Drag")->AddComponent<DragToRotate>();
  drag->Target = camera;
  drag->joyStrick = stick;
  drag->Speed = 900;

  Hands::Touch(0, {200, 200});
  Frame::Step(0.1f);
  ASSERT_EQ(stick->TouchID(), 0);
  // Pixel 325 is unit 650, and the joystick stands at 200.
  Hands::Move(0, {325, 200});  // 450 units to the right of the joystick's place
  Frame::Step(0.1f);
  EXPECT_NEAR(knob->AnchoredPosition().Length(), 100, 0.01f) << "as far as it gets";
  EXPECT_GT(stick->Direction().x, 0.5f);
  for (int32_t i = 0; i < 9; ++i) Frame::Step(0.1f);
  EXPECT_NEAR(walker->GetTransform()->Position().x, 2, 1e-4f) << "at the end of its box";

  Hands::Touch(1, {700, 300});
  Frame::Step(0.1f);
  // Measured from the walker, so that its own way doesn't count as a turn of the camera.
  const Vector3 before = camera->GetTransform()->Position() - walker->GetTransform()->Position();
  Hands::Move(1, {750, 300});
  Frame::Step(0.1f);
  Frame::Step(0);
  EXPECT_EQ(stick->TouchID(), 0);
  const Vector3 after = camera->GetTransform()->Position() - walker->GetTransform()->Position();
  EXPECT_NEAR(after.y, before.y, 1e-3f);
  EXPECT_NEAR(std::fabs(after.x), 4, 0.5f) << "it stands beside the walker now";

  Hands::Lift(0);
  Hands::Lift(1);
  Frame::Step(0);
  Frame::Step(0.1f);
  EXPECT_EQ(stick->TouchID(), -1);
  // Of the 100 units, 30 are gone after one frame of 0.1 seconds: the knob glides home instead of
  // jumping.
  EXPECT_NEAR(knob->AnchoredPosition().Length(), 70, 0.01f) << "on its way back";
}

TEST_F(Steering, InstrumentsShowWhatDraws) {
  const auto makeLabel = [](const char* name) { return SceneObject::Create(name)->AddComponent<Label>(); };
  const auto rate = SceneObject::Create("Rate")->AddComponent<FrameDisplay>();
  rate->Content = makeLabel("a");
  const auto device = SceneObject::Create("Device")->AddComponent<GraphicsInfo>();
  device->GType = makeLabel("b");
  device->SM = makeLabel("c");
  // These are 2.44 seconds of equal frames, and 1 / 0.04 gives the 25 expected below.
  for (int32_t i = 0; i < 61; ++i) Frame::Step(0.04f);
  EXPECT_EQ(rate->Content->GetText(), "25");
  const bool isEs = GpuInfo::Get().IsEs();
  EXPECT_EQ(device->GType->GetText(), isEs ? "OpenGLES3" : "OpenGLCore");
  EXPECT_EQ(device->SM->GetText(), fmt::format("SM:{}", GpuInfo::Get().shaderLevel));

  const auto info = SceneObject::Create("Camera")->AddComponent<Camera>()->Owner()->AddComponent<CameraInfo>();
  info->DrawGizmosSelected();
  EXPECT_EQ(info->cullingPlanes.size(), 6);
  // The order matters: a point goes into the camera's space first and is projected afterwards.
  EXPECT_EQ(info->viewProjGL, info->projectionGL * info->worldToCamera);
}

}  // namespace
}  // namespace Vesko::Test
