/*
 * Checks that the static Request calls hand their arguments unchanged to the installed managers
 * and bring the answers back. Two mocked managers stand behind the HttpX and LMServerX calls, and
 * Shell behind OpenProtocol. When the tests share a process, the one without a module has to run
 * first: Shell is never taken out again, so OpenProtocol would then succeed. The last test looks
 * only at how RequestBody keeps its content.
 */
#include "host/services/request/request.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"
#include "support/modules.h"

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::LMJsonObject;
using Lumora::Corla::LMJsonObjectPtr;
using testing::Return;

namespace {

// A response that is finished from the start. Handlers given to AddComplete are dropped and never
// called, so it suits only callers that read Result directly.
template <class Contract, class T>
struct Response : Contract {
  explicit Response(T result) : result(std::move(result)) {}
  void AddComplete(Action<>) override {}
  void RemoveComplete(const Action<>&) override {}
  bool IsDone() const override { return true; }
  int32_t Code() const override { return 200; }
  ErrorPtr Exception() const override { return nullptr; }
  void Cancel() override {}
  T Result() const override { return result; }
  T result;
};
using TextResponse = Response<Request::ITextResponse, Text>;
using JsonResponse = Response<Request::IJsonResponse, LMJsonObjectPtr>;

using Pairs = Request::Pairs;
using Body = Request::RequestBodyPtr;

template <class Contract, class ResponsePtr>
struct RequestManager : Contract {
  // The asynchronous methods take their arguments by value and the blocking ones by reference;
  // override holds the mocks to the contract's exact signatures.
  MOCK_METHOD(Task<ResponsePtr>, PostAsync, (Text, Pairs, Body, Pairs, float, CancelToken), (override));
  MOCK_METHOD(Task<ResponsePtr>, GetAsync, (Text, Pairs, Pairs, float, CancelToken), (override));
  MOCK_METHOD(ResponsePtr, Post, (const Text&, const Pairs&, const Body&, const Pairs&, float), (override));
  MOCK_METHOD(ResponsePtr, Get, (const Text&, const Pairs&, const Pairs&, float), (override));
};

// Succeeds for "base/echo" alone, but returns the payload as JSON either way, so success and data
// have to be looked at separately.
struct Shell : Request::IOpenProtocolRequestManager {
  Request::ProtocolReply Invoke(const Text& protocol, const Value& payload) override {
    return {protocol == "base/echo", std::make_shared<LMJsonObject>(payload)};
  }
};

}  // namespace

TEST(RequestWithoutModule, GivesNoResponseAndNoTask) {
  ConsoleLines console;
  EXPECT_FALSE(Request::HttpGet("http://a"));
  // The task itself is empty, not a finished task with a null response, so a caller has to test it
  // before asking for its Result.
  EXPECT_FALSE(Request::HttpGetAsync("http://a"));
  EXPECT_FALSE(Request::HttpPostAsync("http://a"));
  EXPECT_FALSE(Request::LMServerPost("http://a"));
  EXPECT_FALSE(Request::LMServerGetAsync("http://a"));
  EXPECT_FALSE(Request::LMServerPostAsync("http://a"));
  auto [success, data] = Request::OpenProtocol("base/echo");
  EXPECT_FALSE(success);
  EXPECT_FALSE(data);
}

TEST(Request, HandsEverythingOn) {
  // Registers the name without a start action; the test installs the managers itself.
  RegisterModule("Request");
  auto http = std::make_shared<RequestManager<Request::IHttpRequestManager, Request::ITextResponsePtr>>();
  auto server = std::make_shared<RequestManager<Request::ILMServerRequestManager, Request::IJsonResponsePtr>>();
  ConsoleLines console;
  // SetInstance is overloaded, and the pointer's contract decides which of the managers is set.
  Request::SetInstance(std::shared_ptr<Request::IHttpRequestManager>(http));
  Request::SetInstance(std::shared_ptr<Request::ILMServerRequestManager>(server));
  Request::SetInstance(std::make_shared<Shell>());

  CancelSource source;
  // A token from a source differs from the default one, so losing it on the way would be noticed.
  const CancelToken token = source.Token();
  // Both are empty but are separate objects. Shared pointers compare by address, so a call that
  // swapped query and header would fail to match.
  const Pairs query = std::make_shared<Dictionary<Text, Text>>(), header = std::make_shared<Dictionary<Text, Text>>();
  const Body body = Request::RequestBody::Raw("x");
  const auto text = std::make_shared<TextResponse>("hello");
  // A null result will do, since only the identity of the response is compared.
  const auto json = std::make_shared<JsonResponse>(nullptr);
  const Text url = "http://a";

  EXPECT_CALL(*http, Post(url, query, body, header, 3)).WillOnce(Return(text));
  // HttpGet is called below with the url alone, so this line pins the defaults: no query, no
  // header and 10 as the last argument.
  EXPECT_CALL(*http, Get(url, Pairs(), Pairs(), 10)).WillOnce(Return(text));
  EXPECT_CALL(*http, PostAsync(url, query, body, header, 3, token))
      .WillOnce(Return(Task<Request::ITextResponsePtr>::Completed(text)));
  EXPECT_CALL(*http, GetAsync(url, query, header, 3, token))
      .WillOnce(Return(Task<Request::ITextResponsePtr>::Completed(text)));
  EXPECT_EQ(Request::HttpPost(url, query, body, header, 3), text);
  EXPECT_EQ(Request::HttpGet(url)->Result(), "hello");
  EXPECT_EQ(Request::HttpPostAsync(url, query, body, header, 3, token).Result(), text);
  EXPECT_EQ(Request::HttpGetAsync(url, query, header, 3, token).Result(), text);

  EXPECT_CALL(*server, Post(url, query, body, header, 3)).WillOnce(Return(json));
  EXPECT_CALL(*server, Get(url, query, header, 3)).WillOnce(Return(json));
  EXPECT_CALL(*server, PostAsync(url, query, body, header, 3, token))
      .WillOnce(Return(Task<Request::IJsonResponsePtr>::Completed(json)));
  // Pins the defaults again, here with an empty token instead of the one made above.
  EXPECT_CALL(*server, GetAsync(url, Pairs(), Pairs(), 10, CancelToken()))
      .WillOnce(Return(Task<Request::IJsonResponsePtr>::Completed(json)));
  EXPECT_EQ(Request::LMServerPost(url, query, body, header, 3), json);
  EXPECT_EQ(Request::LMServerGet(url, query, header, 3), json);
  EXPECT_EQ(Request::LMServerPostAsync(url, query, body, header, 3, token).Result(), json);
  EXPECT_EQ(Request::LMServerGetAsync(url).Result(), json);

  // The 5 travels as a Value, is wrapped by Shell and comes back as the JSON number 5.
  auto [success, data] = Request::OpenProtocol("base/echo", 5);
  EXPECT_TRUE(success);
  EXPECT_EQ(data->AsInt(), 5);

  // The front end is static and would hold the mocks beyond the test. Once it lets go, they are
  // destroyed with the locals, and gmock verifies their expectations then.
  Request::SetInstance(std::shared_ptr<Request::IHttpRequestManager>());
  Request::SetInstance(std::shared_ptr<Request::ILMServerRequestManager>());
}

TEST(RequestBody, JsonIsACopyAndFormsAndBytesAreShared) {
  auto record = std::make_shared<Dictionary<Text, Value>>(Dictionary<Text, Value>{{"a", 1}});
  auto json = Request::RequestBody::Json(record);
  // Changed after the body was made: the JSON was written at creation and still says 1.
  record->Set("a", 2);
  EXPECT_EQ(json->Type(), Request::RequestBody::BodyType::Json);
  EXPECT_EQ(json->Content(), Value(R"({"a":1})"));

  auto pairs = std::make_shared<Dictionary<Text, Text>>();
  auto form = Request::RequestBody::FormUrlEncode(pairs);
  // Set after the body was made and yet visible in it, because the form keeps the same dictionary.
  pairs->Set("a", "1");
  EXPECT_EQ(form->Content().As<Pairs>()->Get("a"), "1");

  Bytes bytes{1, 2};
  EXPECT_EQ(Request::RequestBody::Binary(bytes)->Content().As<Bytes>(), bytes);
}
