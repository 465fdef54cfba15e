/*
 * Reads volume profiles from JSON text, places them in a world and checks which effect values an
 * eye at a given position gets. GlowAt moves the eye, updates the stack and returns its blended
 * Glow, so the results depend on the volumes that exist at that call. Where no volume sets a
 * parameter, the default from Glow shows through.
 */
#include "engine/content/stored_document.h"
#include "engine/drawing/glow.h"
#include "engine/scene/world.h"

namespace Engine {
namespace {

struct Volumes : World {
  static std::shared_ptr<VolumeProfile> Read(const char* settings) {
    // The settings in these tests refer to no other assets, so a source that answers with an empty
    // value is enough.
    struct : IAssetSource {
      Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
    } nothing;
    return StoredDocument(settings, "glow.asset")
        .MakeObject(TypeOf<DataAsset>(), nothing)
        .As<std::shared_ptr<VolumeProfile>>();
  }

  static Ref<Volume> AddVolume(const char* settings) {
    Ref<Volume> volume = SceneObject::Create("Volume")->AddComponent<Volume>();
    volume->profile = Read(settings);
    return volume;
  }

  std::shared_ptr<Toys::Glow> GlowAt(const Vector3& position) {
    eye->SetPosition(position);
    stack.Update(eye, -1);
    return stack.Get<Toys::Glow>();
  }

  Ref<Transform> eye = SceneObject::Create("Eye")->GetTransform();
  VolumeStack stack;
};

TEST_F(Volumes, OnlyWhatAVolumeSetsCounts) {
  auto glow = GlowAt({});
  EXPECT_FALSE(glow->rounds->overrides) << "its constructor says so, but no volume carries it";
  EXPECT_EQ(glow->strength->GetValue(), 0.5f);

  AddVolume(
      R"({"type": "VolumeProfile", "effects": {"Toys.Glow": {"strength": 7, "mode": "Hard", "color": "#ff0000"}}})");
  glow = GlowAt({});
  // The profile asks for 7, but the parameter's range ends at 2.
  EXPECT_EQ(glow->strength->GetValue(), 2) << "within its limits";
  EXPECT_TRUE(glow->rounds->overrides);
  EXPECT_EQ(glow->mode->GetValue(), Toys::GlowMode::Hard);
  EXPECT_EQ(glow->color->GetValue(), (Color{1, 0, 0, 1}));
}

// The room is a cube of 4 units, so its side lies at x = 2 and its influence fades over 2 more. At
// x = 3 it counts half, giving 0.5 between its 0 and the global 1; at x = 5 it no longer counts.
TEST_F(Volumes, HigherOnesCoverLowerOnesAsFarAsTheyReach) {
  AddVolume(R"({"type": "VolumeProfile", "effects": {"Toys.Glow": {"strength": 1, "rounds": 3}}})");
  Ref<Volume> room = AddVolume(R"({"type": "VolumeProfile", "effects": {"Toys.Glow": {"strength": 0}}})");
  room->isGlobal = false;
  room->priority = 1;
  room->blendDistance = 2;
  room->GetTransform()->SetLocalScale({4, 4, 4});
  EXPECT_EQ(GlowAt({1, 1, 1})->strength->GetValue(), 0);
  EXPECT_EQ(GlowAt({3, 0, 0})->strength->GetValue(), 0.5f) << "halfway out";
  EXPECT_EQ(GlowAt({5, 0, 0})->strength->GetValue(), 1);
  // An inactive effect is skipped although its volume still surrounds the eye, so the lower
  // volume's 1 returns.
  room->profile->Effects()[0]->active = false;
  EXPECT_EQ(GlowAt({1, 1, 1})->strength->GetValue(), 1);
}

TEST_F(Volumes, ADestroyedOneCountsForNothing) {
  const char* const strong = R"({"type": "VolumeProfile", "effects": {"Toys.Glow": {"strength": 1}}})";
  // No frame runs before the check: a volume stops counting when its owner is marked for
  // destruction.
  Destroy(AddVolume(strong)->Owner());
  EXPECT_EQ(GlowAt({})->strength->GetValue(), 0.5f);
}

TEST_F(Volumes, AParameterThatCodeRemovesCountsForNothing) {
  const Ref<Volume> volume =
      AddVolume(R"({"type": "VolumeProfile", "effects": {"Toys.Glow": {"strength": 1, "rounds": 3, "mode": "Hard"}}})");
  // A missing parameter leaves the default 0.5 in place and mustn't keep the ones after it from
  // being blended.
  volume->profile->Get<Toys::Glow>()->strength = nullptr;
  const auto glow = GlowAt({});
  EXPECT_EQ(glow->strength->GetValue(), 0.5f);
  EXPECT_EQ(glow->rounds->GetValue(), 3);
  EXPECT_EQ(glow->mode->GetValue(), Toys::GlowMode::Hard);
}

}  // namespace
}  // namespace Engine
