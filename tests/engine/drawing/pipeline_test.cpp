/*
 * Checks how a frame is handed to a render pipeline, and what culling tells that pipeline about
 * lights, shadows and renderers. The fixture supplies a camera at z = -10, boxes whose material
 * has passes for different tags, and lights. Some tests draw through Frame::Step and read pixels;
 * others build CullingResults directly and check its numbers. Culling results are a snapshot, so a
 * test that changes its parameters makes new ones.
 */
#include "engine/drawing/pipeline_settings.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/scene/world.h"
#include "support/near.h"
#include "support/pixels.h"

namespace Engine {
namespace {

class Pipelines : public World {
 protected:
  Pipelines() {
    Screen::SetSize(64, 64);
    camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->GetTransform()->SetPosition({0, 0, -10});
    camera->clear = CameraClear::Color;
    camera->background = {0, 0, 0, 1};
  }
  // The active settings belong to the whole program and not to the world, so they are cleared even
  // when a test stops early. Otherwise the next test would draw with them.
  ~Pipelines() override { PipelineSettings::SetActive(nullptr); }

  // The untagged pass draws red and the one tagged Other green, so a pixel's colour tells which
  // pipeline drew it. The boxes share a single material.
  static Ref<MeshRenderer> AddBox(const Vector3& position) {
    static const auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/TwoWays"
pass plain
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0, 0.0, 0.0, 1.0); }
pass other tag=Other
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(0.0, 1.0, 0.0, 1.0); }
pass shadow tag=ShadowCaster
  fragment
    void main() {}
)"));
    auto box = SceneObject::Create("Box");
    box->GetTransform()->SetPosition(position);
    box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
    Ref<MeshRenderer> renderer = box->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(material);
    return renderer;
  }

  static Ref<Light> AddLight(LightKind kind, float intensity, const Vector3& position = {}) {
    Ref<Light> light = SceneObject::Create("Light")->AddComponent<Light>();
    light->kind = kind;
    light->intensity = intensity;
    light->GetTransform()->SetPosition(position);
    return light;
  }

  CullingResults Look() const { return CullingResults(*CullingParameters::Of(*camera)); }

  Ref<Camera> camera;
};

/// Draws the passes with one tag, and notes what is asked of it.
class OtherSettings : public PipelineSettings {
 public:
  std::string calls;
  std::shared_ptr<RenderPipeline> CreatePipeline() override {
    struct Pipeline : RenderPipeline {
      explicit Pipeline(std::string& calls) : calls(calls) {}
      void Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) override {
        calls += fmt::format("draw {};", cameras.size());
        for (const Ref<Camera>& camera : cameras) {
          context.SetUpCamera(camera);
          // Culling is done anew for each camera. Asking for the tag Other selects the green pass
          // and leaves out the red one.
          context.Draw(
              {.tags = {"Other"}, .results = CullingResults(*CullingParameters::Of(*camera)), .camera = camera});
          context.Submit();
        }
      }
      void Dispose() override { calls += "dispose;"; }
      std::string& calls;
    };
    return std::make_shared<Pipeline>(calls);
  }
};

TEST_F(Pipelines, SettingsDecideHowEverythingIsDrawn) {
  AddBox({});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 32), kRed);
  EXPECT_EQ(PixelOf(nullptr, 2, 2), kBlack);
  auto settings = std::make_shared<OtherSettings>();
  PipelineSettings::SetActive(settings);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 32), kGreen);
  // The camera no longer counts in the very next frame, so both frames after this are asked for
  // with an empty list. Clearing the settings then brings a single dispose, and the last frame
  // adds nothing.
  Destroy(camera->Owner());
  Frame::Step(0);
  Frame::Step(0);
  PipelineSettings::SetActive(nullptr);
  Frame::Step(0);
  EXPECT_EQ(settings->calls, "draw 1;draw 0;draw 0;dispose;") << "it is asked without cameras, too";
}

// Directional lights come before lamps, the brighter first, and lamps follow by distance from the
// camera: 5 for near, 70 for far. The lamp behind the camera and the area light don't appear.
// Naming dim as the sun puts it ahead of bright despite its lower intensity.
TEST_F(Pipelines, TheSunComesFirstAndTheNearestLampsNext) {
  Ref<Light> far = AddLight(LightKind::Point, 1, {0, 0, 60}), near = AddLight(LightKind::Point, 1, {0, 0, -5});
  AddLight(LightKind::Point, 1, {0, 0, -50});  // behind the camera
  Ref<Light> dim = AddLight(LightKind::Directional, 0.5f), bright = AddLight(LightKind::Directional, 2);
  AddLight(LightKind::Area, 5);
  auto lights = [&] {
    std::vector<Ref<Light>> found;
    const CullingResults results = Look();
    for (const VisibleLight& light : results.Lights()) found.push_back(light.light);
    return found;
  };
  EXPECT_EQ(lights(), (std::vector{bright, dim, near, far}));
  Rendering::SetSun(dim);
  EXPECT_EQ(lights(), (std::vector{dim, bright, near, far}));

  CullingResults results = Look();
  // The list gives each visible light its new index, and -1 takes it out of the objects' lists.
  // Dim, at 0, drops out; bright reaches everywhere and keeps 1, near keeps 2, and far is too
  // distant from these bounds to appear.
  results.SetLightIndices(std::vector{-1, 1, 2, 3});
  EXPECT_EQ(results.LightsOf({{0, 0, -5}, {1, 1, 1}}), (std::vector{1, 2})) << "the sun isn't in the lists of objects";
}

TEST_F(Pipelines, LightsSeeWhatCastsTheirShadows) {
  AddBox({0, 4, 5});
  Ref<Light> sun = AddLight(LightKind::Directional, 1);
  sun->GetTransform()->SetEulerAngles({90, 0, 0});  // from above
  CullingParameters parameters = *CullingParameters::Of(*camera);
  parameters.shadowDistance = 40;
  const CullingResults results(parameters);
  ASSERT_TRUE(results.ShadowCasters(0));
  ExpectNear(results.ShadowCasters(0)->center, {0, 4, 5});

  for (int32_t slice = 0; slice < 2; ++slice) {
    const ShadowView view = *results.DirectionalShadow(0, slice, 2, {0.5f, 0, 0}, 256, 0.2f);
    const Matrix4x4 toMap = view.projection * view.view;
    // The second point lies 5 units straight below the box. Under a sun that shines down, both
    // must fall on the same spot of the shadow map and differ just in depth, with the box the
    // nearer.
    const Vector3 caster = toMap.ProjectPoint({0, 4, 5}), ground = toMap.ProjectPoint({0, -1, 5});
    EXPECT_NEAR(caster.x, ground.x, 1e-4f);
    EXPECT_NEAR(caster.y, ground.y, 1e-4f);
    EXPECT_LT(caster.z, ground.z) << "the box is nearer to the sun than what lies in its shadow";
    EXPECT_GT(caster.z, -1) << "and in front of where the sun looks from";
  }
  EXPECT_EQ(results.CastersIn(0, *results.DirectionalShadow(0, 0, 2, {0.5f, 0, 0}, 256, 0.2f)).size(), 1u);

  // The box is 15 units ahead of the camera, within 40 but beyond 3, so the light has no casters
  // left.
  parameters.shadowDistance = 3;
  EXPECT_FALSE(CullingResults(parameters).ShadowCasters(0)) << "the box is farther away than shadows go";
}

TEST_F(Pipelines, TheFrameInWhichAnObjectGoesIsDrawnToItsEnd) {
  AddLight(LightKind::Directional, 1);
  const Ref<Renderer> stays = AddBox({}), goes = AddBox({2, 0, 0});
  EXPECT_FALSE(goes->HasMoved()) << "from now on all places are followed";
  int32_t frames = 0;
  // The callback is kept in a variable so that the same one can be taken off again below. It
  // refers to a local counter and mustn't stay registered after the test.
  const Action<> count = [&] { ++frames; };
  Rendering::Overlays() += count;
  Destroy(goes->Owner());
  CullingParameters parameters = *CullingParameters::Of(*camera);
  parameters.shadowDistance = 40;
  // The box marked for destruction is left out at once; at x = 2 it would have widened the bounds.
  EXPECT_EQ(CullingResults(parameters).ShadowCasters(0), stays->Bounds());
  Frame::Step(0);
  Rendering::Overlays() -= count;
  // The overlay count shows that the frame ran on to its overlays and wasn't cut short by the
  // object that goes.
  EXPECT_EQ(frames, 1);
  EXPECT_EQ(PixelOf(nullptr, 32, 32), kRed);
}

// The culling results are made before the layer changes and are used for both lists. The list has
// to read the layer when it is built, not take it from the culling.
TEST_F(Pipelines, ListsKnowTheLayersThatObjectsHaveNow) {
  const Ref<SceneObject> box = AddBox({})->Owner();
  const RendererListSettings settings{.tags = {"Other"}, .results = Look(), .camera = camera, .layers = ~(1 << 3)};
  EXPECT_EQ(RendererList(settings).Count(), 1);
  box->layer = 3;  // as a component may do before its object is drawn
  EXPECT_EQ(RendererList(settings).Count(), 0);
}

TEST_F(Pipelines, LampsLookToAllSides) {
  AddBox({1, 0, 0});
  AddLight(LightKind::Point, 1, {0, 0, 1});
  const CullingResults results = Look();
  const Vector3 sides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
  for (int32_t face = 0; face < 6; ++face) {
    const ShadowView view = *results.PointShadow(0, face, 0);
    // A point 5 units from the lamp along a face's axis must land in the middle of that face,
    // between its near and far planes. The sides are listed in the order of the face numbers, +x
    // first and -z last.
    const Vector3 ahead = (view.projection * view.view).ProjectPoint(Vector3{0, 0, 1} + sides[face] * 5);
    EXPECT_NEAR(ahead.x, 0, 1e-5f) << face;
    EXPECT_NEAR(ahead.y, 0, 1e-5f) << face;
    EXPECT_TRUE(ahead.z > -1 && ahead.z < 1) << face;
  }
}

}  // namespace
}  // namespace Engine
