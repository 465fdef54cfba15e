/*
 * Checks the resource loaders of the three ways to launch, with a game that brings an animation
 * and bundles along. Each test builds a SubApp with Started, awaits Preload and later UnloadAll on
 * it, and looks at shared state: the animation database, the resource manager or the content
 * catalogs. As that state outlives a SubApp, the tests are mostly about what stays behind.
 */
#include "host/animation/keyframes/simple_animation_database.h"
#include "host/assets/game.h"
#include "host/launch/developer/dev_mode_strategies.h"
#include "host/launch/standalone/standalone_strategies.h"

namespace Lumora::Nimbra::Assets {
namespace {

using SimpleAnim::SimpleAnimationDatabase;

/// The game brings animations along.
struct AnimatedGame : GameTest {
  // The animation list has to lie in the folder before a loader runs, so it is written when the
  // fixture is built.
  AnimatedGame() { Put(folder + "/sa-libs.json", R"([{"name": "hop", "length": 7}])"); }
  // Without a root the game is read from the fixture's own folder. A test gives another root to
  // tell the shipped files from the downloaded ones.
  SubAppPtr Started(const Text& game, const Text& root = nullptr) const {
    auto arguments = std::make_shared<SubAppLaunchArgs>();
    arguments->ResourceRoot = root == nullptr ? folder : root;
    return std::make_shared<SubApp>(game, SubAppLaunchMode::Single, arguments, nullptr);
  }
  static bool HasHop(const Text& game) { return SimpleAnimationDatabase::Find("hop", game) != nullptr; }
};

TEST_F(AnimatedGame, ItsAnimationsAreThereWhileItRuns) {
  struct Case {
    std::shared_ptr<ISubAppResPreloader> loader;
    const char* game;
    bool staysLoaded;
  };
  // "hop" must be found after Preload in all three cases. After UnloadAll it is gone for the
  // bundle and the developer loader, and still there for the standalone one.
  for (const auto& [loader, game, staysLoaded] :
       {Case{std::make_shared<BundlePreloadingResLoader>(), "island", false},
        {std::make_shared<StandalonePreloadingResLoader>(), "product", true},  // the app has no other
        {std::make_shared<DevModePreloadingResLoader>(), "island", false}}) {
    const SubAppPtr subApp = Started(game);
    Await(loader->Preload(subApp));
    EXPECT_TRUE(HasHop(game));
    Await(loader->UnloadAll(subApp));
    EXPECT_EQ(HasHop(game), staysLoaded);
  }
}

TEST_F(AnimatedGame, ItFindsTheSegmentsThatWereDownloadedWhileItIsReadFromThePackage) {
  const Text shipped = At("shipped");
  PutGame(shipped);
  // The package now lacks common.bundle and the device's folder lacks game.bundle, so neither
  // place has both and the loader must look in the two of them.
  Files::DeleteFile(shipped + "/common.bundle");
  Files::DeleteFile(folder + "/game.bundle");
  Await(BundlePreloadingResLoader().Preload(Started("island", shipped)));
  EXPECT_TRUE(Res::GetManager("App")->Load<TextAsset>("notes/map.txt")->IsLoaded());
}

TEST_F(AnimatedGame, ItStartsAgainAfterAStartThatWasBrokenOff) {
  for (const std::shared_ptr<ISubAppResPreloader>& loader : std::vector<std::shared_ptr<ISubAppResPreloader>>{
           std::make_shared<BundlePreloadingResLoader>(), std::make_shared<StandalonePreloadingResLoader>()}) {
    const SubAppPtr first = Started("island");
    // The task isn't awaited yet, so UnloadAll comes in while the start may still be under way.
    // Awaiting it afterwards makes sure that nothing of the first start runs into the second.
    const Task<> loading = loader->Preload(first);
    Await(loader->UnloadAll(first));
    Await(loading);
    ContentCatalogs::StartUp("island");
    const SubAppPtr again = Started("island");
    Await(loader->Preload(again));
    // One locator means that the broken start left no catalog behind, and that the second start
    // didn't add its own twice.
    EXPECT_EQ(ContentCatalogs::Current()->Locators().size(), 1u) << "also in an app of one product";
    Await(loader->UnloadAll(again));
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
