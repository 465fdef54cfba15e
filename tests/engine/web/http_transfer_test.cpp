/*
 * Tests how HTTP is spoken on the wire, mostly with answers given byte by byte that a well-behaved
 * server wouldn't send. Fetch turns a request into either the body or the error's message, so that
 * both can be compared as text. Each Fetch has a client of its own, yet connections are kept
 * between them, which several tests rely on. The program also replaces getaddrinfo, so a lookup
 * hangs until the flag isLookingUp is cleared.
 */
#include "engine/web/http_transfer.h"

#include <filesystem>

#include <gmock/gmock.h>
#include <netdb.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/web/http_client.h"
#include "support/new_process.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace {

std::atomic<bool> isLookingUp = false;

}  // namespace

/// Takes the place of the system's in this program: a name server that keeps silent until a test has seen enough.
/// Numbers and "localhost" aren't looked up.
extern "C" int getaddrinfo(const char*, const char*, const addrinfo*, addrinfo**) {
  isLookingUp = true;
  // Blocks as long as the flag is true. Whoever releases it must clear the flag before notifying,
  // as a thread that wakes up looks at the value again.
  isLookingUp.wait(true);
  return EAI_AGAIN;
}

namespace Engine {
namespace {

using enum HttpMethod;
using enum WebServer::Protocol;

constexpr char kOk[] = "HTTP/1.1 200 OK\r\n";
constexpr char kChunked[] = "Transfer-Encoding: chunked\r\n\r\n";

/// The body, or what went wrong.
std::string Fetch(const HttpRequest& request) {
  try {
    return HttpClient(20).Send(request).Result()->ReadText().String();
  } catch (const Exception& error) {
    return error.Message().String();
  }
}

std::string Repeated(std::string_view text, int count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

std::string InChunks(std::string_view body) {
  std::string all;
  for (size_t at = 0; at < body.size(); at += 5000) {
    const std::string_view chunk = body.substr(at, 5000);
    // Each chunk begins with its size in hexadecimal, 1388 for a full one of 5000 bytes. The chunk
    // of size 0 at the end closes the body, so an empty body is that chunk alone.
    all += fmt::format("{:x}\r\n{}\r\n", chunk.size(), chunk);
  }
  return all + "0\r\n\r\n";
}

/// Trusts a server while it lives.
struct Trust {
  explicit Trust(const WebServer& server) {
    Files::WriteAll(path, BytesOf(server.Certificate()));
    HttpTransfer::TrustOnly(path);
  }
  ~Trust() { HttpTransfer::TrustOnly(nullptr); }

  TemporaryFolder folder;
  // Made from the folder and so declared after it, as members are initialized in this order.
  Text path = folder / "trusted.pem";
};

TEST(HttpTransfer, ReadsOddHeads) {
  const std::string ok = kOk;
  struct {
    std::string raw;
    int64_t length;
    // Equal lengths given twice count as one, and chunks outweigh a length, which is then unknown,
    // or -1. A line that begins with a blank continues the one before. An early head with status
    // 103 is skipped together with its tag.
    Text tag;
  } cases[] = {{ok + "Content-Length: 2\r\nContent-Length: 2, 2\r\n\r\nabc", 2},
               {ok + "Content-Length: 50\r\n" + kChunked + InChunks("ab"), -1},
               {ok + "ETag: a\r\n\tb: c\r\n \r\nContent-Length: 2\r\n\r\nabc", 2, "a b: c"},
               {"HTTP/1.0 200 OK\nETag: a\n\nab", -1, "a"},
               {"HTTP/1.1 103 Early\r\nETag: a\r\n\r\nhttp/1.1 200 OK\r\n\r\nab", -1}};
  WebServer server;
  for (const auto& [raw, length, tag] : cases) {
    server.Serve("/a", {.raw = raw});
    auto response = HttpClient().Send({Get, server.Url("/a")}).Result();
    EXPECT_EQ(response->Head().ContentLength(), length) << raw;
    EXPECT_EQ(response->Head().Header("ETag"), tag) << raw;
    EXPECT_EQ(response->ReadText(), "ab") << raw;
  }
}

TEST(HttpTransfer, RefusesAnswersWithoutAClearEnd) {
  // 270 lines of 1005 bytes are 271,350 bytes, and 12,500 interim heads of 22 bytes are 275,000.
  // The limit thus also holds for the lines after the last chunk, and for many small heads taken
  // together.
  const std::string ok = kOk, lines = Repeated("A: " + Repeated("b", 1000) + "\r\n", 270);
  const std::pair<std::string, const char*> cases[] = {
      {ok + "Content-Length: 3\r\nContent-Length: 2\r\n\r\nabc", "length can't be read"},
      {ok + "Content-Length: 2e3\r\n\r\nabc", "length can't be read"},
      {ok + "Content-Length: 99999999999999999999\r\n\r\nabc", "length can't be read"},
      {ok + kChunked + "2\r\nab\r\n", "transfer closed"},
      {ok + "A: b\r\n", "ends within its head"},
      {ok + lines + "\r\n", "head has no end"},
      {ok + kChunked + "0\r\n" + lines + "\r\n", "head has no end"},
      {Repeated("HTTP/1.1 100 Go on\r\n\r\n", 12'500), "head has no end"}};
  WebServer server;
  for (const auto& [raw, error] : cases) {
    server.Serve("/a", {.raw = raw});
    EXPECT_THAT(Fetch({Get, server.Url("/a")}), testing::HasSubstr(error)) << raw.substr(0, 80);
  }
}

TEST(HttpTransfer, FollowsRedirectsToAnotherServerWithoutCredentials) {
  // After 302 and 303 a POST becomes a GET without its content, while 307 repeats it as it was. A
  // HEAD stays a HEAD.
  struct {
    HttpMethod method;
    int status;
    const char* arrives;
  } cases[] = {{Post, 302, "GET "}, {Post, 303, "GET "}, {Post, 307, "POST score"}, {Head, 303, "HEAD "}};
  WebServer server, other;
  for (auto [method, status, arrives] : cases) {
    server.Serve("/a", {.status = status, .headers = {{"Location", other.Url("/b")}}});
    HttpRequest request(method, server.Url("/a"));
    request.content = HttpContent::OfText("score", "text/plain");
    // "token" is no standard header, so it isn't enough to drop the well-known ones. The range,
    // which is set by its own method, does go along.
    for (const char* name : {"Authorization", "Cookie", "token"}) request.AddHeader(name, "secret");
    request.SetRange(1, 2, "");
    Fetch(request);
    const WebServer::Request seen = other.Requests().back();
    EXPECT_EQ(fmt::format("{} {}", seen.method, seen.body), arrives);
    EXPECT_EQ(seen.Header("Range"), "bytes=1-2");
    for (const HttpHeader& header : seen.headers) EXPECT_NE(header.value, "secret");
  }
}

TEST(HttpTransfer, AsksAgainWhenAKeptConnectionIsDead) {
  WebServer server;
  server.Serve("/first", {});
  server.Script("/a", [](const WebServer::Request& request) {
    // An empty answer on the first connection looks like a server that has closed it in the
    // meantime. The request is repeated on a new one, which makes three with "/first".
    return request.connection == 1 ? WebServer::Answer{.raw = ""} : WebServer::Answer{.body = "fine"};
  });
  Fetch({Get, server.Url("/first")});
  EXPECT_EQ(Fetch({Get, server.Url("/a")}), "fine");
  EXPECT_EQ(server.Requests().size(), 3u);
}

TEST(HttpTransfer, TakesNoAnswerFromWhatALongerOneHasLeft) {
  WebServer plain, secure(Https);
  const Trust trust(secure);
  for (WebServer* server : {&plain, &secure}) {
    // The header promises 3 bytes, but more follow in pieces. On a connection that was used again,
    // they would be taken for the beginning of the next answer.
    server->Serve("/longer", {.body = "all, and more", .length = 3, .piece = 3, .pause = 0.01});
    server->Serve("/a", {.body = "fine"});
    EXPECT_EQ(Fetch({Get, server->Url("/longer")}), "all");
    EXPECT_TRUE(RunUntil([&] { return server->OpenRequests() == 0; }));
    EXPECT_EQ(Fetch({Get, server->Url("/a")}), "fine");
  }
}

TEST(HttpTransfer, LosesNothingOfABodyThatEndsWhileItsReaderIsAway) {
  const Text body = Noise((1 << 20) + 200'000);  // a little more than waits for a reader
  WebServer plain, secure(Https);
  const Trust trust(secure);
  for (WebServer* server : {&plain, &secure}) {
    // One body ends by its last chunk, the other only by the closing of the connection. That end
    // may come while part of the body still waits to be read.
    for (const std::string& rest : {kChunked + InChunks(body), "\r\n" + body.String()}) {
      server->Serve("/a", {.raw = kOk + rest});
      auto response = HttpClient().Send({Get, server->Url("/a")}, HttpClient::Completion::Headers).Result();
      RunFor(0.1);
      uint8_t first = 0;
      ASSERT_EQ(response->Read({&first, 1}), 1u);
      EXPECT_TRUE(body.View().substr(1) == ViewOf(response->ReadBytes()));
    }
  }
}

TEST(HttpTransfer, ReadsTheTrustedCertificatesOnce) {
  WebServer server(Https);
  server.Serve("/a", {.body = "fine", .length = 4});
  const Trust trust(server);
  EXPECT_EQ(Fetch({Get, server.Url("/a")}), "fine");
  std::filesystem::remove(trust.path.View());
  EXPECT_EQ(Fetch({Get, server.Url("/a")}), "fine");
  // A second connection means that the certificate was checked anew, after its file had been
  // removed.
  EXPECT_EQ(server.Requests().back().connection, 2);
}

TEST(HttpTransfer, GivenUpWhileItsHostIsLookedUpHoldsUpNoOther) {
  WebServer server;
  server.Serve("/a", {.body = "fine"});
  {
    // Destroyed at the end of the block while its lookup still hangs, which mustn't block the test
    // or the request after it.
    const HttpTransfer transfer({Get, "http://silent.example/"});
    ASSERT_TRUE(RunUntil([] { return isLookingUp.load(); }));
  }
  EXPECT_EQ(Fetch({Get, server.Url("/a")}), "fine");
  isLookingUp = false;
  isLookingUp.notify_all();
}

TEST(HttpTransfer, StillWorksWhileTheProcessEnds) {
  InNewProcess([] {
    static WebServer* server;
    // Handlers run in reverse order, so this one has to be registered before the first Fetch. No
    // certificate is trusted here, so the complaint about a self-signed one proves that a secure
    // connection can still be tried this late.
    std::atexit([] {  // after whatever the libraries register from here on
      if (Fetch({Get, server->Url("/a")}).find("self-signed") == std::string::npos) std::_Exit(1);
      delete server;
    });
    server = new WebServer(Https);
    Fetch({Get, server->Url("/a")});
    std::exit(0);
  });
}

}  // namespace
}  // namespace Engine
