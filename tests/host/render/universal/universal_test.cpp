/*
 * Draws boxes over a lit floor through the forward pipeline and judges the result by its pixels.
 * The fixture makes the pipeline's settings active and gives the camera its forward component; a
 * test then changes the scene, the settings or the camera, calls Draw, and samples single points.
 * Covered are the match with the built-in path, shadows, the colour and depth textures for
 * shaders, late queues and overlay cameras.
 */
#include "engine/content/built_in.h"
#include "engine/drawing/stock.h"
#include "host/render/universal/forward_renderer.h"
#include "support/built_in_package.h"
#include "support/lit_floor.h"

namespace URendering {
namespace {

using namespace Engine;

/// The white floor and the sun, drawn by the app's own settings for the forward pipeline.
class Universal : public Vesko::LitFloor {
 protected:
  Universal() {
    // Made once, with the first test, and kept for the later ones; it has to exist before the
    // settings are loaded from it.
    static const BuiltInPackage package;
    settings = std::dynamic_pointer_cast<ForwardPipelineSettings>(BuiltIn::Load<PipelineSettings>("Pipeline/Default"));
    PipelineSettings::SetActive(settings);
    floor->SetSharedMaterial(Stock::Standard());
    own = camera->Owner()->AddComponent<ForwardCamera>();
  }
  // The unlit material replaces the one from AddBox, so the colour comes out as given, whatever
  // the sun does.
  static Ref<MeshRenderer> AddPlain(const Vector3& position, const Vector3& size, const Color& color,
                                    int32_t queue = -1) {
    const Ref<MeshRenderer> box = AddBox(position, size, color);
    auto material = std::make_shared<Material>(Shader::Find("Unlit"));
    material->SetMainColor(color);
    material->SetRenderQueue(queue);
    box->SetSharedMaterial(material);
    return box;
  }
  // Steps a frame of no length, so nothing moves between two pictures. Anything on the console
  // fails the test here, even if the pixels are right.
  std::vector<Color32> Draw(const std::string& name) {
    Frame::Step(0);
    Keep(name + ".png");
    EXPECT_THAT(console.Take(), testing::IsEmpty());
    return Picture()->Pixels();
  }

  std::shared_ptr<ForwardPipelineSettings> settings;
  Ref<ForwardCamera> own;
};

TEST_F(Universal, DrawsLikeTheBuiltInPathAndWithTheSunsShadow) {
  AddPlain({-4, 4, 0}, {2, 2, 2}, {1, 0, 0, 1});
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  const auto mine = Draw("forward");
  // Without active settings the built-in path draws; its picture must equal the first one in every
  // pixel.
  PipelineSettings::SetActive(nullptr);
  EXPECT_EQ(Draw("built-in"), mine);
  PipelineSettings::SetActive(settings);
  sun->shadows = LightShadows::Hard;
  // It is a little smaller than the red box around it, 1.9 against 2, so that their faces don't
  // coincide.
  AddBox({-4, 4, 0}, {1.9f, 1.9f, 1.9f}, {1, 0, 0, 1})->SetSharedMaterial(Stock::Standard());  // it casts
  Draw("forward-shadow");
  EXPECT_LT(FloorAt(0, 0), 60) << "four units high, so four units further";
  // At 45 degrees the box shades x from about -1.9 to 1.9 and z from -0.95 to 0.95, so this point
  // and the next stay in the sun.
  EXPECT_GT(FloorAt(0, 4), 150);
  EXPECT_GT(FloorAt(4, 0), 150);
  camera->Owner()->GetComponent<UAdditionalCameraData>()->RealtimeLighting = false;
  Draw("forward-dark");
  EXPECT_NEAR(FloorAt(4, 0), 51, 2) << "only what shines from all around";
}

TEST_F(Universal, DrawsNoStripesOnWhatTheSunGrazes) {
  sun->shadows = LightShadows::Hard;
  const Ref<MeshRenderer> box = AddBox({0, 4, 0}, {4, 4, 4}, {1, 1, 1, 1});
  box->SetSharedMaterial(Stock::Standard());
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  // The sun comes in at 45 degrees, so these turns leave 5 and 2 degrees between its rays and the
  // upper side. With 51 from all around and up to 204 from the sun, that gives 51 + 204 * sin 5° =
  // 69 and 51 + 204 * sin 2° = 58. A point that wrongly shaded itself would fall back to 51,
  // outside the tolerance of 1.
  for (float turn : {-40.f, -43.f}) {
    box->GetTransform()->SetEulerAngles({0, 0, turn});  // its upper side leans away from the sun
    Draw("forward-grazed" + std::to_string(static_cast<int32_t>(-turn)));
    for (float x = 0; x <= 2; x += 0.25f) {
      for (float z = -1.75f; z <= 1.75f; z += 0.25f) {
        EXPECT_NEAR(FloorAt(x, z), turn == -40 ? 69 : 58, 1) << x << ' ' << z << " turned by " << turn;
      }
    }
  }
}

TEST_F(Universal, GivesShadersThePictureSoFar) {
  const auto plain = Draw("plain");
  const Ref<MeshRenderer> glass = AddPlain({0, 3, 0}, {4, 1, 4}, {1, 1, 1, 1});
  // Red is inverted, so that a missing, black texture would show as 255 and can't pass for the
  // white floor.
  glass->SetSharedMaterial(std::make_shared<Material>(Shader::Parse(R"(
shader "Glass"
queue transparent
pass glass depth-write=off
  fragment
    uniform sampler2D _CameraOpaqueTexture, _CameraDepthTexture; out vec4 pixel;
    void main() {
      vec2 at = gl_FragCoord.xy / 128.0;
      pixel = vec4(1.0 - texture(_CameraOpaqueTexture, at).r, texture(_CameraDepthTexture, at).r, 0.0, 1.0);
    }
)")));
  own->needsColorTexture = own->needsDepthTexture = true;
  // A sampler2D can't read a multisampled target, so with 4 samples the shader depends on resolved
  // copies.
  for (int32_t samples : {1, 4}) {
    settings->samples = samples;
    Draw(fmt::format("glass{}", samples));
    const Color32 seen = PixelOf(nullptr, 64, 64);
    EXPECT_NEAR(seen.r, 0, 2) << "white below";
    // Multiplying first keeps the integers exact: 5100 / 50 = 102, whereas 20 / 50 would be 0.
    EXPECT_NEAR(seen.g, 255 * 20 / 50, 4) << "the floor lies at 20 of 50 units";
    EXPECT_GT(FloorAt(4, 0), 250) << "around the glass";
  }
}

TEST_F(Universal, OverlaysAndTheLastQueuesLieOverTheRest) {
  AddPlain({0, 4, 0}, {2, 2, 2}, {1, 0, 0, 1});
  AddPlain({0, 1, 0}, {1, 1, 1}, {0, 1, 0, 1}, 4500);
  Draw("always");
  EXPECT_EQ(PixelOf(nullptr, 64, 64), (Color32{0, 255, 0, 255})) << "although the red box covers it";
  const Ref<Camera> overlay = AddCamera({0, 20, 0});
  // Layer 5 belongs to the overlay camera alone; the main camera gets all the other layers below.
  overlay->layers = 1 << 5;
  AddPlain({5, 1, 0}, {2, 1, 2}, {0, 0, 1, 1})->Owner()->layer = 5;
  camera->layers = ~(1 << 5);
  overlay->Owner()->AddComponent<ForwardCamera>()->isOverlay = true;
  // Being marked as an overlay isn't enough: until a camera lists it, it draws nothing.
  Draw("no-overlay");
  EXPECT_GT(FloorAt(5, 0), 200);
  const DrawnCamera first{camera, CameraClear::Color}, second{overlay, CameraClear::Depth};
  EXPECT_THAT(Camera::Drawn(), testing::ElementsAre(first));
  own->overlays->push_back(overlay);
  // A lower depth would put it before the main camera if it were sorted like an ordinary one; its
  // place in the list decides instead.
  overlay->depth = -1;
  EXPECT_THAT(Camera::Drawn(), testing::ElementsAre(first, second));
  camera->target = std::make_shared<RenderTexture>(64, 64, 24);
  EXPECT_THAT(Camera::Drawn(), testing::IsEmpty()) << "what lies over a picture is seen only there";
  camera->target = nullptr;
  for (bool scaled : {false, true}) {
    settings->renderScale = scaled ? 0.5f : 1.f;
    Draw(scaled ? "overlay-scaled" : "overlay");
    EXPECT_LT(FloorAt(5, 0), 20) << "blue";
    EXPECT_GT(FloorAt(-5, 0), 200);
  }
}

}  // namespace
}  // namespace URendering
