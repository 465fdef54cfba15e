/*
 * Fixes the exact text the JSON serializer writes for numbers, strings, containers, engine structs
 * and objects, and how options and hooks change it. Values go to LMJson::Serialize, through Write
 * where options matter, and the complete text is compared, so a change in number form, escaping or
 * member order shows up. Some tests read the text back, which ties the writer to the reader's
 * rules for digits and depth. The hook test changes lists that later calls would see too, so it
 * has to undo its additions.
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

// The change is applied to fresh options, so each call names just what differs from the defaults.
template <class Change>
static Text Write(const Value& value, Change change) {
  auto options = std::make_shared<LMJsonOptions>();
  change(*options);
  return LMJson::Serialize(value, options);
}

TEST(JsonWriter, WritesEveryKind) {
  // Floating-point numbers are written with a dot, even 1.0E-05, because the reader takes a number
  // without one as an integer. NaN and infinity have no JSON form and become 0.0. Time spans are
  // written in milliseconds: 15,000 ticks of 100 ns are 1.5. A default Array gives null, one of
  // size 0 gives []. Color parts are strings with three decimals, so 0.0004 ends as "0.000", while
  // Color32 parts are plain numbers.
  struct {
    Value value;
    const char* expected;
  } cases[] = {
      {nullptr, "null"},
      {true, "true"},
      {5, "5"},
      {int8_t{-5}, "-5"},
      {uint64_t{18446744073709551615u}, "18446744073709551615"},
      {1.0f, "1.0"},
      {0.1f, "0.1"},
      {100.0f, "100.0"},
      {1e-5f, "1.0E-05"},
      {-3.0, "-3.0"},
      {0.1 + 0.2, "0.30000000000000004"},
      {1e300, "1.0E+300"},
      {NAN, "0.0"},
      {-INFINITY, "0.0"},
      {Decimal::Parse("2.50"), "2.5"},
      {u'"', R"("\"")"},
      {"a\b\t\n\f\r\"\\/\x0B\x7F\xC3\xA9\xF0\x9F\x98\x80 and so on",
       R"("a\b\t\n\f\r\"\\/\u000b\u007f\u00e9\ud83d\ude00 and so on")"},
      {TimeSpan::FromSeconds(1.5), "1500"},
      {TimeSpan{15'000}, "1.5"},
      {Mood::Silly, "4"},
      {std::vector<Value>{1, "x", nullptr}, R"([1,"x",null])"},
      {Array<int32_t>{}, "null"},
      {Array<int32_t>(size_t{0}), "[]"},
      {Dictionary<Text, int32_t>{}, "{}"},
      {Dictionary<int32_t, bool>{{7, true}, {-1, false}}, R"({"7":true,"-1":false})"},
      {std::make_shared<LMJsonObject>(std::make_shared<Pet>()), R"({"name":null,"age":3})"},
      {Vector3{1, 2.5f, 0}, R"({"x":1.0,"y":2.5,"z":0.0})"},
      {Bounds{{1, 2, 3}, {4, 5, 6}}, R"({"center":{"x":1.0,"y":2.0,"z":3.0},"size":{"x":4.0,"y":5.0,"z":6.0}})"},
      {RectInt{1, 2, 3, 4}, R"({"x":1,"y":2,"width":3,"height":4})"},
      {Color{1, 0.5f, 0, 0.0004f}, R"({"r":"1.000","g":"0.500","b":"0.000","a":"0.000"})"},
      {Color32{255, 0, 1, 2}, R"({"r":255,"g":0,"b":1,"a":2})"},
  };
  for (const auto& [value, expected] : cases) EXPECT_EQ(LMJson::Serialize(value), expected);
}

TEST(JsonWriter, PlainTextOfAnyLengthStaysAsItIs) {
  std::string text = "abcdefghijklmnopqrstuvwxyz";
  // Lengths 0 to 19, each with a line break tried at every position, catch a scan that drops or
  // repeats characters where a plain run starts or ends.
  for (size_t length = 0; length < 20; ++length) {
    std::string part = text.substr(0, length);
    EXPECT_EQ(LMJson::Serialize(part), "\"" + part + "\"");
    for (size_t at = 0; at < length; ++at) {
      std::string broken = part;
      broken[at] = '\n';
      EXPECT_EQ(LMJson::Serialize(broken), fmt::format("\"{}\\n{}\"", part.substr(0, at), part.substr(at + 1)));
    }
  }
}

TEST(JsonWriter, IntegersOfAnyLengthReadBack) {
  // The last round has 10^17, so both 7 * power + 3 and the final multiplication stay inside
  // int64_t.
  for (int64_t power = 1; power < 1'000'000'000'000'000'000; power *= 10) {
    // For 1000 these are 999, 1000, -1000 and 7003: both sides of a change in digit count, a sign,
    // and zeros in the middle.
    for (int64_t number : {power - 1, power, -power, 7 * power + 3}) {
      std::string text = std::to_string(number);
      EXPECT_EQ(LMJson::Serialize(number), text);
      // With and without text behind it, and as a number's decimals.
      Text list = fmt::format("[{0},1.{1},\"and so on\",{0}]", text, power);
      LMJsonList items = *LMJson::Deserialize(list)->AsList();
      EXPECT_EQ(items[0]->Raw(), number);
      // The expected value comes from std::stod, so the reader must round decimals exactly as the
      // standard library does.
      EXPECT_EQ(items[1]->Raw(), std::stod(fmt::format("1.{}", power)));
      EXPECT_EQ(items[3]->Raw(), number);
    }
  }
}

TEST(JsonWriter, ShowsPublicMembersInTheirOrder) {
  auto cat = std::make_shared<Cat>();
  cat->SetName("Mio");
  cat->mood = Mood::Wild;
  // Members that Animal lacks come before those it has: weight and mood before legs, Name before
  // Sound. The enum is written as its number.
  EXPECT_EQ(LMJson::Serialize(cat), R"({"weight":0.5,"mood":1,"legs":4,"Name":"Mio","Sound":"\u2026"})");
  // By the object's own class, whatever it is held as.
  EXPECT_EQ(LMJson::Serialize(std::vector<Pet>{{"a", 1}, {"b", 2}}), R"([{"name":"a","age":1},{"name":"b","age":2}])");
}

TEST(JsonWriter, OptionsChooseMembersAndForms) {
  auto pet = std::make_shared<Pet>();
  // A new Pet starts with age 3. Set to 0, it has both members at the zero value of their types,
  // and both are left out.
  pet->age = 0;
  EXPECT_EQ(Write(pet, [](auto& o) { o.dontSerializeDefaultValues = true; }), "{}");
  // Names are matched with their letter case, so "Age" does not hide age.
  EXPECT_EQ(Write(pet, [](auto& o) { o.ignoredNames = {"name", "Age"}; }), R"({"age":0})");
  // With this option é and even the control character 1 go out unchanged, but line breaks and
  // quotes are still escaped.
  EXPECT_EQ(Write("é\x01\n\"", [](auto& o) { o.disableUnicodeString = true; }), "\"é\x01\\n\\\"\"");

  // The date is marked as universal so that the machine's time zone cannot shift the expected
  // seconds.
  DateTime date(2024, 3, 5, 10, 0, 0, DateTime::Kind::Universal);
  using Format = LMJsonOptions::DateTimeFormat;
  EXPECT_EQ(LMJson::Serialize(date), "1709632800");
  EXPECT_EQ(Write(date, [](auto& o) { o.datetimeFormat = Format::UnixMilliseconds; }), "1709632800000");
  EXPECT_EQ(Write(date, [](auto& o) { o.datetimeFormat = Format::RFC1123; }), "\"Tue, 05 Mar 2024 10:00:00 GMT\"");
  EXPECT_EQ(Write(date, [](auto& o) { o.datetimeFormat = Format::Sortable; }), "\"2024-03-05T10:00:00\"");
  EXPECT_EQ(Write(date, [](auto& o) { o.datetimeFormat = Format::Universal; }), "\"2024-03-05 10:00:00Z\"");
  // A format value outside the enum falls back to Unix seconds.
  EXPECT_EQ(Write(date, [](auto& o) { o.datetimeFormat = static_cast<Format>(9); }), "1709632800");
  EXPECT_EQ(Write(date, [](auto& o) { o.customDatetimeFromatString = "dd/MM yyyy"; }), "\"05/03 2024\"");
}

TEST(JsonWriter, LaysOutOverLines) {
  auto layout = [](const char* json, int indent = 4) {
    return Write(LMJson::Deserialize(json),
                 [indent](auto& o) {
                   o.formatJson = true;
                   o.formatJsonIndentSize = indent;
                 })
        .String();
  };
  EXPECT_EQ(layout(R"({"a":1,"b":[1,2]})"), R"({
    "a": 1,
    "b": [
        1,
        2
    ]
})");
  // Commas, colons and escaped quotes inside strings must not be taken for structure. Objects in a
  // list open on the line of the bracket or comma before them.
  EXPECT_EQ(layout(R"([{"a":"x , y"},{"b":"\" : "}])", 1), R"([{
 "a": "x , y"
}, {
 "b": "\" : "
}])");
  EXPECT_EQ(layout("[]", 2), "[\n  \n]");
  // An indent of 0 turns the layout off, although formatJson is set.
  EXPECT_EQ(layout("[1,2]", 0), "[1,2]");
  // After an odd apostrophe the layout waits for the next one; nothing is lost.
  EXPECT_EQ(layout(R"(["it's",1,"it's",2])", 1), "[\n \"it's\",1,\"it's\",\n 2\n]");
}

TEST(JsonWriter, WritesAnOverriddenPropertyOnce) {
  EXPECT_EQ(LMJson::Serialize(std::make_shared<LastStage>()), R"({"Level":9})");
}

TEST(JsonWriter, FailsWithItsOwnError) {
  auto cause = [](const Value& value) -> std::string {
    try {
      // Should nothing be thrown, the text written is returned, so the failed comparison shows it.
      return "no error, but " + LMJson::Serialize(value);
    } catch (const LMJsonSerializeException& error) {
      EXPECT_EQ(error.Message(), "无法将当前对象序列化成json");
      // The serializer wraps whatever went wrong in its own exception; the inner one tells the
      // cases apart.
      return error.InnerException()->TypeName().String();
    }
  };
  EXPECT_EQ(cause(std::make_shared<Broken>()), "System.TargetInvocationException");
  EXPECT_EQ(cause(std::make_shared<Hiding>()), "System.ArgumentException");
  EXPECT_EQ(cause(std::make_shared<WithTiny>()), "System.InvalidCastException");

  ConsoleLines console;
  EXPECT_EQ(LMJson::SerializeSafeMode(std::make_shared<Broken>()), nullptr);
  EXPECT_THAT(console.Take(), testing::SizeIs(1));
}

TEST(JsonWriter, WritesNoDeeperThanCanBeRead) {
  auto nested = [](int depth, Value inner) {
    for (int i = 0; i < depth; ++i) inner = std::vector<Value>{inner};
    return inner;
  };
  int limit = LMJsonParser::kMaxDepth;
  EXPECT_TRUE(LMJson::Deserialize(LMJson::Serialize(nested(limit, 1))));
  // The writer must refuse one level more than the reader accepts, or it would produce text that
  // cannot be read back.
  EXPECT_THROW(LMJson::Serialize(nested(limit + 1, 1)), LMJsonSerializeException);
  // What a serializer of its own writes counts, too.
  EXPECT_TRUE(LMJson::Deserialize(LMJson::Serialize(nested(limit - 2, Bounds()))));
  // Bounds adds two levels, its own object and the vectors inside. So limit - 2 lists around it
  // just fit, and limit - 1 make limit + 1 levels.
  EXPECT_THROW(LMJson::Serialize(nested(limit - 1, Bounds())), LMJsonSerializeException);
}

TEST(JsonWriter, AsksTheHooks) {
  struct Shout : ILMJsonCustomSerializer {
    const TypeInfo* TargetType() const override { return &TypeOf<int32_t>(); }
    // The returned text goes into the output as it is, so it has to bring its own quotes.
    Text Serialize(const Value& obj) override { return fmt::format("\"{}!\"", obj.As<int32_t>()); }
  };
  struct AsAnimal : ILMJsonSerializerHandler {
    bool CanHandle(const Value& obj) override { return obj.Is<std::shared_ptr<Cat>>(); }
    const TypeInfo* GetSerializeType(const Value&) override { return &TypeOf<Animal>(); }
  };
  LMJsonSerializer::CustomSerializers.push_back(std::make_shared<Shout>());
  LMJsonSerializer::SerializeHandlers.push_back(std::make_shared<AsAnimal>());
  EXPECT_EQ(LMJson::Serialize(std::vector<int32_t>{1, 2}), R"(["1!","2!"])");
  // The handler has the cat written with Animal's members, which drops weight, mood and Name. The
  // custom serializer still applies to the int member inside, hence "4!".
  EXPECT_EQ(LMJson::Serialize(std::make_shared<Cat>()), R"({"legs":"4!","Sound":"\u2026"})");
  // Both hooks were added last, so pop_back removes exactly these. A failed EXPECT does not end
  // the test, so the cleanup is still reached.
  LMJsonSerializer::CustomSerializers.pop_back();
  LMJsonSerializer::SerializeHandlers.pop_back();
}
