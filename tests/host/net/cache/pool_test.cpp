#include "engine/core/clock.h"
#include "host/net/cache/cache_fixture.h"

namespace Lumora::Nimbra::Caching {
namespace {

struct PoolTest : CacheTest {
  Text name = NewName();  // of one that is only on the disk so far
  Text folder = NimbraCaching::GetPoolPath(name);
  Text meta = folder + "/" + name + ".meta";

  /// Without taking that room.
  Text PutSized(const char* file, int64_t size, double daysUnused) {
    const Text path = folder + "/objects/" + file;
    Put(MetaPath(path), R"({"expire":2592000000})");  // thirty days
    Files::Open(path, Files::Mode::Create, Files::Access::Write)->SetLength(size);
    Age(path, daysUnused);
    return path;
  }
};

TEST_F(PoolTest, NamesCopiesByHashAndExtension) {
  EXPECT_EQ(pool->GetFilePath("abc"), Engine::App::PersistentDataPath() + "/cachefiles/" + pool->Name() +
                                          "/objects/a9/a9993e364706816aba3e25717850c26c9cd0d89d");
  const std::string longest = ".p?" + std::string(202, 'x');
  const std::pair<std::string, std::string> cases[] = {
      {"http://a.b/a.png?v=2", ".png?v=2"}, {"http://a.b/file", ""},        {"http://a.b/file.", ""},
      {"http://a.b/a.tar.gz", ".gz"},       {"http://a.b/a.p?to=../x", ""}, {"http://a.b/a" + longest, longest},
      {"http://a.b/a" + longest + "x", ""}};
  for (const auto& [url, extension] : cases) EXPECT_EQ(NimbraCaching::GetFilePath(url).View().substr(43), extension);
  EXPECT_THROW(pool->GetFilePath(" "), ArgumentNullException);
}

TEST_F(PoolTest, NoNameLeadsOutOfItsFolder) {
  const Text save = Engine::App::PersistentDataPath() + "/save.dat";
  Put(save, "progress");
  const std::pair<const char*, const char*> cases[] = {
      {"..", "__/...meta"}, {".", "_/..meta"}, {"../a", ".._a/.._a.meta"}, {"my pool", "my_pool/my pool.meta"}};
  for (auto [given, file] : cases) {
    EXPECT_EQ(NimbraCaching::GetPool(given)->Name(), given);
    EXPECT_TRUE(Files::FileExists(Engine::App::PersistentDataPath() + "/cachefiles/" + file)) << given;
  }
  EXPECT_EQ(Content(save), "progress");
  EXPECT_EQ(NimbraCaching::GetPool(" "), NimbraCaching::GetPool("default"));
}

TEST_F(PoolTest, WritesItsSettings) {
  const auto made = NimbraCaching::GetPool(name);
  EXPECT_EQ(Content(meta), R"({"checksum":null,"capacity":1000,"expire":2592000000,"version":0})"
                           "\n");
  made->SetMaxCapacityInMB(5);
  EXPECT_THAT(Content(meta), HasSubstr(R"("capacity":5,)"));
  made->SetDefaultExpireDuration(TimeSpan::FromSeconds(2));
  EXPECT_EQ(Content(meta), R"({"checksum":null,"capacity":5,"expire":2000,"version":0})"
                           "\n");
}

TEST_F(PoolTest, TheStartReadsSettingsAndTrimsWhatWasUsedLongestAgo) {
  Put(meta, R"({"checksum":"abc","capacity":3000,"expire":5000,"version":7})");
  const Text recent = PutSized("a", 2'000'000'000, 1), oldest = PutSized("b", 1, 9);
  const Text fits = PutSized("c", 1'000'000'000, 2), old = PutSized("d", 2'000'000, 3);
  const Text expired = PutSized("e", 1, 31);
  const Text foreign = NimbraCaching::GetPoolPath("foreign") + "/file";
  Put(foreign, "stays");

  Start();
  ASSERT_TRUE(RunUntil([&] { return !Files::FileExists(MetaPath(old)); }));
  auto lines = console.Take();
  std::erase_if(lines, [](const std::string& line) { return line.find("Initialization") != line.npos; });
  EXPECT_THAT(lines, ElementsAre(EndsWith("file deleted: " + expired), EndsWith("file deleted: " + oldest),
                                 EndsWith("file deleted: " + old)));
  for (const Text& path : {recent, fits, foreign}) EXPECT_TRUE(Files::FileExists(path));
  for (const Text& path : {old, MetaPath(old), oldest}) EXPECT_FALSE(Files::FileExists(path));
  EXPECT_EQ(NimbraCaching::GetPool(name)->Checksum(), "abc");
  EXPECT_EQ(NimbraCaching::GetPool(name)->DefaultExpireDuration(), TimeSpan::FromSeconds(5));
  EXPECT_THROW(NimbraCaching::Intiailize(nullptr), ArgumentNullException);
}

TEST_F(PoolTest, WithoutANetworkNothingExpires) {
  const auto made = NimbraCaching::GetPool(name);
  const Text copy = PutSized("a", 1, 31);
  for (const auto network : {Sys::NetworkInfoValue::Disconnected, Sys::NetworkInfoValue::Local}) {
    device->network = network;
    made->CleanPool();
    EXPECT_EQ(Files::FileExists(copy), network == Sys::NetworkInfoValue::Disconnected);
  }
}

TEST_F(PoolTest, ADamagedMetaEmptiesIt) {
  const std::pair<const char*, int> cases[] = {{" \n", 1}, {R"({"capacity":)", 2}, {"[1]", 3}};
  for (auto [text, step] : cases) {
    const Text damaged = NewName(), place = NimbraCaching::GetPoolPath(damaged);
    Put(place + "/" + damaged + ".meta", text);
    Put(place + "/objects/a", "old");
    EXPECT_EQ(NimbraCaching::GetPool(damaged)->MaxCapacityInMB(), 1000);
    EXPECT_FALSE(Files::FileExists(place + "/objects/a"));
    EXPECT_THAT(console.Take(), Contains(EndsWith(fmt::format("无法解析metadata{}, poolName:{}", step, damaged))));
  }
}

TEST_F(PoolTest, ADamagedSettingCostsOnlyItself) {
  Put(meta, R"({"checksum":"abc","capacity":"much","expire":5000})");
  const Text copy = PutSized("a", 1, 0);
  EXPECT_EQ(NimbraCaching::GetPool(name)->MaxCapacityInMB(), 1000);
  EXPECT_EQ(NimbraCaching::GetPool(name)->DefaultExpireDuration(), TimeSpan::FromSeconds(5));
  EXPECT_TRUE(Files::FileExists(copy));
}

TEST_F(PoolTest, AnotherChecksumEmptiesIt) {
  NimbraCaching::GetPool(name, "abc");
  const Text copy = PutSized("a", 1, 0), marker = PutSized("a.chk", 0, 0), orphan = folder + "/objects/gone.meta";
  Put(orphan, "{}");
  console.Take();
  for (const char* same : {"ABC", " "}) NimbraCaching::GetPool(name, same);
  EXPECT_TRUE(Files::FileExists(copy));

  NimbraCaching::GetPool(name, "def");
  EXPECT_THAT(console.Take(), Contains(EndsWith("校验码不匹配，正在删除所有文件")));
  for (const Text& path : {copy, marker}) EXPECT_FALSE(Files::FileExists(path));
  EXPECT_TRUE(Files::FileExists(orphan));
  EXPECT_THAT(Content(meta), HasSubstr(R"("checksum":"def")"));
}

TEST_F(PoolTest, CleansInBatchesAndOnceAtATime) {
  const auto made = NimbraCaching::GetPool(name);
  for (const char* file : {"a", "b", "c"}) PutSized(file, 1, 2);
  const Text last = PutSized("d", 1, 1);
  const double start = Clock::Seconds();
  const Task<> cleaning = made->UpdateChecksumAsync("new");
  ASSERT_TRUE(RunUntil([&] { return !Files::FileExists(folder + "/objects/c"); }));
  made->CleanPool(true);
  EXPECT_TRUE(Files::FileExists(last));
  EXPECT_FALSE(Finished(cleaning).Error());
  EXPECT_FALSE(Files::FileExists(last));
  EXPECT_GE(Clock::Seconds() - start, 0.2);

  PutSized("d", 1, 1);
  made->CleanPool(true);
  EXPECT_FALSE(Files::FileExists(last));
}

}  // namespace
}  // namespace Lumora::Nimbra::Caching
