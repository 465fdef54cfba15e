/*
 * Checks how long what is known about sub-apps is remembered, and how a service paces its requests
 * for the catalog. MemoryTest covers two memories: the static one of records read from disk, and
 * the one of install and update answers, which belongs to an object. PollingTest adds a catalog
 * whose request handler each test may set before it starts the service. Stepping frames then
 * drives the service, and the test compares the seconds at which it asked and the value told when
 * it stopped.
 */
#include "engine/core/clock.h"
#include "engine/scene/frame.h"
#include "engine/tasks/cancellation.h"
#include "engine/tasks/manual_clock.h"
#include "host/base/config/corla_cfg.h"
#include "host/subapps/catalog/sub_app_basic_info_cache.h"
#include "host/subapps/sub_apps.h"

namespace App::Main {
namespace {

/// What the catalog remembers and when it asks.
struct MemoryTest : SubAppTest {
  /// Frames of a quarter of a second.
  static void Pass(double duration) {
    // A quarter has an exact binary form, so the countdown ends without rounding: 40 seconds are
    // 160 steps. A duration between two quarters is rounded up.
    for (; duration > 0; duration -= 0.25) Frame::Step(0.25f);
  }
  ManualClock clock;
  const Text folder = At("subapp/s1");
  const Text file = folder + "/download_cache.dat";
};

TEST_F(MemoryTest, InstalledRecordIsReadOnceAMinute) {
  PutSubApp(folder);
  Put(file, R"({"Id": "s1", "VersionCode": "1.0"})");
  const auto record = SubAppCacheInfoCenter::GetCache("s1", folder);
  EXPECT_EQ(record->VersionCode, "1.0");
  Put(file, R"({"Id": "s1", "VersionCode": "2.0"})");
  Pass(40);
  // The file already says 2.0, but only 40 seconds have passed, so the very same object comes
  // back. After 45 more, 85 in all, the minute is over and the file is read again.
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder), record);
  Pass(45);
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder)->VersionCode, "2.0");
  Put(file, R"({"Id": "s1", "VersionCode": "3.0"})");
  // Neither a blank id nor that of another sub-app may touch what is remembered for s1. That is
  // why 2.0 is still the answer while the file says 3.0.
  SubAppCacheInfoCenter::Expire(" ");
  SubAppCacheInfoCenter::Expire("s2");
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder)->VersionCode, "2.0");
  SubAppCacheInfoCenter::Expire("s1");
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder)->VersionCode, "3.0");
}

TEST_F(MemoryTest, ARememberedRecordNeedsItsMarker) {
  PutSubApp(folder);
  Put(file, R"({"Id": "s1", "VersionCode": "1.0"})");
  SubAppCacheInfoCenter::GetCache("s1", folder);
  Files::DeleteFile(folder + "/.integrity");
  // The missing marker counts only against a remembered record. This call drops that record and
  // answers with one that has just its Id. The next call finds nothing remembered and reads the
  // file, though the marker is still missing.
  const auto record = SubAppCacheInfoCenter::GetCache("s1", folder);
  EXPECT_EQ(record->Id, "s1");
  EXPECT_EQ(record->VersionCode, nullptr);
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder)->VersionCode, "1.0");  // read anew
}

TEST_F(MemoryTest, WhatIsNoRecordCountsAsEmpty) {
  // The first three are no complete JSON. The last two are valid JSON but no object. Each must
  // give a record with only its Id instead of an error.
  for (const char* broken : {"", " ", "{\"Id\"", "[1]", "7"}) {
    Put(file, broken);
    // Without this, a later round could get the record remembered in the round before and would
    // not test its own text.
    SubAppCacheInfoCenter::Purge();
    const auto record = SubAppCacheInfoCenter::GetCache("s1", folder);
    EXPECT_EQ(record->Id, "s1") << broken;
    EXPECT_FALSE(record->DefaultResource) << broken;
  }
}

TEST_F(MemoryTest, SavedRecordComesBackAsItWas) {
  const auto record = std::make_shared<SubAppModel>();
  record->Id = "s1";
  record->DefaultResource = std::make_shared<Model::ResourceModel>();
  // This is 1,099,511,627,776, too large for 32 bits, so a size cut short on the way to the file
  // and back would show.
  record->DefaultResource->FileSize = int64_t{1} << 40;
  PutSubApp(folder);
  SubAppCacheInfoCenter::SaveCache(folder, record);
  const auto read = SubAppCacheInfoCenter::GetCache("s1", folder);
  // Nothing was remembered for s1 at the first save, so the record is read from the file into
  // another object with equal content. By the second save there is an entry, and the saved object
  // itself takes its place.
  EXPECT_NE(read, record);
  EXPECT_EQ(LMJson::Serialize(Value(read)), LMJson::Serialize(Value(record)));
  EXPECT_TRUE(Content(file).ends_with("}\n"));
  SubAppCacheInfoCenter::SaveCache(folder, record);
  EXPECT_EQ(SubAppCacheInfoCenter::GetCache("s1", folder), record);

  Files::DeleteTree(folder);
  Put(folder);  // a file where the folder should be
  // The folder can't be created where a file has its name. A failed save is logged and doesn't
  // reach the caller.
  SubAppCacheInfoCenter::SaveCache(folder, record);
  EXPECT_THAT(console.Take(), Contains(HasSubstr("Exception")));
}

TEST_F(MemoryTest, AnswersLastAboutAMinute) {
  SubAppBasicInfoCache cache(Log::GetLogger("Memory"));
  const auto info = cache.GetSubAppInfo("s1");
  EXPECT_FALSE(info->HasInstallInfo());
  // Taking the lines empties the console, so the exact comparison below sees only what
  // SetInstalled writes.
  console.Take();
  info->SetInstalled(true);
  EXPECT_THAT(console.Take(), ElementsAre("Info: Memory: 设置子包信息缓存(install), s1: True"));
  clock.Advance(40);
  EXPECT_EQ(cache.GetSubAppInfo("s1"), info);
  const auto segment = cache.GetSegmentInfo("s1", "bonus");
  segment->SetNeedsUpdate(false);
  EXPECT_THAT(console.Take(), ElementsAre("Info: Memory: 设置子包信息缓存(update), s1|bonus: False"));
  EXPECT_EQ(cache.GetSegmentInfo("s1", "bonus"), segment);
  // The sub-app's answer is now 80 seconds old, the segment's only 40. The segment is forgotten
  // all the same, because its life is bound to that of its sub-app.
  clock.Advance(40);
  EXPECT_FALSE(cache.GetSegmentInfo("s1", "bonus")->HasUpdateInfo());  // went with the sub-app's

  cache.GetSegmentInfo("s1", "bonus")->SetInstalled(true);
  cache.GetSegmentInfo("s1", "other")->SetInstalled(true);
  // Removing one segment spares its neighbour. Removing the sub-app takes the segments that are
  // left with it.
  cache.RemoveCache("s1", "bonus");
  EXPECT_FALSE(cache.GetSegmentInfo("s1", "bonus")->Installed());
  EXPECT_TRUE(cache.GetSegmentInfo("s1", "other")->Installed());
  cache.RemoveCache("s1");
  EXPECT_FALSE(cache.GetSegmentInfo("s1", "other")->Installed());
}

struct PollingTest : MemoryTest {
  // The service works only for the root sub-app, so "main" must be running before a test starts
  // it. The members below are set up before this body runs, so the catalog is already installed
  // here.
  PollingTest() {
    Run("main");
    SubAppDataService::OnServiceStopped().AddListener([this](bool hasAnswered) { ends.push_back(hasAnswered); });
  }
  std::vector<bool> ends;
  std::vector<double> asked;
  const double start = Clock::Seconds();
  std::shared_ptr<TestCatalog> catalog = TestCatalog::Install();
};

TEST_F(PollingTest, AsksLaterAndLaterAndGivesUp) {
  catalog->onRequest = [this] {
    asked.push_back(std::floor(Clock::Seconds() - start));
    // The size already counts the current request. Requests 1 and 4 are cancelled, 2 and 5 fail, 3
    // and 6 answer false. Only the two failures are logged as exceptions, and none of the three
    // outcomes stops the asking.
    switch (asked.size() % 3) {
      case 0: return Task<bool>::Completed(false);
      case 1: return Task<bool>::Failed(std::make_shared<OperationCanceledException>());
      default: return Task<bool>::Failed(std::make_shared<Exception>("No catalog"));
    }
  };
  SubAppDataService::StartService();
  // A second start while the service runs must not ask twice, or the times below would come in
  // pairs.
  SubAppDataService::StartService();
  Pass(200);
  // The pauses grow by five seconds: 5, 10, 15, 20, 25. After the sixth request the limit is
  // reached, and listeners are told false.
  EXPECT_THAT(asked, ElementsAre(0, 5, 15, 30, 50, 75));
  EXPECT_THAT(ends, ElementsAre(false));
  const auto lines = console.Take();
  EXPECT_EQ(std::ranges::count_if(lines, [](auto& line) { return line.starts_with("Exception"); }), 2);
  EXPECT_EQ(lines.back(), "Info: SubAppDataService: 请求次数达到上限，停止请求。");
}

TEST_F(PollingTest, EndsWithTheFirstAnswer) {
  TaskSource<bool> slow;
  catalog->onRequest = [&] {
    asked.push_back(std::floor(Clock::Seconds() - start));
    // The third request stays open. No other may follow while it does, however long it takes, and
    // the end isn't told before its answer has come.
    return asked.size() < 3 ? Task<bool>::Completed(false) : slow.Get();
  };
  SubAppDataService::StartService();
  Pass(100);
  EXPECT_THAT(asked, ElementsAre(0, 5, 15));
  EXPECT_THAT(ends, IsEmpty());
  slow.SetResult(true);
  Pass(100);
  EXPECT_THAT(ends, ElementsAre(true));
  EXPECT_EQ(asked.size(), 3);
}

TEST_F(PollingTest, WaitsForANetwork) {
  catalog->onRequest = [this] {
    asked.push_back(std::floor(Clock::Seconds() - start));
    return Task<bool>::Completed(true);
  };
  device->network = Sys::NetworkInfoValue::Disconnected;
  SubAppDataService::StartService();
  // Waiting for a network uses up no attempts. This is far longer than the 75 seconds after which
  // the service would give up, yet it still asks once the network is back.
  Pass(1000);
  EXPECT_THAT(asked, IsEmpty());
  device->network = Sys::NetworkInfoValue::Cellular;
  Pass(6);
  EXPECT_EQ(asked.size(), 1);
  EXPECT_THAT(ends, ElementsAre(true));
}

TEST_F(PollingTest, ServesOnlyTheRootSubApp) {
  Run("s1");
  // Called ahead so that its lines are taken from the console before the service runs and only the
  // refusal is left to compare.
  Lumora::Corla::CorlaCfg::App();  // writes what it reads
  console.Take();
  SubAppDataService::StartService();
  EXPECT_THAT(console.Take(), ElementsAre("Info: SubAppDataService: 非Root子包，不允许StartService"));
  Run("main");
  SubAppDataService::SetCurrent(nullptr);
  EXPECT_THROW(SubAppDataService::StartService(), NullReferenceException);
  // The current service is static state, so the test puts back what it took away.
  SubAppDataService::SetCurrent(catalog);
}

}  // namespace
}  // namespace App::Main
