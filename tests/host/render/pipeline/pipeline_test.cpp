#include "engine/drawing/renderer.h"
#include "engine/scene/world.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/universal_renderer.h"
#include "support/kit_shaders.h"
#include "support/pixels.h"

namespace Vesko {
namespace {

using namespace Engine;

/// A floor, a box over it, and a camera that looks down at both.
class Pipeline : public World {
 protected:
  Pipeline() {
    ProvideKitShaders();
    Engine::Screen::SetSize(128, 128);
    Rendering::SetAmbientColor({0.2f, 0.2f, 0.2f, 1});
    asset->Lighting.SetMaxShadowDistance(60);
    PipelineSettings::SetActive(asset);

    camera = AddCamera({0, 20, 0});
    floor = AddBox({0, -0.5f, 0}, {20, 1, 20}, {1, 1, 1, 1});
    sun = AddLight(LightKind::Directional, 0.8f, {0, 10, 0});
    sun->GetTransform()->SetEulerAngles({90, 0, 0});  // from above
  }
  ~Pipeline() override {
    PipelineSettings::SetActive(nullptr);
    Frame::Step(0);
  }

  static Ref<Camera> AddCamera(const Engine::Vector3& position) {
    Ref<Camera> added = SceneObject::Create("Camera")->AddComponent<Camera>();
    added->GetTransform()->SetPosition(position);
    added->GetTransform()->SetEulerAngles({90, 0, 0});
    added->orthographic = true;
    added->orthographicSize = 8;  // a unit is eight pixels
    added->farPlane = 50;
    added->clear = CameraClear::Color;
    added->background = {0, 0, 0, 1};
    return added;
  }
  static Ref<MeshRenderer> AddBox(const Engine::Vector3& position, const Engine::Vector3& size, const Color& color) {
    auto box = SceneObject::Create("Box");
    box->GetTransform()->SetPosition(position);
    box->GetTransform()->SetLocalScale(size);
    box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
    Ref<MeshRenderer> renderer = box->AddComponent<MeshRenderer>();
    auto material = std::make_shared<Material>(Shader::Find("Vesko/Lit"));
    material->SetMainColor(color);
    renderer->SetSharedMaterial(material);
    return renderer;
  }
  static Ref<Light> AddLight(LightKind kind, float intensity, const Engine::Vector3& position) {
    Ref<Light> light = SceneObject::Create("Light")->AddComponent<Light>();
    light->kind = kind;
    light->intensity = intensity;
    light->GetTransform()->SetPosition(position);
    return light;
  }
  /// The brightness of the floor at a place, from 0 to 255.
  static int32_t FloorAt(float x, float z) {
    return PixelOf(nullptr, static_cast<int32_t>(64 + x * 8), static_cast<int32_t>(64 + z * 8)).g;
  }
  static void Keep(const char* name) {
    if (!std::getenv("NIMBRA_PICTURES")) return;
    auto picture = std::make_shared<Engine::Texture>(Engine::Screen::Width(), Engine::Screen::Height());
    RenderTexture::SetActive(nullptr);
    picture->ReadTarget({0, 0, static_cast<float>(picture->Width()), static_cast<float>(picture->Height())}, 0, 0);
    const Bytes png = picture->ToPng();
    std::ofstream(std::filesystem::path(std::getenv("NIMBRA_PICTURES")) / name, std::ios::binary)
        .write(reinterpret_cast<const char*>(png.Data()), static_cast<std::streamsize>(png.Length()));
  }

  std::shared_ptr<VeskoRenderPipelineAsset> asset = std::make_shared<VeskoRenderPipelineAsset>();
  Ref<Camera> camera;
  Ref<MeshRenderer> floor;
  Ref<Light> sun;
};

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
