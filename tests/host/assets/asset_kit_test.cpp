/*
 * Tests the resource managers of AssetKit from the catalog to the open bundle. A catalog tells
 * which bundle holds a name, a manager hands out handles for loaded assets, and bundles are
 * expected to close once the handles that use them are released. Tests therefore often end by
 * looking at `OpenBundles`, and read `Complaints` for what was logged. Managers are kept by name
 * and catalogs are shared, so the order of loading, disposing and removing matters throughout.
 */
#include "host/assets/asset_kit.h"

#include "host/assets/asset_kit_res_manager.h"
#include "host/assets/game.h"
#include "host/assets/sub_app_catalogs.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace Lumora::Nimbra::Assets {
namespace {

using enum Res::ReleasePolicy;
constexpr const char* kMap = "notes/map.txt";

struct AssetKitTest : GameTest {
  AssetKitTest() { LoadCatalog(); }
  ~AssetKitTest() override {
    // Managers live on under their names, so both names used here are disposed of; a handle from
    // one test would otherwise be found by the next.
    for (const char* name : {"App", "Other"}) Res::DisposeManager(Text(name));
  }
  static Res::IResourceManagerPtr Manager(const Text& name = "App") { return Res::GetManager(name); }
  /// Its text, or "none".
  static std::string TextOf(const Res::IResPtr& asset) {
    return asset->IsLoaded() ? asset->Result().As<Ref<TextAsset>>()->GetText().String() : "none";
  }
  /// A folder with a catalog of one text, for the game `id`.
  Text PutText(const Text& id, const Text& name, const Text& key, const Text& text) const {
    const Text place = At("subapp/" + name);
    Files::CreateDirectories(place);
    MakeArchive(fmt::format("{}/{}.bundle", place, name), {{key, text}});
    // In the path, the id between # signs stands for the game's folder, which callers pass along
    // when they load this catalog. `name` serves for the folder and the bundle, so several
    // catalogs of one game can lie side by side.
    Put(place + "/catalog.json",
        fmt::format(R"({{"id": "{0}", "bundles": {{"{0}.bundle": {{"path": "#{1}#/{0}.bundle"}}}},
            "assets": {{"{2}": {{"bundle": "{0}.bundle", "types": ["Engine.TextAsset"]}}}}}})",
                    name, id, key));
    return place;
  }
  /// Another game, which has one text.
  void StartMoon(const Text& key, const Text& text) const {
    ContentCatalogs::StartUp("moon");
    CatalogKit::StartUp();
    const Text moon = PutText("moon", "moon", key, text);
    Await(CatalogKit::LoadCatalogAsync(moon + "/catalog.json", "moon", {moon}));
  }
  // Changing the active scene is what releases assets with the policy `OnSceneChange`.
  static void Enter(const Text& scene) { Engine::Scene::SetActive(Engine::Scene::Create(scene, scene)); }
  static void SetLogLevel(Log::LogLevel level) { Log::GetLogger("AssetKit")->SetLogLevel(level); }
};

TEST_F(AssetKitTest, WhoeverAsksForALoadedAssetGetsTheSameHandle) {
  const auto first = Manager()->Load<TextAsset>(kMap), second = Await(Manager()->LoadAsync<TextAsset>(kMap));
  EXPECT_EQ(first, second);
  EXPECT_EQ(TextOf(first), "Two steps north");
  EXPECT_EQ(first->AssetName(), kMap);
  // A loaded asset needs no waiting: the task is already complete when it is returned.
  EXPECT_TRUE(Manager()->LoadAsync<TextAsset>(kMap).IsCompleted());
  EXPECT_EQ(OpenBundles().size(), 2u);

  // Each manager has handles of its own, even for the same asset.
  const auto other = Manager("Other")->Load<TextAsset>(kMap);
  EXPECT_NE(other, first);
  // `first` and `second` are one handle without a count of its users, so disposing of it through
  // one name ends it for the other. The handle of the other manager isn't touched.
  second->Dispose();
  EXPECT_FALSE(first->IsLoaded());
  EXPECT_FALSE(first->Result());
  EXPECT_TRUE(other->IsLoaded());
  // Disposing a second time does nothing; in particular it must not release the bundle that the
  // other manager still uses.
  first->Dispose();
  Manager("Other")->Unload(other);
  EXPECT_THAT(OpenBundles(), IsEmpty());
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>(kMap)), "Two steps north");
}

TEST_F(AssetKitTest, LoadsAtOneTimeShareTheirWorkAndLeaveNothingBehind) {
  const auto first = Manager()->LoadAsync<TextAsset>(kMap), second = Manager()->LoadAsync<TextAsset>(kMap);
  EXPECT_FALSE(first.IsCompleted());
  // A blocking load arrives while two asynchronous ones are under way. It has to finish at once,
  // and they must then end with its handle instead of loading again.
  const auto blocking = Manager()->Load<TextAsset>(kMap);
  EXPECT_TRUE(blocking->IsLoaded());
  EXPECT_EQ(Await(first), blocking);
  EXPECT_EQ(Await(second), blocking);
  EXPECT_EQ(TextOf(blocking), "Two steps north");
  // One `Dispose` has to be enough. If either asynchronous load had kept a hold of its own on the
  // bundles, they would stay open.
  blocking->Dispose();
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(AssetKitTest, AnUnloadedLoadGivesNothingAndDoesntHarmTheNext) {
  // The warning expected below has to be let through by the logger.
  SetLogLevel(Log::LogLevel::Warning);
  const auto first = Manager()->LoadAsync<TextAsset>(kMap);
  // The first load is still running when it is released. Its result has to be thrown away on
  // arrival, while the second load, started afterwards for the same name, must complete normally
  // and not be mistaken for the first.
  Manager()->UnloadAll(OnSceneChange);
  const auto second = Manager()->LoadAsync<TextAsset>(kMap);
  EXPECT_EQ(TextOf(Await(first)), "none");
  EXPECT_EQ(TextOf(Await(second)), "Two steps north");
  EXPECT_THAT(
      Complaints(), ElementsAre("Warning: AssetKit: [LoadAssetAsync] 异步记录中未找到，直接释放： notes/map.txt"));
  Manager()->Unload(kMap);
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(AssetKitTest, ASceneTakesItsAssetsAlongUnlessTheyAreToStay) {
  Enter("meadow");
  const auto manager = Manager();
  const auto map = manager->Load<TextAsset>(kMap);
  const auto kept = manager->Load<TextAsset>("en_title.txt");
  // Asking with `Manual` lifts an asset that was loaded for the scene only, and asking with
  // `OnSceneChange` afterwards doesn't lower it again. So `kept` outlives the change of scene and
  // `map` doesn't.
  EXPECT_EQ(manager->Load<TextAsset>("en_title.txt", Manual), kept);
  EXPECT_EQ(manager->Load<TextAsset>("en_title.txt", OnSceneChange), kept);
  // This load begins in the meadow and ends in the cave, so it belongs to a scene that is gone and
  // comes back unloaded.
  const auto late = manager->LoadAsync<TextAsset>("en_help.txt");
  Enter("cave");
  EXPECT_FALSE(map->IsLoaded());
  EXPECT_TRUE(kept->IsLoaded());
  EXPECT_FALSE(Await(late)->IsLoaded());

  const auto here = manager->Load<TextAsset>(kMap);
  // `UnloadAll` releases just the assets with the given policy: `here` was loaded with the default
  // one and stays until the next call.
  manager->UnloadAll(Manual);
  EXPECT_FALSE(kept->IsLoaded());
  EXPECT_TRUE(here->IsLoaded());
  manager->UnloadAll(OnSceneChange);
  EXPECT_FALSE(here->IsLoaded());
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(AssetKitTest, ANameMeansTheAssetOfTheGameThatRuns) {
  // `Manual` keeps both handles out of reach of scene changes, so that only the change of game can
  // matter.
  const auto map = Manager()->Load<TextAsset>(kMap, Manual), title = Manager()->Load<TextAsset>("en_title.txt", Manual);
  StartMoon(kMap, "Into the crater");
  // The manager already holds a handle under this very name, but it belongs to the island's asset.
  // The name now leads to the moon's text, so a new handle is due. The title, which the moon
  // doesn't have, still gives the old one.
  const auto own = Manager()->Load<TextAsset>(kMap);
  EXPECT_EQ(TextOf(own), "Into the crater");
  EXPECT_EQ(TextOf(map), "Two steps north");
  EXPECT_EQ(Manager()->Load<TextAsset>("en_title.txt"), title);
  // Two handles share a name here, so releasing one must be done by asset and not by name, or
  // `own` would go too.
  map->Dispose();
  EXPECT_FALSE(map->IsLoaded());
  EXPECT_TRUE(own->IsLoaded());
}

TEST_F(AssetKitTest, ALaterCatalogReplacesAndAddsAssetsOfTheGame) {
  for (const char* key : {kMap, "levels.asset"}) {
    // The length of the key makes the folder names differ, "news13" and "news12", so the second
    // bundle doesn't overwrite the first.
    const Text news = PutText("island", fmt::format("news{}", strlen(key)), key, "Three steps north");
    EXPECT_TRUE(Await(CatalogKit::LoadSubCatalogAsync(news + "/catalog.json", "island", key, {news})));
    EXPECT_TRUE(Manager()->HasAsset<TextAsset>(key));
  }
  // The second catalog must not undo what the first one replaced.
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>(kMap)), "Three steps north");
}

TEST_F(AssetKitTest, WhatCantBeLoadedSaysSo) {
  const auto manager = Manager();
  const auto unknown = manager->Load<TextAsset>("notes/other.txt");
  // An unknown name is no exception: the caller gets an unloaded handle and the log gets one
  // error.
  EXPECT_FALSE(unknown->IsLoaded());
  EXPECT_FALSE(unknown->Exception());
  EXPECT_THAT(Complaints(), ElementsAre("Error: AssetKit: [LoadAsset] 无效的Key： notes/other.txt"));
  EXPECT_FALSE(Await(manager->LoadAsync<SceneObject>(kMap))->IsLoaded()) << "it is recorded as a text";
  // Blank and null names are errors of the caller and come back with an exception inside the
  // handle.
  for (const auto& blank : {manager->Load<TextAsset>(" "), Await(manager->LoadAsync<TextAsset>(nullptr))}) {
    EXPECT_THAT(blank->Exception()->Message().String(), HasSubstr("abPath"));
  }
  // 7 is no value of the enum, and this is thrown at once instead of being put into a handle.
  EXPECT_THROW(manager->Load<TextAsset>(kMap, static_cast<Res::ReleasePolicy>(7)), NotSupportedException);

  // "$title.txt" is a key for several languages and counts as present if one of them is there.
  // "notes" is only the beginning of a name and doesn't count.
  const std::pair<const char*, bool> present[] = {{kMap, true}, {"$title.txt", true}, {"notes", false}, {"", false}};
  for (const auto& [key, expected] : present) {
    EXPECT_EQ(manager->HasAsset<TextAsset>(key), expected) << key;
    EXPECT_EQ(Await(manager->HasAssetAsync<TextAsset>(key)), expected) << key;
    EXPECT_EQ(manager->HasAsset(key), expected) << key;
    EXPECT_FALSE(manager->HasAsset<SceneObject>(key)) << key;
  }
}

TEST_F(AssetKitTest, AMissingOrDamagedBundleCostsOnlyItsAssets) {
  const std::string whole = Content(folder + "/game.bundle");
  // The empty text stands for a bundle that is gone, the half one for a file cut off in the
  // middle.
  for (const std::string& content : {std::string(), whole.substr(0, whole.size() / 2)}) {
    Frame::Step(0.02f);
    if (content.empty()) Files::DeleteFile(folder + "/game.bundle");
    else Put(folder + "/game.bundle", content);
    EXPECT_FALSE(Manager()->Load<TextAsset>(kMap)->IsLoaded());
    EXPECT_FALSE(Await(Manager()->LoadAsync<TextAsset>(kMap))->IsLoaded());
    EXPECT_FALSE(Manager()->LoadScene("scenes/beach.scene")->IsLoaded());
    EXPECT_THAT(Complaints(), Contains(HasSubstr("加载notes/map.txt失败  AB路径：notes/map.txt  异常日志：")));
    // This text lies in another bundle and has to load although the game's bundle can't be opened.
    EXPECT_EQ(TextOf(Manager()->Load<TextAsset>("en_title.txt")), "Island");
    Manager()->UnloadAll(OnSceneChange);
    EXPECT_THAT(OpenBundles(), IsEmpty());
  }
  // With the file restored, the same manager must succeed, so a failure may not be remembered.
  Put(folder + "/game.bundle", whole);
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>(kMap)), "Two steps north");
}

TEST_F(AssetKitTest, KeysStandForTheBestLanguageThatThereIs) {
  struct Case {
    const char* language;
    std::vector<const char*> title, help;  // the candidates
    const char* loaded;
    std::vector<const char*> afterwards;  // those of another title, once one has been loaded
  };
  // The island has titles in English, French and German but no French help. The device's language
  // comes first if it exists, then the others in a fixed order, so "zh" starts with English. "fr"
  // finds its title, but its help starts with English.
  const Case cases[] = {
      {"fr",
       {"fr_title.txt", "en_title.txt", "de_title.txt"},
       {"en_help.txt", "de_help.txt"},
       "Île",
       {"fr_title.txt", "en_title.txt", "de_title.txt"}},
      {"zh",
       {"en_title.txt", "fr_title.txt", "de_title.txt"},
       {"en_help.txt", "fr_help.txt", "de_help.txt"},
       "Island",
       {"en_title.txt"}},
      {"en",
       {"en_title.txt", "fr_title.txt", "de_title.txt"},
       {"en_help.txt", "fr_help.txt", "de_help.txt"},
       "Island",
       {"en_title.txt", "fr_title.txt", "de_title.txt"}}};
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.language);
    device->language = expected.language;
    LanguageCandidates candidates;
    EXPECT_THAT(candidates.FormatBundleName("$title.txt"), testing::ElementsAreArray(expected.title));
    EXPECT_THAT(candidates.FormatBundleName("title.txt"), ElementsAre("title.txt"));
    // Each $ in a key is replaced, also the one between brackets: for "fr" this gives
    // "fr_title.txt[fr_a]". The first three characters of the expected title are the language
    // prefix.
    EXPECT_EQ(candidates.FormatBundleName("$title.txt[$a]").front(),
              fmt::format("{0}title.txt[{0}a]", std::string(expected.title.front(), 3)));
    // Tells the candidates which file was loaded. On a "zh" device that was a substitute, and from
    // then on only English is offered, so texts don't mix languages. Where the device's own
    // language was found, the full list stays.
    candidates.SeekBackLanguage("$title.txt", expected.title.front());
    EXPECT_THAT(candidates.FormatBundleName("$title.txt"), testing::ElementsAreArray(expected.afterwards));

    const auto manager = std::make_shared<AssetKitResManager>("book");
    EXPECT_EQ(TextOf(static_cast<Res::IResourceManager&>(*manager).Load<TextAsset>("$title.txt")), expected.loaded);
    manager->Dispose();
  }
  // The languages come from the catalogs, so once the island's is removed there is nothing to
  // offer.
  CatalogKit::RemoveCatalog("island");
  EXPECT_THAT(LanguageCandidates().FormatBundleName("$title.txt"), IsEmpty());
}

TEST_F(AssetKitTest, TheNextGameMayHaveOtherLanguages) {
  device->language = "pl";
  // Polish doesn't exist on the island, so English is chosen as a substitute. That choice must not
  // outlast the game: the moon has only a Chinese title, and holding on to English would find
  // nothing.
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>("$title.txt")), "Island");
  CatalogKit::RemoveCatalog("island");
  StartMoon("zh_title.txt", "月亮");
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>("$title.txt")), "月亮");
}

TEST_F(AssetKitTest, ADisposedManagerFindsNothing) {
  const auto manager = Manager();
  const auto map = manager->Load<TextAsset>(kMap);
  Res::DisposeManager(manager);
  // From here on `manager` is a pointer to an object that has been shut down but still exists.
  // Calls on it have to answer with false or an unloaded handle and must not throw or open a
  // bundle.
  EXPECT_TRUE(manager->Disposed());
  EXPECT_FALSE(map->IsLoaded());
  EXPECT_FALSE(manager->HasAsset<TextAsset>(kMap));
  EXPECT_THAT(Complaints(), ElementsAre("Error: AssetKit: The resource manager App has been disposed."));
  EXPECT_FALSE(manager->Load<TextAsset>(kMap)->IsLoaded());
  EXPECT_FALSE(Await(manager->LoadAsync<TextAsset>(kMap))->IsLoaded());
  EXPECT_FALSE(manager->LoadScene("scenes/beach.scene")->IsLoaded());
  EXPECT_FALSE(Await(manager->PreloadBundlesAsync({})));
  manager->UnloadAll(Manual);
  // The manager was disposed of above, so this checks that a second time does no harm.
  manager->Dispose();
  EXPECT_THAT(OpenBundles(), IsEmpty());
}

TEST_F(AssetKitTest, ScenesBelongToWhoeverLoadsThem) {
  // The second argument decides whether the scene is activated on loading. The cave below passes
  // false and therefore has no objects until `ActivateAsync` is done.
  const auto beach = Manager()->LoadScene("scenes/beach.scene", true, true);
  ASSERT_TRUE(beach->IsLoaded());
  const auto scene = beach->Result().As<Ref<Engine::Scene>>();
  EXPECT_EQ(scene->Roots().front()->Name(), "Palm");
  EXPECT_EQ(beach->AssetName(), "scenes/beach.scene");

  const auto cave = Await(Manager()->LoadSceneAsync("scenes/cave.scene", false, true));
  const auto waiting = cave->Result().As<Ref<Engine::Scene>>();
  EXPECT_TRUE(waiting->Roots().empty());
  Await(cave->ActivateAsync());
  EXPECT_EQ(waiting->Roots().front()->Name(), "Bat");

  // Neither call closes a scene, even one loaded through this manager. Only disposing of its
  // handle does.
  Manager()->Unload(beach);
  Manager()->UnloadAll(OnSceneChange);
  EXPECT_TRUE(scene);
  for (const auto& loaded : {beach, cave}) loaded->Dispose();
  // Gives the scenes a chance to finish closing, as they may still exist when `Dispose` returns.
  Await(Delay(0));
  EXPECT_FALSE(scene);
  EXPECT_FALSE(waiting);
  EXPECT_THAT(OpenBundles(), IsEmpty());

  const auto missing = Await(Manager()->LoadSceneAsync("scenes/moon.scene"));
  // A scene that couldn't be loaded still has a usable handle: activating it does nothing and its
  // result stays empty.
  missing->Activate();
  Await(missing->ActivateAsync());
  EXPECT_FALSE(missing->Result());
}

TEST_F(AssetKitTest, ASingleSceneEndsTheAssetsOfTheOneBefore) {
  const auto first = Await(Manager()->LoadSceneAsync("scenes/beach.scene"));
  const auto map = Manager()->Load<TextAsset>(kMap);
  // Without the additional arguments a scene takes the place of the active one. That is a change
  // of scene, so `map`, loaded with the default policy, is released.
  const auto second = Await(Manager()->LoadSceneAsync("scenes/cave.scene"));
  EXPECT_EQ(Engine::Scene::Active()->Name(), "cave");
  EXPECT_FALSE(map->IsLoaded());
  for (const auto& loaded : {first, second}) loaded->Dispose();
}

TEST_F(AssetKitTest, PreloadedBundlesStayOpenAsLongAsTheirManager) {
  const auto bundles = CatalogKit::GetAssetBundleLocations("island", nullptr);
  // Nothing to preload counts as failure, not as success.
  EXPECT_FALSE(Manager()->PreloadBundles({}));
  EXPECT_TRUE(Manager()->PreloadBundles(bundles));
  EXPECT_TRUE(Await(Manager()->PreloadBundlesAsync(bundles)));
  // Preloaded bundles have no asset handle and no policy, so `UnloadAll` leaves them open. They
  // close when the manager is disposed of.
  Manager()->UnloadAll(Manual);
  EXPECT_EQ(OpenBundles().size(), 2u);
  Res::DisposeManager("App");
  EXPECT_THAT(OpenBundles(), IsEmpty());
  Files::DeleteFile(folder + "/common.bundle");
  // One bundle that can't be opened makes the whole call fail, though the other is there.
  EXPECT_FALSE(Manager()->PreloadBundles(bundles));
}

TEST_F(AssetKitTest, OnlyWhatDevicesFetchApartIsMissingWithoutAnError) {
  // `content` is null where the file shouldn't exist. Folders starting with "res#segment_" or
  // "res#lang_" are fetched separately, so their absence is normal. A damaged file there is a
  // fault, and so is an absent one in plain "res".
  const struct {
    const char *bundle, *content;
    bool isFault;
  } cases[] = {
      {"res#segment_bonus/a.bundle", nullptr, false},
      {"res#lang_fr/a.bundle", nullptr, false},
      {"res#lang_fr/a.bundle", "damaged", true},
      {"res/a.bundle", nullptr, true},
  };
  for (const auto& c : cases) {
    const Text moon = At("subapp/moon"), file = fmt::format("{}/{}", moon, c.bundle);
    Files::CreateParent(file);
    if (c.content) Put(file, c.content);
    Put(moon + "/catalog.json", fmt::format(R"({{"id": "moon", "bundles": {{"a": {{"path": "#moon#/{}"}}}},
                        "assets": {{"a.txt": {{"bundle": "a", "types": ["Engine.TextAsset"]}}}}}})",
                                            c.bundle));
    Await(CatalogKit::LoadCatalogAsync(moon + "/catalog.json", "moon", {moon}));
    // Drops what loading the catalog has logged, so that the search below sees only messages of
    // the load.
    console.Take();
    EXPECT_EQ(TextOf(Await(Manager()->LoadAsync<TextAsset>("a.txt"))), "none");
    const auto isFault = Contains(testing::StartsWith(fmt::format("Error: The bundle {} can't be opened", file)));
    // `testing::Value` gives the match as a bool, so the error is required in the fault cases and
    // forbidden in the others.
    EXPECT_EQ(testing::Value(console.Take(), isFault), c.isFault) << c.bundle;
    CatalogKit::RemoveCatalog("moon");
  }
}

/// The same game inside the app package.
struct PackagedGameTest : AssetKitTest {
  PackagedGameTest() {
    // The base class has already loaded the island from its folder. That catalog has to go first,
    // and the files must be read into the package before the folder is deleted, or there would be
    // nothing to install.
    CatalogKit::RemoveCatalog("island");
    Text catalog = Content(folder + "/catalog.json");
    app.Install("base.apk", {{"assets/subapp/island/catalog.json", catalog},
                             {"assets/subapp/island/game.bundle", Content(folder + "/game.bundle")},
                             {"assets/subapp/island/common.bundle", Content(folder + "/common.bundle")}});
    Files::DeleteTree(folder);
    LoadCatalog(InPackage("subapp/island"));
  }
  static Text Cached(std::string_view name) { return At(fmt::format("abcache/subapp/island/{}", name)); }
};

TEST_F(PackagedGameTest, BundlesOfTheAppPackageAreCopiedOnce) {
  SetLogLevel(Log::LogLevel::Info);
  console.Take();
  // Two managers ask for the same asset at once, and each load needs two bundles. Two copies in
  // the log, and not four, show that the managers share the work.
  const std::vector<Task<Res::IResPtr>> loads{
      Manager()->LoadAsync<TextAsset>(kMap), Manager("Other")->LoadAsync<TextAsset>(kMap)};
  for (const auto& load : loads) EXPECT_EQ(TextOf(Await(load)), "Two steps north");
  EXPECT_TRUE(Files::FileExists(Cached("game.bundle")));
  EXPECT_TRUE(Files::FileExists(Cached("common.bundle")));
  const auto lines = console.Take();
  EXPECT_EQ(
      std::ranges::count_if(lines, [](const auto& line) { return line.find("] CopyAsync file") != line.npos; }), 2);

  Files::DeleteTree(At("abcache"));
  // Copying ahead of use has to fill the cache again after it was deleted, even though the bundles
  // are still in use.
  Await(Manager()->CopyBundlesToCachingAsync(CatalogKit::GetAssetBundleLocations("island", nullptr)));
  EXPECT_TRUE(Files::FileExists(Cached("common.bundle")));
  Files::DeleteTree(At("abcache"));
  // Both managers must let go before the bundle closes. With the cache gone too, the blocking load
  // has to start from the package again.
  Manager("Other")->Unload(kMap);
  Manager()->Unload(kMap);
  EXPECT_EQ(TextOf(Manager()->Load<TextAsset>(kMap)), "Two steps north");
}

TEST_F(PackagedGameTest, ASegmentThatWasDownloadedIsNewerThanThePackages) {
  const Text name = "res#segment_bonus/bonus.bundle", map = "segments/bonus/map.txt", shipped = At("shipped.bundle");
  MakeArchive(shipped, {{map, "shipped"}});
  app.Install("base.apk", {{"assets/subapp/island/catalog.json",
                            fmt::format(R"({{"id": "island", "bundles": {{"{0}": {{"path": "#island#/{0}"}}}},
                                "assets": {{"{1}": {{"bundle": "{0}", "types": ["Engine.TextAsset"]}}}}}})",
                                        name, map)},
                           {"assets/subapp/island/" + name.String(), Content(shipped)}});
  // Loads the island's catalog and the text anew, as the choice between package and download is
  // made along this way. The handle is disposed of so that the next call can't be answered by a
  // bundle that is still open.
  const auto bonus = [&] {
    CatalogKit::RemoveCatalog("island");
    const SubAppPlaces places = SubAppPlaces::Of("island");
    Await(SubAppCatalogs().Load(places.whole + "/catalog.json", "island", places.whole));
    const auto loaded = Manager()->Load<TextAsset>(map);
    const std::string text = TextOf(loaded);
    loaded->Dispose();
    Frame::Step(0.02f);
    return text;
  };
  EXPECT_EQ(bonus(), "shipped");
  Files::CreateDirectories(folder + "/res#segment_bonus");
  MakeArchive(folder + "/" + name, {{map, "downloaded"}});
  EXPECT_EQ(bonus(), "shipped") << "It isn't whole yet.";
  // This file marks the downloaded segment as complete. Without it the shipped bundle is
  // preferred, so a download that was broken off isn't used; once the folder is deleted, the
  // shipped one serves again.
  SubAppManageUtil::WriteIntegrityFile(folder, "bonus");
  EXPECT_EQ(bonus(), "downloaded");
  Files::DeleteTree(folder);
  EXPECT_EQ(bonus(), "shipped");
}

TEST_F(PackagedGameTest, NoCatalogMakesCopiesElsewhere) {
  const auto bundle = std::make_shared<ResourceLocation>();
  // The path climbs out of the package with "..". It has to be refused with a message before
  // anything is copied, and preloading the same location must fail too.
  bundle->internalId = InPackage("../../stolen.bundle");
  Await(Manager()->CopyBundlesToCachingAsync({bundle}));
  EXPECT_THAT(Complaints(), Contains(HasSubstr("leads out of the package")));
  EXPECT_FALSE(Manager()->PreloadBundles({bundle}));
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
