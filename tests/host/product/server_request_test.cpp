/*
 * Checks how a request travels to the shell and how its outcome comes back. Get sends a request
 * whose callbacks write one line into log; Key then reads that request's key out of the latest
 * recorded call, and Answer sends a callback message in which answers stand under such keys. Since
 * Key looks at the last call alone, it has to be read before another request goes out. The tests
 * then compare the outcomes taken with Log, including those that come from time running out,
 * cancelling or a refusing shell.
 */
#include <regex>

#include "engine/tasks/workers.h"
#include "host/base/json/lm_json.h"
#include "host/product/product_app.h"
#include "host/product/server/lm_server_data_request.h"
#include "host/services/request/request.h"
#include "host/services/save/save.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Lumora::Nimbra::Product {
namespace {

using Request = LMServerDataRequest;
using Corla::LMJson;
using Corla::LMJsonObjectPtr;

class ServerRequests : public ProductApp {
 protected:
  ServerRequests() {
    Tell("reply base/getRequest");
    Tell("reply base/postRequest");
  }

  // The callbacks may run long after this function has returned, so they copy the name instead of
  // referring to it.
  Request::Ptr Get(const std::string& name, float timeout = 60, CancelToken token = {}) {
    return Request::Get(
        "https://maker.test/", "/entry",
        [=, this](const LMJsonObjectPtr& data) { Note(name, LMJson::Serialize(data)); },
        [=, this](const LMServerRequestFailInfo& failure) {
          Note(name, fmt::format("{} {}", failure.status, failure.info));
        },
        nullptr, timeout, token);
  }
  // Writes the line before it throws, so a test sees the outcome of "throws" as well as the
  // exception.
  void Note(const std::string& name, const Text& outcome) {
    log.push_back(fmt::format("{}: {}", name, outcome));
    if (name == "throws") throw InvalidOperationException("out of order");
  }
  /// The key of the latest request.
  std::string Key() {
    // The outer group takes the whole key; the inner one merely repeats the three middle blocks of
    // four digits. The literal needs its own delimiter because the pattern itself contains a
    // bracket followed by a quote.
    static const std::regex pattern(R"re("callback_key":"([0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12})")re");
    std::smatch match;
    const std::string call = Calls().back();
    EXPECT_TRUE(std::regex_search(call, match, pattern)) << call;
    return match[1];
  }
  void Answer(const std::string& message) { Send("SERVER_DATA_EXCHANGE_CALLBACK " + message); }
  // Leaves an empty log behind, so each check sees just what was noted since the last one.
  Lines Log() { return std::exchange(log, {}); }

  Lines log;
};

TEST_F(ServerRequests, HandOverWhatTheShellNeeds) {
  const auto headers = std::make_shared<Dictionary<Text, Text>>(Dictionary<Text, Text>{{"X-A", "b"}});
  Request::Post("https://maker.test", "entry", "{}", nullptr, nullptr, headers, 10, {});
  const std::string call = Calls().back();
  // The key differs from run to run, so the call is compared up to the key and after it. The base
  // and the path come without a slash and are joined with one.
  EXPECT_THAT(call, testing::StartsWith(R"({"call":"base/postRequest","payload":{"url":"https://maker.test/entry",)"
                                        R"("headers":"***","callback_obj":"NativePluginEventHandler",)"
                                        R"("callback_method":"SERVER_DATA_EXCHANGE_CALLBACK","callback_key":")"));
  EXPECT_THAT(call, testing::EndsWith(R"(","post_params":"{}"}})"));
  Get("a");
  EXPECT_THAT(Calls().back(), testing::EndsWith(R"(","get_params":""}})"));
}

TEST_F(ServerRequests, ReadBothShapesOfAnAnswer) {
  // Either "resultCode" or "status" marks the shape. Success needs data: code 0 without it is
  // reported as a failure with code 0 and the message. A code that is no number becomes 400 in the
  // first shape and 999 in the second, even if data is present.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"resultCode":"0","resultMessage":"ok","data":{"a":1}})", R"(a: {"a":1})"},
      {R"({"resultCode":0,"resultMessage":"ok","data":[]})", "a: []"},
      {R"({"resultCode":"0","resultMessage":"none"})", "a: 0 none"},
      {R"({"resultCode":"7","resultMessage":"no"})", "a: 7 no"},
      {R"({"resultCode":"x","resultMessage":"no","data":1})", "a: 400 no"},
      {R"({"status":1,"data":5})", "a: 5"},
      {R"({"status":1,"message":"empty"})", "a: 1 empty"},
      {R"({"status":403,"message":"go away"})", "a: 403 go away"},
      {R"({"status":2})", "a: 2 无法获取状态及信息"},
      {R"({"status":"x","data":1})", "a: 999 无法获取状态及信息"},
      {R"({"status":[],"data":1})", "a: 999 无法获取状态及信息"},
      {"{}", "a: 999 无法获取状态及信息"}};
  for (const auto& [answer, outcome] : cases) {
    const auto request = Get("a");
    Answer(fmt::format(R"({{"{}":{}}})", Key(), answer));
    EXPECT_THAT(Log(), ElementsAre(outcome)) << answer;
    EXPECT_TRUE(request->IsDone());
  }
}

TEST_F(ServerRequests, TheKeyDecidesWhoseAnswerItIs) {
  Get("a");
  const std::string a = Key();
  Get("throws");
  const std::string b = Key();
  Get("c");
  const std::string c = Key();
  // One message answers three requests, and the outcomes follow its order, not that of sending.
  // The key of "a" occurs twice, and the 7 doesn't use up the request. The exception from "throws"
  // lands in Errors and doesn't keep "a" from its answer.
  const std::string message = fmt::format(
      R"({{"{}":{{"status":1,"data":3}},"unknown":{{}},"{}":{{"status":1,"data":2}},"{}":7,"{}":{{"status":1,"data":1}}}})",
      c, b, a, a);
  Answer(message);
  EXPECT_THAT(Log(), ElementsAre("c: 3", "throws: 2", "a: 1"));
  EXPECT_THAT(Errors(), ElementsAre("out of order"));
  Answer(message);  // nobody waits for it any more
  EXPECT_THAT(Log(), IsEmpty());
}

TEST_F(ServerRequests, MayBeSentAndAbortedOnOtherThreads) {
  Workers::Run([&] {
    Get("a");
    Get("aborted")->Abort();
    Get("b");
  }).Wait();
  // Runs what the worker left for the main thread. Key needs this to have happened, and takes the
  // key of "b" as the last one sent.
  MainThread::RunPosted();
  Answer(fmt::format(R"({{"{}":{{"status":1,"data":1}}}})", Key()));
  // One second beyond the default timeout of 60, so "a" fails while the aborted request stays
  // silent.
  Frame::Step(61);
  EXPECT_THAT(Log(), ElementsAre("b: 1", "a: 990 请求超时"));
}

TEST_F(ServerRequests, SurviveMessagesThatAreNone) {
  Get("a");
  const std::string key = Key();
  // Broken JSON, values that are no object, an empty message, the bare key, and the key with null
  // or a string instead of an object: the request outlives them all and still takes the proper
  // answer below.
  for (const std::string& message : {std::string("{"), std::string("[]"), std::string("5"), std::string(), key,
                                     "{\"" + key + "\":null}", "{\"" + key + "\":\"{}\"}"}) {
    Answer(message);
  }
  EXPECT_THAT(Log(), IsEmpty());
  Answer(fmt::format(R"({{"{}":{{"status":1,"data":1}}}})", key));
  EXPECT_THAT(Log(), ElementsAre("a: 1"));
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(ServerRequests, EndWithoutAnAnswer) {
  Get("patient");
  Get("throws", 2);
  const auto aborted = Get("aborted", 2);
  Get("late", 2);
  const std::string late = Key();
  aborted->Abort();
  Frame::Step(2.5f);  // overdue, but nobody looks yet
  EXPECT_THAT(Log(), IsEmpty());
  // The timeouts of 2 were already exceeded after 2.5 seconds, but are noticed in this later
  // frame, the newest request first. "patient" has 60 seconds and goes on waiting.
  Frame::Step(1);
  EXPECT_THAT(Log(), ElementsAre("late: 990 请求超时", "throws: 990 请求超时"));
  Answer(fmt::format(R"({{"{}":{{"status":1,"data":1}}}})", late));
  Frame::Step(4);
  EXPECT_THAT(Log(), IsEmpty());

  CancelSource source;
  Get("cancelled", 60, source.Token());
  // Cancelling reports nothing by itself; the answer that arrives later is turned into failure
  // 991.
  source.Cancel();
  EXPECT_THAT(Log(), IsEmpty());
  Answer(fmt::format(R"({{"{}":{{"status":1,"data":1}}}})", Key()));
  EXPECT_THAT(Log(), ElementsAre("cancelled: 991 请求被取消"));

  // A refusal and an immediate reply with unreadable data both end the request inside Get, so it
  // is done when Get returns.
  for (const char* reply : {"refuse base/getRequest", R"(raw base/getRequest {"Status":1,"Data":"{"})"}) {
    Tell(reply);
    EXPECT_TRUE(Get("refused")->IsDone());
    EXPECT_THAT(Log(), ElementsAre("refused: 999 应用层访问错误！")) << reply;
  }
}

TEST_F(ServerRequests, TravelThroughTheShellToAServerAndBack) {
  // Takes back the fixture's prepared replies, so that the post really reaches the local server.
  Tell("forget");
  WebServer server;
  server.Serve("/entry", {.body = R"({"status":1,"data":{"version":3}})"});
  const auto answer = Pivra::Request::LMServerPost(
      server.Url("/entry"), nullptr, Pivra::Request::RequestBody::Json(Dictionary<Text, Value>{{"id", 7}}));
  ASSERT_TRUE(RunUntil([&] { return answer->IsDone(); }));
  EXPECT_EQ(LMJson::Serialize(answer->Result()), R"({"version":3})");
  EXPECT_EQ(server.Requests("POST")[0].body, R"({"id":7})");
}

TEST_F(ServerRequests, KnowTheirServers) {
  EXPECT_EQ(Request::ServerMode(), 1);
  // The mode is held between 0 and 2: 5 becomes 2 and -1 becomes 0. What is saved is the limited
  // value, not the one passed in.
  const std::pair<int32_t, int32_t> modes[] = {{5, 2}, {-1, 0}, {1, 1}};
  for (const auto& [set, kept] : modes) {
    Request::SetServerMode(set);
    EXPECT_EQ(Request::ServerMode(), kept);
    EXPECT_EQ((*Pivra::Save::Regions())[".nimbra"]->IntValue()["serverUrlIndex"].Get(), kept);
  }
  EXPECT_EQ(Request::GetFernholdBaseUrl("cdn", 0, false), "https://cdn.fernhold.example");
  EXPECT_EQ(Request::GetFernholdBaseUrl("cdn"), "https://cdn.fernhold.example/");
  for (const char* base : {"a", "a/"}) {
    for (const char* path : {"b", "/b"}) EXPECT_EQ(Request::CombineUrl(base, path), "a/b");
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
