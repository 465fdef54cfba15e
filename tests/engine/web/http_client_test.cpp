/*
 * Sends real requests to a web server within the test and checks both sides: what the server has
 * seen, and what the client makes of the answer. Most tests share the fixture's client, whose Send
 * waits for the response. Those about time limits, canceling and streaming use the client's tasks
 * directly, and let the server stall at a known byte so that the moment is certain.
 */
#include "engine/web/http_client.h"

#include <gtest/gtest.h>

#include "engine/tasks/workers.h"
#include "engine/web/url.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine {
namespace {

using namespace std::literals;
using enum HttpMethod;
using enum HttpClient::Completion;

struct Http : testing::Test {
  /// Blocks the main thread meanwhile.
  HttpResponsePtr Send(const HttpRequest& request) { return client.Send(request).Result(); }

  WebServer server;
  // Declared after the server and so destroyed before it, while the server still runs.
  HttpClient client;
};

TEST_F(Http, SendsContentsAndHeadersOverOneConnection) {
  server.Serve("/a", {.status = 204});
  // A form writes a space as "+", so a real plus has to become %2B, and "&" becomes %26. Bytes
  // without a type are sent without a Content-Type.
  struct {
    std::optional<HttpContent> content;
    Text type;
    std::string body;
  } cases[] = {{HttpContent::OfText("[\"宝\"]", "application/json"), "application/json; charset=utf-8", "[\"宝\"]"},
               {HttpContent::OfForm({{"b c", "1&2+"}, {"a", "é"}}), "application/x-www-form-urlencoded",
                "b+c=1%262%2B&a=%C3%A9"},
               {HttpContent{{1, 0, 2}}, nullptr, {1, 0, 2}},
               {std::nullopt, nullptr, ""}};
  for (const auto& [content, type, body] : cases) {
    HttpRequest request(Post, server.Url("/a"));
    request.content = content;
    request.AddHeader("X-Empty", "");
    EXPECT_EQ(Send(request)->ReadText(), "");
    const WebServer::Request seen = server.Requests("POST").back();
    EXPECT_EQ(seen.Header("Content-Type"), type);
    EXPECT_EQ(seen.Header("X-Empty"), "");
    EXPECT_EQ(seen.body, body);
    // The server numbers its connections, so 1 each time means that the first one was used again.
    EXPECT_EQ(seen.connection, 1);
  }
}

TEST_F(Http, LetsNothingBeSmuggledIntoARequest) {
  HttpRequest request(Get, server.Url("/a HTTP/1.1\r\nX: y"));
  for (const char* name : {"", "a b", "a:", "a\r\nb", "宝"})
    EXPECT_THROW(request.AddHeader(name, "x"), FormatException);
  // Built from single characters, since a string made from a literal would end at the zero.
  for (char c : {'\r', '\n', '\0'}) EXPECT_THROW(request.AddHeader("a", std::string{'x', c, 'y'}), FormatException);
  EXPECT_THROW(request.SetRange(0, 1, "\"a\r\nb: c\""), FormatException);
  EXPECT_THROW(request.AddHeader("content-TYPE", "x"), InvalidOperationException);
  // The refused headers have left the request usable. The line break in the URL arrives escaped,
  // as a part of the path.
  Send(request);
  EXPECT_EQ(server.Requests().at(0).target, "/a%20HTTP/1.1%0D%0AX:%20y");
}

TEST_F(Http, AsksForRangesOfStrongVersionsOnCondition) {
  server.Serve("/a", {.body = "0123456789", .eTag = "\"new\""});
  // The server has version "new", and both ends of the range count, so 2 to 4 is "234". Another
  // strong version gives the whole body. A weak one or one without quotes can't be a condition, so
  // the plain range is sent.
  std::pair<const char*, const char*> cases[] = {
      {"\"new\"", "234"}, {"\"old\"", "0123456789"}, {"W/\"old\"", "234"}, {"10", "234"}};
  for (auto [version, body] : cases) {
    HttpRequest request(Get, server.Url("/a"));
    request.SetRange(2, 4, version);
    EXPECT_EQ(Send(request)->ReadText(), body) << version;
  }
  EXPECT_THROW(HttpRequest(Get, "").SetRange(10, 9, ""), ArgumentOutOfRangeException);
}

TEST_F(Http, GivesHeadsAndTheBodiesOfFailures) {
  server.Serve("/a", {.body = "busy", .status = 503, .headers = {{"X-Twice", " 1 "}, {"x-twice", "2"}}});
  const HttpHead head = Send({Head, server.Url("/a")})->Head();
  EXPECT_EQ(head.status, 503);
  // The answer to a HEAD has no body, but still tells the length of the one that a GET would
  // bring. A status of 503 is a response like others and throws nothing.
  EXPECT_EQ(head.ContentLength(), 4);
  EXPECT_EQ(head.Header("X-TWICE"), "1, 2");
  EXPECT_EQ(head.Header("ETag"), nullptr);
  EXPECT_EQ(Send({Get, server.Url("/a")})->ReadText(), "busy");
}

TEST_F(Http, ReadsTextByItsCharset) {
  // Bytes that don't fit the charset, or a character cut off at the end, become U+FFFD. A byte
  // order mark outweighs the charset of the header, and an unknown charset is read as UTF-8.
  struct {
    const char *type, *bytes, *text;
  } cases[] = {{"text/plain", "\xC3\xA9\xFF", "é\uFFFD"},
               {"text/plain; Charset=\"ISO-8859-1\"; x=y", "\xE9", "é"},
               {"text/html;charset=gbk", "\xB1\xA6\xB1", "宝\uFFFD"},
               {"text/plain; charset=gbk", "\xEF\xBB\xBF\xC3\xA9", "é"},
               {"text/plain; charset=unheard-of", "\xC3\xA9", "é"}};
  for (auto [type, bytes, text] : cases) {
    server.Serve("/a", {.body = bytes, .headers = {{"Content-Type", type}}});
    EXPECT_EQ(Send({Get, server.Url("/a")})->ReadText(), text) << type;
  }
}

TEST_F(Http, UnpacksTextsThatNobodyWantedPacked) {
  // The suffix keeps the length of the literal. As plain C strings these would end at their first
  // zero byte.
  const std::pair<const char*, std::string_view> cases[] = {
      {"gzip", "\037\213\010\000\000\000\000\000\002\003\333\270\014\000\333\213\262\203\002\000\000\000"sv},
      {"deflate", "x\234\333\270\014\000\002\012\001X"sv}};
  for (auto [coding, body] : cases) {
    server.Serve(
        "/a", {.body = body, .headers = {{"Content-Encoding", coding}, {"Content-Type", "text/plain; charset=gbk"}}});
    EXPECT_EQ(Send({Get, server.Url("/a")})->ReadText(), "宝") << coding;
    // Nine bytes are only the beginning of the packed data, which must throw instead of giving a
    // shorter text.
    server.Serve("/a", {.body = body.substr(0, 9), .headers = {{"Content-Encoding", coding}}});
    EXPECT_THROW(Send({Get, server.Url("/a")})->ReadText(), HttpRequestException) << coding;
  }
  EXPECT_EQ(server.Requests().back().Header("Accept-Encoding"), "identity");
}

TEST_F(Http, TellsFailuresFromCancellations) {
  server.Serve("/cut", {.body = Noise(100), .cutAfter = 50});
  server.Serve("/stalls", {.body = Noise(100), .stallAfter = 50});
  for (const Text& url :
       {server.Url("/cut"), Text("http://127.0.0.1:1/"), Text("file:///etc/passwd"), Text("a/b"), Text()}) {
    EXPECT_THROW(Send({Get, url}), HttpRequestException) << url.View();
  }
  EXPECT_THROW(HttpClient(0.05).Send({Get, server.Url("/stalls")}).Wait(), OperationCanceledException);
  CancelSource source;
  auto sending = client.Send({Get, server.Url("/stalls")}, WholeBody, source.Token());
  source.CancelAfter(0.05);
  EXPECT_THROW(sending.Wait(), OperationCanceledException);
  // Canceling has to end the request on the server's side too, not just the waiting for it.
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
}

TEST_F(Http, StreamsABodyBeyondTheTimeLimit) {
  const Text body = Noise(3 << 20);
  server.Serve("/a", {.body = body, .stallAfter = 10});
  // The limit of one second holds until the headers are there. The body stalls after 10 bytes for
  // 1.1 s and still arrives whole, though the client, a temporary, is long gone.
  auto response = HttpClient(1).Send({Get, server.Url("/a")}, Headers).Result();
  RunFor(1.1);
  server.Release();
  EXPECT_TRUE(body == ViewOf(response->ReadBytes()));
}

TEST_F(Http, EndsABlockedReadWhenDisposed) {
  server.Serve("/a", {.body = Noise(100), .stallAfter = 10});
  auto response = client.Send({Get, server.Url("/a")}, Headers).Result();
  // The worker holds the response by itself, so the blocked read keeps it alive while the main
  // thread disposes of it.
  Task<Bytes> reading = Workers::Run([response] { return response->ReadBytes(); });
  RunFor(0.05);
  EXPECT_FALSE(reading.IsCompleted());
  response->Dispose();
  EXPECT_THROW(reading.Wait(), ObjectDisposedException);
}

TEST(HttpClientFactory, HasAClientForEachHost) {
  HttpClientFactory clients;
  // Scheme, user, port and the case of the letters make no difference, only the host does.
  EXPECT_EQ(clients.For("http://a.example/x"), clients.For("https://user@A.Example:8/y"));
  EXPECT_NE(clients.For("http://a.example/x"), clients.For("http://b.example/x"));
}

// What isn't followed by two hexadecimal digits stays as it is, and so does a plus.
TEST(Url, UnescapesWhatIsAnEscape) { EXPECT_EQ(Url::Unescape("%E5%ae%9D%20+%2%zz%-1%"), "宝 +%2%zz%-1%"); }

}  // namespace
}  // namespace Engine
