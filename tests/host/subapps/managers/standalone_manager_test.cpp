/*
 * Checks the manager of an app that ships as a single product. The code name "game" stands for the
 * app-launch folder, which is read from the package, while its segments are downloaded to the
 * device. The master can be neither downloaded nor deleted as a whole.
 */
#include "host/subapps/installations.h"
#include "host/subapps/managers/standalone_sub_app_manager.h"

namespace App::Main {
namespace {

struct StandaloneManagerTest : InstallTest {
  StandaloneManagerTest()
      : InstallTest({{"assets/corla.cfg", "[app]\nproject_code = x\ncode_name = game\n"},
                     {"assets/app-launch/catalog.json", "{}"},
                     {"assets/subapp/extra/catalog.json", "{}"}}) {}
};

TEST_F(StandaloneManagerTest, OnlyTheMastersSegmentsComeFromTheServer) {
  const auto manager = std::make_shared<StandaloneSubAppManager>();
  SubAppDataService::SetCurrent(catalog);
  // The test hasn't written this marker itself; it has to be there once the manager exists.
  EXPECT_TRUE(Files::FileExists(At("app-launch/.integrity")));
  EXPECT_EQ(manager->GetSubAppResourceRoot("game"), InPackage("app-launch"));
  EXPECT_EQ(manager->GetResourceDownloadPath("game"), At("app-launch"));
  EXPECT_TRUE(manager->IsInstalled("game"));
  EXPECT_TRUE(manager->IsInstalled("extra"));
  EXPECT_FALSE(manager->IsInstalled("nowhere"));
  EXPECT_THROW(manager->Delete("game"), NotSupportedException);
  EXPECT_THAT([&] { manager->Download("game"); },
              testing::ThrowsMessage<NotSupportedException>(HasSubstr("单品不支持下载子包")));

  offered->SegmentResources = {server.Publish("/bonus.zip", "zh[s$bonus]", {{"res/bonus", "bonus"}})};
  catalog->byId.Set("game", offered);
  // An offer doesn't make the master outdated, but a segment that it lists and the device lacks
  // does count as an update. "extra" has no offer, so nothing is wanted for it.
  EXPECT_FALSE(manager->NeedsUpdateSync("game"));
  EXPECT_FALSE(manager->IsInstalled("game", "bonus"));
  EXPECT_TRUE(manager->NeedsUpdateSegmentSync("game", "bonus"));
  EXPECT_FALSE(manager->NeedsUpdateSegmentSync("extra", "bonus"));
  const auto download = manager->DownloadSegment("game", "bonus");
  EXPECT_TRUE(Becomes([&] { return download->IsDone(); }));
  EXPECT_EQ(download->Status(), Status::Success);
  EXPECT_TRUE(manager->IsInstalled("game", "bonus"));
  EXPECT_FALSE(manager->NeedsUpdateSegmentSync("game", "bonus"));
  // The segment lies in the device's folder although the root is the package's.
  EXPECT_EQ(Content(At("app-launch/res/bonus")), "bonus");
}

}  // namespace
}  // namespace App::Main
