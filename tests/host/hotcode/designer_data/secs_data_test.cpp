/*
 * Checks how records written by designers become typed values and how scene objects are tied to
 * script objects. A field's text passes through ConvertVal, which logs bad input and gives a
 * default value instead of throwing. Records loaded with a scene are found by type name and
 * component name, and their values are kept in a cache. The console is emptied after each group of
 * checks, so a message must appear exactly where it is expected.
 */
#include "host/hotcode/designer_data/secs_data.h"

#include <gmock/gmock.h>

#include "engine/content/stored_document.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/hotcode/designer_data/s_entity_ref.h"
#include "host/hotcode/domains/s_object.h"
#include "support/console_lines.h"
#include "support/no_assets.h"

namespace Brannock {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(SECSDataItemField, ReadsWhatDesignersWrite) {
  // Says that an illegal value was met while converting the field named f; the text as written
  // follows.
  const std::string error = "Error: 在转换名为：f 的字段时遇到非法的数值：";
  struct Case {
    FieldType type;
    const char* text;
    Value value;
    bool fails = false;
  };
  // An Int may have group commas or an exponent as long as the result is whole, so "12.5" fails,
  // as does 2147483648, one above the largest int32. Vectors skip empty parts and ignore surplus
  // ones, but too few parts fail. Colours divide 0 to 255 by 255, so 256 is out of range. A blank
  // text gives the default without a message.
  const Case cases[] = {
      {FieldType::Int, " 42 ", 42},
      {FieldType::Int, "1,234", 1234},
      {FieldType::Int, "1e3", 1000},
      {FieldType::Int, "12.0", 12},
      {FieldType::Int, "12.5", 0, true},
      {FieldType::Int, "2147483648", 0, true},
      {FieldType::Int, "x", 0, true},
      {FieldType::Int, "  ", 0},
      {FieldType::Float, "-1.5e1", -15.f},
      {FieldType::Float, "0.1", 0.1f},
      {FieldType::Bool, "TRUE", true},
      {FieldType::Bool, "1", true},
      {FieldType::Bool, "yes", false},
      {FieldType::Bool, "", false},
      {FieldType::String, " as is ", " as is "},
      {FieldType::Vector2, "1,,2", Vector2{1, 2}},
      {FieldType::Vector3, "1, 2, 3, 4", Vector3{1, 2, 3}},
      {FieldType::Vector3, "1,a,3", Vector3{}, true},
      {FieldType::Vector4, "1,2,3", Vector4{}, true},
      {FieldType::Vector4, "", Vector4{}},
      {FieldType::Color, "255, 0, 0, 255", Color{1, 0, 0, 1}},
      {FieldType::Color, "255,0,0", Color{}, true},
      {FieldType::Color, "256,0,0,0", Color{}, true},
  };
  ConsoleLines console;
  for (const Case& each : cases) {
    SECSDataItemField field;
    field.fieldName = "f";
    field.type = each.type;
    field.value = each.text;
    EXPECT_EQ(SECSDataItemField::ConvertVal(field), each.value) << each.text;
    // Each failing case must log exactly one line, each other case none.
    std::vector<std::string> expected;
    if (each.fails) expected.push_back(error + each.text);
    EXPECT_EQ(console.Take(), expected);
  }

  SECSDataItemField list;
  list.fieldName = "f";
  list.type = FieldType::IntArray;
  EXPECT_EQ(SECSDataItemField::ConvertVal(list).As<Array<int32_t>>().Length(), 0);
  // A bad element becomes 0 and is logged, without spoiling the rest. A blank one becomes 0
  // silently.
  list.valueArr = {"1", "x", ""};
  EXPECT_THAT(SECSDataItemField::ConvertVal(list).As<Array<int32_t>>().Span(), ElementsAre(1, 0, 0));
  EXPECT_THAT(console.Take(), ElementsAre(error + "x"));
  // Unlike a bad text, a type outside the known ones throws.
  list.type = FieldType(18);
  EXPECT_THROW(SECSDataItemField::ConvertVal(list), IndexOutOfRangeException);
}

// Game.Level+Config has the field "a" twice, and Room refers to Door, which comes after it, so
// references can only be resolved once both objects exist.
constexpr std::string_view kRoom = R"({"objects": [{"name": "Room", "components": [
  {"type": "Brannock.SECSData", "entries": [
    {"typeName": "Config", "compName": "short", "fields": [{"fieldName": "a", "type": "Int", "value": "1"}]},
    {"typeName": "Game.Level+Config", "fields": [
      {"fieldName": "a", "type": "Int", "value": "2"},
      {"fieldName": "a", "type": "Int", "value": "3"},
      {"fieldName": "door", "type": "Object", "objRef": "#Door"},
      {"fieldName": "doors", "type": "ObjectArray", "objRefArr": ["#Door", "#Room"]}]}]},
  {"type": "Brannock.SSimpleData", "fields": [{"fieldName": "b", "type": "String", "value": "now"}]}]},
  {"name": "Door"}]})";

TEST(SECSData, GivesTheRecordsOfAScene) {
  ConsoleLines console;
  StoredDocument(kRoom, "room.scene").AddTo(Scene::Active(), NoAssets());
  EXPECT_THAT(console.Take(), ElementsAre("Error: SECSData中包含重复的fieldName：a"));
  const Ref<SceneObject> room = SceneObject::Find("Room"), door = SceneObject::Find("Door");
  const Ref<SECSData> data = room->GetComponent<SECSData>();
  const auto config = data->GetData("Game.Level+Config", nullptr);
  ASSERT_TRUE(config);
  // The first of two fields with the same name wins; the second is only reported.
  EXPECT_EQ(config->FieldCache()->Get("a"), Value(2));
  EXPECT_EQ(config->FieldCache()->Get("door"), Value(door));
  EXPECT_THAT(config->FieldCache()->Get("doors").As<Array<Ref<Object>>>().Span(), ElementsAre(door, room));
  // No entry has both this full type name and "short", and none is written for Other.Config, yet
  // both calls must come to the same result.
  EXPECT_EQ(data->GetData("Game.Level+Config", "short"), data->GetData("Other.Config", " "));
  // The start of a stored type name is not enough for a match.
  EXPECT_EQ(data->GetData("Game.Level", ""), nullptr);
  config->CheckFieldNames({"a", "doors"});
  EXPECT_THAT(
      console.Take(), ElementsAre("Error: 名为：Game.Level+Config的SECSData包含了目标类型不存在的字段名：door"));

  const Ref<SSimpleData> simple = room->GetComponent<SSimpleData>();
  // Values are read from the cache, so a changed field shows only after ReInit.
  simple->fields[0]->value = "later";
  EXPECT_EQ(simple->GetValue("b"), Value("now"));
  simple->ReInit();
  EXPECT_EQ(simple->GetValue("b"), Value("later"));
  EXPECT_EQ(simple->GetValue("c"), Value());
}

TEST(SEntityRef, EndsItsTargetWithTheSceneObject) {
  const Ref<SceneObject> room = SceneObject::Create("Room"), lamp = SceneObject::Create("Lamp");
  lamp->SetParent(room);
  const auto ended = std::make_shared<SObjectInternal>(), freed = std::make_shared<SObjectInternal>();
  lamp->AddComponent<SEntityRef>()->__SetInstance__(ended);
  // With `true`, breaking the references of the parent also destroys the target held by its child,
  // while the lamp itself lives on.
  SEntityRef::BreakRef(room, true);
  Frame::Step(0);
  EXPECT_TRUE(ended->Destroyed());
  EXPECT_TRUE(lamp);

  lamp->AddComponent<SEntityRef>()->SetTarget(freed);
  // Without `true` the link is merely cut, so destroying the room later must leave `freed` alone.
  // The next target is of another type and has to go without a message.
  SEntityRef::BreakRef(room);
  lamp->AddComponent<SEntityRef>()->SetTarget(std::make_shared<SECSDataItem>());
  ConsoleLines console;
  Destroy(room);
  Frame::Step(0);
  EXPECT_FALSE(freed->Destroyed());
  EXPECT_THAT(console.Take(), IsEmpty());
}

}  // namespace
}  // namespace Brannock
