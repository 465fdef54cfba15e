/*
 * Sends objects of C# classes through the host's JSON code in both directions and compares the
 * exact text or the values that come back. The first test works from the host, reading fields by
 * reflection and also putting a hot object into the container. The others call static methods of
 * the guest, which do the reading and writing themselves and return a short summary. Each test
 * compiles its own guest, so static fields start afresh.
 */
#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "host/base/container/pellix.h"
#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_serializer.h"
#include "host/hotcode/domains/s_object_adaptor.h"
#include "host/hotcode/world/hot_type_hooks.h"
#include "support/console_lines.h"

/// What JSON and the container make of hot classes: the same as of the host's own.
namespace Brannock {
namespace {

using namespace Engine;
using Lumora::Corla::LMJson;

// The flag _isMade is set nowhere but in the constructor, so an object created without running it
// would give false. The default Merry shows whether a missing value leaves a field alone.
constexpr const char* kForest = R"(
using System.Collections.Generic;
using Brannock;

enum Mood { Calm, Merry, Wild }
class Fox : ISObject {
  public int a;
  public Mood mood = Mood.Merry;
  public List<Fox> cubs;
  readonly bool _isMade;
  public Fox() => _isMade = true;
  public bool IsMade() => _isMade;
  bool Lumora.Corla.IDestroyable.Destroyed => false;
  void System.IDisposable.Dispose() {}
})";

TEST(HotJson, MapsHotClassesForTheHostToo) {
  Guest guest(CompileGuest(kForest));
  guest.RegisterAdaptor<ISObjectAdaptor, ISObject>();
  // Both lists are shared by the whole process, and these entries are what teaches the container
  // and the serializer about hot types.
  Lumora::Corla::Pellix::AddTypeResolver(std::make_shared<HalvPellixTypeResolver>());
  Lumora::Corla::LMJsonSerializer::SerializeHandlers.push_back(std::make_shared<HalvSerializeHandler>());
  const TypeInfo& type = *guest.GetType("Fox");
  ConsoleLines console;
  const Value fox = LMJson::Deserialize(R"({"a": 1, "mood": 2, "cubs": [{"a": 7}]})")->To(type);
  // Ends the test here if the type is wrong, since the field reads below rely on it.
  ASSERT_EQ(fox.Type(), &type);
  EXPECT_EQ(guest.Invoke(*type.FindMethod("IsMade", 0), fox), Value(true)) << "its constructor has run";
  EXPECT_EQ(type.FindField("a")->Get(fox), Value(1));
  EXPECT_EQ(type.FindField("mood")->Get(fox).ToText(), "Wild");

  const auto seenByTheHost = fox.As<std::shared_ptr<ISObject>>();
  // The cub had no mood in the JSON and keeps its default, Merry, written as 1. Enums are written
  // as numbers, a missing list as null, and the private flag not at all.
  const Text written = R"({"a":1,"mood":2,"cubs":[{"a":7,"mood":1,"cubs":null}]})";
  // The same object is written twice, once as a hot value and once through the host's interface
  // pointer, and the text must not differ.
  EXPECT_EQ(LMJson::Serialize(fox), written);
  EXPECT_EQ(LMJson::Serialize(seenByTheHost), written);

  const auto container = std::make_shared<Lumora::Corla::Pellix>();
  container->Set(TypeOf<Lumora::Corla::IDestroyable>()).ToSingleInstance(seenByTheHost);
  container->Set(type).ToSingleInstance(seenByTheHost);
  // The host's pointer is accepted for the hot class because the object behind it is a Fox, and is
  // refused for Mood, which it is not.
  EXPECT_EQ(container->Resolve(type), Value(seenByTheHost));
  EXPECT_THROW(container->Set(*guest.GetType("Mood")).ToSingleInstance(seenByTheHost), NotSupportedException);
  EXPECT_TRUE(console.Take().empty());
}

// Volumes fills itself with 5 in its constructor and Toys sets 7, so a result of 7 shows that the
// entry was overwritten and not added twice. Page changes the list it stands in whenever its
// property is read.
constexpr const char* kCollections = R"(
using System;
using System.Collections;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Linq;
using Lumora.Corla;

public class Volumes : Dictionary<string, int> { public Volumes() { this["music"] = 5; } }
public class Toys {
  public ArrayList list = new ArrayList { 1, "b" };
  public Collection<int> typed = new Collection<int> { 1, 2 };
  public Hashtable table = new Hashtable { { "a", 1 } };
  public SortedDictionary<int, string> sorted = new SortedDictionary<int, string> { { 2, "c" }, { 1, "b" } };
  public SortedList<string, Toys> nested = new SortedList<string, Toys> { { "Items", null } };
  public Volumes volumes = new Volumes { ["music"] = 7 };
}
public class Finds {
  public HashSet<string> found;
  public Queue<int> line;
}
public class Page {
  static int _reads;
  public static List<object> Lines = new List<object>();
  public int Reads { get { Lines.Add("read"); Lines.RemoveAt(0); return ++_reads; } set {} }
}
static class Tests {
  static string Write() => LMJson.Serialize(new Toys());
  static string ReadBack(string json) {
    Toys toys = LMJson.Deserialize(json).To<Toys>();
    return string.Join(" ", toys.list.ToArray()) + "|" + toys.typed.Sum() + "|" + toys.table["a"] + "|" +
           string.Join(" ", toys.sorted.Select(pair => pair.Key + pair.Value)) + "|" + toys.nested.Count +
           "|" + toys.volumes["music"];
  }
  static string ReadPlainLists() {
    Finds finds = LMJson.Deserialize("{\"found\":[\"a\",\"b\",\"a\"],\"line\":[3,4]}").To<Finds>();
    return finds.found.Count + " " + finds.line.Dequeue();
  }
  static string WriteWhatChanges() {
    for (int i = 0; i < 40; i++) Page.Lines.Add(new Page());
    return LMJson.Serialize(Page.Lines).Substring(0, 11);
  }
  static bool HashesAreTheValues() => new LMJsonObject("a").GetHashCode() == "a".GetHashCode();
})";

struct HotCollections : testing::Test {
  Guest guest{CompileGuest(kCollections)};
};

TEST_F(HotCollections, AreListsAndObjectsInJson) {
  const Text written = guest.Call("Tests", "Write").ToText();
  // A sorted list with the single key "Items" gets one more "Items" around it, because older JSON
  // keeps the entries under that name and the two could not be told apart.
  EXPECT_EQ(written, R"({"list":[1,"b"],"typed":[1,2],"table":{"a":1},"sorted":{"1":"b","2":"c"},)"
                     R"("nested":{"Items":{"Items":null}},"volumes":{"music":7}})");
  // The parts are the list, the sum 1 + 2, the table's entry, the pairs ordered by key, the number
  // of nested entries and the volume.
  EXPECT_EQ(guest.Call("Tests", "ReadBack", {written}).ToText(), "1 b|3|1|1b 2c|1|7");
  // Older objects hold a capacity or keep their entries under "Items". The list and the typed
  // collection come back empty, while the table and the volumes, absent here, keep the values that
  // Toys gives them.
  const Text older =
      R"({"list":{"Capacity":4},"typed":{},"sorted":{"Items":{"7":"x"}},"nested":{"Items":{"k":null},"Capacity":4}})";
  EXPECT_EQ(guest.Call("Tests", "ReadBack", {older}).ToText(), "|0|1|7x|1|7");
}

TEST_F(HotCollections, SetsAndQueuesAreReadFromPlainLists) {
  // The repeated "a" counts once in the set, and the queue hands out 3 first, so the order of the
  // list is kept.
  EXPECT_EQ(guest.Call("Tests", "ReadPlainLists").ToText(), "2 3");
}

TEST_F(HotCollections, MayChangeWhileTheyAreWritten) {
  // Each read adds a line and removes one, which would make a plain List enumerator throw. All 40
  // pages are written, though only the first 11 characters are compared.
  EXPECT_EQ(guest.Call("Tests", "WriteWhatChanges").ToText(), R"([{"Reads":1)");
}

TEST_F(HotCollections, WrappersHaveTheHashCodeOfTheirValue) {
  EXPECT_EQ(guest.Call("Tests", "HashesAreTheValues"), Value(true));
}

}  // namespace
}  // namespace Brannock
