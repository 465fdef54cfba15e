/*
 * Tests the request layer between the app and the shell: how a reply is read, and what the log
 * shows of the exchange. Invoke sends a path with an optional payload, reads an envelope of
 * Status, Message and Data, and returns a success flag with the parsed data. The console receives
 * one line for the request and one for the reply, with secrets masked. The tests therefore set a
 * reply, invoke, and look at either the result or the console lines.
 */
#include "host/product/native/open_protocol.h"

#include "host/base/json/lm_json.h"
#include "host/base/reflection/reflection_extensions.h"
#include "host/base/reflection/reflection_util.h"
#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

class OpenProtocolTest : public ProductApp {
 protected:
  /// "true <data>", of a request that the shell answers so.
  std::string Ask(const std::string& reply) {
    // With "raw" the shell hands over the reply exactly as written, which allows broken envelopes.
    Tell("raw business/isInspireOpen " + reply);
    const auto [success, data] = OpenProtocol::Invoke("business/isInspireOpen", nullptr);
    return fmt::format("{} {}", success, data ? Corla::LMJson::Serialize(data) : "none");
  }
};

TEST_F(OpenProtocolTest, ReadsGoodAndBadReplies) {
  // Data is itself JSON in a text and is parsed a second time, so "true" becomes a boolean and an
  // empty text no data. Field names work in both spellings. A Status that is missing, 0 or no
  // number means failure, and Data is then ignored.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"Status":1,"Message":"","Data":""})", "true none"},
      {R"({"status":1,"data":"true"})", "true true"},
      {R"({"Status":1,"Data":"{\"a\":[1,\"x\"]}"})", R"(true {"a":[1,"x"]})"},
      {R"({"Status":0,"Data":"true"})", "false none"},
      {R"({"Data":"true"})", "false none"},
      {R"({"Status":"no number"})", "false none"},
      {"{}", "false none"},
      {"[1]", "false none"},
      {"1", "false none"},
      {"plain text", "false none"},
      {"{\"Status\":1", "false none"},
      {"", "false none"}};
  for (const auto& [reply, read] : cases) EXPECT_EQ(Ask(reply), read) << reply;
  // A broken envelope is only a failure, but a successful one with broken Data throws.
  EXPECT_THROW(Ask(R"({"Status":1,"Data":"{"})"), Corla::LMJsonDeserializeException);
  console.Take();
  Ask("");
  EXPECT_THAT(console.Take(), testing::Contains("Error: 应用层openprotocol接口返回有误！"));
}

TEST_F(OpenProtocolTest, WritesTheExchangeWithoutItsSecrets) {
  Tell("reply base/getKeyChain s3cret");
  OpenProtocol::Invoke("lumora://business/addWelcomeUI", nullptr);
  OpenProtocol::Invoke("base/setKeyChain", Dictionary<Text, Value>{{"key", "k"}, {"value", "s3cret"}});
  OpenProtocol::Invoke("base/getKeyChain", Dictionary<Text, Value>{{"key", "k"}});
  OpenProtocol::Invoke("base/getRequest", Dictionary<Text, Value>{{"url", "u"}, {"headers", "s3cret"}});
  // Names in this list are left out of the log entirely. The list is shared, so the entry is
  // removed again below.
  OpenProtocol::SilentProtocolNames()->push_back("util/setCrashTag");
  OpenProtocol::Invoke("util/setCrashTag", Dictionary<Text, Value>{{"key", "k"}});
  OpenProtocol::SilentProtocolNames()->pop_back();
  const Lines lines = console.Take();
  // Four logged exchanges of two lines each; the silenced fifth adds none.
  ASSERT_EQ(lines.size(), 8u);
  EXPECT_EQ(lines[0], "Info: openProtocol: lumora://business/addWelcomeUI");
  EXPECT_EQ(lines[1], R"(Info: openProtocol: {"Status":1,"Message":"","Data":""})");
  // The log shows the full address, even where the caller gave only the path.
  EXPECT_EQ(lines[2], R"(Info: openProtocol: lumora://base/setKeyChain?{"key":"k","value":"***"})");
  // The reply to getKeyChain is the secret itself, so nothing of it is shown.
  EXPECT_EQ(lines[5], "Info: openProtocol: ***");
  EXPECT_EQ(lines[6], R"(Info: openProtocol: lumora://base/getRequest?{"url":"u","headers":"***"})");
}

TEST_F(OpenProtocolTest, HidesSecretsOfRequestsThatWereWrittenByHand) {
  // In an object only the secret field is masked and the key stays readable. A plain text or an
  // array has no field names to go by, so all of it is hidden.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"key":"k","value":"s3cret"})", R"({"key":"k","value":"***"})"}, {"s3cret", "***"}, {R"(["s3cret"])", "***"}};
  for (const auto& [payload, shown] : cases) {
    console.Take();
    OpenProtocol::Invoke(fmt::format("base/setKeyChain?{}", payload), nullptr);
    EXPECT_EQ(console.Take().front(), fmt::format("Info: openProtocol: lumora://base/setKeyChain?{}", shown));
  }
}

// The log's uploader finds the logger by these names. It asks the shell for disk space, and must not log that.
TEST_F(OpenProtocolTest, CanBeSilencedFromOutside) {
  OpenProtocol::Invoke("business/addWelcomeUI", nullptr);
  // The names are plain texts, so renaming the type or its field still compiles and only shows up
  // here.
  const TypeInfo* type = Corla::ReflectionUtil::FindType("Lumora.Nimbra.Product", "Lumora.Nimbra.Product.OpenProtocol");
  ASSERT_TRUE(type);
  using Pivra::Log;
  const auto logger = ReflectionExtensions::Reflection(type).GetFieldValue<std::shared_ptr<Log::ILogger>>("_logger");
  ASSERT_TRUE(logger);
  logger->SetLogLevel(Log::LogLevel::None);
  console.Take();
  OpenProtocol::Invoke("business/addWelcomeUI", nullptr);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(OpenProtocolTest, AnEmptyPathIsAnError) {
  // Fails before the shell is asked.
  EXPECT_FALSE(OpenProtocol::Invoke("", nullptr).success);
  EXPECT_THAT(Calls(), IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
