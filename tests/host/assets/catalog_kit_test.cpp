/*
 * Exercises how the catalogs of a sub-app are loaded, searched and removed, against the small game
 * that GameTest writes to disk. The helpers turn a load into the id of its locator, with "none"
 * for a null one, so refused and successful loads are compared in the same way. The registries
 * behind the static calls keep their state between calls, so the order of the steps in a test is
 * part of what it checks. Log lines gather in the console until they are taken, which is why tests
 * take them next to the steps that cause them.
 */
#include "host/assets/catalog_kit.h"

#include "host/assets/asset_kit_starter.h"
#include "host/assets/game.h"
#include "host/assets/sub_app_catalogs.h"
#include "host/services/request/request.h"

namespace Lumora::Nimbra::Assets {
namespace {

struct CatalogKitTest : GameTest {
  static std::string IdOf(const ContentLocatorPtr& locator) { return locator ? locator->Id().String() : "none"; }
  // The folder is passed twice: as the place of catalog.json and as the one root against which
  // "#island#" in the bundle paths is resolved.
  std::string Load(const Text& id = "island") const {
    return IdOf(Await(CatalogKit::LoadCatalogAsync(folder + "/catalog.json", id, {folder})));
  }
  std::string LoadSub(const Text& file, const Text& identifier, const Text& root) const {
    return IdOf(Await(CatalogKit::LoadSubCatalogAsync(folder + "/" + file, "island", identifier, {root})));
  }
  // Doubled braces are fmt's escape for single ones. For "night" this writes night.catalog.json
  // with the id "night" and one bundle, "night.bundle" at "#island#/night.bundle". The bundle
  // itself isn't written, so such a catalog is good for listing but not for loading assets.
  void PutSub(const Text& identifier) const {
    Put(fmt::format("{}/{}.catalog.json", folder, identifier), fmt::format(R"({{"id": "{0}", "bundles":
        {{"{0}.bundle": {{"path": "#island#/{0}.bundle"}}}}, "assets": {{}}}})",
                                                                           identifier));
  }
  // A null identifier gives the bundles of the main catalog and the sub catalogs together; an
  // identifier narrows them to that sub catalog.
  static std::vector<std::string> Bundles(const Text& identifier = nullptr) {
    std::vector<std::string> names;
    for (const auto& found : CatalogKit::GetAssetBundleLocations("island", identifier)) {
      names.push_back(found->name.String());
    }
    return names;
  }
};

TEST_F(CatalogKitTest, ASubAppHasOneMainCatalogAndThenOthers) {
  PutSub("night");
  EXPECT_EQ(LoadSub("night.catalog.json", "night", folder), "none") << "the main catalog comes first";
  // Both loads start before either is awaited. The id goes to the first, and the second gives none
  // and a log line instead of a second locator.
  const Task<ContentLocatorPtr> first = CatalogKit::LoadCatalogAsync(folder + "/catalog.json", "island", {folder});
  const Task<ContentLocatorPtr> second = CatalogKit::LoadCatalogAsync(folder + "/catalog.json", "island", {folder});
  EXPECT_EQ(IdOf(Await(first)), "island");
  EXPECT_EQ(IdOf(Await(second)), "none");
  EXPECT_EQ(ContentCatalogs::Current()->Locators().size(), 1u);
  // The first line asks for the main catalog of island to be loaded first, the second reports a
  // repeated SubAppId. They come in the order of the calls that caused them.
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("请先加载子包island的主Catalog.  identifier: night"),
                                          HasSubstr("添加重复的SubAppId: island")));

  EXPECT_EQ(LoadSub("night.catalog.json", "night", folder), "night");
  EXPECT_EQ(LoadSub("night.catalog.json", "night", folder), "none");
  EXPECT_THAT(Bundles(), ElementsAre("game.bundle", "common.bundle", "night.bundle"));
  EXPECT_THAT(Bundles("night"), ElementsAre("night.bundle"));
  // "day" was not loaded, yet removing it succeeds, so true doesn't mean that something was there.
  // Only the empty identifier is refused here.
  EXPECT_TRUE(CatalogKit::RemoveSubCatalog("island", "day"));
  EXPECT_TRUE(CatalogKit::RemoveSubCatalog("island", "night"));
  EXPECT_FALSE(CatalogKit::RemoveSubCatalog("island", ""));
  EXPECT_THAT(Bundles("night"), IsEmpty());
  // Removal frees the identifier; without that, this load would be refused as a repeat, as above.
  EXPECT_EQ(LoadSub("night.catalog.json", "night", folder), "night");

  // The main catalog takes the night catalog, loaded again just before, along with it. Afterwards
  // the id is free for a new load.
  EXPECT_TRUE(CatalogKit::RemoveCatalog("island"));
  EXPECT_FALSE(CatalogKit::RemoveCatalog("island"));
  EXPECT_TRUE(ContentCatalogs::Current()->Locators().empty());
  EXPECT_EQ(Load(), "island");
}

TEST_F(CatalogKitTest, ACatalogThatCantBeLoadedLeavesNothingBehind) {
  EXPECT_FALSE(Await(CatalogKit::LoadCatalogAsync("", "island", {folder})));
  // An empty path gives a null locator, while a null list of roots throws.
  EXPECT_THROW(Await(CatalogKit::LoadCatalogAsync("x", "island", nullptr)), ArgumentException);
  // The first text isn't complete JSON; the second parses but has neither bundles nor assets. Both
  // must give none and exactly one line that names the file.
  for (const char* content : {"{", R"({"id": "island"})"}) {
    Put(folder + "/catalog.json", content);
    EXPECT_EQ(Load(), "none");
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("catalog.json")));
  }
  // With good files back, the same id must load. A failed attempt that kept the id would make this
  // one a repeat.
  PutGame(folder);
  EXPECT_EQ(Load(), "island");
}

TEST_F(CatalogKitTest, BundlesAreFoundInTheFirstFolderThatHasThem) {
  // The empty root and the folder without files come first, so a result below `folder` shows that
  // they were passed over.
  EXPECT_TRUE(Await(CatalogKit::LoadCatalogAsync(folder + "/catalog.json", "island", {"", At("none"), folder})));
  Put(folder + "/x#lang_in.bundle");
  // Resolves a hand-made location without going through a catalog entry. The BundleRequestOptions
  // in `data` are what marks it as a bundle.
  const auto resolve = [](const Text& id, bool isBundle = true, bool byRequest = false) {
    auto location = std::make_shared<ResourceLocation>();
    location->internalId = id;
    if (isBundle) {
      location->data = std::make_shared<BundleRequestOptions>(BundleRequestOptions{0, 0, byRequest});
    }
    return ContentCatalogs::Current()->IdOf(location).String();
  };
  const std::string root = folder.String();
  EXPECT_EQ(resolve("#island#/game.bundle"), root + "/game.bundle");
  EXPECT_EQ(resolve("#island#/missing.bundle"), root + "/missing.bundle") << "the last folder's";
  EXPECT_EQ(resolve("#island#/x#lang_id.bundle"), root + "/x#lang_in.bundle");
  // By request the path is used as a URL, where a bare "#" would begin the fragment, so it becomes
  // "%23".
  EXPECT_EQ(resolve("#island#/x#lang_id.bundle", true, true), root + "/x%23lang_in.bundle");
  // Ids come back unchanged when they name another sub-app, have an empty or unclosed marker, or
  // have no marker at all.
  for (const char* same : {"#moon#/game.bundle", "##island#", "notes/map.txt", "#island"})
    EXPECT_EQ(resolve(same), same);
  EXPECT_EQ(resolve("#island#/game.bundle", false), "#island#/game.bundle");
  console.Take();
  // The parent steps would lead outside the root, so the id stays unresolved and a line is logged.
  EXPECT_EQ(resolve("#island#/../../../secret.bundle"), "#island#/../../../secret.bundle");
  EXPECT_THAT(console.Take(), Contains(HasSubstr("leads out of")));
}

TEST_F(CatalogKitTest, TransformersAreAskedInTurnUntilOneAnswers) {
  // Gives the same answer for any location. An empty answer passes the question on to the next
  // transformer.
  struct Fixed : ICustomIdTransormer {
    explicit Fixed(Text answer) : answer(std::move(answer)) {}
    Text Transform(const ResourceLocationPtr&) override { return answer; }
    Text answer;
  };
  const auto silent = std::make_shared<Fixed>(""), one = std::make_shared<Fixed>("one"),
             two = std::make_shared<Fixed>("two");
  for (const auto& added : {silent, one, one, two}) CatalogIdTransformer::AddTransformer(added);
  const auto location = std::make_shared<ResourceLocation>();
  const auto ask = [&] { return ContentCatalogs::Current()->IdOf(location).String(); };
  // Each removal takes out one entry. The list silent, one, one, two answers "one"; after one
  // removal "one" again; after the second "two". The last removal finds nothing left to remove.
  for (const char* expected : {"one", "one", "two"}) {
    EXPECT_EQ(ask(), expected);
    CatalogIdTransformer::RemoveTransformer(one);
  }
}

TEST_F(CatalogKitTest, AnotherSubAppsCatalogsOutliveOneThatEnds) {
  ContentCatalogs::StartUp("moon");
  ContentCatalogs::Destory("island");
  ASSERT_TRUE(ContentCatalogs::Current());
  EXPECT_EQ(ContentCatalogs::Current()->Name(), "moon");
  ContentCatalogs::Destory("moon");
  EXPECT_FALSE(ContentCatalogs::Current());
  // With both ended there is no current instance, and a load throws instead of returning a null
  // locator.
  EXPECT_THROW(ContentCatalogs::LoadContentCatalogWithoutHashAsync("x"), NullReferenceException);
}

TEST_F(CatalogKitTest, ResGivesAnIndexerForACatalog) {
  const auto locatorOf = [](const Res::IResIndexerPtr& indexer) {
    return IdOf(std::dynamic_pointer_cast<ResourceLocatorWrapper>(indexer)->Locator());
  };
  // The second load is refused, but the caller still gets an indexer, whose locator is null.
  const auto first = LoadCatalog(), second = LoadCatalog();
  EXPECT_EQ(locatorOf(first), "island");
  EXPECT_EQ(locatorOf(second), "none");
  Res::RemoveIndexer(std::make_shared<Res::IResIndexer>());
  EXPECT_TRUE(CatalogKit::CatalogDic().Has("island"));
  // A foreign indexer leaves the catalog alone, but this one removes it even though its own
  // locator is null.
  Res::RemoveIndexer(second);
  EXPECT_FALSE(CatalogKit::CatalogDic().Has("island"));

  EXPECT_THROW(Await(Res::AddIndexerAsync("catalog.json")), ArgumentException);
  EXPECT_THROW(Res::AddIndexer(nullptr), NotSupportedException);
}

TEST_F(CatalogKitTest, SubAppManagersUseTheSameRegistry) {
  SubAppCatalogs catalogs;
  PutSub("night");
  // The manager object keeps the rule of the static calls: no sub catalog before the main one.
  EXPECT_FALSE(Await(catalogs.LoadSub(folder + "/night.catalog.json", "island", "night", folder)));
  EXPECT_TRUE(Await(catalogs.Load(folder + "/catalog.json", "island", folder)));
  EXPECT_TRUE(Await(catalogs.LoadSub(folder + "/night.catalog.json", "island", "night", folder)));
  EXPECT_TRUE(catalogs.RemoveSub("island", "night"));
  EXPECT_TRUE(catalogs.Remove("island"));
  EXPECT_FALSE(catalogs.Remove("island"));
}

TEST_F(CatalogKitTest, TheStarterStartsThemOnce) {
  struct Shell : Request::IOpenProtocolRequestManager {
    Request::ProtocolReply Invoke(const Text& path, const Value&) override {
      calls.push_back(path.String());
      return {true, nullptr};
    }
    std::vector<std::string> calls;
  };
  const auto shell = std::make_shared<Shell>();
  Request::SetInstance(std::shared_ptr<Request::IOpenProtocolRequestManager>(shell));
  // Each round uses a new starter, so the fact that it has already run must be kept outside the
  // object.
  for (int i = 0; i < 2; ++i) Await(AssetKitStarter().ExecuteAsync());
  EXPECT_THAT(shell->calls, ElementsAre("util/supportBundle"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
