/*
 * Checks the fog mask that the manager draws into a global texture, pixel by pixel: 255 is full
 * fog and 0 is clear. The manager sits away from the origin, and the helpers take places relative
 * to it. The mask is drawn during a frame, so a test steps one after each change before it reads.
 */
#include "host/components/painting/plane_fog.h"

#include "engine/gpu/graphics.h"
#include "host/gameplay/painting/easel.h"

namespace App::Main::TinyModule::PlaneFog {
namespace {

using namespace Engine;

class Fog : public Lumora::Nimbra::Easel {
 protected:
  /// Ten units to each side, with ten pixels for a unit.
  Ref<PlaneFogManager> AddManager() {
    const auto added = SceneObject::Create("fog")->AddComponent<PlaneFogManager>();
    added->GetTransform()->SetPosition({100, 5, 50});
    added->SetMapSize(10);
    added->SetFogTextureWidth(200);
    added->SetFogTextureHeight(200);
    return added;
  }
  static Ref<PlaneFogUnit> AddUnit(float x, float z, float inner = 1, float fade = 0) {
    const auto unit = SceneObject::Create("unit")->AddComponent<PlaneFogUnit>();
    unit->GetTransform()->SetPosition({100 + x, 0, 50 + z});
    unit->SetInnerRadius(inner);
    unit->SetFadeRadius(fade);
    return unit;
  }
  /// How thick the fog is at a place, seen from its middle.
  static int32_t At(float x, float z) {
    const auto mask = Graphics::GetGlobalTexture(PlaneFogManager::Constants::PlaneFogTexture());
    // The middle of the map is pixel (100, 100), so the place (1.2, 0) is read at (112, 100).
    return PixelOf(std::dynamic_pointer_cast<RenderTexture>(mask), static_cast<int32_t>(100 + x * 10),
                   static_cast<int32_t>(100 + z * 10))
        .r;
  }
};

TEST_F(Fog, ClearsAroundEveryUnit) {
  AddManager();
  Frame::Step(0.02f);
  // Without units the fog covers everything.
  EXPECT_EQ(At(0, 0), 255);
  std::vector<Vector2> places;
  for (int32_t i = 0; i < 9; ++i)
    places.push_back({static_cast<float>(i % 3) * 6 - 6, static_cast<float>(i / 3) * 6 - 6});
  // A grid of three by three, with units at -6, 0 and 6 on both axes.
  for (const Vector2& place : places) AddUnit(place.x, place.y);
  AddUnit(10.5f, 3);  // outside, but it reaches in
  // Far outside the map, so it must leave no trace on it.
  AddUnit(40, 0);
  Frame::Step(0.02f);
  for (const Vector2& place : places) {
    EXPECT_EQ(At(place.x, place.y), 0) << place.x << " " << place.y;
    // The radius is 1 without a fade, so 0.8 from the middle is clear and 1.2 is in full fog.
    EXPECT_EQ(At(place.x + 0.8f, place.y), 0);
    EXPECT_EQ(At(place.x + 1.2f, place.y), 255);
    EXPECT_EQ(At(place.x, place.y - 1.2f), 255);
  }
  // The unit at 10.5 reaches back to 9.5, inside the edge at 10.
  EXPECT_EQ(At(9.8f, 3), 0);
}

TEST_F(Fog, FadesAtTheEdge) {
  const auto manager = AddManager();
  const auto unit = AddUnit(0, 0, 2, 4);
  Frame::Step(0.02f);
  EXPECT_EQ(At(1.9f, 0), 0);
  // The fade runs from 2 to 2 + 4 = 6, so 4 is its middle and half of 255 is expected.
  EXPECT_NEAR(At(4, 0), 128, 3);
  EXPECT_EQ(At(0, 6.1f), 255);
  // The second and third values are the manager's x and z.
  EXPECT_EQ(Graphics::GetGlobalVector(PlaneFogManager::Constants::PlaneFogParams()), Vector4(0.1f, 100, 50, 0));
  unit->SetEnabled(false);
  manager->SetFogTextureWidth(2);
  manager->SetFogTextureHeight(300);
  // A width of 2 is raised to 4, while the height of 300 is taken as it is.
  EXPECT_EQ(manager->FogTextureWidth(), 4);
  Frame::Step(0.02f);
  EXPECT_EQ(Graphics::GetGlobalTexture(PlaneFogManager::Constants::PlaneFogTexture())->Height(), 300);
  EXPECT_EQ(At(-10, 0), 255);
}

TEST_F(Fog, HasOneManager) {
  const auto manager = AddManager();
  EXPECT_TRUE(Graphics::IsKeywordEnabled("_PLANE_FOG"));
  const auto second = SceneObject::Create("second")->AddComponent<PlaneFogManager>();
  EXPECT_THAT(console.Take(), ElementsAre("Error: 同一时间只能存在一个 PlaneFogManager"));
  Frame::Step(0.02f);
  // The second manager is gone after a frame. Its end must not switch off the keyword or clear the
  // instance, which still belong to the first.
  EXPECT_FALSE(second);
  EXPECT_EQ(PlaneFogManager::Instance(), manager);
  EXPECT_TRUE(Graphics::IsKeywordEnabled("_PLANE_FOG"));
  manager->SetEnabled(false);
  EXPECT_FALSE(Graphics::IsKeywordEnabled("_PLANE_FOG"));
  Destroy(manager);
  EXPECT_FALSE(PlaneFogManager::Instance());
}

}  // namespace
}  // namespace App::Main::TinyModule::PlaneFog
