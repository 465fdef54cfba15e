/*
 * Sends requests to a WebServer that the test itself runs, and to files and archives in a
 * temporary folder, and checks what WebRequest reports. A request is made with Get, may be given a
 * timeout and a target (a path or a DownloadHandler, else memory), and is sent once. Handlers get
 * the body on another thread than the main one, so a test either blocks the main thread in Wait or
 * lets it turn with RunUntil. Recorder collects what a handler is given, and it is read once the
 * operation has ended or Dispose has returned.
 */
#include "engine/web/web_request.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/web/http_transfer.h"
#include "support/make_archive.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine {
namespace {

using testing::HasSubstr;

// The redirect has a body of its own, which must not reach the caller: a request that follows it
// to "/a" counts the 5 bytes of "hello", not 9 with "gone" before them.
WebServer::Answer Redirect(Text place) { return {.body = "gone", .status = 302, .headers = {{"Location", place}}}; }

// Writes down the calls in their order, so that a transfer which succeeds gives "begin 200 end"
// and one that breaks off lacks the "end". Nothing here is locked: the fields may be read only
// when no further call can come.
struct Recorder : DownloadHandler {
  void Begin(const HttpHead& head) override { calls += fmt::format("begin {} ", head.status); }
  void Receive(std::span<const uint8_t> chunk) override {
    EXPECT_FALSE(MainThread::IsCurrent());
    largest = std::max(largest, chunk.size());
    // The chunk is stored before onChunk runs, so it counts even if onChunk throws or disposes of
    // the request.
    body.append(reinterpret_cast<const char*>(chunk.data()), chunk.size());
    if (onChunk) onChunk();
  }
  void End() override { calls += "end"; }

  Action<> onChunk;
  std::string calls, body;
  size_t largest = 0;
};

/// Blocks the main thread meanwhile.
std::shared_ptr<WebRequest> Fetch(Text url, Text path = nullptr) {
  // Without a path the body is kept in memory for Data(); with one it goes to that file, and
  // Data() stays null. As Wait holds the main thread, a request must be able to end without any
  // turn of the main loop.
  auto request = WebRequest::Get(std::move(url));
  if (path != nullptr) request->DownloadTo(path);
  request->Send()->Wait();
  return request;
}

TEST(WebRequest, FetchesOverHttp) {
  WebServer server;
  server.Serve("/a", {.body = "hello"});
  // The server is asked for the escaped form. Of "/宝 x%2F?q=%20" the character becomes its three
  // UTF-8 bytes %E5%AE%9D and the space %20, while the %2F that is escaped already must not turn
  // into %252F.
  server.Serve("/%E5%AE%9D%20x%2F", {.body = "escaped"});
  server.Serve("/empty", {});
  server.Serve("/moved", Redirect("/a"));
  // An interim head with status 103 comes before the real one, then chunks of 2 and 1 bytes and a
  // trailer. Just "abc" may be left of it, with status 200.
  server.Serve("/chunks", {.raw = "HTTP/1.1 103 Early\r\n\r\nHTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n"
                                  "2\r\nab\r\n1\r\nc\r\n0\r\nTrailer: x\r\n\r\n"});
  // The body isn't packed at all, whatever its header says. A request that tried to unpack it
  // would fail here.
  server.Serve("/packed", {.body = "as sent", .headers = {{"Content-Encoding", "gzip"}}});
  struct {
    const char* path;
    const char* body;
  } cases[] = {{"/a", "hello"},    {"/宝 x%2F?q=%20", "escaped"}, {"/empty", ""}, {"/moved", "hello"},
               {"/chunks", "abc"}, {"/packed", "as sent"}};
  for (auto [path, body] : cases) {
    auto request = Fetch(server.Url(path));
    EXPECT_TRUE(request->ErrorText().IsEmpty()) << request->ErrorText().View();
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(ViewOf(request->Data()), body);
    // Counts the body alone, without the sizes and line ends between chunks: 3 for "/chunks".
    EXPECT_EQ(request->DownloadedBytes(), static_cast<int64_t>(strlen(body)));
  }
}

TEST(WebRequest, ReportsFailuresAndLeavesNoFile) {
  WebServer server;
  // Announces 100 bytes but sends 9. The head was complete, so the status stays 200 although the
  // request fails.
  server.Serve("/short", {.body = "only this", .length = 100});
  server.Serve("/loop", Redirect("/loop"));
  server.Serve("/file", Redirect("file:///etc/passwd"));
  // A redirect that names no place can't be followed, so it ends as an answer with status 302.
  server.Serve("/nowhere", {.status = 302});
  server.Serve("/hangs-up", {.raw = ""});
  server.Serve("/half-a-head", {.raw = "HTTP/1.1 200 OK\r\nContent-"});
  struct {
    Text url;
    // Stays 0 where no final answer came: "/loop" and "/file" did send a 302, but their redirects
    // are refused or given up.
    int status;
  } cases[] = {{server.Url("/missing"), 404}, {server.Url("/nowhere"), 302},
               {server.Url("/short"), 200},   {server.Url("/half-a-head"), 0},
               {server.Url("/loop"), 0},      {server.Url("/file"), 0},
               {server.Url("/hangs-up"), 0},  {"http://127.0.0.1:1/", 0},
               {"ftp://127.0.0.1/a", 0},      {"", 0},
               {"file:///no/such/file", 0}};
  TemporaryFolder folder;
  Files::WriteAll(folder / "old", BytesOf("old"));
  for (const auto& [url, status] : cases) {
    // Each URL is tried into memory, into a new file and over an existing one, since a failure
    // must neither leave "new" behind nor touch "old".
    for (const Text& path : {Text(), folder / "new", folder / "old"}) {
      auto request = Fetch(url, path);
      EXPECT_FALSE(request->ErrorText().IsEmpty()) << url.View();
      EXPECT_EQ(request->Status(), status) << url.View();
      // The two kinds of error exclude each other. A 404 or 302 is the server's answer; a 200 that
      // was cut short counts as a network error, like a status of 0.
      EXPECT_EQ(request->IsResponseError(), status > 200) << url.View();
      EXPECT_EQ(request->IsNetworkError(), status <= 200) << url.View();
      EXPECT_EQ(request->Data(), nullptr);
    }
  }
  // After 33 failed requests the old file is the only entry, so no half-written or temporary file
  // is left either.
  EXPECT_EQ(Files::List(folder.Path(), true).size(), 1u);
  EXPECT_EQ(ViewOf(Files::ReadAll(folder / "old")), "old");
}

TEST(WebRequest, ReadsFilesAndPackages) {
  TemporaryFolder folder;
  // The "!" at the end of the folder's name puts a "!/" before the one that ends the archive's
  // path, and the entry "x!/y" puts one after it. Splitting at the first or at the last "!/" would
  // therefore fail for one of the URLs.
  Files::CreateDirectories(folder / "wow!");
  Text package = folder / "wow!/base.apk";
  // Names in an archive are taken literally first: "c%23d" finds the entry of that name and not
  // "c#d". If there is none, %23 stands for "#", but %20 stays as it is, so "a%23b%20.txt" finds
  // "a#b%20.txt".
  MakeArchive(
      package, {{"assets/a#b%20.txt", "hash"}, {"assets/c%23d", "literal"}, {"assets/c#d", "other"}, {"x!/y", "mark"}});
  Files::WriteAll(folder / "a#b.wav", BytesOf("sound"));
  std::pair<Text, const char*> cases[] = {
      {"jar:file://" + package + "!/assets/a#b%20.txt", "hash"},
      {"jar:file://" + package + "!/assets/a%23b%20.txt", "hash"},
      {"jar:file://" + package + "!/assets/c%23d", "literal"},
      {"jar:file://" + package + "!/x!/y", "mark"},
      {"file://" + (folder / "a#b.wav"), "sound"},
      {"file://" + (folder / "a%23b.wav"), "sound"},
  };
  for (const auto& [url, content] : cases) {
    auto request = Fetch(url);
    EXPECT_TRUE(request->ErrorText().IsEmpty()) << request->ErrorText().View();
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(ViewOf(request->Data()), content);

    // The file of the round before is still there and must be replaced as a whole: "mark" follows
    // the longer "literal".
    auto download = Fetch(url, folder / "out");
    EXPECT_EQ(ViewOf(Files::ReadAll(folder / "out")), content);
    EXPECT_EQ(download->DownloadedBytes(), static_cast<int64_t>(strlen(content)));
    EXPECT_EQ(download->Data(), nullptr);
  }
  // An entry that doesn't exist, a URL that names no entry, and an archive that doesn't exist.
  for (Text url : {"jar:file://" + package + "!/assets/no", "jar:file://" + package,
                   "jar:file://" + (folder / "no.apk") + "!/a"}) {
    EXPECT_TRUE(Fetch(url)->IsNetworkError()) << url.View();
  }
}

TEST(WebRequest, ResumesWaitersOnTheMainThread) {
  WebServer server;
  server.Serve("/a", {.body = "hello"});
  auto request = WebRequest::Get(server.Url("/a"));
  // The operation is taken by value, so the coroutine keeps it alive while it is suspended.
  auto wait = [](std::shared_ptr<AsyncOperation> operation) -> Task<bool> {
    co_await *operation;
    co_return MainThread::IsCurrent();
  };
  Task<bool> waiting = wait(request->Send());
  // Once sent, a request can neither be sent again nor get another target; both throw, and the
  // running transfer goes on.
  EXPECT_THROW(request->Send(), InvalidOperationException);
  EXPECT_THROW(request->DownloadTo("/tmp/late"), InvalidOperationException);
  // Wait would block the very thread on which the coroutine has to resume.
  ASSERT_TRUE(RunUntil([&] { return waiting.IsCompleted(); }));
  EXPECT_TRUE(waiting.Result());
  request->Dispose();
  EXPECT_EQ(request->Data(), nullptr);
}

TEST(WebRequest, EndsWhenDisposed) {
  WebServer server;
  // The server stops after 5 of 20 bytes, so the request hangs at a known point, with a progress
  // of 5 / 20 = 0.25.
  server.Serve("/slow", {.body = Noise(20), .stallAfter = 5});
  TemporaryFolder folder;
  auto request = WebRequest::Get(server.Url("/slow"));
  request->DownloadTo(folder / "a");
  auto operation = request->Send();
  while (request->DownloadedBytes() < 5) std::this_thread::yield();
  EXPECT_FALSE(request->IsDone());
  EXPECT_EQ(request->Progress(), 0.25f);
  // The second call must do no harm. Dispose needn't finish the operation itself, hence the loop
  // that waits for it below.
  request->Dispose();
  request->Dispose();
  while (!operation->IsDone()) std::this_thread::yield();
  EXPECT_TRUE(request->IsNetworkError());
  // The 5 bytes that had arrived are gone from the disk, too.
  EXPECT_TRUE(Files::List(folder.Path(), true).empty());
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
}

TEST(WebRequest, CallsNoHandlerAfterDisposeWheneverThatComes) {
  WebServer server;
  server.Serve("/a", {.body = Noise(200'000), .piece = 5000});
  // The pause before Dispose grows from 0 to 2990 microseconds, so that Dispose falls before, into
  // and after the transfer.
  for (int round = 0; round < 300; ++round) {
    auto request = WebRequest::Get(server.Url("/a"));
    auto recorder = std::make_shared<Recorder>();
    // Here the handler itself disposes of the request, from the transfer's thread. The plain
    // pointer avoids a circle in which the request and its recorder would keep each other alive;
    // the request outlives the Wait below.
    if (round % 3 == 0) recorder->onChunk = [own = request.get()] { own->Dispose(); };
    // The timeout equals the pause below, in round 100 both are 1 ms, so the two ends race each
    // other.
    if (round % 5 == 0) request->SetTimeout(round * 1e-5);
    request->DownloadTo(recorder, 1000);
    auto operation = request->Send();
    std::this_thread::sleep_for(std::chrono::microseconds(round * 10));
    request->Dispose();
    // Read without a lock, which holds only because Dispose doesn't return while a call to the
    // handler is still running on another thread.
    const std::pair seen(recorder->calls, recorder->body.size());
    operation->Wait();
    ASSERT_EQ(std::pair(recorder->calls, recorder->body.size()), seen);
    // A request without an error has called End, and one with an error hasn't, whoever won the
    // race.
    ASSERT_EQ(request->Error() == nullptr, recorder->calls.ends_with("end"));
  }
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
}

TEST(WebRequest, TimesOutHoweverTheServerDawdles) {
  WebServer server;
  // The first answer never completes its head. The second sends a byte every 0.01 s and would take
  // about 100 s, so the limit must count the whole time and not just silence.
  for (const WebServer::Answer& answer :
       {WebServer::Answer{.stallsHead = true}, {.body = Noise(9999), .piece = 1, .pause = 0.01}}) {
    server.Serve("/a", answer);
    auto request = WebRequest::Get(server.Url("/a"));
    request->SetTimeout(0.1);
    request->Send()->Wait();
    EXPECT_EQ(request->ErrorText(), "Request timeout");
    EXPECT_TRUE(request->IsNetworkError());
  }
}

TEST(WebRequest, GivesHandlersOnlyTheBodiesOfSuccesses) {
  WebServer server;
  server.Serve("/a", {.body = Noise(5000)});
  server.Serve("/moved", Redirect("/a"));
  server.Serve("/busy", {.body = "Try again", .status = 503});
  server.Serve("/cut", {.body = Noise(5000), .cutAfter = 3000});
  struct {
    const char* path;
    const char* calls;
    // How much of the body arrives. "/busy" doesn't even get a Begin, since its text is an error
    // page; "/cut" gets 3000 of 5000 bytes but no End, by which a handler knows that its data is
    // incomplete.
    size_t length;
  } cases[] = {{"/moved", "begin 200 end", 5000}, {"/busy", "", 0}, {"/cut", "begin 200 ", 3000}};
  for (auto [path, calls, length] : cases) {
    auto recorder = std::make_shared<Recorder>();
    auto request = WebRequest::Get(server.Url(path));
    request->DownloadTo(recorder, 700);
    request->Send()->Wait();
    EXPECT_EQ(recorder->calls, calls);
    // Noise(3000) has to be the beginning of Noise(5000) for "/cut" to match.
    EXPECT_TRUE(Noise(length) == recorder->body) << path;
    EXPECT_LE(recorder->largest, 700u);
  }
}

TEST(WebRequest, EndsWithItsHandlersError) {
  WebServer server;
  server.Serve("/a", {.body = Noise(5000)});
  auto recorder = std::make_shared<Recorder>();
  recorder->onChunk = [] { throw IOException("Disk full"); };
  auto request = WebRequest::Get(server.Url("/a"));
  request->DownloadTo(recorder, 100);
  request->Send()->Wait();
  // The handler's exception becomes the request's error with its type kept. At most one chunk of
  // 100 bytes was delivered, so nothing follows after the throw.
  EXPECT_EQ(request->Error()->TypeName(), "System.IO.IOException");
  EXPECT_LE(recorder->body.size(), 100u);
}

TEST(WebRequest, HoldsTheServerBackWhileItsHandlerIsBusy) {
  WebServer server;
  const Text body = Noise(64 << 20);
  server.Serve("/large", {.body = body});
  server.Serve("/small", {.body = "hello"});
  TaskSource<> free;
  auto recorder = std::make_shared<Recorder>();
  // Blocks the handler at its first chunk. After SetResult the later chunks pass without waiting.
  recorder->onChunk = [free] { free.Get().Wait(); };
  auto request = WebRequest::Get(server.Url("/large"));
  request->DownloadTo(recorder);
  auto operation = request->Send();
  ASSERT_TRUE(RunUntil([&] { return request->Status() == 200; }));
  RunFor(0.3);
  // Of 64 MiB less than 48 may have left the server, or the request would be piling up the body in
  // memory.
  EXPECT_LT(server.Requests()[0].sent, 48 << 20);  // the system's buffers take some
  // A blocked handler must not hold up other requests.
  EXPECT_EQ(ViewOf(Fetch(server.Url("/small"))->Data()), "hello");
  free.SetResult();
  operation->Wait();
  EXPECT_TRUE(body == recorder->body);
}

TEST(WebRequest, RunsHundredsAtOnce) {
  WebServer server;
  // The body names the request it belongs to, so answers that get mixed up among the 500 show
  // below.
  server.Script("/echo", [](const WebServer::Request& request) { return WebServer::Answer{.body = request.target}; });
  std::vector<WebRequestPtr> requests;
  for (int i = 0; i < 500; ++i) requests.emplace_back(WebRequest::Get(server.Url(fmt::format("/echo?{}", i))))->Send();
  ASSERT_TRUE(RunUntil([&] { return std::ranges::all_of(requests, &WebRequest::IsDone); }));
  for (const auto& request : requests) EXPECT_EQ(server.Url(ViewOf(request->Data())), request->Url());
}

TEST(WebRequest, ChecksCertificatesAndNeverLeavesHttps) {
  WebServer secure(WebServer::Protocol::Https), plain;
  secure.Serve("/a", {.body = "secret"});
  secure.Serve("/down", Redirect(plain.Url("/a")));
  plain.Serve("/up", Redirect(secure.Url("/a")));
  plain.Serve("/up-and-down", Redirect(secure.Url("/down")));
  EXPECT_THAT(Fetch(secure.Url("/a"))->ErrorText().String(), HasSubstr("certificate"));
  // The connection ends at the certificate, before the request and its URL are sent.
  EXPECT_TRUE(secure.Requests().empty());

  TemporaryFolder folder;
  Files::WriteAll(folder / "trusted.pem", BytesOf(secure.Certificate()));
  Files::WriteAll(folder / "README", BytesOf("no certificate"));
  // In the folder the README must be passed over, as it holds no certificate.
  for (const Text& place : {folder / "trusted.pem", folder.Path()}) {  // systems have one or the other
    HttpTransfer::TrustOnly(place);
    EXPECT_EQ(ViewOf(Fetch(plain.Url("/up"))->Data()), "secret");
  }
  const std::string otherName = secure.Url("/a").String().replace(8, 9, "localhost");
  EXPECT_THAT(Fetch(otherName)->ErrorText().String(), HasSubstr("certificate"));
  for (const Text& url : {secure.Url("/down"), plain.Url("/up-and-down")}) {
    EXPECT_EQ(Fetch(url)->ErrorText(), "A redirect leads from https to http.");
  }
  // "/up" twice and "/up-and-down" once: plain's "/a", to which both refused redirects lead, was
  // never asked for.
  EXPECT_EQ(plain.Requests().size(), 3u);
  // The setting belongs to the whole process and would last into later tests.
  HttpTransfer::TrustOnly(nullptr);
}

TEST(WebRequest, TakesFilesOfAnySizeIntoMemoryButNoEndlessAnswers) {
  constexpr size_t kTooLong = kLargestBodyInMemory + 1;
  TemporaryFolder folder;
  // One byte beyond the limit, which holds for answers from a server but not for local files.
  Files::Open(folder / "film", Files::Mode::Create, Files::Access::Write)->SetLength(kTooLong);
  EXPECT_EQ(Fetch("file://" + (folder / "film"))->Data().Length(), kTooLong);
  WebServer server;
  server.Serve("/film", {.body = std::string(kTooLong, 'x')});
  EXPECT_THAT(Fetch(server.Url("/film"))->ErrorText().String(), HasSubstr("too large"));
}

TEST(WebRequest, TellsAboutAFileThatCannotBeWritten) {
  WebServer server;
  server.Serve("/a", {.body = "hello"});
  TemporaryFolder folder;
  // The folder "no" doesn't exist and isn't created. The failure comes as the request's error, not
  // as an exception from DownloadTo or Send.
  auto request = Fetch(server.Url("/a"), folder / "no/a");
  EXPECT_TRUE(request->IsNetworkError());
  EXPECT_THAT(request->ErrorText().String(), HasSubstr("Could not find a part of the path"));
}

}  // namespace
}  // namespace Engine
