#include "engine/web/web_request.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/web/raw_server.h"
#include "support/make_archive.h"
#include "support/temporary_folder.h"
#include "support/turns.h"

namespace Engine {
namespace {

using testing::HasSubstr;

std::string Reply(std::string_view body, std::string_view status = "200 OK") {
  return fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}", status, body.size(), body);
}
std::string Redirect(std::string_view place) {
  return fmt::format("HTTP/1.1 302 Found\r\nLocation: {}\r\nContent-Length: 4\r\nConnection: close\r\n\r\ngone", place);
}

/// Blocks the main thread meanwhile.
std::shared_ptr<WebRequest> Fetch(Text url, Text path = nullptr) {
  auto request = WebRequest::Get(std::move(url));
  if (path != nullptr) request->DownloadTo(path);
  request->Send()->Wait();
  return request;
}

TEST(WebRequest, FetchesOverHttp) {
  RawServer server({{"/a", Reply("hello")},
                    {"/%e5%ae%9d%20x?q=%20", Reply("escaped")},
                    {"/empty", Reply("")},
                    {"/moved", Redirect("/a")}});
  struct {
    const char* path;
    const char* body;
  } cases[] = {{"/a", "hello"}, {"/宝 x?q=%20", "escaped"}, {"/empty", ""}, {"/moved", "hello"}};
  for (auto [path, body] : cases) {
    auto request = Fetch(server.Url(path));
    EXPECT_TRUE(request->ErrorText().IsEmpty()) << request->ErrorText().View();
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(ViewOf(request->Data()), body);
    EXPECT_EQ(request->DownloadedBytes(), static_cast<int64_t>(strlen(body)));
  }
}

TEST(WebRequest, ReportsFailuresAndLeavesNoFile) {
  RawServer server({{"/missing", Reply("not here", "404 Not Found")},
                    {"/short", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this"},
                    {"/loop", Redirect("/loop")},
                    {"/file", Redirect("file:///etc/passwd")},
                    {"/nowhere", Reply("", "302 Found")}});
  struct {
    Text url;
    int status;
  } cases[] = {{server.Url("/missing"), 404}, {server.Url("/nowhere"), 302}, {server.Url("/short"), 0},
               {server.Url("/loop"), 0},      {server.Url("/file"), 0},      {server.Url("/hangs-up"), 0},
               {"http://127.0.0.1:1/", 0},    {"ftp://127.0.0.1/a", 0},      {"", 0},
               {"file:///no/such/file", 0}};
  TemporaryFolder folder;
  Files::WriteAll(folder / "old", BytesOf("old"));
  for (const auto& [url, status] : cases) {
    for (Text path : {Text(), folder / "new", folder / "old"}) {
      auto request = Fetch(url, path);
      EXPECT_FALSE(request->ErrorText().IsEmpty()) << url.View();
      EXPECT_EQ(request->Status(), status) << url.View();
      EXPECT_EQ(request->IsResponseError(), status != 0) << url.View();
      EXPECT_EQ(request->IsNetworkError(), status == 0) << url.View();
      EXPECT_EQ(request->Data(), nullptr);
    }
  }
  EXPECT_EQ(Files::List(folder.Path(), true).size(), 1u);
  EXPECT_EQ(ViewOf(Files::ReadAll(folder / "old")), "old");
}

TEST(WebRequest, ReadsFilesAndPackages) {
  TemporaryFolder folder;
  Files::CreateDirectories(folder / "wow!");
  Text package = folder / "wow!/base.apk";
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

    auto download = Fetch(url, folder / "out");
    EXPECT_EQ(ViewOf(Files::ReadAll(folder / "out")), content);
    EXPECT_EQ(download->DownloadedBytes(), static_cast<int64_t>(strlen(content)));
    EXPECT_EQ(download->Data(), nullptr);
  }
  for (Text url : {"jar:file://" + package + "!/assets/no", "jar:file://" + package,
                   "jar:file://" + (folder / "no.apk") + "!/a"}) {
    EXPECT_TRUE(Fetch(url)->IsNetworkError()) << url.View();
  }
}

TEST(WebRequest, ResumesWaitersOnTheMainThread) {
  RawServer server({{"/a", Reply("hello")}});
  auto request = WebRequest::Get(server.Url("/a"));
  auto wait = [](std::shared_ptr<AsyncOperation> operation) -> Task<bool> {
    co_await *operation;
    co_return MainThread::IsCurrent();
  };
  Task<bool> waiting = wait(request->Send());
  EXPECT_THROW(request->Send(), InvalidOperationException);
  EXPECT_THROW(request->DownloadTo("/tmp/late"), InvalidOperationException);
  ASSERT_TRUE(RunUntil([&] { return waiting.IsCompleted(); }));
  EXPECT_TRUE(waiting.Result());
  request->Dispose();
  EXPECT_EQ(request->Data(), nullptr);
}

TEST(WebRequest, EndsWhenDisposed) {
  RawServer server({{"/slow", {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nfirst", RawServer::KeepOpen}}});
  TemporaryFolder folder;
  auto request = WebRequest::Get(server.Url("/slow"));
  request->DownloadTo(folder / "a");
  auto operation = request->Send();
  while (request->DownloadedBytes() < 5) std::this_thread::yield();
  EXPECT_FALSE(request->IsDone());
  request->Dispose();
  request->Dispose();
  while (!operation->IsDone()) std::this_thread::yield();
  EXPECT_TRUE(request->IsNetworkError());
  EXPECT_TRUE(Files::List(folder.Path(), true).empty());
}

TEST(WebRequest, TellsAboutAFileThatCannotBeWritten) {
  RawServer server({{"/a", Reply("hello")}});
  TemporaryFolder folder;
  auto request = Fetch(server.Url("/a"), folder / "no/a");
  EXPECT_TRUE(request->IsNetworkError());
  EXPECT_THAT(request->ErrorText().String(), HasSubstr("Could not find a part of the path"));
}

}  // namespace
}  // namespace Engine
