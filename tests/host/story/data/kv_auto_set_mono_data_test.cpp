/*
 * Loads a scene from text whose component keeps values under names, then reads, writes and deletes
 * them from C++ and from guest C# code. Names and values lie in two lists that run side by side,
 * and a name leads to the value at its first place. Lookups that fail are reported on the console,
 * while values of the wrong type throw.
 */
#include "host/story/data/kv_auto_set_mono_data.h"

#include "engine/content/stored_document.h"
#include "engine/hot/guest.h"
#include "engine/scene/world.h"
#include "support/no_assets.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

using namespace Engine;
using testing::IsEmpty;
using testing::SizeIs;
using Kind = KvAutoSetMonoDataEnum;

// The data holds the awkward cases: "steps" is there twice, with 3 and with 4, and "title" is a
// String without a value. The order of the names has to match the order of the objects.
constexpr std::string_view kRoom = R"({"objects": [
  {"name": "Door"},
  {"name": "Data", "components": [{"type": "Lumora.Nimbra.StoryPlus.KvAutoSetMonoData",
    "LabelName": ["door", "steps", "steps", "light", "title"],
    "LabelAllGameObjects": [
      {"Key": "door", "kind": "GameObject", "kvGameObject": {"Value": "#Door"}},
      {"Key": "steps", "kind": "Int", "kvInt": {"Value": 3}},
      {"Key": "steps", "kind": "Int", "kvInt": {"Value": 4}},
      {"Key": "light", "kind": "Color", "kvColor": {"Value": "#FF0000"}},
      {"Key": "title", "kind": "String"}],
    "LabelNameList": ["heights"],
    "LabellAllGameObjectSList": [{"ListName": "heights", "KvAutoDataType": "Float", "KvObjectDataList": [
      {"kind": "Float", "kvFloat": {"Value": 0.5}}, {"kind": "Float", "kvFloat": {"Value": 2}}]}]}]}]})";

struct NamedValues : World {
  NamedValues() {
    const StoredDocument document(kRoom, "room.scene");
    // Goes on after a mistake, so that one run lists them all with their lines.
    for (const auto& mistake : document.Check()) ADD_FAILURE() << mistake.line << ": " << mistake.message.View();
    document.AddTo(scene, NoAssets());
    data = SceneObject::Find("Data")->GetComponent<KvAutoSetMonoData>();
  }
  Ref<KvAutoSetMonoData> data;
};

TEST_F(NamedValues, AreReadWrittenAndDeletedByName) {
  EXPECT_EQ(data->GetValue("door").As<Ref<SceneObject>>(), SceneObject::Find("Door"));
  EXPECT_EQ(data->GetValue("light"), Value(Color{1, 0, 0, 1}));
  // A name without a value is no error: the result is empty and the console stays quiet.
  EXPECT_TRUE(data->GetValue("title").IsNone());
  EXPECT_THAT(console.Take(), IsEmpty());

  // Changes only the first "steps"; the second keeps its 4.
  data->SetValue("steps", 7);
  // The type has to fit exactly: even an 8 that would fit into an int is refused as int64_t. Null
  // is refused for a number but empties an object reference. After the failed writes the value is
  // still 7.
  EXPECT_THROW(data->SetValue("steps", int64_t{8}), InvalidCastException);
  EXPECT_THROW(data->SetValue("steps", nullptr), NullReferenceException);
  EXPECT_THROW(data->SetValue("door", data->Owner()->GetTransform()), InvalidCastException);
  data->SetValue("door", nullptr);
  EXPECT_EQ(data->GetValue("steps"), Value(7));
  EXPECT_TRUE(data->GetValue("door").IsNone());

  data->DeleValue("steps");
  EXPECT_EQ(data->GetValue("steps"), Value(4)) << "the second one with this name";
  data->DeleValue("steps");
  // The second call removed the last "steps". This one finds nothing and says nothing, so the
  // console gets just three lines, from the read, the write and the list lookup below.
  data->DeleValue("steps");
  data->GetValue("steps");
  data->SetValue("steps", 1);
  data->GetListValue("steps");
  EXPECT_THAT(console.Take(), ElementsAre("Error: steps：得不到对应的物体", "Error: steps：写入的时候,得不到对应的物体",
                                          "Error: steps：得不到对应的集合"));
  data->ClearnAllGameObjects();
  EXPECT_THAT(*data->LabelName, IsEmpty());
  // Clearing the single values leaves the named lists as they were.
  EXPECT_THAT(*data->GetListValue("heights"), ElementsAre(Value(0.5f), Value(2.0f)));

  int ends = 0;
  data->DestoryAc = [&] { ++ends; };
  DestroyNow(data->Owner());
  EXPECT_EQ(ends, 1);
}

TEST_F(NamedValues, ListsChangeTheirKind) {
  AutoListData list("stars", Kind::Sprite);
  // A new list starts with one entry of its kind.
  const auto first = list.KvObjectDataList->front();
  // Setting the kind it already has keeps the entries. Another kind replaces them with a single
  // new one.
  list.ResetDataType(Kind::Sprite);
  EXPECT_THAT(*list.KvObjectDataList, ElementsAre(first));
  list.ResetDataType(Kind::Vector3);
  ASSERT_THAT(*list.KvObjectDataList, SizeIs(1));
  EXPECT_EQ(list.KvObjectDataList->front()->GetValueType(), "Vector3");
  // A number with no kind behind it gives a text to show rather than an exception.
  EXPECT_EQ(KvObjectDataTwo(static_cast<Kind>(21)).GetValueType(), "类型不存在");
}

// Fills the empty "title", then adds a fresh name and its value by hand, to both lists so that
// they stay in step. The read gives "3 Rain True", the heights add "0.5 2", and asking for them as
// strings must raise an exception that the guest can catch.
constexpr std::string_view kReader = R"(
using System;
using Engine;
using Lumora.Nimbra.StoryPlus;

static class Reader {
  static string Read(KvAutoSetMonoData data) {
    data.SetValue("title", "Rain");
    data.LabelName.Add("late");
    data.LabelAllGameObjects.Add(new KvObjectData("late") { kind = KvAutoSetMonoDataEnum.Bool, kvBool = new KvBoolData(true) });
    string read = $"{(int)data.GetValue("steps")} {data.GetValue("title")} {data.GetValue("late")}";
    foreach (float height in data.GetValueList<float>("heights")) read += " " + height;
    try {
      data.GetValueList<string>("heights");
    } catch (InvalidCastException) {
      read += " no texts";
    }
    return read;
  }
}
)";

TEST_F(NamedValues, ServeHotCode) {
  Guest guest(CompileGuest(kReader));
  EXPECT_EQ(guest.Call("Reader", "Read", {data}).As<Text>(), "3 Rain True 0.5 2 no texts");
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
