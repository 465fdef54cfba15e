#include "engine/tasks/workers.h"
#include "host/net/cache/cache_fixture.h"
#include "host/net/cache/items/local_file_item.h"
#include "host/net/cache/items/streaming_assets_file_item.h"

namespace Lumora::Nimbra::Caching {
namespace {

struct ItemTest : CacheTest {
  ItemTest() { server.Serve("/a.txt", {.body = "\xEF\xBB\xBFhello", .eTag = "v1"}); }
  Text url = server.Url("/a.txt");
};

TEST_F(ItemTest, ItsKindFollowsTheUrl) {
  const std::tuple<const char*, bool, const std::type_info&> cases[] = {
      {"HTTPS://a.b/c", true, typeid(HttpCacheItem)},
      {"JAR:file:///a", true, typeid(StreamingAssetsFileItem)},
      {"/a.apk!/assets/b", true, typeid(StreamingAssetsFileItem)},
      {"/a.apk!/assets/c", false, typeid(LocalFileItem)},
      {"file:///a.apk!/assets/b", true, typeid(LocalFileItem)},
      {"!/assets/b", true, typeid(LocalFileItem)}};
  for (const auto& [address, isAndroid, kind] : cases) {
    device->isAndroid = isAndroid;
    const NimbraCacheItem& item = *Item(address);
    EXPECT_TRUE(typeid(item) == kind) << address;
  }
}

TEST_F(ItemTest, KeepsItsMetaUpToDate) {
  auto meta = [&](const char* checksum, int64_t expire) {
    return fmt::format(R"({{"url":"{}","checksum":{},"expire":{},"version":0}})"
                       "\n",
                       url, checksum, expire);
  };
  auto written = [&] { return Content(MetaPath(pool->GetFilePath(url))); };
  const auto item = Item(url);
  EXPECT_EQ(written(), meta("null", 2592000000));
  const auto operation = item->StartCache();
  item->SetExpireDuration(TimeSpan::FromSeconds(7));
  ErrorOf(operation);
  EXPECT_EQ(written(), meta("\"v1\"", 7000));

  item->DeleteCache();
  EXPECT_FALSE(Files::FileExists(MetaPath(item->FilePath())));
  ErrorOf(item->StartCache());
  EXPECT_EQ(written(), meta("\"v1\"", 7000));
}

TEST_F(ItemTest, ExpiresOnlyWhenItIsNotUsed) {
  const Text path = Stored(url);
  Age(path, 29.9);
  const auto item = Item(url);
  EXPECT_TRUE(item->IsCached());
  EXPECT_GT((DateTime::UtcNow() - Files::LastAccessTime(path)).TotalSeconds(), 3600);
  item->FilePath();
  EXPECT_LT((DateTime::UtcNow() - Files::LastAccessTime(path)).TotalSeconds(), 3600);

  item->Dispose();
  for (const auto network : {Sys::NetworkInfoValue::Disconnected, Sys::NetworkInfoValue::Local}) {
    device->network = network;
    Age(path, 30.1);
    const auto next = Item(url);
    EXPECT_EQ(next->IsCached(), network == Sys::NetworkInfoValue::Disconnected) << "nobody could fetch it again";
    next->Dispose();
  }
}

TEST_F(ItemTest, WithADamagedMetaItKeepsItsCopy) {
  const Text path = Stored(url);
  Put(MetaPath(path), "");
  Age(path, 100);
  EXPECT_TRUE(Item(url)->IsCached());
  EXPECT_THAT(console.Take(), ElementsAre(EndsWith("无法解析metadata1, fileName:" + path)));
  EXPECT_THAT(Content(MetaPath(path)), HasSubstr("2592000000"));
}

TEST_F(ItemTest, AnotherChecksumDeletesTheCopy) {
  Stored(url);
  const auto item = pool->CacheFile(url, "V1", false);
  EXPECT_TRUE(item->IsCached());
  item->Dispose();
  EXPECT_FALSE(pool->CacheFile(url, "v2", false)->IsCached());
}

TEST_F(ItemTest, AnotherChecksumReplacesARunningTransfer) {
  server.Serve("/a.txt", {.body = "old old", .stallAfter = 3});
  const auto item = Item(url);
  const auto first = item->StartCache();
  ASSERT_TRUE(RunUntil([&] { return HasBegun(pool->GetFilePath(url)); }));
  server.Serve("/a.txt", {.body = "n", .eTag = "v2"});
  EXPECT_EQ(pool->CacheFile(url, "v2", false), item);
  EXPECT_FALSE(ErrorOf(item->StartCache()));
  EXPECT_THAT(Told(ErrorOf(first)), StartsWith("OperationCanceledException"));
  EXPECT_EQ(Content(item->FilePath()), "n");
}

TEST_F(ItemTest, ReadersTakeTurns) {
  const auto item = Item(url);
  EXPECT_EQ(Told(item->OpenRead(false).Error()), "InvalidOperationException: 文件并未缓存");
  const StreamPtr first = Finished(item->OpenRead()).Result();
  CancelSource source;
  const auto text = item->ReadAllText();
  const auto cancelled = item->ReadAllBytes(true, source.Token());
  source.Cancel();
  EXPECT_EQ(Finished(cancelled).Status(), TaskStatus::Cancelled);
  EXPECT_FALSE(text.IsCompleted());
  first->Close();
  EXPECT_EQ(Finished(text).Result(), "hello");
  EXPECT_EQ(ViewOf(Finished(item->ReadAllBytes()).Result()), "\xEF\xBB\xBFhello");
  EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(ItemTest, AReaderThatHadToQueueTriesAHundredTimes) {
  queue->SetMaxConcurrentCount(1);
  pool->CacheFile(url);
  const auto reading = Item(server.Url("/missing"))->OpenRead();
  EXPECT_EQ(Told(Finished(reading).Error()), "IOException: 无法加载缓存文件，目标文件可能被占用了");
  EXPECT_EQ(server.Requests().size(), 101u);
}

TEST_F(ItemTest, AListenersErrorHarmsNobody) {
  const auto item = Item(url);
  const auto operation = item->StartCache();
  EXPECT_EQ(item->StartCache(), operation);
  bool wasCalledBeforeDone = false;
  operation->AddComplete([] { throw InvalidOperationException("Oops"); });
  operation->AddComplete([&] { operation->AddComplete([&] { wasCalledBeforeDone = !operation->IsDone(); }); });
  EXPECT_FALSE(ErrorOf(operation));
  EXPECT_TRUE(wasCalledBeforeDone);
  EXPECT_TRUE(item->StartCache()->IsDone());
  EXPECT_THAT(console.Take(), ElementsAre("Exception: Oops"));
}

TEST_F(ItemTest, DisposingEndsRunsAndFreesTheirPlaces) {
  queue->SetMaxConcurrentCount(1);
  server.Serve("/slow", {.stallsHead = true});
  const auto running = Item(server.Url("/slow")), waiting = Item(url);
  const auto reading = running->OpenRead();
  const auto queued = waiting->StartCache();
  AwaitRequests(1);
  waiting->Dispose();
  running->Dispose();
  EXPECT_EQ(Told(ErrorOf(queued)), "ObjectDisposedException: " + url);
  EXPECT_THAT(Told(Finished(reading).Error()), StartsWith("ObjectDisposedException"));
  EXPECT_THROW(waiting->StartCache(), ObjectDisposedException);
  EXPECT_FALSE(ErrorOf(Item(url)->StartCache()));
  EXPECT_EQ(server.Requests().size(), 2u);
}

TEST_F(ItemTest, ALocalFileIsUsedInPlace) {
  const Text path = App().folder / (pool->Name() + " b.txt");
  const auto missing = Item(path)->StartCache();
  ASSERT_TRUE(missing->IsDone());
  EXPECT_THAT(Told(missing->Exception()), AllOf(StartsWith("FileNotFoundException"), HasSubstr(path.String())));
  Put(path, "here");
  for (const Text& address : {path, Text("file://" + App().folder / (pool->Name() + "%20b.txt"))}) {
    const auto item = Item(address);
    EXPECT_EQ(item->FilePath(), path);
    EXPECT_EQ(Finished(item->ReadAllText()).Result(), "here");
    item->DeleteCache();
  }
  EXPECT_EQ(Content(path), "here");
  EXPECT_EQ(Files::List(NimbraCaching::GetPoolPath(pool->Name()), true).size(), 1u);
}

TEST_F(ItemTest, APackagedFileIsCopiedWholeOrNotAtAll) {
  const Text film = Noise(3'000'000), address = Engine::App::StreamingAssetsPath() + "/Film.mp4";
  App().Install("base.apk", {{"assets/film.mp4", film}});
  const Text path = pool->GetFilePath(address);
  for (int run = 0; run < 2; ++run) {
    const auto item = Item(address);
    EXPECT_FALSE(item->IsCached());
    const auto operation = item->StartCache();
    while (!Files::FileExists(path) && !operation->IsDone()) MainThread::RunPosted();
    EXPECT_EQ(Files::Size(path), 3'000'000);
    EXPECT_FALSE(ErrorOf(operation));
    EXPECT_TRUE(Content(item->FilePath()) == film);
    EXPECT_FALSE(Files::FileExists(MetaPath(path)));
    item->Dispose();
  }

  const auto item = Item(address);
  EXPECT_EQ(Told(ErrorWithLittleRoom(item)), "IOException: File too large. Path " + path);
  EXPECT_FALSE(Files::FileExists(path));
  item->UpdateChecksum("the caller's");
  EXPECT_FALSE(ErrorOf(item->StartCache()));
  EXPECT_TRUE(item->IsCached());
  EXPECT_THAT(Told(ErrorOf(Item(address + ".none")->StartCache())), StartsWith("FileNotFoundException"));
}

TEST_F(ItemTest, OtherThreadsAreToldOff) {
  EXPECT_EQ(Told(Finished(Workers::Run([&] { Item(url); })).Error()),
            "InvalidOperationException: The cache can only be used on the main thread.");
}

}  // namespace
}  // namespace Lumora::Nimbra::Caching
