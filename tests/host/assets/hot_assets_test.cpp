/*
 * Runs the guest class Island, compiled from Island.cs, and compares what it prints, so assets are
 * checked as the code of a game sees them. Play() calls a method by name, waits for its task if it
 * returns one and hands back the text. Several tests then look at the open bundles, where an empty
 * list shows that the guest's assets were released.
 */
#include "engine/hot/guest.h"
#include "host/assets/game.h"

namespace Lumora::Nimbra::Assets {
namespace {

/// The game's own code, as an author writes it.
struct HotAssetsTest : GameTest {
  HotAssetsTest() { LoadCatalog(); }
  // The guest is a member, so it is still alive while its manager is disposed here.
  ~HotAssetsTest() override { Res::DisposeManager("Island"); }

  std::string Play(std::string_view method, std::vector<Value> arguments = {}) {
    const Value result = guest.Call("Island", method, std::move(arguments));
    if (result.Is<Task<>>()) Await(result.As<Task<>>());
    // Read only after the task has ended, and emptied so that the next call starts afresh.
    return std::exchange(guest.printed, "");
  }

  static const std::string& CompileIsland() {
    // A static local, so the source is compiled once for all tests of the process.
    static const std::string assembly = CompileGuestFiles("tests/host/assets/Island.cs");
    return assembly;
  }

  Guest guest{CompileIsland()};
};

TEST_F(HotAssetsTest, AnAssetComesAsWhatItWasAskedFor) {
  EXPECT_EQ(Play("Load"), "Two steps north; True; True False; False ; Two steps north; ");
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(HotAssetsTest, AKitGivesTypedHandlesToo) {
  EXPECT_EQ(Play("LoadWithAKit"), "Two steps north; True Manual; True False; ");
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(HotAssetsTest, DataAssetsHaveClassesOfTheGame) {
  EXPECT_EQ(Play("LoadLevels"), "Meadow Beach; True; True 20; False False; ");
}

TEST_F(HotAssetsTest, AGameThatStartsAgainGetsAssetsWithItsNewCode) {
  const auto manager = Res::GetManager("App");
  const auto levels = [&manager] { return manager->Load<DataAsset>("levels.asset", Res::ReleasePolicy::Manual); };
  EXPECT_EQ(guest.Call("Island", "NameFirst", {levels()->Result()}).As<Text>(), "Meadow");
  // Held across the restart on purpose: an asset from the first run must not get in the way of the
  // second.
  const auto kept = Res::GetManager("Island")->Load<DataAsset>("levels.asset", Res::ReleasePolicy::Manual);
  guest.Dispose();
  CatalogKit::RemoveCatalog("island");
  ContentCatalogs::StartUp("island");
  CatalogKit::StartUp();
  LoadCatalog();
  // A second guest has classes of its own. The asset loaded again must suit them and not those of
  // the disposed guest.
  Guest next(CompileIsland());
  EXPECT_EQ(next.Call("Island", "NameFirst", {levels()->Result()}).As<Text>(), "Meadow");
  Res::DisposeManager(manager);
}

TEST_F(HotAssetsTest, ASceneTakesItsAssetsAlong) {
  EXPECT_EQ(Play("Travel"), "beach True; cave False True; ");
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(HotAssetsTest, ReadsWhatThereIs) {
  // There is no Polish help, only "en_" and "de_", and the English text is the one that is read.
  device->language = "pl";
  EXPECT_EQ(Play("Read", {"$help.txt"}), "Dig; ");
  EXPECT_EQ(Play("Read", {"nothing.txt"}), "none; ");
  const std::string whole = Content(folder + "/game.bundle");
  // Half an archive must read as "none", just like the deleted one below, and not throw.
  Put(folder + "/game.bundle", whole.substr(0, whole.size() / 2));
  EXPECT_EQ(Play("Read", {"notes/map.txt"}), "none; ");
  Files::DeleteFile(folder + "/game.bundle");
  EXPECT_EQ(Play("Read", {"notes/map.txt"}), "none; ");
}

TEST_F(HotAssetsTest, ReadsFoldersWithoutACatalog) {
  MakeArchive(folder + "/AssetBundles",
              {{"AssetBundleManifest.asset", R"({"type": "BundleManifest", "bundles": {"notes": []}})"}});
  MakeArchive(folder + "/notes", {{"note.txt", "Hello"}});
  EXPECT_EQ(Play("ReadOld", {folder}), "Hello; ");
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
