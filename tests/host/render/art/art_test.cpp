/*
 * Draws a small scene and judges the effects by its pixels, transforms and files. The fixture uses
 * unlit pure colours, so a pixel between white and red can come only from an effect. Draw steps
 * the frames, keeps the picture and demands an empty console; Mixed and PixelOf then read that
 * picture. Other tests step the time by hand and compare movement with speeds and delays, or check
 * components that come from guest code or stored scenes.
 */
#include "engine/content/stored_document.h"
#include "engine/drawing/rendering.h"
#include "engine/drawing/stock.h"
#include "engine/hot/guest.h"
#include "host/render/art/baked_pictures.h"
#include "host/render/art/effect_toolkit.h"
#include "host/render/art/image_effects.h"
#include "host/render/art/mirror.h"
#include "support/built_in_package.h"
#include "support/drawn.h"
#include "support/lit_floor.h"

namespace Lumora {
namespace {

using namespace Engine;
using namespace LumoraPostProcessing;
using namespace LumoraEffectToolkit;

/// A red box on a white floor, drawn by the built-in pipeline.
class Art : public Vesko::LitFloor {
 protected:
  Art() {
    // Static, so that the package is created once and stays for all tests of this fixture.
    static const BuiltInPackage package;
    PipelineSettings::SetActive(nullptr);
    floor->SetSharedMaterial(Stock::Unlit());
    box = AddPlain({0, 1, 0}, {4, 2, 4}, {1, 0, 0, 1});
  }
  static Ref<MeshRenderer> AddPlain(const Vector3& position, const Vector3& size, const Color& color) {
    const Ref<MeshRenderer> added = AddBox(position, size, color);
    // Every box gets a material of its own; with a shared one, setting the colour would repaint
    // the others.
    added->SetSharedMaterial(std::make_shared<Material>(Shader::Find("Unlit")));
    added->SharedMaterial()->SetMainColor(color);
    return added;
  }
  void Draw(const std::string& name, int32_t frames = 1) {
    for (int32_t i = 0; i < frames; ++i) Frame::Step(0.1f);
    Keep(name + ".png");
    EXPECT_THAT(console.Take(), testing::IsEmpty()) << name;
  }
  /// How many pixels lie between white and red.
  static int64_t Mixed() {
    // White has green 255 and red has 0, so this channel alone tells them apart. The margins of 20
    // leave out tiny deviations.
    return std::ranges::count_if(
        Picture()->Pixels(), [](const Color32& pixel) { return pixel.g > 20 && pixel.g < 235; });
  }
  static std::shared_ptr<Shader> Effect(const std::string& name) {
    return Shader::Find("Lumora/ScreenEffects/" + name);
  }

  Ref<MeshRenderer> box;
};

TEST_F(Art, ImageEffectsBlurThePicture) {
  const auto object = camera->Owner();
  Draw("plain");
  // Nothing below would mean anything if the picture had soft edges without an effect, so the test
  // stops here in that case.
  ASSERT_EQ(Mixed(), 0);
  // Switches the effect off at the end, so that the next one is measured alone. The pixel near the
  // corner must stay pure white, as the blur of the box shouldn't reach that far.
  const auto blurs = [&](const std::string& name, const Ref<Component>& effect) {
    Draw(name, 2);
    EXPECT_GT(Mixed(), 30) << name;
    EXPECT_EQ(PixelOf(nullptr, 8, 8), (Color32{255, 255, 255, 255})) << name;
    effect->SetEnabled(false);
  };
  const auto radial = object->AddComponent<RadialBlurEffect>();
  radial->shader = Effect("RadialBlurEffect");
  radial->lerpFactor = 8;
  blurs("radial", radial);
  const auto masked = object->AddComponent<MaskBlurEffect>();
  masked->BlurShader = Effect("MaskBlurEffect");
  blurs("mask", masked);
  // The helper has switched it off, so it must be enabled again before the mask is tried.
  masked->SetEnabled(true);
  masked->isMask = true;
  masked->MaskTex = Texture::Black();
  Draw("mask-black");
  EXPECT_EQ(Mixed(), 0) << "the mask covers all";
  masked->SetEnabled(false);
  blurs("layer", object->AddComponent<MaskBlurEffect_Layer>());
  blurs("rapid", object->AddComponent<RapidBlurEffect>());
  const auto taps = object->AddComponent<Blur>();
  taps->blurShader = Effect("Blur");
  taps->DownSample = 0;
  blurs("taps", taps);
}

TEST_F(Art, ABlurredWallStandsBehindTheRest) {
  const auto wall = AddPlain({}, {1, 1, 1}, {1, 1, 1, 1});
  // The object sleeps while its component is being filled in. Activating it below starts the
  // effect with all fields set, and that is when it switches off the camera whose picture it
  // blurs.
  wall->Owner()->SetActive(false);
  const auto blur = wall->Owner()->AddComponent<FrameBlurEffect>();
  blur->BlurShader = Effect("MaskBlurEffect");
  blur->BlurCameras->push_back(camera);
  blur->FrameBlurMaterial = wall->SharedMaterial();
  const Ref<Camera> second = AddCamera({100, 20, 0});
  blur->TargetCam = second;
  wall->Owner()->SetActive(true);
  EXPECT_FALSE(camera->Enabled());
  Draw("wall");
  EXPECT_GT(Mixed(), 30);
  // The box itself is still pure red in front of the blurred wall.
  EXPECT_EQ(PixelOf(nullptr, 64, 64), (Color32{255, 0, 0, 255}));
}

TEST_F(Art, MirrorsShowWhatStandsBeforeThem) {
  camera->GetTransform()->SetPosition({0, 6, -12});
  camera->GetTransform()->SetEulerAngles({25, 0, 0});
  camera->orthographic = false;
  box->GetTransform()->SetPosition({0, 3, 0});
  box->GetTransform()->SetLocalScale({2, 2, 2});
  floor->SetSharedMaterial(std::make_shared<Material>(Shader::Find("Lumora/Mirror")));
  floor->GetTransform()->SetPosition({0, -0.5f, 0});
  // The test for red looks at the red channel alone, so the background must have none.
  camera->background = {0, 0, 1, 1};
  const auto reds = [] {
    const auto pixels = Picture()->Pixels();  // the lower half comes first
    const auto isRed = [](const Color32& pixel) { return pixel.r > 200; };
    // Splits the picture at three eighths of its height from below: of 800 pixels, the first 300
    // count as floor. The pair holds the reds above the line first, then those below it.
    const auto middle = pixels.begin() + static_cast<std::ptrdiff_t>(pixels.size()) * 3 / 8;
    return std::pair(std::count_if(middle, pixels.end(), isRed), std::count_if(pixels.begin(), middle, isRed));
  };
  Draw("no-mirror");
  const auto before = reds();
  EXPECT_GT(before.first, 100);
  EXPECT_EQ(before.second, 0);
  const auto mirror = floor->Owner()->AddComponent<Nimbra::Art::Mirror>();
  Draw("mirror", 2);
  EXPECT_GT(reds().second, 100) << "the box stands on its head in the floor";
  mirror->SetEnabled(false);
  Draw("mirror-off");
  EXPECT_EQ(reds().second, 0) << "nor does the last reflection stay";
}

TEST_F(Art, TheToolkitMovesThings) {
  const auto turning = box->Owner()->AddComponent<EffectAutoRotating>();
  turning->XYZspeed = {0, 90, 0};
  // Ten frames of 0.1 seconds at 90 degrees per second make 90 degrees.
  Draw("turned", 10);
  EXPECT_NEAR(box->GetTransform()->EulerAngles().y, 90, 0.1f);
  turning->SetEnabled(false);

  const auto looking = box->Owner()->AddComponent<ModleLookAtCamera>();
  looking->LookAtCamera = AddCamera({10, 5, 1});
  // It serves as a point to look at and must not draw anything itself.
  looking->LookAtCamera->SetEnabled(false);
  Frame::Step(0);
  EXPECT_NEAR(box->GetTransform()->EulerAngles().x, 0, 0.1f) << "it stays upright";
  // From the box at (0, 1, 0) to the camera the way is (10, 4, 1). Without the height, that leaves
  // 10 / √101 = 0.995 for x.
  EXPECT_NEAR(box->GetTransform()->Forward().x, 0.995f, 0.01f);
  looking->SetEnabled(false);

  const auto gliding = box->Owner()->AddComponent<UV_Animation>();
  gliding->USpeed = 1;
  gliding->VAnimation = false;
  gliding->VSpeed = 0.25f;
  // Twelve frames of 0.1 seconds at speed 1 give 1.2, which wraps round to 0.2.
  Draw("gliding", 12);
  const Vector2 offset = gliding->m_Material->GetTextureOffset("_MainTex");
  EXPECT_NEAR(offset.x, 0.2f, 1e-4f) << "after a whole texture it begins anew";
  EXPECT_EQ(offset.y, 0) << "the speed hasn't changed since the start";
  gliding->VSpeed = 0.5f;
  // No time passes, so the 0.5 isn't speed times time: with the animation off, a changed VSpeed is
  // itself taken as the offset.
  Frame::Step(0);
  EXPECT_EQ(gliding->m_Material->GetTextureOffset("_MainTex").y, 0.5f);
}

TEST_F(Art, EffectsBeginAfterTheirDelay) {
  const auto shake = box->Owner()->AddComponent<SfxShake>();
  shake->target = box->GetTransform();
  shake->triggerDelay = 0.25f;
  shake->duration = 0.5f;
  shake->strength = 1;
  shake->vibrato = 10;
  shake->randomness = 90;
  int32_t ended = 0;
  shake->OnComplete->AddListener([&] { ++ended; });
  const Vector3 still = box->GetTransform()->Position();
  // These 0.2 seconds are still short of the delay of 0.25.
  for (int32_t i = 0; i < 2; ++i) Frame::Step(0.1f);
  EXPECT_EQ(box->GetTransform()->Position(), still);
  // Watches the position that is drawn, since the box is back in its place at the end.
  const Drawn drawn(box->GetTransform());
  bool hasMoved = false;
  // One more second covers the remaining delay and the half second of shaking.
  for (int32_t i = 0; i < 20; ++i) {
    Frame::Step(0.05f);
    hasMoved |= drawn.position != still;
  }
  EXPECT_TRUE(hasMoved);
  EXPECT_EQ(box->GetTransform()->Position(), still) << "it ends where it began";
  EXPECT_EQ(ended, 1);
}

// An effect written in a game's own code. Trigger adds 1 and the listener on OnComplete adds 10,
// so a count of 11 shows that both ran exactly once.
constexpr std::string_view kSparks = R"(
using Engine;
using Lumora.Nimbra.Art;
using LumoraEffectToolkit;

class Spark : SfxToolBase {
  public static int seen;
  public override void Trigger() {
    seen++;
    OnComplete.Invoke();
  }
}
static class Sparks {
  static void Prepare(SceneObject thing) {
    var spark = thing.AddComponent<Spark>();
    spark.triggerDelay = 0.25f;
    spark.OnComplete.AddListener(() => Spark.seen += 10);
    thing.GetComponent<GraffitiTextureAnimation>().GraffitiObjects.Add(thing);
  }
  static int Seen() => Spark.seen;
}
)";

TEST_F(Art, GamesHaveEffectsOfTheirOwn) {
  Guest guest(CompileGuest(kSparks));
  const auto drawing = box->Owner()->AddComponent<Nimbra::Art::GraffitiTextureAnimation>();
  guest.Call("Sparks", "Prepare", {box->Owner()});
  // The guest has added the box to the host component's list, and the host sees it there.
  EXPECT_EQ(drawing->GraffitiObjects->size(), 1);
  // The delay of 0.25 ends within the third frame, and the fourth shows that the effect doesn't
  // fire again.
  for (int32_t expected : {0, 0, 11, 11}) {
    Frame::Step(0.1f);
    EXPECT_EQ(guest.Call("Sparks", "Seen").As<int32_t>(), expected);
  }
  // The box carries a component whose class belongs to the guest, so it goes before the guest does
  // at the end of the test.
  Destroy(box->Owner());
  Frame::Step(0);
}

TEST_F(Art, ParticlesBecomePicturesWithTransparentGround) {
  const TemporaryFolder folder;
  floor->Owner()->SetActive(false);
  box->SharedMaterial()->SetMainColor({1, 0, 0, 1});
  box->GetTransform()->SetPosition({4, 1, 4});  // in the upper right
  // The object's name contains a step up to the parent folder, yet the pictures must still end up
  // below "films".
  const auto exporter = SceneObject::Create("../Spark")->AddComponent<ParticleExporterFrame>();
  exporter->folder = folder / "films";
  exporter->frameCount = 3;
  exporter->screenWidth = exporter->screenHeight = 32;
  exporter->tagerCamera = camera;
  // More frames than the three to be taken, so that the exporter can finish, remove itself and put
  // the capture rate and time scale back.
  for (int32_t i = 0; i < 10; ++i) Frame::Step(0.1f);
  EXPECT_FALSE(exporter) << "it is done";
  EXPECT_EQ(Time::CaptureRate(), 0);
  EXPECT_EQ(Time::Scale(), 1);
  const auto files = Files::List(folder / "films", true);
  ASSERT_EQ(files.size(), 4) << "a folder with three pictures";
  const auto picture = Texture::Decode(Files::ReadAll(files.back().path));
  EXPECT_THAT(files.back().path.String(), testing::EndsWith("/0003.png"));
  EXPECT_EQ(picture->GetPixel(24, 24), (Color{1, 0, 0, 1}));
  // Same column but in the lower half, where nothing is drawn: the ground stays transparent.
  EXPECT_EQ(picture->GetPixel(24, 8).a, 0);
}

TEST_F(Art, DrawingsAppearStrokeByStroke) {
  const auto drawing = SceneObject::Create("Drawing")->AddComponent<Nimbra::Art::GraffitiTextureAnimation>();
  std::vector<Ref<SceneObject>> strokes{SceneObject::Create("1"), SceneObject::Create("2")};
  for (const auto& stroke : strokes) stroke->SetActive(false);
  *drawing->GraffitiObjects = strokes;
  // A result whose renderer was given no material stands before the box, and must not keep the box
  // from getting its mask.
  drawing->ResultsObjects->push_back(SceneObject::Create("Plain")->AddComponent<MeshRenderer>()->Owner());
  drawing->ResultsObjects->push_back(box->Owner());
  drawing->Doodletime = 0.25f;
  // The first stroke counts 1 and the second 2, so 3 means that both are visible.
  const auto shown = [&] { return strokes[0]->ActiveSelf() * 1 + strokes[1]->ActiveSelf() * 2; };
  std::vector<int32_t> seen;
  for (int32_t i = 0; i < 20; ++i) {
    // One second is enough for two strokes at 0.25 seconds each. Disabling the component then
    // takes them back one by one, the last first, which gives 3, 1, 0.
    if (i == 10) drawing->SetEnabled(false);
    Frame::Step(0.1f);
    if (seen.empty() || seen.back() != shown()) seen.push_back(shown());
  }
  EXPECT_THAT(seen, testing::ElementsAre(0, 1, 3, 1, 0));
  EXPECT_TRUE(box->GetMaterial()->GetTexture("_MaskTex"));

  // An object that is switched off runs no routines, so the strokes go at once.
  drawing->SetEnabled(true);
  for (int32_t i = 0; i < 8; ++i) Frame::Step(0.1f);
  EXPECT_EQ(shown(), 3);
  drawing->Owner()->SetActive(false);
  EXPECT_EQ(shown(), 0);
}

TEST_F(Art, AMaterialsResultBecomesAPicture) {
  const auto saver = SceneObject::Create("Photo");
  // The picture is made when the object becomes active, so it sleeps until source and material are
  // set.
  saver->SetActive(false);
  const auto renderer = saver->AddComponent<MeshRenderer>();
  renderer->SetSharedMaterial(std::make_shared<Material>(Shader::Find("Unlit")));
  const auto baked = saver->AddComponent<Nimbra::Art::SaveMaterialResults>();
  baked->SourceTex = PictureOf({1, 0.2f, 0, 1});
  baked->ProcessingMaterial = std::make_shared<Material>(Shader::Parse(R"(
shader "Invert"
pass invert cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _MainTex; in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(1.0 - texture(_MainTex, uv).rgb, 1.0); }
)"));
  saver->SetActive(true);
  // The shader inverts the colour: (1, 0.2, 0) becomes (0, 0.8, 1).
  EXPECT_EQ(renderer->GetMaterial()->MainTexture()->GetPixel(0, 0), (Color{0, 0.8f, 1, 1}));
}

// "#Wall" refers to the object of that name, and "a" and "b" are assets fetched from the source
// given to AddTo.
constexpr std::string_view kStage = R"({"objects": [
  {"name": "Wall", "components": [{"type": "MeshRenderer"}]},
  {"name": "Template", "components": [
    {"type": "LightMap.TemplateLightmapSaver", "m_Lightmaps": ["a", "b"],
     "m_RendererInfo": [{"renderer": "#Wall", "lightmapIndex": 1, "lightmapOffsetScale": [1, 1, 0, 0]}]}]},
  {"name": "Drawing", "components": [
    {"type": "Lumora.Nimbra.Art.GraffitiTextureAnimation", "GraffitiObjects": ["#Wall"], "ResultsObjects": ["#Wall"]},
    {"type": "LumoraEffectToolkit.ModleLookAtCamera", "IntAxial": "XYZ轴"},
    {"type": "LumoraEffectToolkit.SfxShake", "triggerType": "Manual", "target": "#Wall", "vibratoVector": [1, 0, 0]}]}]})";

TEST_F(Art, StandsInStoredScenes) {
  // Answers every request with a fresh texture of one pixel, whatever name is asked for.
  struct : IAssetSource {
    Value Load(std::string_view, const TypeInfo&, std::string_view) const override {
      return std::make_shared<Texture>(1, 1);
    }
  } pictures;
  const StoredDocument document(kStage, "stage.scene");
  for (const auto& mistake : document.Check()) ADD_FAILURE() << mistake.line << ": " << mistake.message.View();
  document.AddTo(scene, pictures);
  EXPECT_EQ(SceneObject::Find("Wall")->GetComponent<Renderer>()->lightmapIndex, 1)
      << "set when the template is created";
  // The lightmaps are shared by all scenes, so they are cleared for the tests that follow.
  Rendering::SetLightmaps({});
  const auto drawing = SceneObject::Find("Drawing")->GetComponent<Nimbra::Art::GraffitiTextureAnimation>();
  EXPECT_EQ(drawing->GraffitiObjects->front(), SceneObject::Find("Wall"));
}

TEST_F(Art, TemplatesBringTheirLightmapsAlong) {
  const auto scenes = PictureOf({1, 0, 0, 1}), shared = PictureOf({0, 1, 0, 1}), own = PictureOf({0, 0, 1, 1});
  Rendering::SetLightmaps({scenes, shared});
  // The template counts its lightmaps from 0 on its own. "shared" is already loaded and must not
  // be added again, so the list becomes scenes, shared, own: the box's 0 turns into 1 and the
  // floor's 1 into 2.
  const auto saver = SceneObject::Create("Template")->AddComponent<LightMap::TemplateLightmapSaver>();
  *saver->m_Lightmaps = {shared, own};
  *saver->m_RendererInfo = {{box, 0, {1, 1, 0, 0}}, {floor, 1, {0.5f, 0.5f, 0, 0}}};
  // The second round shows that repeating it neither adds a lightmap nor shifts the indices
  // further.
  for (int32_t round = 0; round < 2; ++round) {
    saver->Sysc();
    EXPECT_EQ(Rendering::Lightmaps().Length(), 3);
    EXPECT_EQ(Rendering::LightmapAt(box->lightmapIndex), shared);
    EXPECT_EQ(Rendering::LightmapAt(floor->lightmapIndex), own);
  }
  saver->m_RendererInfo = nullptr;  // as a game's code may leave it
  EXPECT_NO_THROW(saver->Sysc());
  Rendering::SetLightmaps({});
}

}  // namespace
}  // namespace Lumora
