/*
 * Sends real requests through the Request facade to a local WebServer and checks both what arrives
 * there and what the caller is told, folded by Told into one line of code and text or error. Http
 * serves an instant "/ok" and a "/slow" whose head stalls until Release, so a test can hold a
 * transfer open, act on it, then let it end. HttpInEitherStyle runs the same cases through the
 * callback and the task form. BlockUntil keeps the main thread asleep, which shows that outcomes
 * arrive without it, while Finished gives it turns. Tests wait with AwaitStalled before Release,
 * so that the request is at the server by then.
 */
#include <thread>

#include "engine/tasks/workers.h"
#include "host/net/request/request_fixture.h"
#include "support/web_server.h"

namespace Pivra::Impl::Request::Default {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Code 997 marks a transfer stopped by its time-out or by the caller's token. Cancel on the
// response itself is told as 999 with an OperationCanceledException instead.
constexpr char kStopped[] = "997 HttpRequestException: The operation was canceled.";
// This small negative value is accepted and lets a stalled request wait, whereas -1 is refused
// with ArgumentOutOfRangeException.
constexpr float kNever = -0.001f;

/// Without a turn of the main thread.
bool BlockUntil(const auto& condition) {
  // At most 30,000 naps of a millisecond or more, so a condition that stays false costs at least
  // 30 seconds. The condition is asked once more after the loop, so it must bear being called
  // again after it has held.
  for (int naps = 0; naps < 30'000 && !condition(); ++naps) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  return condition();
}

bool BlockUntilDone(const Task<>& task) {
  return BlockUntil([&] { return task.IsCompleted(); });
}

// A response that never ends comes back as "pending", so the comparison in the test fails with a
// readable text.
std::string ToldWhenDone(const Request::ITextResponsePtr& response) {
  BlockUntil([&] { return response->IsDone(); });
  return Told(response);
}

struct Http : RequestTest {
  Http() {
    server.Serve("/ok", {.body = "fine"});
    server.Serve("/slow", {.body = "at last", .stallsHead = true});
  }
  // Returns void because ASSERT_TRUE leaves the function it stands in with a plain return. A count
  // of 0 waits until the server has seen the stopped transfers end.
  void AwaitStalled(size_t count) {
    ASSERT_TRUE(BlockUntil([&] { return server.OpenRequests() == count; }));
  }

  static Request::ITextResponsePtr Finished(const Task<Request::ITextResponsePtr>& task) {
    // ASSERT_TRUE cannot be used in a function that returns a value, so a task that does not
    // complete fails the test by an exception.
    if (!RunUntil([&] { return task.IsCompleted(); })) throw TimeoutException();
    return task.Result();
  }

  WebServer server;
};

enum class Style { Callback, Task };

struct HttpInEitherStyle : Http, testing::WithParamInterface<Style> {
  std::string Get(const Text& url, const Request::Pairs& query = nullptr, const Request::Pairs& header = nullptr,
                  float timeout = 30) {
    // The task form is awaited with turns of the main thread. The callback form below gets none,
    // so it passes if the response is completed by another thread.
    if (GetParam() == Style::Task) return Told(Finished(Request::HttpGetAsync(url, query, header, timeout)));
    return ToldWhenDone(Request::HttpGet(url, query, header, timeout));
  }
  std::string Post(const Request::RequestBodyPtr& body) {
    const Text url = server.Url("/ok");
    // Query and header go with each body, so every case also shows that the kind of body disturbs
    // neither of them.
    const auto query = PairsOf({{"v", "2"}}), header = PairsOf({{"X-Child", "Mia"}});
    if (GetParam() == Style::Task) return Told(Finished(Request::HttpPostAsync(url, query, body, header, 30)));
    return ToldWhenDone(Request::HttpPost(url, query, body, header, 30));
  }
};
// The generator names the variants, so a failure reads as ".../Task" or ".../Callback" instead of
// an index.
INSTANTIATE_TEST_SUITE_P(, HttpInEitherStyle, testing::Values(Style::Callback, Style::Task), [](const auto& info) {
  return info.param == Style::Task ? "Task" : "Callback";
});

TEST_P(HttpInEitherStyle, AppendsTheQueryInItsOrderOverOneConnection) {
  // The query starts with "?" or, where the address has one already, with "&". A fragment is
  // dropped before that, so the "?" in "#why?" does not count and "/ok#why?" becomes "/ok?a=1". A
  // null value leaves "a=", a space becomes %20, and "&", "=", "/", "?" and "+" inside a value
  // stay as they are.
  const std::tuple<const char*, Request::Pairs, const char*> cases[] = {
      {"/ok", nullptr, "/ok"},
      {"/ok", PairsOf({}), "/ok"},
      {"/ok", PairsOf({{"b", "x y"}, {"a", "1"}}), "/ok?b=x%20y&a=1"},
      {"/ok?v=2", PairsOf({{"a", nullptr}}), "/ok?v=2&a="},
      {"/ok", PairsOf({{"名", "a&b=/?+"}, {"c", "#1 5%\r\n"}}), "/ok?%E5%90%8D=a&b=/?+&c=%231%205%25%0D%0A"},
      {"/ok#why?", PairsOf({{"a", "1"}}), "/ok?a=1"},
  };
  for (const auto& [path, query, target] : cases) {
    EXPECT_EQ(Get(server.Url(path), query), "200 fine");
    EXPECT_EQ(server.Requests("GET").back().target, target);
    // Still the first connection, so each request, in this case and the earlier ones, went over
    // the same one.
    EXPECT_EQ(server.Requests().back().connection, 1);
  }
}

TEST_P(HttpInEitherStyle, WritesEachKindOfBody) {
  constexpr char kJson[] = "application/json; charset=utf-8";
  // A null type means that no Content-Type is sent, as with no body and with binary. A null JSON
  // string is sent as the word null, and an empty raw text still has its type. Forms write a space
  // as "+" and "&" as %26, unlike the query of an address.
  const std::tuple<Request::RequestBodyPtr, Text, Text> cases[] = {
      {nullptr, "", nullptr},
      {Body::JsonString("{ \"a\": 1 }"), "{ \"a\": 1 }", kJson},
      {Body::JsonString(nullptr), "null", kJson},
      {Body::Json(PairsOf({{"a", "b"}})), R"({"a":"b"})", kJson},
      {Body::FormUrlEncode(PairsOf({{"b", "x y"}, {"a", "&"}})), "b=x+y&a=%26", "application/x-www-form-urlencoded"},
      {Body::Raw("你好"), "你好", "text/plain; charset=utf-8"},
      {Body::Raw(""), "", "text/plain; charset=utf-8"},
      {Body::Binary(BytesOf(Noise(5000))), Noise(5000), nullptr},
  };
  for (const auto& [body, sent, type] : cases) {
    EXPECT_EQ(Post(body), "200 fine");
    const WebServer::Request seen = server.Requests("POST").back();
    EXPECT_EQ(seen.body.View(), sent.View());
    EXPECT_EQ(seen.Header("Content-Type"), type);
    EXPECT_EQ(seen.target, "/ok?v=2");
    EXPECT_EQ(seen.Header("X-Child"), "Mia");
  }
}

TEST_P(HttpInEitherStyle, TellsEachOutcomeByItsCode) {
  // Any of these may go on after the expected start, hence StartsWith. 201 counts as success, the
  // four GBK bytes are decoded by the charset of the header, the body of a 404 becomes the message
  // of the error, and a body cut after 4 bytes ends as 998 without its partial text.
  const std::pair<WebServer::Answer, const char*> cases[] = {
      {{.body = "made", .status = 201}, "201 made"},
      {{.body = "\xC4\xE3\xBA\xC3", .headers = {{"Content-Type", "text/plain; charset=gbk"}}}, "200 你好"},
      {{.body = "No such child", .status = 404}, "404 HttpRequestException: No such child"},
      {{.body = "half of it", .cutAfter = 4}, "998 HttpRequestException: transfer closed"},
  };
  for (const auto& [answer, told] : cases) {
    server.Serve("/case", answer);
    EXPECT_THAT(Get(server.Url("/case")), StartsWith(told));
  }
  // Compared whole, because StartsWith("204 ") would also accept a text after the code. Told also
  // checks that the result is an empty text and not null.
  server.Serve("/case", {.status = 204});
  EXPECT_EQ(Get(server.Url("/case")), "204 ");
}

TEST_P(HttpInEitherStyle, TimesOutHoweverBusyTheLineIs) {
  // 10,000 pieces of one byte with a pause of 0.01 after each need about 100 seconds, so the 0.1
  // limit must end it although data keeps coming in.
  server.Serve("/trickle", {.body = Noise(10'000), .piece = 1, .pause = 0.01});
  EXPECT_EQ(Get(server.Url("/ok"), nullptr, nullptr, 0), kStopped);
  EXPECT_EQ(Get(server.Url("/slow"), nullptr, nullptr, 0.05f), kStopped);
  EXPECT_EQ(Get(server.Url("/trickle"), nullptr, nullptr, 0.1f), kStopped);
  AwaitStalled(0);
  // A time-out of 0 stops the request before it is sent, so the server has no "/ok" on record.
  for (const auto& seen : server.Requests()) EXPECT_NE(seen.target, "/ok");
}

TEST_F(Http, SendsNothingWithABadHeaderAddressOrTimeOut) {
  const Text ok = server.Url("/ok");
  // "nowhere" is no usable address either, yet the error is the one about its Content-Type header,
  // so headers are checked before the address.
  const std::tuple<Text, Request::Pairs, float, const char*> cases[] = {
      {ok, PairsOf({{"X-A", "1\r\nX-B: 2"}}), 10, "FormatException"},
      {"nowhere", PairsOf({{"Content-Type", "a/b"}}), 10, "InvalidOperationException"},
      {"/ok", nullptr, 10, "FormatException: Not a URL"},
      {nullptr, nullptr, 10, "FormatException: Not a URL"},
      {ok, nullptr, -1, "ArgumentOutOfRangeException"},
  };
  for (const auto& [url, header, timeout, error] : cases) {
    EXPECT_THAT(ThrownBy([&] { Request::HttpGet(url, nullptr, header, timeout); }), StartsWith(error));
    // The task form does not throw: the same error is already in the task when it is returned, so
    // it is read without waiting.
    EXPECT_THAT(Told(Request::HttpPostAsync(url, nullptr, nullptr, header, timeout).Error()), StartsWith(error));
  }
  EXPECT_THAT(server.Requests(), IsEmpty());
}

// Unlike a bad header or address, a body without content is not thrown. It ends the response with
// code 999 before the call returns, so Told is asked without a wait.
TEST_F(Http, GivesUpAtOnceOnABodyWithoutContent) {
  for (const auto& body : {Body::Raw(nullptr), Body::FormUrlEncode(nullptr), Body::Binary(nullptr)}) {
    EXPECT_THAT(Told(Request::HttpPost(server.Url("/ok"), nullptr, body)), StartsWith("999 ArgumentNullException"));
    const auto task = Request::HttpPostAsync(server.Url("/ok"), nullptr, body);
    ASSERT_TRUE(task.IsCompleted());
    EXPECT_THAT(Told(task.Result()), StartsWith("999 ArgumentNullException"));
  }
  EXPECT_THAT(server.Requests(), IsEmpty());
}

TEST_F(Http, ListenersThatBlockHoldUpNeitherTheNetworkNorTheTimeOuts) {
  const TaskSource<> gate;
  auto listenAndBlock = [&](float timeout) {
    while (true) {  // on a busy machine it may time out before it has its listener
      const TaskSource<> entered;
      const auto response = Request::HttpGet(server.Url("/slow"), nullptr, nullptr, timeout);
      response->AddComplete([entered, gate] {
        entered.SetResult();
        gate.Get().Wait();
      });
      // Not done after AddComplete means that the outcome is still to come and will find the
      // listener. Otherwise the listener may have been too late and entered might never be set, so
      // another request is tried.
      if (!response->IsDone()) return entered.Get();
    }
  };
  // One listener blocks on an answer and two on time-outs. Each later step must work while the
  // earlier listeners are still stuck, and the last request shows that the network goes on as
  // well.
  const Task<> answered = listenAndBlock(kNever);
  AwaitStalled(1);
  server.Release();
  EXPECT_TRUE(BlockUntilDone(answered));
  EXPECT_TRUE(BlockUntilDone(listenAndBlock(0.02f)));
  EXPECT_TRUE(BlockUntilDone(listenAndBlock(0.02f)));
  EXPECT_EQ(ToldWhenDone(Request::HttpGet(server.Url("/ok"))), "200 fine");
  // Lets the blocked listeners return. The checks above are EXPECTs, so a failure there does not
  // skip this.
  gate.SetResult();
}

TEST_F(Http, ListenersHearOfCancellationsBeforeAndAfterTheOutcome) {
  std::vector<std::string> heard;
  TaskSource<> heardAll;
  auto response = Request::HttpGet(server.Url("/slow"), nullptr, nullptr, kNever);
  // Main reads heard after heardAll is set, and that happens after the second entry is in, so the
  // two threads do not touch the vector at once. The test for exactly 2 keeps the third call from
  // setting it again.
  response->AddComplete([&heard, heardAll, &response] {
    heard.push_back(Told(response) + (MainThread::IsCurrent() ? " here" : " elsewhere"));
    if (heard.size() == 2) heardAll.SetResult();
  });
  // Cancel ends the response at once on this thread but not the transfer: the request still
  // reaches the server, and its answer later replaces the cancellation.
  response->Cancel();
  AwaitStalled(1);
  server.Release();
  ASSERT_TRUE(BlockUntilDone(heardAll.Get()));
  response->Cancel();
  const char* cancelled = "999 OperationCanceledException: The operation was canceled. here";
  EXPECT_THAT(heard, ElementsAre(cancelled, "200 at last elsewhere", cancelled));
}

TEST_F(Http, AResponseGoesWhenThoseWhoWaitedForItHaveIt) {
  auto wait = [](Request::ITextResponsePtr response) -> Task<> { co_await response; };
  auto response = Request::HttpGet(server.Url("/slow"), nullptr, nullptr, kNever);
  Forget(wait(response));
  TaskSource<> called;
  // The callback holds the response that holds the callback. The response can go once the callback
  // is dropped after its call.
  GeneralAwaiter(response).AddCallback([response, called] { called.SetResult(); });
  // The temporary from exchange dies with this statement, so from here the test itself has no more
  // than the weak pointer.
  const std::weak_ptr watched = std::exchange(response, nullptr);
  AwaitStalled(1);
  server.Release();
  EXPECT_TRUE(RunUntil([&] { return called.Get().IsCompleted() && watched.expired(); }));
}

TEST_F(Http, ACallersTokenTakesThePlaceOfTheTimeOutUntilTheTransferEnds) {
  CancelSource source;
  // The time-out of 0 would stop the request at once if it counted, yet "/ok" below is answered,
  // so the token has replaced it.
  auto get = [&](const char* path) { return Request::HttpGetAsync(server.Url(path), {}, {}, 0, source.Token()); };
  const auto finished = Finished(get("/ok"));
  const auto running = get("/slow");
  bool endedOnMain = false;
  running.Then([&] { endedOnMain = MainThread::IsCurrent(); });
  ASSERT_TRUE(BlockUntil([&] { return server.Requests().size() == 2; }));

  Workers::Run([source] { source.Cancel(); }).Wait();
  EXPECT_EQ(Told(Finished(running)), kStopped);
  EXPECT_TRUE(endedOnMain);
  EXPECT_EQ(Told(finished), "200 fine");
  // A token that is already cancelled stops the request before it is sent, which is why the server
  // still counts 2 below.
  EXPECT_EQ(Told(Finished(get("/ok"))), kStopped);
  AwaitStalled(0);
  EXPECT_EQ(server.Requests().size(), 2u);
}

TEST_F(Http, WaitsForMoreRequestsThanThereAreWorkers) {
  std::vector<Request::ITextResponsePtr> responses(100);
  for (auto& response : responses) response = Request::HttpGet(server.Url("/slow"), nullptr, nullptr, kNever);
  // With 100 requests stalled, a new job still gets a worker, so waiting for an answer does not
  // occupy one.
  EXPECT_TRUE(BlockUntilDone(Workers::Run([] {})));
  ASSERT_TRUE(BlockUntil([&] {
    // Released at each look, since the hundred requests need not all have reached the server at
    // the first one.
    server.Release();
    return std::ranges::all_of(responses, [](const auto& response) { return response->IsDone(); });
  }));
  for (const auto& response : responses) EXPECT_EQ(Told(response), "200 at last");
}

}  // namespace
}  // namespace Pivra::Impl::Request::Default
