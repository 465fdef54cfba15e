#include "engine/drawing/renderer.h"
#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"
#include "host/launch/samples_app.h"

namespace App::Launcher {
namespace {

TEST(Wardrobe, TwoFingersWipeNothingBetweenThem) {
  Screen::SetSize(1280, 720);
  const SamplesApp app({"wardrobe"});
  SubAppSystem::Launch("wardrobe");
  ASSERT_TRUE(StartingApp::Plays("wardrobe"));
  const Ref<SceneObject> mirror = SceneObject::Find("Mirror");
  const auto at = [&](float x) {
    return Camera::Main()->WorldToScreen(mirror->GetTransform()->PointToWorld({x, 0.35f, 0})).XY();
  };
  Hands::Touch(0, at(-0.35f));
  Frame::Step(0.1f);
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
  const auto width = static_cast<float>(mask->Width()), height = static_cast<float>(mask->Height());
  Texture wiped(mask->Width(), mask->Height());
  const auto active = RenderTexture::Active();
  RenderTexture::SetActive(mask);
  wiped.ReadTarget({0, 0, width, height}, 0, 0);
  RenderTexture::SetActive(active);
  const auto wipedAt = [&](float x) {
    return wiped.GetPixel(static_cast<int32_t>((0.5f + x) * width), static_cast<int32_t>(0.85f * height)).r;
  };
  EXPECT_GT(wipedAt(-0.35f), 0.5f);
  EXPECT_GT(wipedAt(0.35f), 0.5f);
  EXPECT_LT(wipedAt(0), 0.1f);
}

}  // namespace
}  // namespace App::Launcher
