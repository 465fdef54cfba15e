/*
 * Reads JSON into typed values and checks conversion, filling of members, error handling and
 * hooks. Text goes through LMJson::Deserialize to an untyped node, which then converts itself to
 * the wanted type. Two forms of that conversion matter here: the templated To logs a failure and
 * returns a default, while To with a type throws. Members that can't be read are logged and
 * skipped, so one bad value doesn't cost the whole object.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_parser.h"
#include "json_fixture.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using namespace JsonFixture;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// Takes the templated form, which doesn't throw, so a failed conversion shows as a default value
// and a console line.
template <class T>
static T Read(const Text& json, const LMJsonOptionsPtr& options = nullptr) {
  return LMJson::Deserialize(json, options)->To<T>();
}
// Takes the form that throws; the tests that expect an exception need this one.
static Value ReadAs(const TypeInfo& type, const Text& json) { return LMJson::Deserialize(json)->To(type); }

TEST(JsonMapper, ConvertsScalars) {
  EXPECT_EQ(Read<int32_t>("\"12\""), 12);
  EXPECT_EQ(Read<Text>("12"), "12");
  EXPECT_EQ(Read<Text>("2.0"), "2");
  EXPECT_EQ(Read<int32_t>("2.5"), 2);
  EXPECT_EQ(Read<int32_t>("null"), 0);
  // 233 is the code of é, so a number is taken as a UTF-16 unit.
  EXPECT_EQ(Read<char16_t>("233"), u'é');
  EXPECT_EQ(Read<char16_t>("\"é\""), u'é');
  EXPECT_EQ(Read<Decimal>("\"1.25\""), Decimal::Parse("1.25"));
  // A plain number is a span in milliseconds.
  EXPECT_EQ(Read<TimeSpan>("1500").TotalMilliseconds(), 1500);
  EXPECT_EQ(ReadAs(TypeOf<uint8_t>(), "255"), Value(uint8_t{255}));
  // Refused instead of wrapped; cut to eight bits, 300 would be 44.
  EXPECT_THROW(ReadAs(TypeOf<uint8_t>(), "300"), OverflowException);
  EXPECT_THROW(ReadAs(TypeOf<uint32_t>(), "-1"), OverflowException);
  // The largest char16_t is 65535.
  EXPECT_THROW(ReadAs(TypeOf<char16_t>(), "70000"), OverflowException);
  EXPECT_THROW(ReadAs(TypeOf<char16_t>(), "\"ab\""), FormatException);
  EXPECT_THROW(ReadAs(TypeOf<char16_t>(), "true"), InvalidCastException);
}

TEST(JsonMapper, ReadsEnumerationsByNumberAndName) {
  EXPECT_EQ(Read<Mood>("1"), Mood::Wild);
  EXPECT_EQ(Read<Mood>("1.0"), Mood::Wild);
  EXPECT_EQ(Read<Mood>("\" Wild \""), Mood::Wild);
  EXPECT_EQ(Read<Mood>("\"1\""), Mood::Wild);
  // Names in a list are combined as bits: 1 | 4 = 5.
  EXPECT_EQ(Read<Mood>("\"Wild, Silly\""), static_cast<Mood>(5));
  // A number needs no name to be accepted.
  EXPECT_EQ(Read<Mood>("7"), static_cast<Mood>(7));
  // Names must match in case, and a number must be whole: 1.0 passes above, 2.5 doesn't.
  for (const char* json : {"\"wild\"", "null", "true", "2.5"}) {
    EXPECT_THROW(ReadAs(TypeOf<Mood>(), json), ArgumentException) << json;
  }
  // This is 2^32; cut to 32 bits it would become 0 and pass for Calm.
  EXPECT_THROW(ReadAs(TypeOf<Mood>(), "4294967296"), OverflowException);
}

TEST(JsonMapper, FillsMembersByTheRules) {
  // Static members outlive a test, so they start from 0 for the sum checked below.
  Cat::count = Cat::Total = 0;
  auto cat = Read<std::shared_ptr<Cat>>(
      R"({"weight":2,"lives":1,"count":5,"Total":5,"total":5,"scratch":1,"_secret":2,"name":"Mio","Sound":"purr","Age":1,"legs":3,"x":0})");
  // Of the keys given, `weight`, `name`, `Sound` and `legs` take effect. Constant, static,
  // ignored, private, setterless and unknown members are passed over without harm to the rest.
  EXPECT_EQ(cat->weight, 2);
  EXPECT_EQ(cat->lives, 9);
  EXPECT_EQ(cat->scratch, 7);
  EXPECT_EQ(cat->Name(), "Mio");
  EXPECT_EQ(cat->Sound, "purr");
  EXPECT_EQ(cat->legs, 3);
  EXPECT_EQ(Cat::count + Cat::Total, 0);
  EXPECT_EQ(LMJson::Deserialize(LMJson::Serialize(cat))->To<std::shared_ptr<Cat>>()->Name(), "Mio");

  // A property also answers to its name with a small first letter, so "count" fills both members,
  // but "Count" the property alone.
  auto small = Read<Twins>(R"({"count":1})"), capital = Read<Twins>(R"({"Count":2})");
  EXPECT_THAT((std::vector{small.count, small.Count, capital.count, capital.Count}), ElementsAre(1, 1, 0, 2));
  // Both keys reach Name, and the later one wins.
  EXPECT_EQ(Read<std::shared_ptr<Cat>>(R"({"name":"a","Name":"b"})")->Name(), "b");

  auto options = std::make_shared<LMJsonOptions>();
  options->ignoredNames = {"age"};
  // The ignored `age` keeps its 3 although the input has 9.
  EXPECT_EQ(Read<Pet>(R"({"name":"a","age":9})", options), (Pet{"a", 3}));
}

TEST(JsonMapper, FillsContainersAndRecordsInside) {
  auto zoo = Read<std::shared_ptr<Zoo>>(R"({"numbers":[1,2.0,"3"],"words":[1,2.0,"3"],"pets":[{"name":"a"},{"age":1}],
      "shared":[{"name":"b"},null],"counts":{"z":1,"a":2},"star":{"age":5},"guard":{"name":"c"},
      "anything":{"k":[1,null]},"nap":1500,"opened":0,"place":{"x":1,"z":2.5},"letter":"é"})");
  EXPECT_THAT(zoo->numbers, ElementsAre(1, 2, 3));
  EXPECT_THAT(zoo->words.Span(), ElementsAre("1", "2", "3"));
  // Members missing from an object keep their defaults: age 3 in the first, a null name in the
  // second.
  EXPECT_THAT(zoo->pets, ElementsAre(Pet{"a", 3}, Pet{nullptr, 1}));
  EXPECT_EQ(zoo->shared[0]->name, "b");
  EXPECT_EQ(zoo->shared[1], nullptr);
  // Keys keep the order of the input; sorted, "a" would come first.
  EXPECT_THAT(zoo->counts.Keys(), ElementsAre("z", "a"));
  EXPECT_EQ(zoo->star->age, 5);
  EXPECT_EQ(zoo->guard, (Pet{"c", 3}));
  EXPECT_EQ(LMJson::Serialize(zoo->anything), R"({"k":[1,null]})");
  EXPECT_EQ(zoo->nap.TotalMilliseconds(), 1500);
  // The number counts from the Unix epoch, and the result is in local time.
  EXPECT_EQ(zoo->opened, DateTime::UnixEpoch().ToLocal());
  EXPECT_EQ(zoo->place, (Vector3{1, 0, 2.5f}));
  EXPECT_EQ(zoo->letter, u'é');

  zoo = Read<std::shared_ptr<Zoo>>(R"({"numbers":null,"words":null,"counts":null,"star":null,"place":null})");
  // A vector has no null state, so null leaves it empty, while the array and the pointer become
  // null.
  EXPECT_THAT(zoo->numbers, SizeIs(0));
  EXPECT_EQ(zoo->words, nullptr);
  EXPECT_EQ(zoo->star, nullptr);
}

TEST(JsonMapper, ReadsBackWhatTheWriterMakesOfTheEnginesValues) {
  auto back = [](auto value) {
    // Compared without tolerance, so the writer has to put out enough digits for the same float to
    // come back.
    return LMJson::Deserialize(LMJson::Serialize(value))->template To<decltype(value)>() == value;
  };
  EXPECT_TRUE(back(Vector3{0.1f, -2, 1e-9f}));
  EXPECT_TRUE(back(Rect{1, 2, 3, 4.5f}));
  EXPECT_TRUE(back(BoundsInt{{1, 2, 3}, {4, 5, 6}}));
  EXPECT_TRUE(back(Color{1, 0.5f, 0.25f, 0}));
  EXPECT_TRUE(back(Color32{1, 2, 3, 255}));
}

TEST(JsonMapper, ReadsDatesAsTheyWereWritten) {
  auto options = std::make_shared<LMJsonOptions>();
  DateTime date(2024, 3, 5, 10, 0, 0, DateTime::Kind::Universal);
  using Format = LMJsonOptions::DateTimeFormat;
  for (Format format : {Format::Unix, Format::UnixMilliseconds, Format::RFC1123, Format::Sortable, Format::Universal}) {
    options->datetimeFormat = format;
    DateTime read = Read<DateTime>(LMJson::Serialize(date, options), options);
    // The sortable form carries no zone, so its result is compared as read. The others are brought
    // to universal time first.
    EXPECT_EQ(format == Format::Sortable ? read : read.ToUniversal(), date) << static_cast<int>(format);
  }
  EXPECT_EQ(Read<DateTime>("\"no date\"", options), DateTime());
  EXPECT_EQ(Read<DateTime>(LMJson::Serialize(DateTime())), DateTime());
  // From here this pattern is used, although `datetimeFormat` still has the loop's last value.
  options->customDatetimeFromatString = "dd.MM.yyyy HH";
  EXPECT_EQ(Read<DateTime>("\"05.03.2024 10\"", options), date);
  // Unlike the templated form above, this one throws for text that doesn't fit.
  EXPECT_THROW(LMJson::Deserialize("\"2024\"", options)->To(TypeOf<DateTime>()), FormatException);
}

TEST(JsonMapper, TypedFormNeverFails) {
  ConsoleLines console;
  EXPECT_EQ(Read<int32_t>("{}"), 0);
  EXPECT_EQ(Read<Text>("{}"), nullptr);
  EXPECT_EQ(Read<Vector3>("5"), Vector3());
  EXPECT_EQ(Read<std::shared_ptr<IAbstract>>("{}"), nullptr);
  // One line for each of the four failures above.
  EXPECT_THAT(console.Take(), SizeIs(4));
  // A number where a shared object is wanted gives null without a line.
  EXPECT_EQ(Read<std::shared_ptr<Pet>>("5"), nullptr);
  EXPECT_THAT(console.Take(), SizeIs(0));
}

TEST(JsonMapper, WhatCantBeReadCostsOnlyItself) {
  ConsoleLines console;
  struct Case {
    const char* json;
    const char* left;
    const char* named;
  };
  const Case cases[] = {
      {R"({"name":"x","age":"y"})", R"({"name":"x","age":3})", "Pet.age: "},
      {R"({"name":"x","age":[1]})", R"({"name":"x","age":3})", "Pet.age: A list doesn't convert"},
  };
  for (const auto& [json, left, named] : cases) {
    // `age` falls back to 3, while `name`, read from the same object, stays.
    EXPECT_EQ(LMJson::Serialize(Read<Pet>(json)), left);
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr(named)));
  }
  auto zoo = Read<std::shared_ptr<Zoo>>(
      R"({"numbers":[1,"x",3,"y"],"words":5,"pets":[{"name":"a","age":"z"},7],"counts":{"a":"x","b":2},"letter":"b"})");
  // A bad item leaves a 0 in its place, so the items behind it keep their positions.
  EXPECT_THAT(zoo->numbers, ElementsAre(1, 0, 3, 0));
  EXPECT_EQ(zoo->words, nullptr);
  // The first pet loses just its age; the 7 isn't an object and becomes a default Pet.
  EXPECT_THAT(zoo->pets, ElementsAre(Pet{"a", 3}, Pet()));
  // In a dictionary the bad entry is left out altogether.
  EXPECT_THAT(zoo->counts.Keys(), ElementsAre("b"));
  EXPECT_EQ(zoo->letter, u'b');
  // One line a member, however many items it has.
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Zoo.numbers: "), HasSubstr("Zoo.words: "), HasSubstr("Pet.age: "),
                                          HasSubstr("Zoo.pets: "), HasSubstr("Zoo.counts: ")));
}

TEST(JsonMapper, ReadsBackDictionariesWithNumbersForKeys) {
  // JSON keys are text, so 7 and -1 are written as strings and have to be parsed again.
  const auto keyed = ReadAs(TypeOf<Keyed>(), LMJson::Serialize(Keyed{.byNumber = {{7, 2}, {-1, 3}}})).As<Keyed>();
  EXPECT_EQ(keyed.byNumber.Get(7), 2);
  EXPECT_EQ(keyed.byNumber.Get(-1), 3);
  ConsoleLines console;
  // "x" isn't a number, so its entry is dropped with one line and the key 5 remains.
  EXPECT_THAT(ReadAs(TypeOf<Keyed>(), R"({"byNumber":{"x":2,"5":1}})").As<Keyed>().byNumber.Keys(), ElementsAre(5));
  EXPECT_THAT(console.Take(), SizeIs(1));
}

TEST(JsonMapper, TypedViews) {
  auto list = LMJson::Deserialize("[1,\"2\",3.0]"), table = LMJson::Deserialize(R"({"b":1,"a":"2"})");
  EXPECT_THAT(*list->AsList<int32_t>(), ElementsAre(1, 2, 3));
  EXPECT_THAT(list->AsArray<Text>().Span(), ElementsAre("1", "2", "3"));
  EXPECT_EQ(table->AsDictionary<int32_t>()->Get("a"), 2);
  EXPECT_EQ(LMJson::Serialize(list->AsList(TypeOf<int32_t>())), "[1,2,3]");
  EXPECT_EQ(list->AsArrayBetter(TypeOf<int32_t>()).As<Array<int32_t>>()[1], 2);
  EXPECT_EQ(LMJson::Serialize(table->AsDictionaryBetter(TypeOf<Text>())), R"({"b":"1","a":"2"})");
  // For a table the list view is null, whereas the array views below throw.
  EXPECT_EQ(table->AsList(TypeOf<int32_t>()), nullptr);
  EXPECT_THROW(table->AsArray(TypeOf<int32_t>()), InvalidCastException);
  EXPECT_THROW(table->AsArray<int32_t>(), InvalidCastException);
  EXPECT_THROW(list->AsDictionary(TypeOf<int32_t>()), InvalidCastException);
}

TEST(JsonMapper, AsksTheHooks) {
  struct Doubled : ILMJsonValueConverter {
    bool Convertable(const TypeInfo& t) override { return &t == &TypeOf<int32_t>(); }
    // Whole numbers arrive as int64_t, and the result has to be the int32_t that was asked for.
    Value Convert(const TypeInfo&, const Value& obj) override { return static_cast<int32_t>(obj.As<int64_t>() * 2); }
  };
  struct Elderly : ILMJsonDeserializeHandler {
    bool CanHandle(const TypeInfo& t) override { return &t == &TypeOf<Pet>(); }
    const TypeInfo* GetDeserializeType(const TypeInfo& from) override { return &from; }
    Array<const TypeInfo*> ExtractGenericArgument(const TypeInfo&) override { return nullptr; }
    Value Instantiate(const TypeInfo&) override { return std::make_shared<Pet>(Pet{"old", 99}); }
  };
  LMJsonParser::ValueConverters.push_back(std::make_shared<Doubled>());
  EXPECT_EQ(Read<int32_t>("2"), 4);
  // The converter is asked for items inside containers too, and for members, as the next line
  // shows.
  EXPECT_THAT(Read<std::vector<int32_t>>("[1,2]"), ElementsAre(2, 4));
  EXPECT_EQ(Read<Pet>(R"({"age":2})").age, 4);
  // The hooks are shared by the process; left in, this one would double the numbers of later
  // tests.
  LMJsonParser::ValueConverters.pop_back();
  LMJsonParser::DeserializeHandlers.push_back(std::make_shared<Elderly>());
  // The handler makes the object and the JSON is filled in over it, so with no keys its 99 stays.
  EXPECT_EQ(Read<Pet>("{}").age, 99);
  EXPECT_EQ(Read<std::vector<Pet>>("[{}]")[0].name, "old");
  LMJsonParser::DeserializeHandlers.pop_back();
}
