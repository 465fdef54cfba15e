/*
 * Exercises CatalogAssetLoader, a component that loads an asset by key and shows it below its own
 * object, and ResManagerCache, which gets the resource manager of the running game from its guest
 * code. The fixture replaces the files of GameTest, loads the catalog and puts the sub-app
 * "island" into the running state. Most tests hand the loader a manager directly; the last two
 * start guest code in a domain. A failed load doesn't throw but leaves its exception on the
 * loader, where FailureOf() reads it.
 */
#include "host/assets/loaders/catalog_asset_loader.h"

#include "engine/hot/guest.h"
#include "engine/ui/graphic.h"
#include "host/assets/game.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/launch/adaptors/app_main_app_domain_initializer.h"

namespace Lumora::Nimbra::Loaders {
namespace {

using namespace App::Main;
using Brannock::HalvDomain;
using LoadType = LoaderUtil::LoadType;

/// A running game whose code offers its resource manager.
struct CatalogAssetLoaderTest : Assets::GameTest {
  CatalogAssetLoaderTest() {
    // The same 20 by 10 picture is stored as an image and as plain bytes, so both ways of loading
    // can be told by the width.
    const Text picture = ViewOf(Texture(20, 10).ToPng());
    MakeArchive(folder + "/game.bundle",
                {{"cat.png", picture},
                 {"cat.bytes", picture},
                 {"bad.bytes", "no picture"},
                 {"bear.template", R"({"objects": [{"name": "Bear"}]})"}});
    Put(folder + "/catalog.json", R"({"id": "island", "bundles": {"game.bundle": {"path": "#island#/game.bundle"}},
        "assets": {"cat.png": {"bundle": "game.bundle", "types": ["Engine.Texture", "Engine.Sprite"]},
                   "cat.bytes": {"bundle": "game.bundle", "types": ["Engine.TextAsset"]},
                   "bad.bytes": {"bundle": "game.bundle", "types": ["Engine.TextAsset"]},
                   "bear": {"bundle": "game.bundle", "types": ["Engine.SceneObject"]}}})");
    LoadCatalog();
    Run("island");
    SubAppSystem::CurrentSubApp()->SetState(SubApp::StateValue::Running);
  }
  ~CatalogAssetLoaderTest() override {
    SubAppSystem::SetCurrentSubApp(nullptr);
    Res::DisposeManager(Text("Island"));
  }

  // The domain is registered under its name beyond the life of the fixture, so the test that
  // starts it must unregister it.
  static Brannock::HalvDomainPtr StartCode(const Text& name, const std::string& assembly) {
    const auto domain = HalvDomain::RegisterAppDomain(name, BytesOf(assembly));
    SubAppSystem::CurrentSubApp()->SetDomain(domain);
    return domain;
  }
  static const std::string& Core() {
    static const std::string assembly = CompileGuestFiles("tests/host/assets/loaders/Core.cs");
    return assembly;
  }
  // The guest code keeps this count itself, so each domain has its own.
  static int TimesAsked(const Brannock::HalvDomainPtr& code) {
    return Brannock::ILReflectCache::Invoke(code->ILDomain()->GetType("Hotfix.AppCore"), nullptr, "Asked").As<int>();
  }

  // A null manager leaves it to the loader to find one. The object stays in the scene, so a test
  // can look at what was shown.
  static Ref<CatalogAssetLoader> Loaded(const Text& key, LoadType type, bool asBinary = false,
                                        const Res::IResourceManagerPtr& manager = Res::GetManager("Island")) {
    const Ref<CatalogAssetLoader> loader = SceneObject::Create("frame")->AddComponent<CatalogAssetLoader>();
    loader->SetResourceManager(manager);
    loader->locationString = key;
    loader->loadType = type;
    loader->loadAsBinary = asBinary;
    Await(loader->LoadAsync());
    // Done means ended, with or without success; the callers look at the failure.
    EXPECT_TRUE(loader->IsDone);
    return loader;
  }
  static std::string FailureOf(const Ref<LoaderBase>& loader) {
    return loader->Exception ? loader->Exception->Message().String() : "none";
  }
};

TEST_F(CatalogAssetLoaderTest, ShowsWhatTheCatalogHas) {
  struct Case {
    const char* key;
    LoadType type;
    bool asBinary;
    int width;
  };
  const Case cases[] = {
      {"cat.png", LoadType::Texture, false, 20},
      {"cat.png", LoadType::Sprite, false, 20},
      {"cat.bytes", LoadType::Texture, true, 20},
      {"cat.bytes", LoadType::Sprite, true, 20},
      {"bad.bytes", LoadType::Texture, true, 2}};
  for (const Case& each : cases) {
    const auto loader = Loaded(each.key, each.type, each.asBinary);
    // Stops here on a failure, since the next line follows pointers that a failed loader may not
    // have.
    ASSERT_EQ(FailureOf(loader), "none") << each.key;
    EXPECT_EQ(loader->Owner()->GetComponentInChildren<Graphic>()->MainTexture()->Width(), each.width);
  }
  EXPECT_EQ(Loaded("bear", LoadType::Prefab)->Owner()->GetChild(0)->Name(), "Bear");
  EXPECT_THAT(FailureOf(Loaded("fox", LoadType::Prefab)), HasSubstr("fox"));
  EXPECT_THAT(FailureOf(Loaded("cat.png", LoadType::Video)), HasSubstr("Video"));
}

TEST_F(CatalogAssetLoaderTest, ReleasesItsAssetOnlyWhenToldTo) {
  // The test's own handle, by which it watches whether the asset is still loaded.
  const auto asset = Res::GetManager("Island")->Load<Texture>("cat.png");
  const auto loader = Loaded("cat.png", LoadType::Texture);
  // Without disposeAssetOnDestroy, clearing the loader leaves the asset loaded.
  loader->Reset();
  EXPECT_TRUE(asset->IsLoaded());
  loader->disposeAssetOnDestroy = true;
  // A load cut off by Reset must not spoil the one that follows.
  loader->Load();
  loader->Reset();
  Await(loader->LoadAsync());
  EXPECT_EQ(FailureOf(loader), "none");
  Destroy(loader->Owner());
  Frame::Step(0.02f);
  // The asset is gone although the test hasn't released its own handle.
  EXPECT_FALSE(asset->IsLoaded());
}

TEST_F(CatalogAssetLoaderTest, LeavesAnAssetToOthersWhenItsLoadIsCutOff) {
  Ref<CatalogAssetLoader> cells[2];
  for (auto& cell : cells) {
    cell = SceneObject::Create("cell")->AddComponent<CatalogAssetLoader>();
    cell->SetResourceManager(Res::GetManager("Island"));
    cell->locationString = "cat.png";
    cell->loadType = LoadType::Texture;
    cell->disposeAssetOnDestroy = true;
    cell->Load();
  }
  // Both cells share one asset and would dispose of it. Clearing the first during its load must
  // not take the asset from the second.
  cells[0]->Reset();
  Await(cells[1]->LoadAsync());  // the one that is under way
  EXPECT_EQ(FailureOf(cells[1]), "none");
  EXPECT_EQ(cells[1]->Owner()->ChildCount(), 1);
}

TEST_F(CatalogAssetLoaderTest, ServesTheCodeOfAGame) {
  const auto code = StartCode("island", Core());
  // Prepares the domain for the loader classes before any guest code uses them.
  AppMainAppDomainInitializer().OnAppDomainLoaded(*code->ILDomain()->Raw());
  const Value shown =
      Brannock::ILReflectCache::Invoke(code->ILDomain()->GetType("Hotfix.AppCore"), nullptr, "ShowPictures");
  EXPECT_EQ(Await(shown.As<Task<Text>>()), "cat.png; complete True; False; complete True; True; ")
      << "the second callback's owner has gone";
  HalvDomain::UnRegisterAppDomain(code);
}

TEST_F(CatalogAssetLoaderTest, FindsTheManagerOfTheRunningGame) {
  const auto code = StartCode("island", Core());
  const auto manager = ResManagerCache::GetHotfixResMan();
  EXPECT_EQ(manager, Res::GetManager("Island"));
  EXPECT_EQ(ResManagerCache::GetHotfixResMan(), manager);
  // Two lookups but one question to the guest: the second answer comes from the cache.
  EXPECT_EQ(TimesAsked(code), 1);
  EXPECT_EQ(FailureOf(Loaded("cat.png", LoadType::Texture, false, nullptr)), "none");

  // New code in the same sub-app is asked again, once, even though it names the same manager. The
  // cache therefore depends on the domain.
  const auto next = StartCode("moon", Core());
  EXPECT_EQ(ResManagerCache::GetHotfixResMan(), manager);
  EXPECT_EQ(TimesAsked(next), 1);
  console.Take();

  // The first source has no AppCore at all, the second has one without Res. The messages below
  // tell these apart.
  const char* const sources[] = {"class Other {}", "namespace Hotfix { class AppCore {} }"};
  const char* const complaints[] = {
      "Error: 无法获AppCore,因此无法获取Res对象", "Error: 无法获取AppCore.Res,因此无法获取Res对象"};
  for (int i = 0; i < 2; ++i) {
    StartCode(fmt::format("other{}", i), CompileSource(sources[i]));
    // Drops what starting the code has logged, so that the complaint of the lookup stands alone.
    console.Take();
    EXPECT_FALSE(ResManagerCache::GetHotfixResMan());
    EXPECT_THAT(Complaints(), ElementsAre(complaints[i]));
  }
  // Without a domain the lookup complains as if AppCore were absent, and the loader fails because
  // it finds no resource loader.
  SubAppSystem::CurrentSubApp()->SetDomain(nullptr);
  EXPECT_EQ(FailureOf(Loaded("cat.png", LoadType::Texture, false, nullptr)), "无法找到资源加载器");
  EXPECT_THAT(Complaints(), ElementsAre(complaints[0]));
  SubAppSystem::SetCurrentSubApp(nullptr);
  EXPECT_FALSE(ResManagerCache::GetHotfixResMan());
  EXPECT_THAT(Complaints(), ElementsAre("Error: 无法获取有效的SubApp,因此无法获取Res对象"));
  // These are all four names registered above. One left behind would still be there when another
  // test starts its code.
  for (const char* name : {"island", "moon", "other0", "other1"}) HalvDomain::UnRegisterAppDomain(Text(name));
}

}  // namespace
}  // namespace Lumora::Nimbra::Loaders
