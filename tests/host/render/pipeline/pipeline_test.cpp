#include "support/lit_floor.h"

namespace Vesko {
namespace {

using namespace Engine;
using Pipeline = LitFloor;

TEST_F(Pipeline, TheSunLightsTheFloor) {
  Frame::Step(0);
  Keep("sun.png");
  EXPECT_NEAR(FloorAt(0, 0), 255, 2);
  sun->intensity = 0.4f;
  Frame::Step(0);
  EXPECT_NEAR(FloorAt(0, 0), 153, 2);
  sun->Owner()->SetActive(false);
  Frame::Step(0);
  EXPECT_NEAR(FloorAt(0, 0), 51, 2) << "what is left is the ambient light";
}

TEST_F(Pipeline, AShadowFallsWhereTheSunIsHidden) {
  sun->shadows = LightShadows::Hard;
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  AddBox({-4, 4, 0}, {2, 2, 2}, {1, 0, 0, 1});
  Frame::Step(0);
  Keep("shadow.png");
  EXPECT_LT(FloorAt(0, 0), 60) << "four units high, so four units further";
  EXPECT_GT(FloorAt(0, 4), 150);
  EXPECT_GT(FloorAt(4, 0), 150);
}

TEST_F(Pipeline, LampsShineWhereTheyReach) {
  sun->Owner()->SetActive(false);
  Ref<Light> lamp = AddLight(LightKind::Point, 3, {-4, 2, 0});
  lamp->range = 4;
  Ref<Light> spot = AddLight(LightKind::Spot, 3, {4, 4, 0});
  spot->GetTransform()->SetEulerAngles({90, 0, 0});
  spot->spotAngle = 40;
  spot->innerSpotAngle = 30;
  Frame::Step(0);
  Keep("lamps.png");
  EXPECT_GT(FloorAt(-4, 0), 120);
  EXPECT_GT(FloorAt(4, 0), 100);
  EXPECT_NEAR(FloorAt(0, 6), 51, 2);
  EXPECT_NEAR(FloorAt(4, 3), 51, 2) << "outside the cone";
}

TEST_F(Pipeline, ClustersGiveTheSamePicture) {
  for (int32_t i = 0; i < 6; ++i) {
    Ref<Light> lamp =
        AddLight(LightKind::Point, 2, {static_cast<float>(i * 2 - 5), 1.5f, static_cast<float>(i % 3 * 3 - 3)});
    lamp->range = 3;
  }
  Frame::Step(0);
  std::vector<int32_t> classic;
  for (float x = -7; x < 7; x += 0.5f) classic.push_back(FloorAt(x, 0));
  auto assets = std::make_shared<AdditionalRenderAssets>();
  assets->clusterCuller = ComputeShader::Parse(ShaderText("ClusterCulling.compute"));
  asset->SetAdditional(assets);
  asset->Lighting.SetCullingMode(LightCulling::Cluster);
  asset->Lighting.SetMaxVisibleLightsCount(32);
  Frame::Step(0);
  Keep("clusters.png");
  size_t i = 0;
  for (float x = -7; x < 7; x += 0.5f) EXPECT_NEAR(FloorAt(x, 0), classic[i++], 1) << x;
}

/// Draws another camera whenever it is about to be drawn itself, as a mirror does.
class Nosy : public Component, public IVisibilityReceiver {
 public:
  Ref<Camera> other;
  void OnWillBeDrawn() override { other->Render(); }
};

TEST_F(Pipeline, ADrawingInsideAnotherOneChangesNothing) {
  const Ref<Nosy> nosy = floor->Owner()->AddComponent<Nosy>();
  nosy->other = AddCamera({0, 20, 0});
  nosy->other->SetEnabled(false);
  for (int32_t i = 0; i < 2; ++i) {
    Frame::Step(0);
    EXPECT_NEAR(FloorAt(0, 0), 255, 2);
    EXPECT_THAT(console.Take(), testing::IsEmpty());
  }
  Destroy(nosy);  // the built-in pipeline would draw it inside itself for ever
}

TEST_F(Pipeline, OverlaysDrawOverTheirBase) {
  Ref<MeshRenderer> label = AddBox({3, 2, 0}, {2, 1, 2}, {1, 0, 0, 1});
  label->Owner()->layer = 5;
  camera->layers = ~(1 << 5);
  Ref<Camera> overlay = AddCamera({0, 20, 0});
  overlay->layers = 1 << 5;
  overlay->Owner()->AddComponent<VeskoAdditionalCamera>()->SetRenderType(RenderType::Overlay);
  Frame::Step(0);
  EXPECT_GT(FloorAt(3, 0), 200) << "in no stack, it isn't drawn";
  auto base = camera->Owner()->GetComponent<VeskoAdditionalCamera>();
  base->Stacks().push_back(overlay);
  Frame::Step(0);
  Keep("overlay.png");
  EXPECT_LT(FloorAt(3, 0), 20) << "red";
  EXPECT_GT(FloorAt(0, 0), 200) << "what the base camera has drawn stays";
  base->SetMSAA(true);
  Frame::Step(0);
  EXPECT_LT(FloorAt(3, 0), 20);
  EXPECT_GT(FloorAt(0, 0), 200);
}

}  // namespace
}  // namespace Vesko
