/*
 * Checks what a region keeps, in memory and through a save and restart: plain values, records,
 * lists, dictionaries and bytes. Values go in and out through typed properties, through Get and
 * Set, and through properties chosen by a type known at run time, and all of these see the same
 * keys. Other tests cover values read as another type, refused keys, access by reflection and
 * deleting during a walk.
 */
#include "host/services/save_fixture.h"

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::LMJsonObjectPtr;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Sets a value and expects it back: now and in the next run, from the typed form and from the one for types known only
/// at run time.
template <class T, class Same = std::equal_to<>>
void ExpectKept(T value, Same same = {}) {
  // Names the type in a failure, as the same lines run for every kind of value.
  SCOPED_TRACE(TypeOf<T>().FullName());
  SaveTest::Region()->TValue<T>()["k"] = value;
  // Run 0 reads from memory. The save at its end makes run 1 read from the file.
  for (int run = 0; run < 2; ++run) {
    Save::IRegionPtr region = SaveTest::Region();
    EXPECT_TRUE(same(region->TValue<T>()["k"].Get(), value)) << run;
    EXPECT_TRUE(same(region->TValue(TypeOf<T>())->Get("k").template As<T>(), value)) << run;
    // The typed form can't tell a missing key from a default value, since both give T(); the
    // run-time form gives none.
    EXPECT_EQ(region->TValue<T>()["missing"].Get(), T());
    EXPECT_TRUE(region->TValue(TypeOf<T>())->Get("missing").IsNone());
    SaveTest::SaveAndRestart();
  }
}

}  // namespace

TEST_F(SaveTest, KeepsEveryKindOfValue) {
  ExpectKept(true);
  ExpectKept(-7);
  // Above the largest int32_t, 2,147,483,647, so reading it back through a signed int would spoil
  // it.
  ExpectKept(4'000'000'000u);
  ExpectKept(int64_t{1} << 60);
  // Neither 0.1f nor 0.1 is exact in binary, so enough digits must be written to get the same
  // number back.
  ExpectKept(0.1f);
  ExpectKept(0.1);
  // Quotes and a line break need escaping in JSON, and the characters between them take several
  // bytes each.
  ExpectKept(Text("\"蜡笔\"\n"));
  ExpectKept(Save::SavingPolicy::Manual);
  ExpectKept(TimeSpan::FromMilliseconds(1500));
  ExpectKept(DateTime(2024, 5, 1, 18, 30, 0, DateTime::Kind::Local));
  ExpectKept(Bytes{0, 1, 2, 255}, [](const Bytes& a, const Bytes& b) { return std::ranges::equal(a, b); });
  // Shared pointers compare by address, which can't match after a restart. The test for null comes
  // first because a value that was lost would be read as null.
  auto byContent = [](const auto& a, const auto& b) { return a && std::ranges::equal(*a, *b); };
  ExpectKept(std::make_shared<std::vector<int>>(std::vector{3, 1, 2}), byContent);
  ExpectKept(std::make_shared<std::vector<Text>>(std::vector<Text>{"a", "b"}), byContent);
  ExpectKept(std::make_shared<Dictionary<Text, float>>(Dictionary<Text, float>{{"x", 1.5f}, {"y", 2.f}}),
             [](const auto& a, const auto& b) { return a && a->Keys() == b->Keys() && a->Get("y") == b->Get("y"); });
  ExpectKept(std::make_shared<Painting>("sea", 5, 0.5f), [](const PaintingPtr& a, const PaintingPtr& b) {
    return a && a->name == b->name && a->strokes == b->strokes && a->scale == b->scale;
  });
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(SaveTest, KeepsListsAndDictionariesOfRecords) {
  auto sea = std::make_shared<Painting>("sea", 5), sky = std::make_shared<Painting>("sky", 6);
  Region()->TListValue<PaintingPtr>()["list"] = std::vector{sea, sky};
  Region()->TDictValue<PaintingPtr>()["dict"] = Dictionary<Text, PaintingPtr>{{"first", sky}};
  // Before a restart the list hands back the very objects put in, not copies.
  EXPECT_EQ(Region()->TListValue<PaintingPtr>()["list"].Get()->at(1), sky);
  EXPECT_EQ(Region()->TDictValue<PaintingPtr>()["dict"].Get()->Get("first"), sky);
  using Row = std::shared_ptr<std::vector<int>>;
  Region()->TListValue<Row>()["rows"] = std::vector{std::make_shared<std::vector<int>>(std::vector{1, 2})};
  EXPECT_THAT(*Region()->TListValue<Row>()["rows"].Get()->at(0), ElementsAre(1, 2));
  SaveAndRestart();
  EXPECT_THAT(*Region()->TListValue<Row>()["rows"].Get()->at(0), ElementsAre(1, 2));
  EXPECT_EQ(Region()->TListValue<PaintingPtr>()["list"].Get()->at(0)->strokes, 5);
  EXPECT_EQ(Region()->TDictValue<PaintingPtr>()["dict"].Get()->Get("first")->name, "sky");
  // A dictionary read as a list gives null here instead of an exception.
  EXPECT_EQ(Region()->TListValue<PaintingPtr>()["dict"].Get(), nullptr);
}

TEST_F(SaveTest, KeepsDictionariesWithNumbersAsKeys) {
  using Levels = std::shared_ptr<Dictionary<int, int>>;
  // JSON keys are text, so the key 1 has to be written as "1" and turned back into a number.
  Region()->Set("levels", std::make_shared<Dictionary<int, int>>(Dictionary<int, int>{{1, 2}}));
  EXPECT_EQ(Region()->TValue<Levels>()["levels"].Get()->Get(1), 2);
  SaveAndRestart();
  EXPECT_EQ(Region()->TValue<Levels>()["levels"].Get()->Get(1), 2);
}

TEST_F(SaveTest, ObjectStaysItselfAndIsWrittenAsItIsBySaving) {
  auto sea = std::make_shared<Painting>("sea");
  Region()->TValue<PaintingPtr>()["k"] = sea;
  EXPECT_EQ(Region()->TValue<PaintingPtr>()["k"].Get(), sea);
  // Changed after it was set and never set again: the region holds the object itself and writes
  // its state at the time of saving.
  sea->strokes = 9;
  SaveAndRestart();
  EXPECT_EQ(Region()->TValue<PaintingPtr>()["k"].Get()->strokes, 9);
}

TEST_F(SaveTest, KeptValuesAreJson) {
  (*Region())["n"] = 5;
  Region()->Set("list", std::vector{1, 2});
  EXPECT_EQ(Region()->Get("n").As<LMJsonObjectPtr>()->Raw(), Value(5));
  EXPECT_EQ(Region()->IntValue()["n"], 5);
  // Reading converts where it can: the number 5 as text, and below, a list of numbers as a list of
  // texts.
  EXPECT_EQ(Region()->StringValue()["n"], "5");
  EXPECT_THAT(*Region()->TListValue<Text>()["list"].Get(), ElementsAre("1", "2"));
  EXPECT_TRUE(Region()->Get("missing").IsNone());
  Region()->BytesValue()["b"] = Bytes{1, 2, 3};
  // Bytes are kept as Base64 text: 1, 2, 3 split into the six-bit groups 0, 16, 8, 3, which are A,
  // Q, I, D.
  EXPECT_EQ(Region()->StringValue()["b"], "AQID");
  // Asked for as a plain Value, a list comes back as a vector of Values.
  auto all = Region()->TValue<Value>()["list"].Get().As<std::shared_ptr<std::vector<Value>>>();
  EXPECT_THAT(*all, ElementsAre(Value(1), Value(2)));
}

TEST_F(SaveTest, WhatDoesntFitIsAnErrorAndChangesNothing) {
  Region()->StringValue()["k"] = "no number!";
  try {
    Region()->IntValue()["k"].Get();
    // Reached only if Get didn't throw. The catch is written out because the message is checked
    // too: it starts with region and key, "a.k".
    ADD_FAILURE();
  } catch (const FormatException& error) {
    EXPECT_EQ(error.Message(), "a.k: Input string was not in a correct format.");
  }
  // The blank and the exclamation mark don't belong to Base64.
  EXPECT_THROW(Region()->BytesValue()["k"].Get(), FormatException);
  Region()->TValue<PaintingPtr>()["painting"] = std::make_shared<Painting>("sea");
  EXPECT_THROW((Region()->TValue(TypeOf<Painting>())->Set("k", Dictionary<int, int>{{1, 2}})), InvalidCastException);
  // The refused Set must leave the old text in place.
  EXPECT_EQ(Region()->StringValue()["k"], "no number!");
  // Lists, dictionaries and objects are reached through the T forms, which name the type.
  EXPECT_THROW(Region()->DictValue(), NotSupportedException);
  EXPECT_THROW(Region()->ListValue(), NotSupportedException);
  EXPECT_THROW(Region()->ObjectValue(), NotSupportedException);

  EXPECT_THROW(Region()->Get(" "), ArgumentNullException);
  EXPECT_THROW(Region()->Set("", 1), ArgumentNullException);
  EXPECT_THROW(Region()->Has(nullptr), ArgumentNullException);
  EXPECT_THROW(Region()->IntValue()[nullptr] = 1, ArgumentNullException);
  // Set refuses an empty key, but a property takes it and refuses only null. Has finds it
  // afterwards.
  Region()->IntValue()[""] = 1;
  EXPECT_TRUE(Region()->Has(""));
}

TEST_F(SaveTest, HotCodeReadsAndWritesByKey) {
  auto expectKept = [](const TypeInfo& type, const Value& target, const Value& value) {
    // Goes by method name and number of arguments, the way code that knows the type only through
    // reflection has to.
    type.FindMethod("set_Item", 2)->Invoke(target, std::vector<Value>{"k", value});
    EXPECT_EQ(type.FindMethod("get_Item", 1)->Invoke(target, std::vector<Value>{"k"}), value);
  };
  Value ints = TypeOf<Save::IRegion>().FindProperty("IntValue")->Get(Region());
  expectKept(TypeOf<Save::IntProperty>(), ints, 7);
  EXPECT_EQ(Region()->IntValue()["k"], 7);
  // The property for a run-time type is reached through the general contract, not through a class
  // of its own like IntProperty.
  expectKept(TypeOf<Save::IRegionProperty>(), Region()->TValue(TypeOf<Text>()), "x");
}

TEST_F(SaveTest, KeysMayGoWhileTheyAreWalked) {
  for (const char* key : {"x", "y", "z"}) Region()->BoolValue()[key] = true;
  // A key whose value is null still counts as there.
  Region()->Set("none", nullptr);
  EXPECT_TRUE(Region()->Has("none"));
  // Delete takes keys out of the region during the loop, so Keys has to hand out a list that
  // doesn't change with it.
  for (const Text& key : Region()->Keys()) Region()->Delete(key);
  EXPECT_THAT(Region()->Keys(), IsEmpty());
}
