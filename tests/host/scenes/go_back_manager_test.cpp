/*
 * Checks the stack of scenes that a player can go back to: what is kept when the current scene
 * changes, which entry a tag picks, and how running switches and sub-apps affect the way back.
 * Visit feeds the manager as a finished switch would, while Add fills the stack directly; Stack
 * turns the outcome into text for comparison. The fixture installs its manager as the Scene
 * instance, so real switches and the static calls work on the same stack. Going back uses entries
 * up, which is why tests fill it again between checks.
 */
#include "host/scenes/go_back_manager.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/sub_app_startup_scene_switch_session.h"
#include "host/scenes/switch_fixture.h"
#include "host/services/cast/bootstrapper.h"
#include "support/console_log.h"

namespace Pivra {
namespace {

using namespace App::Main;
using Impl::Scene::Nimbra::SceneGoBackInfo;
using Impl::Scene::Nimbra::SceneGoBackInfoPtr;
using Impl::Scene::Nimbra::SubAppStartupSceneSwitchSession;
using Tag = Scene::Tag;

struct GoBack : SwitchTest {
  /// Shows what it remembers.
  struct Manager : Impl::Scene::Nimbra::GoBackManager {
    using GoBackManager::GoBackInternal, GoBackManager::Pop, GoBackManager::Push;
    // Lists the entries from the oldest to the newest, then the current scene after the bar: "Map
    // Shop | Title", or "| none" when there is nothing at all.
    std::string Stack() const {
      std::string names;
      for (const auto& entry : _stack) names += entry->SceneName().String() + " ";
      return names + "| " + (_current ? _current->SceneName().String() : "none");
    }
    // Skips the sorting out that SetCurrentScene does, so a test can build any stack, and leaves
    // the current scene alone.
    void Add(const char* name, Tag tag) {
      Push(std::make_shared<SceneGoBackInfo>(name, tag, Scene::LoadFrom::BuiltIn, nullptr));
    }
  };

  GoBack() {
    Bootstrapper::AddBootstrapper("Cast", std::make_shared<Impl::Cast::Bootstrapper>());
    ConsoleLog::Register();
    Scene::SetInstance(manager);
  }

  /// "Map", or "Map M" as a module, "Map T" as a title; "game:Map" in a sub-app.
  void Visit(std::string_view scene) {
    // The tag has to be read before the name is cut at its first space. "game:Map M" becomes a
    // module called "Map" in the sub-app "game".
    Tag tag = Tag::Normal;
    if (scene.ends_with(" M")) tag = Tag::Module;
    if (scene.ends_with(" T")) tag = Tag::Title;
    scene = scene.substr(0, scene.find(' '));
    const size_t colon = scene.find(':');
    // A plain name counts as built-in and leaves the current sub-app as it is.
    if (colon == scene.npos) return manager->SetCurrentScene(scene, Scene::LoadFrom::BuiltIn, tag);
    Enter(scene.substr(0, colon));
    manager->SetCurrentScene(scene.substr(colon + 1), Scene::LoadFrom::AssetBundle, tag);
  }
  // Makes a new object on each call, even for an id that was entered before.
  static SubAppPtr Enter(const Text& id) {
    SubAppSystem::SetCurrentSubApp(
        std::make_shared<SubApp>(id, SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(), nullptr));
    return SubAppSystem::CurrentSubApp();
  }

  std::shared_ptr<Manager> manager = std::make_shared<Manager>();
};

TEST_F(GoBack, RemembersOnlyWhatIsWorthReturningTo) {
  // The outcomes follow from the tag of the scene arrived at: entries newer than the last one with
  // a greater tag are dropped, and if no entry has a greater tag, all stay. Bakery drops Shop
  // because Map, a module, lies below; without Map, Shop stays. Returning to a remembered scene
  // removes it and what came after it, so Shop, Bakery, Shop leaves nothing. Scenes of the same
  // name in two sub-apps are different ones.
  const struct {
    std::vector<const char*> visits;
    const char* stack;
  } kCases[] = {
      {{"Map M", "Shop"}, "Map | Shop"},
      {{"Map M", "Shop", "Bakery"}, "Map | Bakery"},
      {{"Map M", "Castle M", "Map M"}, "| Map"},
      {{"Shop", "Bakery", "Shop"}, "| Shop"},
      {{"Shop", "Bakery"}, "Shop | Bakery"},
      {{"Title T", "Map M", "Shop", "Castle M"}, "Title | Castle"},
      {{"main:Map M", "game:Map"}, "Map | Map"},
      {{"main:Map M", "game:Map M", "game:Level", "game:Shop"}, "Map Map | Shop"},
      {{"Title", "game:Map"}, "Title | Map"},
  };
  for (const auto& [visits, stack] : kCases) {
    // This has to forget the current scene too, or the first visit would push the last case's
    // scene.
    manager->Clear();
    for (const char* scene : visits) Visit(scene);
    EXPECT_EQ(manager->Stack(), stack) << testing::PrintToString(visits);
  }
  manager->Clear();
  Visit("Map M");
  Visit("Shop");
  manager->TagCurrentScene(Tag::Module);
  EXPECT_EQ(manager->Stack(), "Map | Shop") << "nothing behind it has a greater tag";
}

TEST_F(GoBack, GoesToTheNewestSceneOfATagOrToTheOldest) {
  // The newest entry with exactly the wanted tag is the target; if there is none, the oldest is.
  // Thus Grade1 leads to Title, although a Grade9 is on the stack. The target goes off the stack
  // together with all that is newer.
  const struct {
    std::vector<std::pair<const char*, Tag>> stack;
    Tag to;
    const char* target;
    const char* left;
  } kCases[] = {
      {{{"Map", Tag::Module}, {"Shop", Tag::Normal}}, Tag::Module, "Map", "| none"},
      {{{"Shop", Tag::Normal}, {"Bakery", Tag::Normal}}, Tag::Module, "Shop", "| none"},
      {{{"Title", Tag::Title}, {"Map", Tag::Module}, {"Shop", Tag::Normal}}, Tag::Normal, "Shop", "Title Map | none"},
      {{{"Title", Tag::Title}, {"Class", Tag::Grade9}, {"Map", Tag::Module}}, Tag::Grade1, "Title", "| none"},
  };
  for (const auto& [stack, to, target, left] : kCases) {
    manager->Clear();
    for (const auto& [name, tag] : stack) manager->Add(name, tag);
    const auto session = manager->GoBack(to, nullptr);
    ASSERT_TRUE(session);
    EXPECT_EQ(session->TargetScene(), target);
    // The entries are already gone although the switch hasn't begun.
    EXPECT_EQ(session->State(), SessionState::Ready);
    EXPECT_EQ(manager->Stack(), left);
  }
  manager->Clear();
  // With nothing remembered, asking is answered with null, but popping is an error.
  EXPECT_FALSE(manager->GoBack(nullptr));
  EXPECT_FALSE(manager->GoRoot(nullptr));
  EXPECT_FALSE(manager->Peek());
  EXPECT_THROW(manager->Pop(), IndexOutOfRangeException);
  manager->Add("Map", Tag::Module);
  manager->Add("Shop", Tag::Normal);
  EXPECT_EQ(manager->Peek()->SceneName(), "Map");
  // Unlike GoBack, Peek doesn't fall back on the oldest entry.
  EXPECT_FALSE(manager->Peek(Tag::Title));
  EXPECT_EQ(manager->GoRoot(nullptr)->TargetScene(), "Map");
  manager->Add("Map", Tag::Module);
  manager->Add("Shop", Tag::Normal);
  // Popping none gives null; popping more than there are stops at the oldest and returns that.
  EXPECT_EQ(manager->Pop(0), nullptr);
  EXPECT_EQ(manager->Pop(5)->SceneName(), "Map");
}

TEST_F(GoBack, KeepsTheWayBackWhileItCantBeTaken) {
  Visit("Map M");
  Visit("Shop");
  const Task<> running = Scene::DirectSwitchAsync("Title", Scene::LoadFrom::BuiltIn, Tag::Title);
  ASSERT_TRUE(Scene::IsSwitching());
  EXPECT_THROW(manager->GoBack(nullptr), Scene::SwitchSceneAlreadyStartedException);
  EXPECT_THROW(manager->GoRoot(nullptr), Scene::SwitchSceneAlreadyStartedException);
  // The predicate would accept any entry, so only the running switch can stop this call.
  EXPECT_THROW(manager->GoBackInternal([](SceneGoBackInfoPtr) { return true; }, nullptr),
               Scene::SwitchSceneAlreadyStartedException);
  EXPECT_EQ(manager->Stack(), "Map | Shop");
  ASSERT_TRUE(StepUntilDone(running));
  // Shop stays this time: no entry has a greater tag than a title, so nothing is dropped.
  EXPECT_EQ(manager->Stack(), "Map Shop | Title");
  // Without a tag it passes over Shop and goes to the module.
  Scene::GoBack();
  ASSERT_TRUE(StepUntil([&] { return !Scene::IsSwitching(); }));
  EXPECT_EQ(manager->Stack(), "| Map");
}

TEST_F(GoBack, ASceneOfAnotherSubAppStartsThat) {
  const auto isOther = [&] {
    return std::dynamic_pointer_cast<SubAppStartupSceneSwitchSession>(manager->GoBack(Tag::Normal, nullptr)) != nullptr;
  };
  Visit("main:Map");
  Visit("game:Shop");
  EXPECT_TRUE(isOther());
  Visit("main:Map");
  Visit("game:Shop");
  // A new object with the same id counts as the same sub-app, so an ordinary switch is enough.
  Enter("main");
  EXPECT_FALSE(isOther());
  Visit("main:Map");
  Visit("game:Shop");
  SubAppSystem::SetCurrentSubApp(nullptr);
  EXPECT_TRUE(isOther()) << "it isn't loaded";
  Visit("Title");
  Visit("game:Shop");
  EXPECT_FALSE(isOther()) << "it belongs to none";

  manager->Clear();
  Enter("main")->SetState(SubApp::StateValue::Unloaded);
  manager->SetCurrentScene("Map", Scene::LoadFrom::AssetBundle, Tag::Normal);
  // Map has to be left before it is on the stack and Peek can find it.
  Visit("Shop");
  // The null stands where the sub-app would: an unloaded one isn't remembered, even while it is
  // the current one.
  EXPECT_EQ(std::static_pointer_cast<SceneGoBackInfo>(manager->Peek(Tag::Normal))->ToString(),
            "Map, Normal, null, AssetBundle");
}

TEST_F(GoBack, TheSessionOfASubAppOnlyStandsForItsStart) {
  const auto session = std::make_shared<SubAppStartupSceneSwitchSession>("game", "Shop", Tag::Module);
  EXPECT_TRUE(session->End().IsCompleted()) << "nothing has begun";
  EXPECT_THROW(session->SetAnimation(nullptr), NotSupportedException);
  EXPECT_THROW(session->BeginAdditive().Wait(), NotSupportedException);

  struct Loader : ISubAppLoader {
    // Since it isn't asynchronous, only Load may be called; LoadAsync throws to prove that.
    bool IsAsyncLoader() const override { return false; }
    SubAppPtr Load(const Text& id, SubAppLaunchMode mode) override {
      if (!isThere) return nullptr;
      return subApp = std::make_shared<SubApp>(id, mode, std::make_shared<SubAppLaunchArgs>(), nullptr);
    }
    Task<SubAppPtr> LoadAsync(Text, SubAppLaunchMode) override { throw NotSupportedException(); }
    bool isThere = false;
    SubAppPtr subApp;
  };
  const auto loader = std::make_shared<Loader>();
  SubAppSystem::Configure([&](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppLoader(shell, loader); });
  // The loader finds nothing yet. The failed start doesn't use the session up: it begins again
  // below.
  EXPECT_THROW(session->Begin().Wait(), NullReferenceException);
  loader->isThere = true;
  const Task<> start = session->Begin();
  ASSERT_TRUE(Scene::IsSwitching());
  EXPECT_EQ(Scene::CurrentSession()->TargetScene(), "Shop") << "though it isn't among the sub-app's entries";
  Scene::CurrentSession()->Dispose();
  // The end waits for the sub-app to run, not for a time: five seconds change nothing, while the
  // state Running completes it with the next frame.
  const Task<> running = session->End();
  Frame::Step(5);
  EXPECT_FALSE(running.IsCompleted());
  loader->subApp->SetState(SubApp::StateValue::Running);
  Frame::Step(0.1f);
  EXPECT_TRUE(running.IsCompleted());
}

}  // namespace
}  // namespace Pivra
