/*
 * Wipes a mirror with two fingers at once and reads its mask to see that each has left its own
 * mark and nothing was wiped between them.
 */
#include "engine/drawing/renderer.h"
#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"
#include "host/launch/samples_app.h"
#include "support/pixels.h"

namespace App::Launcher {
namespace {

TEST(Wardrobe, TwoFingersWipeNothingBetweenThem) {
  Screen::SetSize(1280, 720);
  const SamplesApp app({"wardrobe"});
  ASSERT_TRUE(StartingApp::Opens("wardrobe"));
  const Ref<SceneObject> mirror = SceneObject::Find("Mirror");
  const auto at = [&](float x) {
    return Camera::Main()->WorldToScreen(mirror->GetTransform()->PointToWorld({x, 0.35f, 0})).XY();
  };
  Hands::Touch(0, at(-0.35f));
  Frame::Step(0.1f);
  // The second finger comes down while the first still touches; a stroke that joined both would
  // cross the middle, at 0.
  Hands::Touch(1, at(0.35f));
  Frame::Step(0.1f);
  Hands::Move(0, at(-0.3f));
  Frame::Step(0.1f);
  Hands::Lift(0);
  Hands::Lift(1);
  Frame::Step(0.1f);

  const auto mask = std::dynamic_pointer_cast<RenderTexture>(
      mirror->GetComponent<MeshRenderer>()->SharedMaterial()->GetTexture("_MaskTexture"));
  ASSERT_TRUE(mask);
  // The mirror runs from -0.5 to 0.5, the mask from 0 to its size: x = -0.35 is read at 0.15 of
  // the width, and the touched height of 0.35 at 0.85.
  const auto wipedAt = [&](float x) {
    const auto width = static_cast<float>(mask->Width()), height = static_cast<float>(mask->Height());
    return PixelOf(mask, static_cast<int32_t>((0.5f + x) * width), static_cast<int32_t>(0.85f * height)).r;
  };
  EXPECT_GT(wipedAt(-0.35f), 128);
  EXPECT_GT(wipedAt(0.35f), 128);
  EXPECT_LT(wipedAt(0), 25);
}

}  // namespace
}  // namespace App::Launcher
