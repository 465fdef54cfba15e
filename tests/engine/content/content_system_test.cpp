/*
 * Takes keys through a catalog to locations, bundles and finished assets or scenes, and checks
 * what stays open or alive afterwards. The fixture writes two archives and a catalog into a
 * temporary folder, and most tests load that catalog before they ask for a key. An operation is
 * finished either by blocking in Wait or by letting the main thread take turns, and some tests go
 * both ways because the results must agree. The set of open bundles is shared by the whole
 * process, so its size shows whether the last user has let go. The last tests go below the content
 * system and use bundles and the app's package directly.
 */
#include "engine/content/content_system.h"

#include "engine/content/asset_archive.h"
#include "engine/content/built_in.h"
#include "engine/content/toys.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "support/make_archive.h"
#include "support/turns.h"

namespace Engine {
namespace {

using testing::HasSubstr;
using Toys::Car;
using Toys::Paint;

/// A game of two bundles: a scene and a template in one, and what they need in the other.
class Game : public World {
 protected:
  Game() {
    // The scene uses the car template twice: its first root is made from it, while the Lamp only
    // refers to it through a field. The note begins with a byte order mark, which the tests expect
    // to be gone from the text.
    MakeArchive(folder / "game.bundle",
                {{"scenes/street.scene", R"({"objects": [{"template": "car"}, {"name": "Lamp", "components": [
                     {"type": "Toys.Car", "garage": "car"}]}]})"},
                 {"car.template", R"({"objects": [{"name": "Car", "components": [
                     {"type": "Toys.Car", "seats": 4, "paint": "paints/red"}]}]})"},
                 {"notes/hello.txt", "\xEF\xBB\xBFHello"}});
    MakeArchive(folder / "common.bundle", {{"paints/red.asset", R"({"type": "Toys.Paint", "shade": "red"})"}});
    // The two bundles name each other as needs, so loading has to cope with a cycle. The paint is
    // in no asset list here, so the car can reach it only because its bundle needs the common one.
    // One of the template's types is unknown to this app on purpose.
    Files::WriteAll(folder / "catalog.json", BytesOf(R"({"id": "game", "bundles": {
        "game.bundle": {"path": "#game#/game.bundle", "needs": ["common.bundle"]},
        "common.bundle": {"path": "#game#/common.bundle", "needs": ["game.bundle"]}}, "assets": {
        "car.template": {"bundle": "game.bundle", "types": ["Engine.SceneObject", "Future.Thing"]},
        "notes/hello.txt": {"bundle": "game.bundle", "types": ["Engine.TextAsset"]},
        "scenes/street": {"bundle": "game.bundle", "types": ["Engine.Scene"]}}})"));
    Start();
  }

  // Puts a new system in the fixture's place for the old one. The transform swaps the six
  // characters of "#game#" for the root, so with place "/other" the id "#game#/game.bundle"
  // becomes other/game.bundle in the folder; an id without that prefix stays as it is. The place
  // is appended as it stands, so it has to bring its own slash. The root is captured by value, so
  // each system keeps the one it was started with.
  void Start(const char* place = "") {
    content = std::make_shared<ContentSystem>("game");
    content->SetIdTransform([root = folder.Path() + place](ResourceLocationPtr location) -> Text {
      const std::string id = location->internalId.String();
      return id.starts_with("#game#") ? root + id.substr(6) : id;
    });
  }
  // A failed assertion leaves only this function: the test is marked as failed, but its remaining
  // lines still run.
  void LoadCatalog() {
    const ContentOperationPtr catalog = content->LoadCatalogAsync(folder / "catalog.json");
    catalog->Wait();
    ASSERT_TRUE(catalog->Succeeded()) << catalog->Error()->Message().View();
  }
  // Finishes the operation through turns of the main thread, the way a running game would, where
  // Wait blocks the caller instead.
  static void Await(const ContentOperationPtr& operation) {
    ASSERT_TRUE(RunUntil([&] { return operation->IsDone(); }));
  }

  TemporaryFolder folder;
  std::shared_ptr<ContentSystem> content;
};

TEST_F(Game, AnAssetComesWithWhatItNeedsAndGoesWithItsLastUser) {
  LoadCatalog();
  const ContentOperationPtr blocking = content->LoadAsync("car.template", TypeOf<SceneObject>());
  std::string order;
  // The handler has to run before Wait returns, since the string is read right after it, with no
  // turn in between.
  blocking->AddCompleted([&](ContentOperationPtr) { order += "completed"; });
  blocking->Wait();
  EXPECT_EQ(order, "completed");
  const ContentOperationPtr second = content->LoadAsync("car.template", TypeOf<SceneObject>());
  Await(second);
  ASSERT_TRUE(second->Succeeded()) << second->Error()->Message().View();
  EXPECT_EQ(second->Result(), blocking->Result()) << "it is loaded once";
  // One bundle was asked for by key, the other came along as its need.
  EXPECT_EQ(Bundle::AllOpen().size(), 2u);

  // The copy is taken while the operation is valid, because Result throws once the operation has
  // been released.
  const Ref<SceneObject> car = blocking->Result().As<Ref<SceneObject>>()->Copy();
  EXPECT_EQ(car->GetComponent<Car>()->paint->shade, "red");
  blocking->Release();
  EXPECT_FALSE(blocking->IsValid());
  EXPECT_THROW(blocking->Result(), InvalidOperationException);
  // The second operation still uses the asset, so the first release must close nothing.
  EXPECT_EQ(Bundle::AllOpen().size(), 2u);
  second->Release();
  EXPECT_TRUE(Bundle::AllOpen().empty());
  EXPECT_EQ(car->GetComponent<Car>()->paint->shade, "red") << "what is in use stays";
}

// Templates that only a field refers to must survive a sweep of unused assets, since a script may
// copy them later.
TEST_F(Game, ATemplateStaysWhileSomebodyMayCopyIt) {
  // The lot refers to one template as an object and to the other through a component on it, so the
  // sweep has to follow both kinds of reference.
  MakeArchive(folder / "lot.zip",
              {{"car.template", R"({"objects": [{"name": "Car", "components": [{"type": "Toys.Car"}]}]})"},
               {"shed.template", R"({"objects": [{"name": "Shed"}]})"},
               {"lot.template", R"({"objects": [{"name": "Lot", "components": [
                                      {"type": "Toys.Car", "garage": "shed", "towedBy": "car"}]}]})"}});
  const auto archive = std::make_shared<AssetArchive>(std::make_shared<ZipReader>((folder / "lot.zip").String()));
  const Ref<SceneObject> lot = AssetLoad(archive, "lot", TypeOf<SceneObject>()).Finish().As<Ref<SceneObject>>()->Copy();
  const Ref<Car> car = lot->GetComponent<Car>();
  // A weak pointer watches the shed without becoming one of its users.
  const std::weak_ptr<Object> shed = car->garage->weak_from_this();
  archive->DropUnused();
  EXPECT_TRUE(car->garage);
  EXPECT_TRUE(car->towedBy);
  // Clearing the field takes away the shed's last user, so only the next sweep may drop it. The
  // car template must outlive that same sweep.
  car->garage = nullptr;
  archive->DropUnused();
  EXPECT_TRUE(shed.expired());
  EXPECT_TRUE(car->towedBy);
}

TEST_F(Game, ASceneTakesThePlaceOfTheOthersWhenItMay) {
  LoadCatalog();
  // The recorder stands for the content of the scene that will be replaced. Its log is cleared
  // once it is active, so that only what the replacement causes is compared below.
  Recorder* old = AddRecorder(log).Get();
  old->Owner()->SetActive(true);
  log.clear();
  // The last argument holds back activation: the operation succeeds with a scene that already has
  // its name and path but no roots, and the old scene is still there.
  const ContentOperationPtr loading = content->LoadSceneAsync("scenes/street", LoadSceneMode::Single, false);
  Await(loading);
  ASSERT_TRUE(loading->Succeeded()) << loading->Error()->Message().View();
  const Ref<Scene> street = loading->Result().As<Ref<Scene>>();
  EXPECT_EQ(street->Name(), "street");
  EXPECT_EQ(street->Path(), "scenes/street.scene");
  EXPECT_TRUE(street->Roots().empty());
  EXPECT_TRUE(scene);

  const Action<Ref<Scene>, LoadSceneMode> note = [&](Ref<Scene> loaded, LoadSceneMode) {
    log.push_back("loaded " + loaded->Name().String() + (Scene::Active() == loaded ? " as the active one" : ""));
  };
  // The event outlives this test and the handler refers to locals and to the fixture's log, so it
  // is removed again as soon as activation is over.
  Scene::WasLoaded() += note;
  const Task<> activation = loading->ActivateAsync();
  ASSERT_TRUE(RunUntil([&] { return activation.IsCompleted(); }));
  Scene::WasLoaded() -= note;
  EXPECT_FALSE(scene);
  // The order matters: the old scene's objects are disabled and destroyed before anyone hears of
  // the new scene, which is already the active one by then.
  EXPECT_THAT(log, ElementsAre("disable", "destroy", "loaded street as the active one"));
  ASSERT_EQ(street->Roots().size(), 2u);
  EXPECT_EQ(street->Roots()[0]->GetComponent<Car>()->seats, 4);
  content->UnloadSceneAsync(loading)->Wait();
  EXPECT_FALSE(street);
  EXPECT_TRUE(Bundle::AllOpen().empty());
}

TEST_F(Game, ASceneOfAGameThatHasEndedNeverShows) {
  // Each round ends the game one turn later than the round before: at once in round 0, after three
  // turns in round 3. That way Dispose meets the load at every stage it passes through, and the
  // loop stops at the first round in which the load is done before Dispose.
  for (int turns = 0;; ++turns) {
    Start();
    LoadCatalog();
    const ContentOperationPtr loading = content->LoadSceneAsync("scenes/street", LoadSceneMode::Additive);
    for (int i = 0; i < turns; ++i) {
      MainThread::WaitForPost(0.005);
      MainThread::RunPosted();
    }
    if (loading->IsDone()) break;
    content->Dispose();
    // An operation whose system is disposed must still come to an end, or whoever awaits it would
    // hang. Only the fixture's own scene may be loaded then.
    Await(loading);
    EXPECT_EQ(Scene::Loaded().size(), 1u) << turns;
  }
  // The last round was not disposed, so its scene stands beside the fixture's.
  EXPECT_EQ(Scene::Loaded().size(), 2u);
}

TEST_F(Game, ASceneKeepsTheTemplatesThatItRefersTo) {
  LoadCatalog();
  // The lambda drops its handle to the operation on return, so from here on the test holds only
  // the scene.
  const Ref<Scene> street = [&] {
    const ContentOperationPtr loading = content->LoadSceneAsync("scenes/street");
    Await(loading);
    return loading->Result().As<Ref<Scene>>();
  }();
  SceneLoading::UnloadUnusedAssets();
  // The second root is the Lamp, whose garage is the template itself and not an object in the
  // scene. The sweep must count that field as a use.
  const Ref<SceneObject> garage = street->Roots()[1]->GetComponent<Car>()->garage;
  ASSERT_TRUE(garage);
  EXPECT_EQ(garage->GetComponent<Car>()->seats, 4);
  // The scene is unloaded directly and not through the content system, and the bundles have to
  // close all the same.
  Scene::Unload(street);
  EXPECT_TRUE(Bundle::AllOpen().empty());
}

TEST_F(Game, ASceneTakesItsTimeUnlessItIsUrgent) {
  // Replaces the fixture's archive before anything has opened it. The scene needs four paints, so
  // there are four loads that can be spread over turns.
  MakeArchive(folder / "game.bundle",
              {{"scenes/street.scene", R"({"objects": [{"name": "Cars", "components": [
                   {"type": "Toys.Car", "paint": "a"}, {"type": "Toys.Car", "paint": "b"},
                   {"type": "Toys.Car", "paint": "c"}, {"type": "Toys.Car", "paint": "d"}]}]})"},
               {"a.asset", R"({"type": "Toys.ThickPaint"})"},
               {"b.asset", R"({"type": "Toys.ThickPaint"})"},
               {"c.asset", R"({"type": "Toys.ThickPaint"})"},
               {"d.asset", R"({"type": "Toys.ThickPaint"})"}});
  LoadCatalog();
  const auto turnsAt = [&](LoadingPriority priority) {
    SceneLoading::SetPriority(priority);
    Toys::ThickPaint::turns.clear();
    const ContentOperationPtr loading = content->LoadSceneAsync("scenes/street", LoadSceneMode::Additive);
    EXPECT_TRUE(RunUntil([&] {
      // Numbers the turns for the paints to note. With four paints, a count of 4 means that each
      // had a turn to itself, and a smaller one that some shared a turn.
      ++Toys::ThickPaint::turn;
      return loading->IsDone();
    }));
    content->UnloadSceneAsync(loading)->Wait();
    return Toys::ThickPaint::turns.size();
  };
  EXPECT_EQ(turnsAt(LoadingPriority::Normal), 4u);
  EXPECT_LT(turnsAt(LoadingPriority::High), 4u);
}

TEST_F(Game, OneLoadAfterAnotherWaitsForNoFrame) {
  const ManualClock clock;  // however slow this machine is, the loads don't use up their share of the frame
  LoadCatalog();
  // The system is a parameter by value, so the coroutine's frame keeps it alive across each
  // suspension. The counter is a reference, so it has to outlive the task.
  const auto loadAll = [](std::shared_ptr<ContentSystem> game, int& loaded) -> Task<> {
    for (; loaded < 20; ++loaded) {
      const ContentOperationPtr note = game->LoadAsync("notes/hello.txt", TypeOf<TextAsset>());
      co_await note->WhenDone();
      // Without this the operation would remain a user of the note, and the next pass could share
      // its asset instead of loading it again.
      note->Release();
    }
  };
  int loaded = 0;
  const Task<> loading = loadAll(content, loaded);
  // The time limit turns a stalled load into a wrong count instead of a test that never ends.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  while (!loading.IsCompleted() && std::chrono::steady_clock::now() < end) {
    // Only idle time is given here and no frame is run, so a load that waited for the next frame
    // would leave the count below 20.
    MainThread::Idle(std::chrono::steady_clock::now() + std::chrono::milliseconds(10));  // as between two frames
  }
  EXPECT_EQ(loaded, 20);
}

TEST_F(Game, WhatCantBeLoadedFailsAndSaysWhy) {
  LoadCatalog();
  // The catalog gives this key two types, of which one is known here, so one location remains. The
  // part in brackets is accepted after a listed key and kept in the internal id.
  EXPECT_EQ(content->Locate("car.template[wheel]").size(), 1u) << "a type that this app lacks is left out";
  EXPECT_EQ(content->Locate("car.template[wheel]").front()->internalId, "car.template[wheel]");
  const ContentOperationPtr unknown = content->LoadAsync("boat", TypeOf<SceneObject>());
  // A key that no catalog has fails at once, with neither Wait nor a turn.
  EXPECT_TRUE(unknown->IsDone());
  EXPECT_THAT(unknown->Error()->Message().String(), HasSubstr("No catalog has a Engine.SceneObject boat"));

  // The template's own bundle stays intact and only the one it needs is spoiled, so the error has
  // to travel up from the need to the operation.
  Files::WriteAll(folder / "common.bundle", BytesOf("no archive"));
  for (bool waits : {true, false}) {
    const ContentOperationPtr broken = content->LoadAsync("car.template", TypeOf<SceneObject>());
    if (waits) broken->Wait();
    else Await(broken);
    EXPECT_FALSE(broken->Succeeded());
    EXPECT_THAT(broken->Error()->Message().String(), HasSubstr("common.bundle can't be opened"));
  }
  // The intact bundle must be closed too when its need fails, although neither operation was
  // released.
  EXPECT_TRUE(Bundle::AllOpen().empty());

  // The asset names a bundle that the catalog doesn't list, so the catalog is refused as a whole.
  Files::WriteAll(folder / "catalog.json", BytesOf(R"({"id": "x", "bundles": {}, "assets": {"a": {"bundle": "b"}}})"));
  const ContentOperationPtr catalog = content->LoadCatalogAsync(folder / "catalog.json");
  catalog->Wait();
  EXPECT_FALSE(catalog->Succeeded());
}

TEST_F(Game, EachGameHasItsOwnAssetsOfACommonName) {
  // Returns the operation along with the shade, so that the caller decides how long the bundles
  // stay open.
  const auto shadeOf = [this] {
    const ContentOperationPtr car = content->LoadAsync("car.template", TypeOf<SceneObject>());
    car->Wait();
    return std::pair(car, car->Result().As<Ref<SceneObject>>()->GetComponent<Car>()->paint->shade);
  };
  LoadCatalog();
  const auto first = shadeOf();
  EXPECT_EQ(first.second, "red");

  Files::CreateDirectories(folder / "other");
  Files::Copy(folder / "game.bundle", folder / "other/game.bundle", true);
  MakeArchive(folder / "other/common.bundle", {{"paints/red.asset", R"({"type": "Toys.Paint", "shade": "pink"})"}});
  // The catalog file and its keys are the same as before; only the root differs. Bundles matched
  // by name alone would give the first game's red here.
  Start("/other");
  LoadCatalog();
  EXPECT_EQ(shadeOf().second, "pink") << "while the bundles of the first game are still open";
}

TEST_F(Game, AnUpdatedBundleIsReadAnewWhileTheOldOneIsInUse) {
  LoadCatalog();
  const auto load = [&] {
    const ContentOperationPtr operation = content->LoadAsync("notes/hello.txt", TypeOf<TextAsset>());
    operation->Wait();
    return operation;
  };
  const auto textOf = [](const ContentOperationPtr& operation) {
    return operation->Result().As<std::shared_ptr<TextAsset>>()->GetText();
  };
  const ContentOperationPtr before = load();
  // The new archive is written beside the old one and then moved over it, so the file that is
  // still in use is replaced and not written into.
  MakeArchive(folder / "update", {{"notes/hello.txt", "Hello again"}});
  Files::Move(folder / "update", folder / "game.bundle", true);
  // The key and the path are unchanged and the first operation still holds the old bundle, so the
  // load has to notice that the file is another one.
  const ContentOperationPtr after = load();
  ASSERT_TRUE(after->Succeeded()) << after->Error()->Message().View();
  EXPECT_EQ(textOf(after), "Hello again");
  EXPECT_EQ(textOf(before), "Hello");
}

// Releasing an operation before it is done must neither strand its awaiter nor hand it an error,
// and the bundle must not be left open.
TEST_F(Game, AReleaseInFlightStillLetsItsAwaiterGoOn) {
  LoadCatalog();
  const ContentOperationPtr operation = content->LoadAsync("notes/hello.txt", TypeOf<TextAsset>());
  const Task<> done = operation->WhenDone();
  operation->Release();
  ASSERT_TRUE(RunUntil([&] { return done.IsCompleted(); }));
  EXPECT_FALSE(done.Error());
  EXPECT_TRUE(Bundle::AllOpen().empty());
}

TEST_F(Game, ABundleIsOpenOnceAndChecksItsSum) {
  auto bundle = Bundle::Open(folder / "game.bundle");
  ASSERT_TRUE(bundle);
  // While a bundle is open, a second Open of its file returns null and logs a line.
  EXPECT_FALSE(Bundle::Open(folder / "game.bundle"));
  EXPECT_EQ(bundle->Load(TypeOf<TextAsset>(), "notes/hello").As<std::shared_ptr<TextAsset>>()->GetText(), "Hello");
  const Ref<Object> text = bundle->Load(TypeOf<TextAsset>(), "notes/hello").As<Ref<Object>>();
  // With true, the objects loaded from the bundle go as well, so the reference below turns false.
  bundle->Unload(true);
  EXPECT_FALSE(text);
  EXPECT_FALSE(Bundle::Open(folder / "game.bundle", 12345));
  // Destroying the bundle has to close it, or the next Open would be refused as a second one. The
  // refused checksum above must leave nothing open either.
  Destroy(Ref<Object>(Bundle::Open(folder / "game.bundle").get()));
  EXPECT_TRUE(Bundle::Open(folder / "game.bundle"));
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("is open already"), HasSubstr("Its checksum is")));
}

TEST_F(Game, BuiltInAssetsAndScenesComeFromThePackage) {
  MakeArchive(folder / "base.apk",
              {{"assets/builtin/Guide/Mask.template", R"({"objects": [{"name": "Mask"}]})"},
               {"assets/builtin/scenes/__Loading__.scene", R"({"objects": [{"name": "Wheel"}]})"}});
  // Built-in assets are found below assets/builtin and scenes below its scenes folder, both by
  // name without extension. A missing asset gives null, while a missing scene throws.
  AssetArchives::SetPackage(folder / "base.apk");
  EXPECT_EQ(BuiltIn::Load<SceneObject>("Guide/Mask")->Name(), "Mask");
  EXPECT_FALSE(BuiltIn::Load<SceneObject>("Guide/Hat"));
  const SceneOperationPtr loading = SceneLoading::LoadAsync("__Loading__", LoadSceneMode::Additive);
  ASSERT_TRUE(RunUntil([&] { return loading->IsDone(); }));
  EXPECT_EQ(loading->GetScene()->Roots().size(), 1u);
  EXPECT_TRUE(scene);
  Scene::Unload(loading->GetScene());
  EXPECT_THROW(SceneLoading::LoadAsync("nowhere"), FileNotFoundException);
  // The package is set for the whole process, and the file goes away with the fixture's folder, so
  // it is unset for later tests.
  AssetArchives::SetPackage(nullptr);
}

}  // namespace
}  // namespace Engine
