/*
 * Lets worker threads and the test's own thread use one store at the same time and checks that no
 * change is lost and that both see the same region. Worker tasks change, replace or warm regions
 * while the main thread saves or opens them, and the task is waited for before the final
 * comparison.
 */
#include <latch>

#include "engine/tasks/main_thread.h"
#include "engine/tasks/workers.h"
#include "host/services/save_fixture.h"

using namespace Engine;
using namespace Pivra;

TEST_F(SaveTest, OtherThreadsMayChangeWhatIsBeingSaved) {
  constexpr int kChanges = 2000;
  const auto region = Region();
  const Task<> change = Workers::Run([region] {
    for (int i = 0; i < kChanges; ++i) {
      // Step i leaves the ten keys i-9 to i, with an eleventh between the set and the delete; the
      // last step, 1999, leaves 1990 to 1999.
      region->IntValue()[std::to_string(i)] = i;
      region->Delete(std::to_string(i - 10));
      region->SetEncrypt(i % 2 == 0);
      if (i % 100 == 0) Forget(Save::Provider()->Save());
    }
  });
  while (!change.IsCompleted()) {
    Save::Provider()->SaveInBackground();
    EXPECT_LE(region->Keys().size(), 11u);
  }
  change.Wait();
  SaveAndRestart();
  EXPECT_EQ(Region()->Keys().size(), 10u);
  EXPECT_EQ(Region()->IntValue()["1999"], kChanges - 1);
}

TEST_F(SaveTest, TwoThreadsMayDisposeARegion) {
  for (int round = 0; round < 20; ++round) {
    const auto region = Region();
    // Both threads dispose the same old region. The later Dispose must not touch the region opened
    // meanwhile, or the key already set there would be lost.
    const auto replace = [=](const char* key) {
      region->Dispose();
      Region()->IntValue()[key] = round;
    };
    const Task<> other = Workers::Run([=] { replace("other"); });
    replace("own");
    other.Wait();
    SaveAndRestart();
    for (const char* key : {"own", "other"}) EXPECT_EQ(Region()->IntValue()[key], round);
  }
}

TEST_F(SaveTest, WarmedRegionIsThere) {
  Write("a.kmsf", R"({"k":1})");
  auto warm = Save::Provider()->WarmRegionAsync("a");
  Save::IRegionPtr region = Region();  // whichever thread is first
  warm.Wait();
  EXPECT_EQ(Region(), region);
  EXPECT_EQ(region->IntValue()["k"], 1);
  EXPECT_TRUE(Save::Provider()->WarmRegionAsync("a").IsCompleted());
  EXPECT_THROW(Save::Provider()->WarmRegionAsync("").Wait(), ArgumentNullException);
  // The routine advances only when stepped, so the loop does that by hand and gives posted work a
  // chance to run in between.
  RoutinePtr wait = Save::Provider()->WarmRegionCoroutine("b");
  while (wait->MoveNext()) MainThread::WaitForPost(0.001);
  EXPECT_TRUE(Save::Provider()->Has("b"));
}

TEST_F(SaveTest, WarmingOneRegionDoesntHoldUpTheOthers) {
  using namespace Impl::Save::LMJson;
  // Static, because a member function of a local struct can't use the test's ordinary locals.
  static std::latch isReading(1), mayGoOn(1);
  struct SlowRegion : LMJsonRegion {
    using LMJsonRegion::LMJsonRegion;
    void ReadFrom(const StreamPtr& s) override {
      isReading.count_down();
      mayGoOn.wait();
      LMJsonRegion::ReadFrom(s);
    }
  };
  struct Provider : FileBasedRegionProvider {
    std::shared_ptr<IFileBasedRegion> CreateRegion(const Text& key) override {
      return std::make_shared<SlowRegion>(key, shared_from_this());
    }
  };
  Write("slow.kmsf", R"({"k":1})");
  Save::SetInstance(std::shared_ptr<Save::IRegionProvider>(std::make_shared<Provider>()));
  auto warm = Save::Provider()->WarmRegionAsync("slow");
  isReading.wait();
  // A worker is held inside ReadFrom for slow now, so this hangs if reading one region blocks the
  // rest. new has no file to read and doesn't meet the latch.
  Region("new")->Set("k", 2);
  Forget(Save::Provider()->Save());
  EXPECT_EQ(Read("new.kmsf"), R"({"k":2})");
  // Must come before slow is opened here, since that waits for its reading.
  mayGoOn.count_down();
  EXPECT_EQ(Region("slow")->IntValue()["k"], 1);
  warm.Wait();
}
