/*
 * Loads a scene whose SceneData and SceneDataArray components hold keyed values of many kinds,
 * then lets C# checks read them. StoredDocument parses the text, AddTo builds the objects and asks
 * Assets for textures and texts, and RunChecks follows once the scene stands.
 */
#include "host/components/scene_data/scene_data.h"

#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "support/csharp_checks.h"

namespace Lumora::CodingTools {
namespace {

using namespace Engine;

/// Its assets are textures by any name, and text assets that hold their own key.
struct Assets : IAssetSource {
  Value Load(std::string_view key, const TypeInfo& type, std::string_view) const override {
    // Types are compared by address, so a type has one TypeInfo. The key becomes the content,
    // which lets the scene text below carry its tables inline as asset keys.
    if (&type == &TypeOf<TextAsset>()) return std::make_shared<TextAsset>(BytesOf(key));
    const auto texture = std::make_shared<Texture>(2, 2);
    // The name is what tells one loaded texture from another, as they are otherwise made alike.
    texture->SetName(key);
    return texture;
  }
};

/// What an author stores in a scene, as his code reads it in `SceneValues.cs`.
TEST_F(World, ValuesGoFromScenesToCode) {
  // Keys begin with one of the component's labels, and "BoatSeats" occurs in both components. Edge
  // cases are a long beyond 32 bits, text outside ASCII, an array entry without a value, and blank
  // texts in place of tables. "#Boat" stands for an object, a transform or a camera according to
  // the list it is in.
  const StoredDocument document(R"({"objects": [
    {"name": "Boat", "transform": {"position": [1, 2, 3]}, "components": [{"type": "Camera"}], "children": [{"name": "Sail"}]},
    {"name": "Data", "components": [
      {"type": "Lumora.CodingTools.SceneData", "LabelData": ["Boat", "Crew"],
       "IntDatas": [{"Key": "BoatSeats", "Value": 4}, {"Key": "CrewAge", "Value": -7}],
       "LongDatas": [{"Key": "BoatId", "Value": 5000000000}],
       "FloatDatas": [{"Key": "BoatSpeed", "Value": 2.5}],
       "StringDatas": [{"Key": "BoatName", "Value": "小船"}],
       "BoolDatas": [{"Key": "BoatIsNew", "Value": true}],
       "Vector3Datas": [{"Key": "BoatHome", "Value": [1, 0, 2]}],
       "ColorDatas": [{"Key": "BoatPaint", "Value": "#FF0000"}],
       "AnimationCurveDatas": [{"Key": "BoatSway", "Value": {"keys": [[0, 0], [2, 4]]}}],
       "SceneObjectDatas": [{"Key": "BoatSail", "Value": "#Boat/Sail"}],
       "TransformDatas": [{"Key": "BoatPlace", "Value": "#Boat"}],
       "CameraDatas": [{"Key": "BoatEye", "Value": "#Boat"}],
       "ObjectDatas": [{"Key": "BoatAny", "Value": "#Boat/Sail"}, {"Key": "BoatMap", "Value": "map.png"}],
       "TextureDatas": [{"Key": "BoatFlag", "Value": "flag.png"}],
       "CatalogAssetRefDatas": [{"Key": "BoatCover", "Value": {"key": "covers/boat.png"}}],
       "TextAssetDatas": [
         {"Key": "BoatTable", "Value": "{\"SheetDatas\": [{\"SheetName\": \"Fish\", \"Datas\": [[\"cod\", 3], [true, null]]}]}"},
         {"Key": "BoatOther", "Value": "{}"}, {"Key": "BoatBlank", "Value": " "}]},
      {"type": "Lumora.CodingTools.SceneDataArray", "LabelData": ["Boat"],
       "IntDatas": [{"Key": "BoatSeats", "Value": [1, 2]}, {"Key": "BoatNone"}],
       "TextureDatas": [{"Key": "BoatFlags", "Value": ["red.png", "blue.png"]}],
       "TextAssetDatas": [{"Key": "BoatTables", "Value": ["{}", "{\"SheetDatas\": []}"]}, {"Key": "BoatBroken", "Value": ["{}", " "]}]}
    ]}]})",
                                "boat.scene");
  document.AddTo(scene, Assets());
  // Checked before the C# code runs, so a complaint here comes from loading the scene.
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  RunChecks("tests/host/components/scene_data/SceneValues.cs");
}

}  // namespace
}  // namespace Lumora::CodingTools
