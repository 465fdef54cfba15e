/*
 * Pins down how JSON text becomes a tree of LMJsonObject wrappers or plain values, and what
 * malformed text gives. Many checks go through Reading, which parses a text both ways, compares
 * the two results and returns what the serializer writes from the tree, so reader and writer are
 * tested together. Others look into the tree itself for kinds, lifetime, conversions and options.
 * Bad text has two outcomes that must stay apart: an exception, or a quiet absence of a result.
 */
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_parser.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

/// What a text reads as, written again; "none", or "error".
static std::string Reading(const Text& json) {
  // If the first parse throws, the plain one has not run yet. That is why the handler below calls
  // the plain reader again and expects the same refusal.
  try {
    LMJsonObjectPtr tree = LMJson::Deserialize(json);
    Value plain = LMJson::DeserializeWithoutWrapper(json);
    Text text = tree ? LMJson::Serialize(tree) : "none";
    // Only the wrapped form tells "nothing readable" from a JSON null: "nul" gives a null pointer,
    // "null" a wrapper around nothing. The plain form writes "null" for both.
    EXPECT_EQ(LMJson::Serialize(plain), tree ? text : "null") << "without wrappers, " << json.View();
    return text.String();
  } catch (const LMJsonDeserializeException& error) {
    EXPECT_EQ(error.Message(), "无法反序列化当前json字符串");
    EXPECT_TRUE(error.InnerException());
    EXPECT_THROW(LMJson::DeserializeWithoutWrapper(json), LMJsonDeserializeException);
    return "error";
  }
}

TEST(JsonReader, UnderstandsWhatItCan) {
  // A number without a dot is read as an integer, and one that fails becomes 0: 1e5 gives 0, as
  // does 9223372036854775808, one past the int64_t maximum. With a dot the failure is 0.0, as for
  // 1.2.3. A repeated key keeps its first place and takes the last value. Ending right after a
  // list element is an error, but with one space behind it the result is "none".
  struct {
    const char *json, *expected;
  } cases[] = {
      {nullptr, "none"},
      {"", "none"},
      {" \t\n", "none"},
      {"null", "null"},
      {"nul", "none"},
      {"abc", "none"},
      {R"([1, 2.0, -3, "x", true, false, null])", R"([1,2.0,-3,"x",true,false,null])"},
      {"12 and more", "12"},
      // Numbers
      {"[1e5, 1.5e3, -, 007, -0.5, 1.2.3, 12ab, 3é]", "[0,1500.0,0,7,-0.5,0.0,0,0]"},
      {"[9223372036854775807, 9223372036854775808, -9223372036854775808]",
       "[9223372036854775807,0,-9223372036854775808]"},
      {"[0.1, 123456789012345678.5, 1.7976931348623157E308, 1.0e999, 0.30000000000000004]",
       "[0.1,1.2345678901234568E+17,1.7976931348623157E+308,0.0,0.30000000000000004]"},
      // Commas
      {"[,1,,2,]", "[1,2]"},
      {R"({,"a":1,})", R"({"a":1})"},
      {R"({"a":1,"b":0,"a":2})", R"({"a":2,"b":0})"},
      // Texts that end too early
      {"[1,2", "error"},
      {"[1,2 ", "none"},
      {R"({"a":1)", "error"},
      {R"({"a":1 )", "none"},
      {R"({"a":)", "error"},
      {R"({"a": )", "error"},
      {R"("abc)", R"("abc")"},
      {"\"abc\\", R"("abc")"},
      // Escapes
      {R"("a\qb\/\"\\\n")", R"("ab/\"\\\n")"},
      {R"("\u00e9\u0x41\uD83D\uDE00")", R"("\u00e9A\ud83d\ude00")"},
      {R"("\ud83d|\ude00")", R"("\ud83d|\ude00")"},
      {R"("\u00")", "error"},
      {R"("\u00g0")", "error"},
      {R"("\u+0e9")", "error"},
      // What isn't JSON
      {"[1}]", "[1,null]"},
      {"[1,:2]", "none"},
      {"[[1 x],2]", "[null]"},
      {R"({"a" 1})", "none"},
      {R"({xab":1})", "none"},
      {R"({"a":[1 x],"b":2})", "none"},
      {R"({7ab":1})", R"({"ab":1})"},
      {"\xC2\xA0[\xE2\x80\x83"
       "1\xE3\x80\x80]",
       "[1]"},
  };
  for (auto [json, expected] : cases) EXPECT_EQ(Reading(json), expected) << (json ? json : "absent");
}

TEST(JsonReader, KeepsExactKinds) {
  // The list is copied because the tree is a temporary that ends with this statement.
  LMJsonList items = *LMJson::Deserialize(R"([1, 2.0, "x", true, null, [], {}])")->AsList();
  EXPECT_TRUE(items[0]->Raw().Is<int64_t>());
  EXPECT_TRUE(items[1]->Raw().Is<double>());
  EXPECT_TRUE(items[2]->Raw().Is<Text>());
  EXPECT_TRUE(items[3]->Raw().Is<bool>());
  EXPECT_TRUE(items[4]->Raw().IsNone());
  EXPECT_TRUE(items[5]->IsList() && !items[5]->IsDictionary());
  // A dictionary also answers true to IsList, so only IsDictionary tells the two apart.
  EXPECT_TRUE(items[6]->IsList() && items[6]->IsDictionary());
  EXPECT_FALSE(items[6]->AsList());
  // The stray brace leaves a null pointer in the list, not a wrapper around null like items[4].
  // Code that walks a list has to expect both.
  EXPECT_EQ(LMJson::Deserialize("[1}]")->AsList()->at(1), nullptr);
}

TEST(JsonReader, KeepsTheOrderOfManyKeys) {
  std::string json = "{";
  // 7 and 500 share no divisor, so this gives 500 different keys out of numeric order: key0, key7,
  // key14, and after key497 comes key4.
  for (int i = 0; i < 500; ++i) json += fmt::format("{}\"key{}\":{}", i ? "," : "", i * 7 % 500, i);
  EXPECT_EQ(Reading(json + "}"), json + "}");
  // The repeated key7 must change in place: still second, before key14, and at the same offset as
  // in the original text.
  EXPECT_EQ(Reading(json + R"(,"key7":"last"})").find(R"("key7":"last","key14":2)"), json.find("\"key7\""));
}

TEST(JsonReader, SharedKeysStayApart) {
  // Objects inside each other that use the same keys, in changing order.
  const char* json = R"([{"a":{"a":1,"b":2},"b":{"b":3,"a":4}},{"a":{"b":5},"b":6},{"b":7,"a":8}])";
  EXPECT_EQ(Reading(json), json);
  // The inner "a" is read while the outer "a" is still open. The second outer "a" must then
  // replace the whole inner object, and the equal second element must not be affected by the
  // first.
  EXPECT_EQ(Reading(R"([{"a":{"a":1},"a":2},{"a":{"a":1},"a":2}])"), R"([{"a":2},{"a":2}])");
  EXPECT_EQ(Reading(R"({"a":1,"\u0061":2,"b\n":3,"b\n":4})"), R"({"a":2,"b\n":4})");
}

TEST(JsonReader, RefusesWhatIsNestedTooDeeply) {
  auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  size_t limit = LMJsonParser::kMaxDepth;
  EXPECT_EQ(Reading(nested(limit)), nested(limit));
  EXPECT_EQ(Reading(nested(limit + 1)), "error");
  // Without a limit, a reader that recursed for each bracket could run out of stack here instead
  // of throwing.
  EXPECT_EQ(Reading(std::string(1'000'000, '[')), "error");

  LMJsonObjectPtr deepest = LMJson::Deserialize(std::string(limit, '[') + "1" + std::string(limit, ']'));
  // SetOptions and Unwrap throw on a tree that contains itself. That check must not fire on the
  // deepest tree the reader accepts.
  EXPECT_NO_THROW(deepest->SetOptions(std::make_shared<LMJsonOptions>()));
  EXPECT_NO_THROW(deepest->Unwrap());
}

TEST(JsonReader, PartsOfALongTextOutliveIt) {
  std::string json = "[";
  for (int i = 0; i < 2000; ++i) json += fmt::format("{}{{\"name\":\"number {}\",\"list\":[{}]}}", i ? "," : "", i, i);
  LMJsonObjectPtr tree = LMJson::Deserialize(json + "]");
  EXPECT_EQ(LMJson::Serialize(tree), json + "]");
  auto kept = tree->AsList()->at(1000)->AsDictionary();
  Text name = kept->Get("name")->AsString();
  // The root is released on another thread while kept and name still hold parts of it. The join
  // makes sure this is over before they are used.
  std::thread([&] { tree = nullptr; }).join();
  kept->Set("more", std::make_shared<LMJsonObject>(1));
  EXPECT_EQ(LMJson::Serialize(kept), R"({"name":"number 1000","list":[1000],"more":1})");
  EXPECT_EQ(name, "number 1000");
}

TEST(JsonReader, SafeModeLogsAndGivesNone) {
  ConsoleLines console;
  EXPECT_EQ(LMJson::DeserializeSafeMode("[1"), nullptr);
  EXPECT_EQ(LMJson::DeserializeWithoutWrapperSafeMode("[1"), nullptr);
  EXPECT_THAT(console.Take(), testing::SizeIs(2));
  // Text that reads as nothing is no failure, so nothing is logged, unlike the unfinished list
  // above.
  EXPECT_EQ(LMJson::DeserializeSafeMode("abc"), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre());
}

TEST(JsonObject, ViewsConvert) {
  auto of = [](Value value) { return LMJsonObject(std::move(value)); };
  // Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4.
  EXPECT_EQ(of(2.5).AsInt(), 2);
  EXPECT_EQ(of(3.5).AsInt(), 4);
  EXPECT_EQ(of(" 12 ").AsInt(), 12);
  EXPECT_EQ(of(nullptr).AsInt(), 0);
  EXPECT_THROW(of(int64_t{1} << 32).AsInt(), OverflowException);
  EXPECT_THROW(of("x").AsInt(), FormatException);
  EXPECT_THROW(of(std::make_shared<LMJsonList>()).AsInt(), InvalidCastException);
  EXPECT_TRUE(of(" TRUE ").AsBool());
  EXPECT_TRUE(of(0.5).AsBool());
  EXPECT_THROW(of("1").AsBool(), FormatException);
  // The comma separates thousands: 1234.5 times 10 is 12345. A number too large for a float
  // becomes infinity, where AsInt throws.
  EXPECT_EQ(of("1,234.5e1").AsFloat(), 12345);
  EXPECT_EQ(of(1e300).AsFloat(), INFINITY);
  EXPECT_EQ(of(1e15).AsString(), "1E+15");
  EXPECT_EQ(of(0.00001).AsString(), "1E-05");
  EXPECT_EQ(of(true).AsString(), "True");
  EXPECT_EQ(of(nullptr).AsString(), nullptr);
  EXPECT_EQ(of(std::make_shared<LMJsonObject>(5)).Raw(), Value(5));
}

TEST(JsonObject, OptionsReachTheWholeTree) {
  auto tree = LMJson::Deserialize(R"({"a":[1,{"b":2}]})");
  auto options = std::make_shared<LMJsonOptions>();
  tree->SetOptions(options);
  EXPECT_EQ(tree->AsDictionary()->Get("a")->AsList()->at(1)->AsDictionary()->Get("b")->Options(), options);
}

TEST(JsonObject, OneThatContainsItselfIsAnError) {
  auto list = std::make_shared<LMJsonList>();
  LMJsonObject loop(list);
  list->push_back(std::make_shared<LMJsonObject>(list));
  EXPECT_THROW(loop.Unwrap(), InvalidOperationException);
  EXPECT_THROW(loop.SetOptions(nullptr), InvalidOperationException);
  EXPECT_THROW(loop.ToString(), LMJsonSerializeException);
  // The list holds a wrapper that holds the list; clearing it breaks this ring of shared pointers,
  // which would otherwise never be freed.
  list->clear();
}
