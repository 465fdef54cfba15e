/*
 * Plays single clips that blend from a start to an end, and checks the values in the middle. Each
 * clip lasts 2 seconds and is evaluated at second 1, where the expected results lie at half
 * progress. The first case moves the ball along a curve, while the cases built on Paint change
 * material properties of a sprite on the same ball.
 */
#include "host/animation/tracks/curve_move_track.h"
#include "host/animation/tracks/renderer_shader_track.h"
#include "host/animation/tracks/theatre.h"

namespace Lumora::Nimbra::Timeline {
namespace {

TEST_F(Theatre, CurvesBendToTheirSide) {
  const auto play = [&](const char* behaviour) {
    // Doubled braces are plain JSON braces to fmt. The behaviour goes in right after the curve, so
    // it has to bring its own leading comma.
    Write("CurveMoveTrack", fmt::format(R"({{"duration": 2, "asset": {{"type": "L.CurveMoveClip", "StartKey": "a",
      "EndKey": "b", "template": {{"curve": {{"curveType": 1}}{}}}}}}})",
                                        behaviour));
    director->Evaluate(1);
    return At();
  };
  EXPECT_TRUE(Vector3::IsSame(play(""), {2, 1, 0}));
  EXPECT_TRUE(Vector3::IsSame(play(R"(, "multiplier": 0)"), {2, 0, 0}));
  EXPECT_TRUE(Vector3::IsSame(play(R"(, "direction": [1, 0, 0])"), {2, 0, 0})) << "along the way there is no side";
  ball->GetTransform()->SetPosition({8, 0, 0});
  // Half way, a quadratic curve weighs its start, bend point and end by 0.25, 0.5 and 0.25. The
  // ball's 8 replaces the start, but the bend point stays at 2, so x is 2 + 1 + 1 = 4.
  EXPECT_TRUE(
      Vector3::IsSame(play(R"(, "useStartLocation": false, "multiplier": 0)"), {8 * 0.25f + 2 * 0.5f + 1, 0, 0}));

  Write("CurveMoveTrack", R"({"duration": 2, "asset": {"type": "L.CurveMoveClip", "EndKey": "b",
    "template": {"curve": {"curveType": 1}, "useStartLocation": false}}})");
  ball->GetTransform()->SetPosition({8, 0, 0});
  director->Evaluate(1);
  // Without a start key the bend point lies between the ball and the end too, at 6 instead of 2,
  // which gives 2 + 3 + 1 = 6.
  EXPECT_TRUE(Vector3::IsSame(At(), {6, 1, 0})) << "a clip without a stored start bends from where the object is";
}

class Paint : public Theatre {
 protected:
  // Two separate materials make index 1 valid and let a change to the wrong one show. Only the
  // first has a glow of 4.
  Paint() {
    sprite = ball->AddComponent<SpriteRenderer>();
    sprite->SetSharedMaterials({std::make_shared<Material>(), std::make_shared<Material>()});
    sprite->GetMaterial()->SetFloat("_Glow", 4);
    assets["dots"] = std::make_shared<Texture>(1, 1);
  }
  // The clip text stands before another field and needs a trailing comma if it isn't empty. The
  // behaviour comes last and must not end with one.
  void Play(const char* clip, const char* behaviour) {
    Write("RendererShaderTrack", fmt::format(R"({{"duration": 2, {}, "asset": {{"type": "L.RendererShaderClip", {}
      "template": {{"curve": {{"curveType": 1}}, {}}}}}}})",
                                             R"("easeInDuration": 0)", clip, behaviour));
    director->Evaluate(1);
  }
  Ref<SpriteRenderer> sprite;
};

TEST_F(Paint, PropertiesOfEachTypeAreChanged) {
  const auto material = sprite->GetMaterial();
  // Without a start value the blend begins at zero, so half of 3 is 1.5 and becomes 1.
  Play("", R"("propertyType": "Int", "propertyName": "_Count", "endValue": {"intValue": 3})");
  EXPECT_EQ(material->GetInt("_Count"), 1) << "rounded down";
  // Here the start is the material's own 4, and half way to 10 is 7.
  Play(
      "",
      R"("propertyType": "Float", "propertyName": "_Glow", "endValue": {"floatValue": 10}, "useStartLocation": false)");
  EXPECT_EQ(material->GetFloat("_Glow"), 7) << "from where it was";
  Play("", R"("propertyType": "Color", "propertyName": "_Color", "startValue": {"colorValue": "black"},
              "endValue": {"colorValue": "white"})");
  EXPECT_EQ(material->GetColor("_Color"), (Color{0.5f, 0.5f, 0.5f, 1}));
  Play("", R"("propertyType": "Vector", "propertyName": "_Wind", "endValue": {"vector4Value": [2, 4, 6, 8]})");
  EXPECT_EQ(material->GetVector("_Wind"), (Vector4{1, 2, 3, 4}));
  // The clip has an end value for the offset but doesn't ask to update it, so these numbers must
  // survive. The tiling goes from zero to half of (2, 4), and the texture, which can't be blended,
  // is already the new one.
  material->SetTextureOffset("_MainTex", {9, 9});
  Play("", R"("propertyType": "Texture", "propertyName": "_MainTex", "updateTiling": true, "updateTexture": true,
              "endValue": {"tilingValue": [2, 4], "offsetValue": [1, 1], "textureValue": "dots"})");
  EXPECT_EQ(material->GetTextureScale("_MainTex"), (Vector2{1, 2}));
  EXPECT_EQ(material->GetTextureOffset("_MainTex"), (Vector2{9, 9}));
  EXPECT_EQ(Value(material->GetTexture("_MainTex")), assets["dots"]);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Paint, ClipsChooseTheirMaterial) {
  constexpr const char* glow = R"("propertyType": "Float", "propertyName": "_Glow", "endValue": {"floatValue": 2})";
  const auto materials = sprite->Materials();
  Play(R"("MaterialsIndex": 1,)", glow);
  // Half way from zero to 2, on the second material alone.
  EXPECT_EQ(materials[1]->GetFloat("_Glow"), 1);
  EXPECT_EQ(materials[0]->GetFloat("_Glow"), 4);
  // An index past the end falls back to the first material, whose 4 becomes 1, whereas -2 throws.
  Play(R"("MaterialsIndex": 5,)", glow);
  EXPECT_EQ(materials[0]->GetFloat("_Glow"), 1);
  EXPECT_THROW(Play(R"("MaterialsIndex": -2,)", glow), IndexOutOfRangeException);
}

}  // namespace
}  // namespace Lumora::Nimbra::Timeline
