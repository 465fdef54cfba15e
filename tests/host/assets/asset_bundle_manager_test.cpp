/*
 * Tests the static `AssetBundleManager` on small archives written for each test. `Init` reads the
 * manifest of a folder, and after that `LoadAssetAsync` opens a bundle together with those the
 * manifest says it needs. Since the manager's state is static, the fixture clears it when a test
 * ends; otherwise open bundles would reach the next one.
 */
#include "host/assets/asset_bundle_manager.h"

#include "host/assets/game.h"

namespace Lumora::Nimbra::Assets {
namespace {

using Manager = AssetBundleManager;

struct AssetBundleManagerTest : GameTest {
  AssetBundleManagerTest() {
    // "papers" is needed by "maps" directly and again through "inks", so a dependency is met twice
    // on the way.
    MakeArchive(folder + "/AssetBundles", {{"AssetBundleManifest.asset", R"({"type": "BundleManifest", "bundles":
        {"maps": ["inks", "papers"], "inks": ["papers"], "papers": []}})"}});
    MakeArchive(folder + "/maps", {{"north.txt", "Two steps"}});
    for (const char* name : {"/inks", "/papers"}) MakeArchive(folder + name, {{"empty.txt", ""}});
  }
  ~AssetBundleManagerTest() override { Manager::Cleanup(); }
  static std::shared_ptr<TextAsset> Load(const Text& name, const Text& group) {
    return Await(Manager::LoadAssetAsync<TextAsset>(name, group));
  }
};

TEST_F(AssetBundleManagerTest, WithoutAManifestNothingLoads) {
  Await(Manager::Init(At("nowhere")));
  EXPECT_THAT(console.Take(), Contains("Info: Failed to load AssetBundle!"));
  EXPECT_THROW(Load("north", "maps"), InvalidOperationException);
}

TEST_F(AssetBundleManagerTest, ABundleOpensAfterWhatItNeedsAndStaysOpen) {
  Await(Manager::Init(folder));
  // Drops the messages of `Init`, so that those collected below come from the loads.
  console.Take();
  // Both loads are started before either is awaited, so they compete for the same bundles.
  const auto both = {
      Manager::LoadAssetAsync<TextAsset>("north.txt", "maps"), Manager::LoadAssetAsync<TextAsset>("north.txt", "maps")};
  for (const auto& task : both) EXPECT_EQ(Await(task)->GetText(), "Two steps");
  std::vector<std::string> needed = console.Take();
  std::erase_if(needed, [](const auto& line) { return !line.starts_with("Info: load Dep"); });
  EXPECT_THAT(needed, testing::IsSupersetOf({"Info: load Dependencies: inks", "Info: load Dependencies: papers"}));
  // The bundle with the manifest stays open as well.
  EXPECT_THAT(OpenBundles(), testing::UnorderedElementsAre("AssetBundles", "inks", "maps", "papers"));
  // An unknown asset, an unknown bundle and an empty name give null, whereas a manager without a
  // manifest throws.
  EXPECT_FALSE(Load("south", "maps"));
  EXPECT_FALSE(Load("north", "moons"));
  EXPECT_FALSE(Load("", "maps"));

  const auto map = Load("north", "maps");
  // With `false` the bundle closes and its loaded assets live on. The second call finds no open
  // bundle any more, so its `true` can't destroy `map`. A later load then makes a new object.
  Manager::Unload("maps", false);
  Manager::Unload("maps", true);
  EXPECT_EQ(map->GetText(), "Two steps");
  EXPECT_EQ(OpenBundles().size(), 3u);
  const auto again = Load("north", "maps");
  EXPECT_NE(again, map);
  Manager::Cleanup();
  EXPECT_TRUE(again->IsDestroyed());
  EXPECT_THAT(OpenBundles(), IsEmpty());
  EXPECT_THROW(Load("north", "maps"), InvalidOperationException);
}

TEST_F(AssetBundleManagerTest, AnotherFolderHasOtherBundles) {
  const Text other = At("subapp/moon");
  Files::CreateDirectories(other);
  MakeArchive(other + "/AssetBundles", {{"AssetBundleManifest.asset", R"({"type": "BundleManifest", "bundles": {}})"}});
  MakeArchive(other + "/maps", {{"north.txt", "Three jumps"}});
  // The same bundle and asset names exist in both folders, so a bundle left over from the first
  // would show by its text. The last case repeats `Init` for the folder already in use.
  const std::pair<Text, const char*> cases[] = {{folder, "Two steps"}, {other, "Three jumps"}, {other, "Three jumps"}};
  for (const auto& [place, text] : cases) {
    Await(Manager::Init(place));
    EXPECT_EQ(Load("north", "maps")->GetText(), text);
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
