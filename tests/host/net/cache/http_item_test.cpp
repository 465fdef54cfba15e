#include "engine/scene/frame.h"
#include "host/net/cache/cache_fixture.h"

namespace Lumora::Nimbra::Caching {
namespace {

struct HttpItemTest : CacheTest {
  Text url = server.Url("/a");
  Text path = pool->GetFilePath(url);

  /// Of a stored copy whose marker is so old, in the next run of the app.
  Text Revisit(const char* target, double days) {
    server.Serve(target, {.body = "body", .eTag = "tag"});
    const Text copy = Stored(server.Url(target));
    Age(MarkerPath(copy), days);
    Item(server.Url(target));
    return copy;
  }
  static void Play(float seconds) {
    for (float time = 0; time < seconds; time += 0.25f) Frame::Step(0.25f);
  }
  bool PlayUntil(auto condition) {
    return RunUntil([&] { return Frame::Step(0.25f), condition(); });
  }
};

TEST_F(HttpItemTest, KeepsTheBestValidator) {
  const std::pair<WebServer::Answer, const char*> cases[] = {
      {{.body = "abc", .eTag = "tag", .lastModified = "Monday"}, "tag"},
      {{.body = "abc", .lastModified = "Monday"}, "Monday"},
      {{.body = "abc"}, "3"},
      {{.body = ""}, "0"},
      {{.body = "abc", .length = -1}, "*"}};
  for (const auto& [answer, checksum] : cases) {
    server.Serve("/a", answer);
    const Text copy = Stored(url + "?" + checksum);
    EXPECT_EQ(Content(copy), answer.body.View());
    EXPECT_THAT(Content(MetaPath(copy)), HasSubstr(fmt::format(R"("checksum":"{}")", checksum)));
    EXPECT_EQ(Content(MarkerPath(copy)), "");
    EXPECT_FALSE(Files::FileExists(PartialPath(copy)));
  }
}

TEST_F(HttpItemTest, FailuresAreTypedAndFinalAndLeaveNoCopy) {
  const std::pair<WebServer::Answer, const char*> cases[] = {
      {{.body = "No", .status = 404}, "DownloadErrorException: [HttpError] The server answered with status 404"},
      {{.body = "a long half", .cutAfter = 6}, "DownloadErrorException: [NetworkError] "}};
  const auto item = Item(url);
  SettingsOf(item).retryTimes = 3;
  for (const auto& [answer, told] : cases) {
    server.Serve("/a", answer);
    EXPECT_THAT(Told(ErrorOf(item->StartCache())), StartsWith(told));
    EXPECT_FALSE(Files::FileExists(path));
  }
  EXPECT_EQ(server.Requests().size(), 2u);
  EXPECT_EQ(Content(PartialPath(path)), "a long");

  server.Serve("/a", {.body = "all"});
  SettingsOf(item).retryTimes = 0;
  EXPECT_FALSE(ErrorOf(item->StartCache()));
  EXPECT_EQ(Content(path), "all");
}

TEST_F(HttpItemTest, ADiskThatTakesNoMoreIsAStorageError) {
  server.Serve("/a", {.body = Noise(500'000)});
  const ErrorPtr error = ErrorWithLittleRoom(Item(url));
  EXPECT_EQ(Told(error), "DownloadErrorException: [StorageIOError] File too large. Path " + PartialPath(path));
  for (const Text& file : {path, PartialPath(path)}) EXPECT_FALSE(Files::FileExists(file));

  Files::DeleteFile(MetaPath(path));
  ASSERT_EQ(symlink("/dev/full", MetaPath(path).CString()), 0);
  EXPECT_THAT(Told(ErrorOf(Item(url)->StartCache())), HasSubstr("[StorageIOError] Disk full. Path "));
  for (const Text& file : {path, PartialPath(path)}) EXPECT_FALSE(Files::FileExists(file));
}

TEST_F(HttpItemTest, AFileInPlaceOfItsFolderIsAStorageError) {
  server.Serve("/a", {.body = "body"});
  Put(NimbraCaching::GetPoolPath(pool->Name()) + "/objects", "in the way");
  EXPECT_THAT(Told(ErrorOf(pool->CacheFile(url)->StartCache())), HasSubstr("[StorageIOError] "));
}

TEST_F(HttpItemTest, TriesAgainAfterATimeOutWhileOnline) {
  server.Serve("/a", {.body = "body", .stallAfter = 2});
  const auto item = Item(url);
  SettingsOf(item) = {.timeOut = 0.05f, .retryTimes = 3};
  EXPECT_THAT(Told(ErrorOf(item->StartCache())), StartsWith("OperationCanceledException"));
  EXPECT_THAT(
      console.Take(), ElementsAre(EndsWith("cache error: " + url + ", retrying 2..."), EndsWith("retrying 1...")));
  EXPECT_FALSE(item->IsCached());

  device->network = Sys::NetworkInfoValue::Disconnected;
  EXPECT_TRUE(ErrorOf(item->StartCache()));
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(HttpItemTest, TriesAgainWhenThePoolIsEmptiedUnderIt) {
  server.Serve("/a", {.body = "body", .stallAfter = 2});
  const auto item = Item(url);
  SettingsOf(item) = {.timeOut = INFINITY, .retryTimes = 2};
  const auto operation = item->StartCache();
  ASSERT_TRUE(RunUntil([&] { return HasBegun(path); }));
  EXPECT_FALSE(Files::FileExists(path));
  pool->CleanPool(true);
  server.Serve("/a", {.body = "again"});
  server.Release();
  EXPECT_FALSE(ErrorOf(operation));
  EXPECT_EQ(Content(path), "again");
}

TEST_F(HttpItemTest, ACancelledCallerIsNotServedAgain) {
  server.Serve("/a", {.stallsHead = true});
  const auto item = Item(url);
  SettingsOf(item).retryTimes = 3;
  CancelSource source;
  const auto operation = item->StartCache(source.Token());
  AwaitRequests(1);
  source.Cancel();
  EXPECT_THAT(Told(ErrorOf(operation)), StartsWith("OperationCanceledException"));
  EXPECT_TRUE(RunUntil([&] { return server.OpenRequests() == 0; }));
  EXPECT_THAT(console.Take(), ElementsAre(EndsWith("retrying 2..."), EndsWith("retrying 1...")));
  EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(HttpItemTest, ARunThatIsCancelledAtTheLastMomentLeavesNoCopy) {
  server.Serve("/a", {.body = "body", .stallsHead = true});
  CancelSource source;
  const auto item = pool->CacheFile(url, nullptr, true, source.Token());
  const auto operation = item->StartCache();
  AwaitRequests(1);
  server.Release();
  for (int i = 0; i < 30'000 && !Files::FileExists(path); ++i) usleep(1000);  // a turn would end the run
  ASSERT_TRUE(Files::FileExists(path));
  source.Cancel();
  EXPECT_THAT(Told(ErrorOf(operation)), StartsWith("OperationCanceledException"));
  EXPECT_FALSE(item->IsCached());
}

TEST_F(HttpItemTest, AKillLeavesNoHalfCopy) {
  server.Serve("/a", {.body = Noise(500'000), .stallAfter = 200'000});
  // The victim is this test in a new process, and keeps the values that it inherits.
  setenv("VICTIM_URL", url.CString(), false);
  setenv("VICTIM_DATA", Engine::App::PersistentDataPath().CString(), false);
  auto victim = [] {
    Files::DeleteTree(App().folder.Path());
    Engine::App::Configure({.data = getenv("VICTIM_DATA")});
    const Text copy = NimbraCaching::GetCacheFile(getenv("VICTIM_URL"), "killed")->FilePath();
    if (RunUntil([&] { return HasBegun(copy); })) raise(SIGKILL);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(victim(), testing::KilledBySignal(SIGKILL), "");
  for (const char* name : {"VICTIM_URL", "VICTIM_DATA"}) unsetenv(name);

  const auto item = NimbraCaching::GetCacheFile(url, "killed", false);
  EXPECT_TRUE(Files::FileExists(PartialPath(item->FilePath())));
  EXPECT_FALSE(item->IsCached());
  server.Serve("/a", {.body = "shorter"});
  EXPECT_EQ(Finished(item->ReadAllText()).Result(), "shorter");
  EXPECT_FALSE(Files::FileExists(PartialPath(item->FilePath())));
}

TEST_F(HttpItemTest, ACheckThatComesDueOfflineIsDropped) {
  Revisit("/a", 61);
  device->network = Sys::NetworkInfoValue::Disconnected;
  Play(11);
  device->network = Sys::NetworkInfoValue::Local;
  Play(11);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(HttpItemTest, OldCopiesAreCheckedOneAtATime) {
  const Text young = Revisit("/young", 59.9), same = Revisit("/same", 60.1), failing = Revisit("/failing", 61);
  const Text changed = Revisit("/changed", 61);
  EXPECT_LT((DateTime::UtcNow() - Files::LastWriteTime(same)).TotalSeconds(), 3600);
  server.Serve("/same", {.eTag = "tag", .stallsHead = true});
  server.Serve("/failing", {.status = 500, .stallsHead = true});
  server.Serve("/changed", {.eTag = "TAG", .stallsHead = true});
  Play(4.7f);
  EXPECT_THAT(console.Take(), IsEmpty());

  Play(6);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("开始检测缓存哈希：" + server.Url("/"))));
  ASSERT_TRUE(PlayUntil([&] {
    server.Release();
    return server.Requests("HEAD").size() == 3 && server.OpenRequests() == 0 && !Files::FileExists(changed);
  }));
  EXPECT_THAT(console.Take(), Contains(EndsWith("检测到哈希改变，删除缓存：" + server.Url("/changed"))));
  for (const Text& file : {MetaPath(changed), MarkerPath(changed)}) EXPECT_FALSE(Files::FileExists(file));
  for (const Text& file : {young, same, failing}) EXPECT_TRUE(Files::FileExists(file));
}

}  // namespace
}  // namespace Lumora::Nimbra::Caching
