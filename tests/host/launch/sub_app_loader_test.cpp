/*
 * Exercises the reading of a sub-app from a folder or from the app package, and the rejection of
 * one that cannot be used. The first test calls DoLoadSubApp on a folder directly, while the
 * others go through Load, which picks the place by id and takes the manager's view of what is
 * installed into account.
 */
#include "host/launch/bundle/bundle_sub_app_loader.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"
#include "host/subapps/sub_apps.h"

namespace App::Main {
namespace {

TEST_F(SubAppTest, AFolderIsASubAppOnceItHasEntries) {
  const struct {
    const char *entries, *first, *complaint;
  } cases[] = {
      {nullptr, nullptr, "Error: 在子包目录下无法找到entries.json"},
      {" ", nullptr, "Error: 无法读取子包目录下的entries.json"},
      {"{}", "", nullptr},
      {R"([null, {"resKey": "beach"}])", "beach", nullptr},
  };
  // The cases share this folder, and the first one needs entries.json to be absent, so it has to
  // stay first. Each later case overwrites the file.
  const Text folder = At("subapp/island");
  Files::CreateDirectories(folder);
  for (const auto& [entries, first, complaint] : cases) {
    if (entries) Put(folder + "/entries.json", entries);
    console.Take();
    const SubAppPtr island = BundleSubAppLoader::DoLoadSubApp("island", folder, SubAppLaunchMode::Single);
    if (complaint) EXPECT_THAT(console.Take(), Contains(complaint));
    ASSERT_EQ(island != nullptr, first != nullptr) << entries;
    if (!island) continue;
    const SubAppEntryDataPtr entry = island->GetEntry(nullptr);
    // A sub-app without entries still loads but has no entry, which stands here as "". In the last
    // case the null element is passed over and "beach" counts as the first.
    EXPECT_EQ(entry ? entry->resKey : "", first);
    EXPECT_TRUE(island->LaunchArgs()->Options->IsEmpty());
    EXPECT_EQ(island->VersionInfo()->ToString(), "0.0.0 (0)");
  }
  EXPECT_FALSE(BundleSubAppLoader().Load("../island", SubAppLaunchMode::Single));
}

struct InstalledSubAppTest : SubAppTest {
  InstalledSubAppTest() : SubAppTest({{"assets/corla.cfg", "[app]\n"}, {"assets/subapp/shipped/entries.json", "[]"}}) {
    // The manager is initialised before the constructor body runs, so it exists by the time this
    // callback needs it.
    SubAppSystem::Configure([&](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppManager(shell, manager); });
  }
  std::shared_ptr<BundleSubAppManager> manager = std::make_shared<BundleSubAppManager>();
};

TEST_F(InstalledSubAppTest, AShippedOneIsReadFromThePackageWhileItsFolderIsIncomplete) {
  // The folder gets a downloaded segment and its marker but no entries.json, so it must not hide
  // the copy in the package.
  Put(At("subapp/shipped/res#segment_bonus/bonus.bundle"), "all that was downloaded");
  Put(At("subapp/shipped/.integrity_bonus"));
  const SubAppPtr shipped = BundleSubAppLoader().Load("shipped", SubAppLaunchMode::Single);
  ASSERT_TRUE(shipped);
  EXPECT_EQ(shipped->LaunchArgs()->ResourceRoot, InPackage("subapp/shipped"));
}

TEST_F(InstalledSubAppTest, ASpoiltOneIsDownloadedAgain) {
  const Text folder = At("subapp/island");
  PutSubApp(folder);
  Put(folder + "/entries.json", "[]");
  EXPECT_TRUE(BundleSubAppLoader().Load("island", SubAppLaunchMode::Single));
  // The same folder loaded a moment ago, so the refusal below comes from these 100 zero bytes
  // alone.
  Put(folder + "/res/scenes.bundle", std::string(100, '\0'));
  EXPECT_FALSE(BundleSubAppLoader().Load("island", SubAppLaunchMode::Single));
  EXPECT_FALSE(manager->IsInstalled("island"));
}

}  // namespace
}  // namespace App::Main
