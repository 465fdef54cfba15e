/*
 * Draws small scenes through the whole pipeline and reads the brightness of the picture at places
 * on the floor. Each Pipeline test runs twice, once per value of the parameter that chooses the
 * device. A test changes the sun, lamps, cameras or settings of the fixture, steps a frame, and
 * only then reads with FloorAt, since a change shows in the next frame drawn. A floor lit by
 * nothing but the ambient light reads 51 and a fully lit one 255, while pure red reads almost 0,
 * which tells a red box from the floor.
 */
#include "engine/drawing/lines.h"
#include "engine/drawing/rendering.h"
#include "host/render/pipeline/lighting/lights.h"
#include "support/csharp_checks.h"
#include "support/lit_floor.h"

namespace Vesko {
namespace {

using namespace Engine;

// Bases are constructed in the order written here, whatever the constructor's list says.
// ChosenDevice has to stay before LitFloor, so that the device is chosen before the scene's
// fixture is built.
class Pipeline : public testing::WithParamInterface<bool>, ChosenDevice, public LitFloor {
 protected:
  Pipeline() : ChosenDevice(GetParam()) {}

  // Sets the compute shader, the culling mode and the number of lights together, and has to be
  // called before the frame that should use them.
  void UseClusters() {
    auto assets = std::make_shared<AdditionalRenderAssets>();
    assets->clusterCuller = ComputeShader::Parse(ShaderText("ClusterCulling.compute"));
    asset->SetAdditional(assets);
    asset->Lighting.SetCullingMode(LightCulling::Cluster);
    asset->Lighting.SetMaxVisibleLightsCount(32);
  }
  /// A camera that adds to the picture of the first one.
  Ref<Camera> AddOverlay(const Vector3& position) {
    Ref<Camera> overlay = AddCamera(position);
    overlay->Owner()->AddComponent<VeskoAdditionalCamera>()->SetRenderType(RenderType::Overlay);
    // The base camera may have the component from an earlier call, in which case the overlay joins
    // the existing stack instead of starting a new one.
    GlobalUtils::GetOrAddComponent<VeskoAdditionalCamera>(camera->Owner())->Stacks()->push_back(overlay);
    return overlay;
  }
};
INSTANTIATE_TEST_SUITE_P(Devices, Pipeline, testing::Bool());

TEST_P(Pipeline, TheSunLightsTheFloor) {
  Frame::Step(0);
  Keep("sun.png");
  // The sun's 255 and the ambient 51 together are cut off at 255. With an intensity of 0.4 nothing
  // is cut off: 102 + 51 = 153.
  EXPECT_NEAR(FloorAt(0, 0), 255, 2);
  sun->intensity = 0.4f;
  Frame::Step(0);
  EXPECT_NEAR(FloorAt(0, 0), 153, 2);
  sun->Owner()->SetActive(false);
  Frame::Step(0);
  EXPECT_NEAR(FloorAt(0, 0), 51, 2) << "what is left is the ambient light";
}

TEST_P(Pipeline, AShadowFallsWhereTheSunIsHidden) {
  sun->shadows = LightShadows::Hard;
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  const auto box = AddBox({-4, 4, 0}, {2, 2, 2}, {1, 0, 0, 1});
  for (const char* shader : {"Vesko/Lit", "Standard"}) {  // which models have
    for (const auto& thing : {floor, box}) thing->SharedMaterial()->SetShader(Shader::Find(shader));
    Frame::Step(0);
    Keep("shadow.png");
    EXPECT_LT(FloorAt(0, 0), 60) << "four units high, so four units further";
    // The shadow covers about -2 to 2 in x and -1 to 1 in z, so this place lies beside it and the
    // next one behind it.
    EXPECT_GT(FloorAt(0, 4), 150);
    EXPECT_GT(FloorAt(4, 0), 150);
  }
}

TEST_P(Pipeline, SoftShadowsOfLedgesAreEven) {
  sun->shadows = LightShadows::Soft;
  sun->GetTransform()->SetEulerAngles({48, -40, 0});
  AddBox({0, 0.5f, 0}, {3, 1, 1}, {1, 1, 1, 1});
  AddBox({0, 1, 0}, {3.1f, 0.08f, 1.06f}, {1, 1, 1, 1});
  camera->GetTransform()->SetPosition({0, 0.5f, -4});
  camera->GetTransform()->SetEulerAngles({0, 0, 0});
  camera->orthographicSize = 1;  // a unit is 64 pixels
  Frame::Step(0);
  Keep("ledge.png");
  // The camera looks straight at the front of the lower box, which is wider than the picture. The
  // ledge runs level and its shadow does too, so brightness may change from row to row but hardly
  // between neighbours in one row. Stripes or noise in the soft shadow would show as jumps of more
  // than 20.
  for (int32_t y = 40; y < 94; y += 2) {  // up to the ledge
    for (int32_t x = 4; x < 124; ++x) {
      ASSERT_NEAR(PixelOf(nullptr, x, y).g, PixelOf(nullptr, x + 1, y).g, 20) << x << ", " << y;
    }
  }
}

TEST_P(Pipeline, LampsShineWhereTheyReach) {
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
  // More than 7 units from the lamp, whose range is 4, so only ambient light is left.
  EXPECT_NEAR(FloorAt(0, 6), 51, 2);
  // Half of 40 degrees at a height of 4 gives a circle of 4 * tan 20 = 1.46, and this place is 3
  // from its middle.
  EXPECT_NEAR(FloorAt(4, 3), 51, 2) << "outside the cone";
}

TEST_P(Pipeline, LampsCastShadowsWhileThereIsRoomForThem) {
  sun->Owner()->SetActive(false);
  asset->Lighting.SetOtherShadowmapResolution(TextureResolution::_512);
  AddBox({3, 2, 0}, {2, 2, 2}, {1, 0, 0, 1});
  Ref<Light> lamp = AddLight(LightKind::Spot, 3, {0, 6, 0});
  lamp->GetTransform()->SetEulerAngles({90, 0, 0});
  lamp->range = 20;
  // Wide enough for all the places below: 6 * tan 65 is nearly 13. The line from the lamp to (6,
  // 0) passes through the box, those to the other places don't.
  lamp->spotAngle = 130;
  lamp->shadows = LightShadows::Hard;
  for (LightKind kind : {LightKind::Spot, LightKind::Point}) {
    lamp->kind = kind;
    Frame::Step(0);
    Keep(kind == LightKind::Spot ? "spot-shadow.png" : "point-shadow.png");
    // A light that finds no room in the shadow map still shines, only without a shadow, so the
    // place behind the box is then lit instead of dark.
    const bool hasRoom = kind == LightKind::Spot || GetParam();  // a point light needs six parts
    if (hasRoom) EXPECT_NEAR(FloorAt(6, 0), 51, 2);
    else EXPECT_GT(FloorAt(6, 0), 80);
    for (const Vector2& place : {Vector2{-6, 0}, {0, 6}, {0, -6}, {1, 0}}) EXPECT_GT(FloorAt(place.x, place.y), 80);
  }
}

TEST_P(Pipeline, SpotlightsProjectPictures) {
  sun->Owner()->SetActive(false);
  asset->Lighting.SetCullingMode(LightCulling::Cluster);  // which only allows for more lights here
  asset->Lighting.SetMaxVisibleLightsCount(32);
  const auto black = PictureOf({0, 0, 0, 1}), clear = PictureOf({1, 1, 1, 0});  // neither lets light through
  for (int32_t i = 0; i < 6; ++i) {
    Ref<Light> spot = AddLight(LightKind::Spot, 3, {static_cast<float>(i * 2 - 5), 4, 0});
    spot->GetTransform()->SetEulerAngles({90, 0, 0});
    spot->cookie = i % 2 ? black : clear;
  }
  Frame::Step(0);
  Keep("cookies.png");
  int32_t dark = 0;
  for (int32_t i = 0; i < 6; ++i) dark += FloorAt(static_cast<float>(i * 2 - 5), 0) < 55;
  // Lights beyond the number of tiles shine without their picture, so the dark places count the
  // pictures that found a tile.
  EXPECT_EQ(dark, std::min(6, LightCookies::MaxCookieTileCount()));
}

TEST_P(Pipeline, AProjectedPictureMovesWithItsLampAndChangesWhenItIsTold) {
  sun->Owner()->SetActive(false);
  const Ref<Light> spot = AddLight(LightKind::Spot, 3, {-3, 4, 0});
  spot->GetTransform()->SetEulerAngles({90, 0, 0});
  spot->spotAngle = 60;
  const auto picture = std::make_shared<Texture>(2, 1);  // one half lets light through
  spot->cookie = picture;
  for (const bool isTurned : {false, true}) {
    // Pixel 0 falls on the side of smaller x and pixel 1 on the other, so exactly one of the two
    // places read below is lit, and turning the picture swaps them.
    picture->SetPixel(0, 0, isTurned ? Color::White() : Color::Black());
    picture->SetPixel(1, 0, isTurned ? Color::Black() : Color::White());
    picture->Apply();
    // The atlas has to take the picture again after Apply, or it would be asked to do so before
    // the new pixels are there.
    VeskoLights::UpdateCookieAtlas();
    for (const float x : {-3.f, 3.f}) {
      // The lamp moves without another update of the atlas, so the picture must follow from the
      // lamp's place alone.
      spot->GetTransform()->SetPosition({x, 4, 0});
      Frame::Step(0);
      Keep(fmt::format("cookie{}{}.png", isTurned, x > 0));
      EXPECT_EQ(FloorAt(x - 1, 0) > 80, isTurned) << x;
      EXPECT_EQ(FloorAt(x + 1, 0) > 80, !isTurned) << x;
    }
  }
}

TEST_P(Pipeline, BakedLightTakesThePlaceOfTheSun) {
  auto ground = std::make_shared<Mesh>();
  ground->SetVertices({{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}});
  // Lightmaps are read through the second set of coordinates, index 1, which this mesh spreads
  // over the whole picture.
  ground->SetUv(1, {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
  ground->SetTriangles({0, 1, 2, 0, 2, 3});
  ground->RecalculateNormals();
  floor->Owner()->GetComponent<MeshFilter>()->SetSharedMesh(ground);
  Rendering::SetLightmaps({PictureOf({0.6f, 0.6f, 0.6f, 1})});
  Rendering::SetSubtractiveShadowColor({0.3f, 0.3f, 0.3f, 1});
  floor->lightmapIndex = 0;
  Frame::Step(0);
  EXPECT_EQ(FloorAt(0, 0), 255) << "both together";
  // From here on the sun's light counts as already contained in the lightmap and is no longer
  // added.
  sun->baking = LightBaking::Subtractive;
  sun->shadows = LightShadows::Hard;
  sun->GetTransform()->SetEulerAngles({45, 90, 0});
  AddBox({-4, 4, 0}, {2, 2, 2}, {1, 0, 0, 1});
  Frame::Step(0);
  Keep("baked.png");
  // 0.6 * 255 = 153 is the lightmap alone, with neither sun nor ambient light on top. In the
  // shadow, light is taken away down to the shadow colour at most: 0.3 * 255 = 76.5.
  EXPECT_NEAR(FloorAt(0, 4), 153, 2);
  EXPECT_NEAR(FloorAt(0, 0), 77, 2) << "a shadow is never darker than its colour";
}

TEST_P(Pipeline, FogHidesWhatIsFarAway) {
  Rendering::SetFog(true);
  Rendering::SetFogColor({0, 0, 0, 1});
  Rendering::SetFogStart(10);
  Rendering::SetFogEnd(30);  // the floor is 20 away
  Frame::Step(0);
  // Half way between start and end, (30 - 20) / (30 - 10) = 0.5 of the floor's 255 is left.
  EXPECT_NEAR(FloorAt(0, 0), 128, 3);
}

TEST_P(Pipeline, ClustersGiveTheSamePicture) {
  for (int32_t i = 0; i < 6; ++i) {
    Ref<Light> lamp =
        AddLight(LightKind::Point, 2, {static_cast<float>(i * 2 - 5), 1.5f, static_cast<float>(i % 3 * 3 - 3)});
    lamp->range = 3;
  }
  Frame::Step(0);
  std::vector<int32_t> classic;
  // Steps of 0.5 are exact in a float, so the second loop below visits the same places and the
  // index stays in step.
  for (float x = -7; x < 7; x += 0.5f) classic.push_back(FloorAt(x, 0));
  UseClusters();
  Frame::Step(0);
  Keep("clusters.png");
  size_t i = 0;
  for (float x = -7; x < 7; x += 0.5f) EXPECT_NEAR(FloorAt(x, 0), classic[i++], 1) << x;
}

TEST_P(Pipeline, LampsStayWhileAnOverlayHasLampsOfItsOwn) {
  UseClusters();
  for (float x : {-6.f, -2.f, 2.f, 6.f}) AddLight(LightKind::Point, 2, {x, 1.5f, 0})->range = 3;
  // Only the overlay is near this lamp, so the two cameras need different lists of lights within
  // one frame. If the overlay's list took the place of the base camera's, the four lamps would go
  // out and the floor would fall to 51.
  AddLight(LightKind::Point, 2, {1000, 1.5f, 0});
  AddOverlay({1000, 20, 0});
  sun->Owner()->SetActive(false);
  for (int32_t frame = 0; frame < 40; ++frame) {
    Frame::Step(0);
    for (float x : {-6.f, -2.f, 2.f, 6.f}) ASSERT_GT(FloorAt(x, 0), 150) << frame;
  }
}

TEST_P(Pipeline, ThingsHideEachOtherWithoutADepthPrepass) {
  asset->Drawing.UseDepthPrepass = false;
  sun->shadows = LightShadows::Hard;
  // Seen from above, the box hides the middle of the floor. Without a prepass the opaque drawing
  // must itself both write and test depth, or the later floor would cover the box.
  AddBox({0, 2, 0}, {4, 1, 4}, {1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_LT(FloorAt(0, 0), 20) << "the floor is drawn after the red box";
}

/// Notes who looks at it.
class Witness : public Component, public IVisibilityReceiver {
 public:
  Ref<Camera> seenBy;
  // The current camera has to be set already when this is called, as the receiver has no other way
  // to learn who draws it.
  void OnWillBeDrawn() override { seenBy = Camera::Current(); }
};

TEST_P(Pipeline, LinesTurnToTheOverlayThatShowsThem) {
  const Ref<Camera> overlay = AddOverlay({1000, 0, -10});
  // It looks along +z, while the base camera looks down. The line is two units wide towards
  // whichever camera it was turned to, so if it were turned to the base camera, the overlay would
  // see it edge-on.
  overlay->GetTransform()->SetEulerAngles({});
  const Ref<Engine::LineRenderer> line = SceneObject::Create("Line")->AddComponent<Engine::LineRenderer>();
  line->widthMultiplier = 2;
  line->SetPoints({{995, 0, 0}, {1005, 0, 0}});
  line->GetMaterial()->SetMainColor({0, 0, 0, 1});
  const Ref<Witness> witness = line->Owner()->AddComponent<Witness>();
  const Ref<Witness> below = floor->Owner()->AddComponent<Witness>();
  Frame::Step(0);
  Keep("line.png");
  // FloorAt names a spot in the picture by the place that the base camera shows there. The
  // overlay's line runs through the middle of that same picture.
  EXPECT_LT(FloorAt(0, 0), 20) << "black";
  EXPECT_GT(FloorAt(0, 3), 200);
  // Each thing must be announced with the camera that shows it, so the line hears of the overlay
  // and the floor of the base camera.
  EXPECT_EQ(witness->seenBy, overlay);
  EXPECT_EQ(below->seenBy, camera);
}

TEST_P(Pipeline, SurfacesCanBeTranslucent) {
  for (const char* shader : {"Vesko/Lit", "Vesko/Unlit/Unlit"}) {
    const auto glass = std::make_shared<Material>(Shader::Find(shader));
    glass->SetMainColor({0, 0, 0, 0.5f});
    glass->SetRenderQueue(3000);
    for (const auto& [name, value] : {std::pair("_SrcBlend", 5), {"_DstBlend", 10}, {"_ZWrite", 0}}) {
      glass->SetInt(name, value);
    }
    const Ref<MeshRenderer> pane = AddBox({0, 3, 0}, {4, 1, 4}, {});
    pane->SetSharedMaterial(glass);
    Frame::Step(0);
    // Half of black over the white floor: 0.5 * 0 + 0.5 * 255 = 127.5.
    EXPECT_NEAR(FloorAt(0, 0), 128, 2) << shader;
    // A pane left behind would darken the floor a second time for the next shader, to about 64.
    Destroy(pane->Owner());
  }
}

TEST_P(Pipeline, TheSunShinesThroughWhatIsCutOut) {
  sun->shadows = LightShadows::Hard;
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  const auto picture = PictureOf({1, 0, 0, 1}, 8, 8);
  // The lower half of the picture becomes fully transparent. On the quad, which lies flat, that
  // half points towards -z, so z = 1 is solid and z = -1 is a hole. The shadow lands four units
  // further in x, with the same halves.
  for (int32_t y = 0; y < 4; ++y) {
    for (int32_t x = 0; x < 8; ++x) picture->SetPixel(x, y, {});
  }
  for (const char* shader : {"Vesko/Lit", "Vesko/Unlit/Unlit", "Standard"}) {
    const auto leaf = std::make_shared<Material>(Shader::Find(shader));
    leaf->SetMainTexture(picture);
    leaf->EnableKeyword("_ALPHATEST_ON");
    const Ref<MeshRenderer> quad = AddBox({-4, 4, 0}, {4, 4, 1}, {});
    quad->Owner()->GetComponent<MeshFilter>()->SetSharedMesh(Mesh::Quad());
    quad->GetTransform()->SetEulerAngles({90, 0, 0});  // its front looks up
    quad->SetSharedMaterial(leaf);
    Frame::Step(0);
    Keep(shader == std::string_view("Standard") ? "leaf.png" : "kit-leaf.png");
    EXPECT_LT(FloorAt(-4, 1), 20) << shader << " is red";
    EXPECT_GT(FloorAt(-4, -1), 150) << shader << " shows the floor";
    EXPECT_LT(FloorAt(0, 1), 60) << shader << " casts a shadow";
    EXPECT_GT(FloorAt(0, -1), 150) << shader << " lets light through";
    Destroy(quad->Owner());
  }
}

TEST_P(Pipeline, PicturesMakeSurfacesBumpy) {
  sun->GetTransform()->SetEulerAngles({45, 90, 0});  // from -x
  sun->intensity = 0.5f;
  const auto material = floor->SharedMaterial();
  material->EnableKeyword("_NORMAL_TEX");
  std::vector<int32_t> brightness;
  // A channel stands for twice its value minus 1, so 0.2 leans the normal by -0.6 towards the sun,
  // 0.5 leaves it upright and 0.8 leans it away.
  for (float x : {0.2f, 0.5f, 0.8f}) {
    material->SetTexture("_NormalTex", PictureOf({x, 0.5f, 0.9f, 1}));
    Frame::Step(0);
    brightness.push_back(FloorAt(0, 0));
  }
  // 0.5 * cos 45 * 255 = 90 from the sun and 51 from all around.
  EXPECT_NEAR(brightness[1], 141, 3) << "flat, as without the picture";
  EXPECT_GT(brightness[0], brightness[1] + 20) << "turned to the sun";
  EXPECT_LT(brightness[2], brightness[1] - 40);
  material->EnableKeyword("_AO_TEX");
  // Black takes away the whole ambient part, which is 51, and leaves the sunlight alone.
  material->SetTexture("_AOTex", PictureOf({0, 0, 0, 1}));
  Frame::Step(0);
  EXPECT_NEAR(FloorAt(0, 0), brightness[2] - 51, 2) << "no light from all around";
}

/// Draws another camera whenever it is about to be drawn itself, as a mirror does.
class Nosy : public Component, public IVisibilityReceiver {
 public:
  Ref<Camera> other;
  // Starts a whole drawing while the outer one is still going on, so the pipeline must have its
  // state back in order when this returns.
  void OnWillBeDrawn() override { other->Render(); }
};

TEST_P(Pipeline, ADrawingInsideAnotherOneChangesNothing) {
  const Ref<Nosy> nosy = floor->Owner()->AddComponent<Nosy>();
  nosy->other = AddCamera({0, 20, 0});
  // Switched off, the camera draws only when Nosy asks it to and not once more by itself in each
  // frame.
  nosy->other->SetEnabled(false);
  for (int32_t i = 0; i < 2; ++i) {
    Frame::Step(0);
    EXPECT_NEAR(FloorAt(0, 0), 255, 2);
    EXPECT_THAT(console.Take(), testing::IsEmpty());
  }
  Destroy(nosy);  // the built-in pipeline would draw it inside itself for ever
}

/// Paints on a texture whenever it is about to be drawn.
class Painter : public Component, public IVisibilityReceiver {
 public:
  std::shared_ptr<RenderTexture> texture = std::make_shared<RenderTexture>(16, 16);
  // The blit binds another target in the middle of a camera's work, so the pipeline can't rely on
  // its own target still being bound afterwards.
  void OnWillBeDrawn() override { Graphics::Blit(Texture::Black(), texture); }
};

TEST_P(Pipeline, OverlaysFindTheirTargetAgain) {
  asset->Drawing.UseDepthPrepass = false;  // so that nothing comes between the cameras and the screen
  Ref<MeshRenderer> label = AddBox({3, 2, 0}, {2, 1, 2}, {1, 0, 0, 1});
  label->Owner()->layer = 5;
  label->Owner()->AddComponent<Painter>();
  // The base camera leaves out layer 5 and the overlay draws nothing else, so red in the picture
  // can only come from the overlay.
  camera->layers = ~(1 << 5);
  Ref<Camera> overlay = AddCamera({0, 20, 0});
  overlay->layers = 1 << 5;
  overlay->Owner()->AddComponent<VeskoAdditionalCamera>()->SetRenderType(RenderType::Overlay);
  auto base = camera->Owner()->AddComponent<VeskoAdditionalCamera>();
  *base->Stacks() = {overlay, overlay};
  // The same overlay stands in the stack twice, so it must also find its target again after its
  // own first drawing. Both ways are tried: straight to the screen, and with HDR through
  // attachments of the pipeline's own.
  for (bool hasAttachments : {false, true}) {
    base->HDR = hasAttachments;
    Frame::Step(0);
    EXPECT_LT(FloorAt(3, 0), 20) << "red";
    EXPECT_GT(FloorAt(0, 0), 200);
    EXPECT_THAT(console.Take(), testing::IsEmpty());
  }
}

TEST_P(Pipeline, OverlaysDrawOverTheirBase) {
  Ref<MeshRenderer> label = AddBox({3, 2, 0}, {2, 1, 2}, {1, 0, 0, 1});
  label->Owner()->layer = 5;
  camera->layers = ~(1 << 5);
  Ref<Camera> overlay = AddCamera({0, 20, 0});
  overlay->layers = 1 << 5;
  overlay->Owner()->AddComponent<VeskoAdditionalCamera>()->SetRenderType(RenderType::Overlay);
  Frame::Step(0);
  EXPECT_GT(FloorAt(3, 0), 200) << "in no stack, it isn't drawn";
  const DrawnCamera first{camera, CameraClear::Color}, second{overlay, CameraClear::Depth};
  EXPECT_THAT(Camera::Drawn(), testing::ElementsAre(first));
  auto base = camera->Owner()->GetComponent<VeskoAdditionalCamera>();
  base->Stacks()->push_back(overlay);
  // By depth alone the overlay would come before the base camera. The stack decides instead, and
  // the overlay still follows.
  overlay->depth = -1;
  overlay->clear = CameraClear::Skybox;  // as a stored one does that says nothing else
  // The overlay is listed as clearing only depth although it asks for the skybox, which would wipe
  // out what the base camera has drawn.
  EXPECT_THAT(Camera::Drawn(), testing::ElementsAre(first, second));
  Frame::Step(0);
  Keep("overlay.png");
  EXPECT_LT(FloorAt(3, 0), 20) << "red";
  EXPECT_GT(FloorAt(0, 0), 200) << "what the base camera has drawn stays";
  base->SetMSAA(true);
  Frame::Step(0);
  EXPECT_LT(FloorAt(3, 0), 20);
  EXPECT_GT(FloorAt(0, 0), 200);
}

// Uses the fixture without the parameter, so these checks run once and not for each device.
TEST_F(LitFloor, GamesSetItUpInTheirCode) { RunChecks("tests/host/render/pipeline/Settings.cs"); }

}  // namespace
}  // namespace Vesko
