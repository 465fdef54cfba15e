/*
 * Draws decals, a shadow map for one part of the scene, and grass, and checks single pixels or
 * counts of them. Two fixtures build on the lit floor: Features looks straight down, so a place on
 * the floor maps to a pixel by ColorAt, while Grass sets up a meadow of its own and looks across
 * it. A change shows in the picture only after the next Frame::Step, so the tests change
 * something, step and then read.
 */
#include "host/render/features/decals.h"
#include "host/render/features/grass.h"
#include "host/render/features/local_shadowmap.h"
#include "support/lit_floor.h"

namespace Vesko {
namespace {

using namespace Engine;

/// The camera looks down at the floor from above, and a unit is eight pixels.
class Features : public LitFloor {
 protected:
  // The middle of the floor is pixel (64, 64). With z = 1.3 the row is 64 + 10.4, cut to 74.
  Color32 ColorAt(float x, float z) const {
    return PixelOf(nullptr, static_cast<int32_t>(64 + x * 8), static_cast<int32_t>(64 + z * 8));
  }
};

TEST_F(Features, DecalsColourWhatLiesInTheirBox) {
  camera->Owner()->AddComponent<VeskoAdditionalCamera>()->SetRequireCameraTextures(GenerateCameraTexture::Depth);
  SceneObject::Create("Decals")->AddComponent<DecalManager>();
  auto material = std::make_shared<Material>(Shader::Find("Vesko/Decal"));
  const auto project = [&](float x, const Color& color) {
    auto projector = SceneObject::Create("Spot")->AddComponent<VRPDecalProjector>();
    projector->GetTransform()->SetPosition({x, 3, 0});
    // Turned by 90 degrees, a projector looks down from a height of 3. With a far plane of 2 it
    // ends at a height of 1.
    projector->GetTransform()->SetEulerAngles({90, 0, 0});
    projector->SetSize(1);
    projector->ProjectorMaterial = material;
    projector->MainColor = color;
    return projector;
  };
  const auto red = project(-4, {1, 0, 0, 1}), green = project(4, {0, 1, 0, 1}), high = project(0, {0, 0, 1, 1});
  high->SetFarPlane(2);  // ends above the floor
  // Both ways of drawing must give the same picture. The edge of a spot of size 1 has to lie
  // between 0.8 and 1.3 from its middle.
  for (bool instanced : {false, true}) {
    material->enableInstancing = instanced;
    Frame::Step(0);
    Keep(instanced ? "decals.png" : "decals1.png");
    EXPECT_EQ(ColorAt(-4, 0), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(ColorAt(4, 0.8f), (Color32{0, 255, 0, 255}));
    EXPECT_EQ(ColorAt(4, 1.3f), ColorAt(0, 0)) << "outside the box";
    EXPECT_GT(ColorAt(0, 0).r, 200);
  }
  red->SetEnabled(false);
  Frame::Step(0);
  EXPECT_GT(ColorAt(-4, 0).g, 200);

  for (int32_t i = 0; i < 300; ++i) project(0, {0, 0, 1, 1})->SetFarPlane(2);  // more than one draw holds
  // This one comes last and is the only one here that reaches the floor, so it shows only if the
  // draws after the first come out as well.
  project(0, {1, 0, 1, 1});
  DecalManager::Register(nullptr);
  Frame::Step(0);
  EXPECT_EQ(ColorAt(0, 0), (Color32{255, 0, 255, 255}));

  // What the depth texture doesn't have covers decals, too.
  const Ref<MeshRenderer> leaf = AddBox({0, 1, 0}, {0.5f, 0.1f, 0.5f}, {1, 1, 1, 1});
  leaf->SetSharedMaterial(std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Leaf"
pass colour
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(0.0, 1.0, 0.0, 1.0); }
)")));
  sun->Owner()->SetActive(false);
  floor->SharedMaterial()->SetShader(Shader::Find("Unlit"));
  Frame::Step(0);
  EXPECT_EQ(ColorAt(0, 0), (Color32{0, 255, 0, 255}));
  // x = 0.6 is pixel 68, beside the leaf, which ends at 0.25, but still within the decal. 51 is a
  // fifth of the decal's full red of 255.
  EXPECT_NEAR(ColorAt(0.6f, 0).r, 51, 2) << "it is dark at night";
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Features, OnePartOfTheSceneHasShadowsOfItsOwn) {
  AddBox({0, 2, 0}, {2, 2, 2}, {1, 0, 0, 1});
  AddBox({-5, 2, 0}, {2, 2, 2}, {1, 0, 0, 1});
  auto shadows = SceneObject::Create("Shadows")->AddComponent<LocalShadowmap>();
  shadows->GetTransform()->SetEulerAngles({45, 90, 0});  // towards +x
  shadows->GetTransform()->SetLocalScale({4, 4, 4});     // which changes nothing
  auto center = SceneObject::Create("Center");
  center->GetTransform()->SetPosition({0, 2, 0});
  shadows->Size = {3, 3, 3};
  Frame::Step(0);
  EXPECT_GT(FloorAt(2, 0), 200) << "without a centre nothing casts";
  shadows->Center = center->GetTransform();
  for (bool soft : {false, true}) {
    shadows->Soft = soft;
    Frame::Step(0);
    Keep(soft ? "local1.png" : "local0.png");
    // The light falls at 45 degrees, so a point at height y lands y further along x. The box spans
    // -1 to 1 at heights from 1 to 3, which puts its shadow from 0 to 4; up to 1 the box itself
    // hides it.
    for (float x : {1.3f, 2.f, 3.7f}) EXPECT_LT(FloorAt(x, 0), 60) << x;
    for (float x = 0; x < 5; x += 0.2f) EXPECT_GT(FloorAt(x, 1.3f), 200) << "the floor throws no shadow onto itself";
    // The box at -5 would darken the floor from -5 to -1 if it were in the map, too.
    EXPECT_GT(FloorAt(-2.5f, 0), 200) << "the other box lies outside";
  }
  shadows->SetEnabled(false);
  Frame::Step(0);
  EXPECT_GT(FloorAt(2, 0), 200);
}

/// Turns to whoever looks at it.
class Sign : public Component, public IVisibilityReceiver {
 public:
  void OnWillBeDrawn() override { seenBy.push_back(Camera::Current()); }
  std::vector<Ref<Camera>> seenBy;
};

TEST_F(Features, ALightThatLooksIsNoCamera) {
  const auto box = AddBox({0, 2, 0}, {1, 1, 1}, {1, 0, 0, 1});
  const auto sign = box->Owner()->AddComponent<Sign>();
  const auto shadows = SceneObject::Create("Shadows")->AddComponent<LocalShadowmap>();
  shadows->Center = box->GetTransform();
  Frame::Step(0);
  // ElementsAre wants exactly one entry, so drawing the shadow map must not call the receiver.
  EXPECT_THAT(sign->seenBy, testing::ElementsAre(camera));
  camera->layers = 0;
  Frame::Step(0);
  EXPECT_FALSE(box->IsVisible()) << "only the light sees it";
}

class Grass : UsualTablet, public LitFloor {
 protected:
  Grass() {
    auto ground = std::make_shared<Mesh>();  // a square of 400 small ones
    std::vector<Vector3> places;
    std::vector<int32_t> triangles;
    for (int32_t z = 0; z <= 20; ++z) {
      for (int32_t x = 0; x <= 20; ++x) {
        places.push_back({static_cast<float>(x) * 0.5f - 5, 0, static_cast<float>(z) * 0.5f - 5});
        // A row has 21 corners, so corner + 21 lies one step further along z. For x = 3, z = 2 the
        // corner is 45 and the triangles are 45, 66, 46 and 46, 66, 67. The last row and column
        // start no square.
        const int32_t corner = z * 21 + x;
        if (x < 20 && z < 20) {
          triangles.insert(triangles.end(), {corner, corner + 21, corner + 1, corner + 1, corner + 21, corner + 22});
        }
      }
    }
    ground->SetVertices(Array<Vector3>(std::span<const Vector3>(places)));
    ground->SetTriangles(Array<int32_t>(std::span<const int32_t>(triangles)));
    ground->RecalculateNormals();
    meadow->Owner()->AddComponent<MeshFilter>()->SetSharedMesh(ground);
    meadow->SetSharedMaterial(material);
    GrassManager::SetType(material, 0);
    floor->Owner()->SetActive(false);
    manager->SetWidth(0.2f);
    camera->GetTransform()->SetPosition({0, 3, -9});
    camera->GetTransform()->SetEulerAngles({15, 0, 0});
    camera->orthographic = false;
  }
  int32_t GreenPixels(const std::string& name) {
    Frame::Step(0.02f);
    Keep(name);
    // Red isn't looked at, so the yellow tips that a test sets count as well.
    const auto isGreen = [](const Color32& pixel) { return pixel.g > 80 && pixel.g > pixel.b + 20; };
    return static_cast<int32_t>(std::ranges::count_if(Picture()->Pixels(), isGreen));
  }

  std::shared_ptr<Material> material = std::make_shared<Material>(Shader::Find("Vesko/Grass"));
  Ref<MeshRenderer> meadow = SceneObject::Create("Meadow")->AddComponent<MeshRenderer>();
  Ref<GrassManager> manager = SceneObject::Create("Grass")->AddComponent<GrassManager>();
};

TEST_F(Grass, GrowsSwaysAndBends) {
  const int32_t all = GreenPixels("grass.png");
  EXPECT_GT(all, 1000) << testing::PrintToString(console.Take());
  manager->SetDensity(1);
  EXPECT_LT(GreenPixels("grass-thin.png"), all * 3 / 4);
  manager->SetDensity(8);
  manager->SetFadeStart(2);
  manager->SetFadeRange(1);
  // The grass has faded out 3 units from the camera, but the nearest edge of the meadow is 4 ahead
  // and 3 below, which makes 5.
  EXPECT_EQ(GreenPixels("grass-far.png"), 0) << "all of it is too far away";
  manager->SetFadeStart(20);

  auto ball = SceneObject::Create("Ball")->AddComponent<SphereCollider>();
  ball->SetRadius(4);
  const auto straight = Picture()->Pixels();
  manager->Colliders()->push_back(ball);
  GreenPixels("grass-ball.png");
  EXPECT_NE(Picture()->Pixels(), straight);
  manager->WindTexture = PictureOf({1, 0.5f, 0, 1});
  manager->WindStrength = 0.5f;
  EXPECT_GT(GreenPixels("grass-wind.png"), 1000);
  GrassManager::SetType(material, 1);
  GrassManager::SetGlobal(material, true);
  GrassManager::SetLighting(material, true);
  manager->TopColor = {1, 0.9f, 0, 1};
  EXPECT_GT(GreenPixels("grass-leaves.png"), 1000);
  PipelineSettings::SetActive(nullptr);
  EXPECT_GT(GreenPixels("grass-built-in.png"), 1000) << "the sun shines on it in every pipeline";
  PipelineSettings::SetActive(asset);
  manager->SetEnabled(false);
  EXPECT_EQ(GreenPixels("grass-none.png"), 0);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace Vesko
