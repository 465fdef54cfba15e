/*
 * Checks how the LMServer half of the facade hands requests to the native shell and turns its
 * replies into responses, without a network. The LMServer fixture installs a ScriptedShell, which
 * notes each request as one line and keeps it waiting. A response stays pending until the test
 * calls Answer or one of the request's callbacks, and it is then complete when that call returns.
 * Arguments are checked before the shell is reached, so a bad call leaves nothing waiting.
 */
#include "host/base/json/lm_json.h"
#include "host/net/request/native_bridge.h"
#include "host/net/request/request_fixture.h"

namespace Pivra::Impl::Request::Default {
namespace {

using namespace Lumora::Corla;
using testing::IsEmpty;
using testing::StartsWith;

constexpr char kUrl[] = "https://maker.test/catalog/entry";

/// Notes what it is handed, and answers when the test says so.
struct ScriptedShell : INativeBridge {
  void Get(ServerRequest request, const Request::Pairs& queryString) override {
    Note("GET", std::move(request), LMJson::Serialize(queryString));
  }
  void Post(ServerRequest request, const Text& json) override { Note("POST", std::move(request), json); }
  Request::ProtocolReply OpenProtocol(const Text& path, const Value& keyValueObject) override {
    // The object goes through JSON and back, so the caller gets parsed data and not its own
    // dictionary. Any other path gets an empty reply, whose success is false.
    if (path != "util/echo") return {};
    return {true, LMJson::Deserialize(LMJson::Serialize(keyValueObject))};
  }

  void Note(const char* method, ServerRequest request, const Text& parameters) {
    // The bar shows where the address was split into base and api part, and null parameters print
    // as "<>". The line must be made before request is moved away below.
    said = fmt::format("{} {}|{} <{}>", method, request.baseUrl, request.apiUrl, parameters);
    waiting.push_back(std::move(request));
  }
  /// To the latest request.
  void Answer(const Text& data) {
    // Copied and taken off the list before its callback runs, so a callback that starts another
    // request finds the list in order. Something must be waiting.
    const ServerRequest request = waiting.back();
    waiting.pop_back();
    // The shell, not the facade, turns a cancelled token into a failure. The data is ignored then.
    if (request.token.IsCancellationRequested()) request.onFailed({991, "请求被取消"});
    else request.onSuccess(LMJson::Deserialize(data));
  }

  std::string said;
  std::vector<ServerRequest> waiting;
};

// Hides the overloads of the fixture within this unnamed namespace, so errors must be told through
// Default::Told. A success has code 0 here, not an HTTP status.
std::string Told(const Request::IJsonResponsePtr& response) {
  if (!response->IsDone()) return "pending";
  EXPECT_NE(response->Result() == nullptr, response->Exception() == nullptr);
  const ErrorPtr error = response->Exception();
  return fmt::format(
      "{} {}", response->Code(), error ? Default::Told(error) : LMJson::Serialize(response->Result()).String());
}

struct LMServer : RequestTest {
  LMServer() { INativeBridge::Install(shell); }
  // The bridge is shared by the whole process, so it is taken out again before the next test.
  ~LMServer() override { INativeBridge::Install(nullptr); }

  std::shared_ptr<ScriptedShell> shell = std::make_shared<ScriptedShell>();
};

TEST_F(LMServer, HandsTheQueryOfAGetOverAsItIs) {
  const auto header = PairsOf({{"X-Child", "Mia"}});
  const auto response = Request::LMServerGet(kUrl, PairsOf({{"b", "x y"}, {"a", "1"}}), header, 500);
  // The query stays out of the address and travels as JSON in the order of its pairs. The address
  // is split after its last slash.
  EXPECT_EQ(shell->said, R"(GET https://maker.test/catalog/|entry <{"b":"x y","a":"1"}>)");
  EXPECT_EQ(shell->waiting.back().headers, header);
  EXPECT_EQ(shell->waiting.back().timeout, 500);
  EXPECT_EQ(Told(response), "pending");
  shell->Answer(R"({"version":3})");
  EXPECT_EQ(Told(response), R"(0 {"version":3})");
  EXPECT_TRUE(response->Result()->IsDictionary());
}

TEST_F(LMServer, PutsTheQueryOfAPostIntoItsAddress) {
  // The query is escaped and put before the fragment, which is kept here, and the split comes
  // after that. So in the last case the slash inside "x/y" is the last one, and the api part is
  // merely "y#top". An address that ends in a slash has an empty api part.
  const std::tuple<const char*, Request::Pairs, Request::RequestBodyPtr, const char*> cases[] = {
      {"https://m/a/", nullptr, nullptr, "POST https://m/a/| <>"},
      {"https://m/a", PairsOf({{"b", "x y#"}}), Body::JsonString("[1]"), "POST https://m/|a?b=x%20y%23 <[1]>"},
      {"https://m/a?v=2#top", PairsOf({{"in", "x/y"}}), nullptr, "POST https://m/a?v=2&in=x/|y#top <>"},
  };
  for (const auto& [url, query, body, said] : cases) {
    const auto response = Request::LMServerPost(url, query, body);
    EXPECT_EQ(shell->said, said);
    // The shell's own code becomes the code of the response. Nothing is taken off the list here,
    // but back() is still the request of this case.
    shell->waiting.back().onFailed({4012, "Unknown child"});
    EXPECT_EQ(Told(response), "4012 LMServerRequestException: Unknown child");
  }
}

TEST_F(LMServer, ChecksTheAddressThenTheBodyAndStartsNothing) {
  constexpr char kBadUrl[] = "FormatException: url格式不正确",
                 kNotJson[] = "FormatException: RequestBody必须为Json内容";
  // Rows with two faults show the order: an empty or relative address is told before the raw body
  // is looked at. An empty raw body is refused as well, while no body at all is allowed.
  const std::tuple<Text, Request::RequestBodyPtr, const char*> cases[] = {
      {nullptr, nullptr, "ArgumentNullException"},
      {"", Body::Raw("a"), "ArgumentNullException"},
      {"entry", Body::Raw("a"), kBadUrl},
      {"/entry", nullptr, kBadUrl},
      {kUrl, Body::Raw(""), kNotJson},
      {kUrl, Body::Binary(BytesOf("a")), kNotJson},
      {kUrl, Body::FormUrlEncode(PairsOf({})), kNotJson},
  };
  for (const auto& [url, body, error] : cases) {
    EXPECT_THAT(ThrownBy([&] { Request::LMServerPost(url, nullptr, body); }), StartsWith(error));
    EXPECT_THAT(Default::Told(Request::LMServerPostAsync(url, nullptr, body).Error()), StartsWith(error));
  }
  EXPECT_EQ(Default::Told(Request::LMServerGetAsync("entry").Error()), kBadUrl);
  EXPECT_THAT(ThrownBy([] { Request::LMServerGet(kUrl, nullptr, nullptr, -1); }), StartsWith("ArgumentOutOfRange"));
  EXPECT_THAT(shell->waiting, IsEmpty());
}

TEST_F(LMServer, LeavesItToTheShellToEndWhatHasTimedOutOrWasCancelled) {
  CancelSource source;
  const auto timed = Request::LMServerGetAsync(kUrl, nullptr, nullptr, 0.01f);
  const auto cancelled = Request::LMServerPostAsync(kUrl, nullptr, nullptr, nullptr, 0, source.Token());
  // The caller's token is handed to the shell itself, so the shell can watch it.
  EXPECT_EQ(shell->waiting.back().token, source.Token());
  source.Cancel();
  // The front request is the timed one. Its token is cancelled when the 0.01 runs out, after the
  // main thread has had turns.
  ASSERT_TRUE(RunUntil([&] { return shell->waiting.front().token.IsCancellationRequested(); }));

  // Answer takes the latest request first, hence the order. Neither task ends by its cancelled
  // token: each waits until the shell answers, and "1" is passed over for the 991 failure.
  for (const auto& task : {cancelled, timed}) {
    EXPECT_FALSE(task.IsCompleted());
    shell->Answer("1");
    ASSERT_TRUE(task.IsCompleted());
    EXPECT_EQ(Told(task.Result()), "991 LMServerRequestException: 请求被取消");
  }
}

TEST_F(LMServer, PassesTheOpenProtocolOn) {
  const auto [success, data] = Request::OpenProtocol("util/echo", PairsOf({{"a", "b"}}));
  EXPECT_TRUE(success);
  EXPECT_EQ(LMJson::Serialize(data), R"({"a":"b"})");
  EXPECT_FALSE(Request::OpenProtocol("util/unknown").success);
}

TEST_F(LMServer, IsRefusedAtOnceWithoutAShell) {
  // Undoes the installation by the fixture for this test; the next one installs a shell of its
  // own.
  INativeBridge::Install(nullptr);
  constexpr char kRefused[] = "999 LMServerRequestException: 应用层访问错误！";
  EXPECT_EQ(Told(Request::LMServerGet(kUrl)), kRefused);
  const auto posted = Request::LMServerPostAsync(kUrl);
  // Already complete without a turn of the main thread. The refusal comes as a response with code
  // 999 and is not thrown, unlike a bad address.
  ASSERT_TRUE(posted.IsCompleted());
  EXPECT_EQ(Told(posted.Result()), kRefused);
  const auto [success, data] = Request::OpenProtocol("util/echo");
  EXPECT_FALSE(success);
  EXPECT_EQ(data, nullptr);
}

}  // namespace
}  // namespace Pivra::Impl::Request::Default
