/*
 * Gives each derived test a game on disk and the running services that load from it. The
 * constructor registers the asset kit and the bundle openers, writes the files and starts the
 * catalogs, but loads none: a test calls LoadCatalog() when its files are as it wants them. The
 * waiting helpers step frames by hand, since loading and closing go on from frame to frame.
 */
#pragma once

#include "engine/content/content_system.h"
#include "engine/content/data_asset.h"
#include "engine/scene/frame.h"
#include "engine/tasks/manual_clock.h"
#include "host/assets/asset_kit_bootstrapper.h"
#include "host/assets/catalog_kit.h"
#include "host/assets/content_catalogs.h"
#include "host/subapps/install/sub_app_caching_system.h"
#include "host/subapps/sub_apps.h"
#include "support/turns.h"

namespace Lumora::Nimbra::Assets {

using namespace App::Main;

/// A game "island" that runs, with two bundles in its folder:
///
///     LoadCatalog();
///     Res::GetManager("App")->Load<TextAsset>("notes/map.txt");
struct GameTest : SubAppTest {
  GameTest() {
    Bootstrapper::AddBootstrapper("Res", std::make_shared<AssetKitBootstrapper>());
    RegisterModule("Request");
    ContentSystem::SetBundleOpeners(
        &SubAppCachingSystem::OnAssetBundleLoader, &SubAppCachingSystem::OnAssetBundleLoaderAsync);
    PutGame(folder);
    ContentCatalogs::StartUp("island");
    CatalogKit::StartUp();
    console.Take();
  }
  // Runs after the destructors of derived fixtures, so they dispose their managers while the
  // catalogs still exist.
  ~GameTest() override { ContentCatalogs::Destory(); }

  // Static and repeatable, so a test that has spoiled the files can write them anew.
  static void PutGame(const Text& folder) {
    Files::CreateDirectories(folder);
    MakeArchive(folder + "/game.bundle",
                {{"notes/map.txt", "Two steps north"},
                 {"levels.asset", R"({"type": "Levels", "names": ["Meadow", "Beach"]})"},
                 {"rows.asset", R"({"type": "Rows", "itemSize": 20})"},
                 {"scenes/beach.scene", R"({"objects": [{"name": "Palm"}]})"},
                 {"scenes/cave.scene", R"({"objects": [{"name": "Bat"}]})"}});
    MakeArchive(folder + "/common.bundle",
                {{"en_title.txt", "Island"}, {"fr_title.txt", "Île"}, {"en_help.txt", "Dig"}, {"de_help.txt", "Grab"}});
    // The "#island#" paths are resolved against the roots given at load time, so the catalog
    // doesn't depend on where the folder is. Tests rely on game.bundle being listed before
    // common.bundle.
    Put(folder + "/catalog.json", R"({"id": "island", "bundles": {
        "game.bundle": {"path": "#island#/game.bundle", "needs": ["common.bundle"]},
        "common.bundle": {"path": "#island#/common.bundle"}}, "assets": {
        "notes/map.txt": {"bundle": "game.bundle", "types": ["Engine.TextAsset"]},
        "levels.asset": {"bundle": "game.bundle", "types": ["Engine.DataAsset"]},
        "rows.asset": {"bundle": "game.bundle", "types": ["Lumora.Nimbra.Interaction.ScrollDataSourceBase"]},
        "fr_title.txt": {"bundle": "common.bundle", "types": ["Engine.TextAsset"]},
        "en_title.txt": {"bundle": "common.bundle", "types": ["Engine.TextAsset"]},
        "en_help.txt": {"bundle": "common.bundle", "types": ["Engine.TextAsset"]},
        "de_help.txt": {"bundle": "common.bundle", "types": ["Engine.TextAsset"]},
        "scenes/beach.scene": {"bundle": "game.bundle", "types": ["Engine.Scene"]},
        "scenes/cave.scene": {"bundle": "game.bundle", "types": ["Engine.Scene"]}}})");
  }

  /// Frames pass until it is done.
  template <class T>
  static T Await(const Task<T>& task) {
    // A frame passes before each check, so even a finished task costs one. If time runs out the
    // failure is recorded, and the code goes on to the result below.
    EXPECT_TRUE(RunUntil([&] {
      Frame::Step(0.02f);
      return task.IsCompleted();
    }));
    if constexpr (std::is_void_v<T>) task.Wait();
    else return task.Result();
  }

  Res::IResIndexerPtr LoadCatalog(const Text& root = nullptr) const {
    // Only null means the usual folder. Another root serves for both the catalog file and its
    // bundles.
    const Text from = root == nullptr ? folder : root;
    auto info = std::make_shared<CatalogLoaderInfo>(CatalogLoaderInfo{"island", from + "/catalog.json", {from}});
    return Await(Res::AddIndexerAsync(info));
  }

  /// Warnings and errors of the log since the last time.
  std::vector<std::string> Complaints() {
    auto lines = console.Take();
    // Info lines are taken and dropped as well, so a test that needs them calls console.Take()
    // itself.
    std::erase_if(lines, [](const std::string& line) { return line.starts_with("Info: "); });
    return lines;
  }
  /// The names of the open bundle files. What has been released closes with the next frame.
  static std::vector<std::string> OpenBundles() {
    Frame::Step(0.02f);
    std::vector<std::string> names;
    for (const auto& bundle : Bundle::AllOpen()) {
      // "a/b/game.bundle" gives "game.bundle". Without a slash rfind gives npos, and adding 1
      // wraps to 0, which keeps the whole path.
      names.push_back(bundle->Path().String().substr(bundle->Path().View().rfind('/') + 1));
    }
    // Makes the result independent of the order in which bundles were opened.
    std::ranges::sort(names);
    return names;
  }

  ManualClock clock;
  const Text folder = At("subapp/island");
};

}  // namespace Lumora::Nimbra::Assets
