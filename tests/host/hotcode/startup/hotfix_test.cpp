/*
 * Compiles a small C# game together with the sources under content/hotfix, registers it as an app
 * domain and checks which scene class runs for which scene name, when a scene counts as ready, and
 * what is left after unloading. The fixture's constructor brings up the host and runs the game's
 * startup before each test. Tests then launch scenes through HalvSceneLauncher or call static
 * methods of the game by reflection. The game writes what happens into one static text that is
 * emptied on reading, so each expectation covers just what came since the last read.
 */
#include <sanitizer/allocator_interface.h>

#include "engine/scene/scene_object.h"
#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/hotcode/world/scene_launcher.h"
#include "host/hotcode/world/scene_world.h"
#include "host/scenes/simple_scene_loader.h"
#include "host/scenes/switch_fixture.h"

/// The hot side of the contract, as a game uses it that was compiled with it.
namespace Brannock {
namespace {

using namespace Engine;
using Pivra::Cast;
using Pivra::Scene;
using testing::ElementsAre;
using testing::IsEmpty;

// Two classes are called Beach: the global one serves scenes/beach.scene by its name, while
// Winter.Beach is added by hand for winter/beach.scene and takes its OnAssemble from the generic
// Land. The global Rink is no scene class at all, which the test of scenes inside others makes use
// of.
constexpr const char* kGame = R"(
using System;
using System.Threading.Tasks;
using System.Collections.Generic;
using Brannock;
using Lumora.Corla;

static partial class HotfixStartup {
  static partial void OnStart(Dictionary<string, LMJsonObject> options) {
    Diary.Note("start " + (options != null));
    SceneCode.Add(typeof(Winter.Beach), "winter/beach.scene");
  }
  static partial void OnEnter(ref string scene) => scene = scene.Replace("Old", "Beach");
  static partial void OnCleanup() => Diary.Note("cleanup");
}
static class Diary {
  public static string text = "";
  public static void Note(string line) => text += line + ";";
  static string Take() { string all = text; text = ""; return all; }
}
class Beach : SScene {
  protected override void OnAssemble() => Diary.Note("beach");
  protected override void OnDispose() => Diary.Note("left");
}
namespace Winter {
  class Land<T> : SScene {
    protected override void OnAssemble() => Diary.Note("snow");
  }
  class Beach : Land<int> {}
  class Rink : SSubScene {}
}
class Rink {}
class Slow : SScene {
  static readonly TaskCompletionSource<int> _tide = new TaskCompletionSource<int>();
  static void Come() => _tide.SetResult(1);
  protected override async Task OnAssembleAsync() => await _tide.Task;
}
class Broken : SScene {
  protected override void OnAssemble() => throw new Exception("a storm");
  protected override void OnDispose() => throw new Exception("a wreck");
}
class Puzzle : SSubScene {
  protected override void OnAssemble() => Diary.Note("puzzle " + (Current == this));
  protected override void OnDispose() => Diary.Note("solved");
  static async Task Play(string type) {
    EasySubSceneInfo info = await SSceneHelper.EasyLaunchSubScene(type, "Map");
    Diary.Note(info.Code.GetType().Name + " " + (Engine.SceneObject.Find("Island") != null));
    info.Unload();
  }
  static void Litter() {
    Watch();
    SWorld.OnSceneChanged += () => Diary.Note("changed");
    Pivra.Cast.Default.Add("tide", () => Diary.Note("tide"));
    Engine.SceneObject.Create("Litter");
  }
  static void Watch() => SWorld.RootTime.AddFrameLoop(UndeadScene.Create(), t => Diary.Note("watch"));
})";

/// Loads every scene from the app package.
struct PackageLoader : Pivra::Impl::Scene::Nimbra::SimpleSceneLoader {
  // The requested source is ignored, so a scene that the game redirects to an asset bundle loads
  // here without one.
  Task<std::shared_ptr<Scene::ISceneActivator>> Load(Text name, Scene::LoadFrom, LoadSceneMode mode) override {
    return SimpleSceneLoader::Load(name, Scene::LoadFrom::BuiltIn, mode);
  }
};

class Hotfix : public Pivra::SwitchTest {
 protected:
  // The loader and the Cast bootstrapper are in place before HalvStartup runs. The null options
  // are what the game notes as "start False;", and the lines logged so far are dropped so that a
  // test sees its own only.
  Hotfix() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    Scene::DefaultSwitchSceneAnimation();
    Scene::SetInstance(std::make_shared<PackageLoader>());
    HalvStartup::Run(std::make_shared<HalvConfig>()).Wait();
    game = HalvDomain::RegisterAppDomain("game", Assembly());
    game->RunStartup(nullptr).Wait();
    console.Take();
  }
  static const Bytes& Assembly() {
    // Being static, the assembly is compiled once per process, and each registration gets the same
    // bytes.
    static const Bytes assembly = BytesOf(
        CompileSource(kGame, "-target:library content/hotfix/*.cs content/hotfix/Brannock/*.cs " + ReferenceOption()));
    return assembly;
  }
  Value Call(const char* type, const char* method, const Arguments& arguments = {}) const {
    // The null target means that only static methods can be called this way.
    return ILReflectCache::Invoke(game->ILDomain()->GetType(type), nullptr, method, arguments);
  }
  // Reading empties the text, so two reads in a row give the notes once.
  std::string Diary() const { return Call("Diary", "Take").ToText().String(); }
  bool IsReady(const IObjectShellPtr& scene) const {
    return ILReflectCache::GetProperty(game->SSceneType(), "IsReady")->Get(scene->Target()).As<bool>();
  }

  HalvDomainPtr game;
};

TEST_F(Hotfix, GivesEveryFirstSceneItsCode) {
  EXPECT_EQ(game->HalvCVersion(), "1.0.0.0");
  EXPECT_EQ(Diary(), "start False;");
  // The answer is null when OnEnter leaves the name as it was, and otherwise holds the new name
  // and where to load it from: Old becomes Beach, out of an asset bundle.
  const auto enter = [&](const char* scene) { return Call("HotfixStartup", "CheckRedirectEntry", {scene}); };
  const Arguments redirection = enter("scenes/Old.scene").As<Arguments>();
  EXPECT_EQ(redirection[0], Value("scenes/Beach.scene"));
  EXPECT_EQ(redirection[1], Value(Scene::LoadFrom::AssetBundle));

  // The same launch gives null before the entry check has been asked about the plain scene and a
  // ready scene after it.
  EXPECT_EQ(HalvSceneLauncher::TryLaunch("scenes/plain.scene"), nullptr);
  EXPECT_EQ(enter("scenes/plain.scene"), nullptr);
  EXPECT_TRUE(IsReady(HalvSceneLauncher::TryLaunch("scenes/plain.scene")));
  EXPECT_TRUE(IsReady(HalvSceneLauncher::TryLaunch("scenes/beach.scene")));
  EXPECT_TRUE(HalvSceneLauncher::TryLaunch("winter/beach.scene"));
  SWorld::SwitchScene(nullptr);
  // The plain scene notes nothing, Beach notes "beach", leaving it for the winter scene notes
  // "left", and "snow" comes from the base class Land. Winter.Beach has no OnDispose, so the last
  // switch adds nothing.
  EXPECT_EQ(Diary(), "beach;left;snow;");
  EXPECT_THAT(console.Take(), testing::Each(testing::StartsWith("Info: ")));
}

TEST_F(Hotfix, TellsWhenASlowSceneIsReady) {
  int told = 0;
  // The caster is set before the launch, so that a message sent too early would be counted as
  // well.
  game->Bridge()->SetCaster(Cast::Get("game"));
  game->Bridge()->Caster()->Add("SceneReady", [&] { ++told; });
  const IObjectShellPtr slow = HalvSceneLauncher::TryLaunch("scenes/slow.scene");
  EXPECT_FALSE(IsReady(slow));
  EXPECT_EQ(told, 0);
  // Completing the awaited task finishes OnAssembleAsync within this call; no frame is stepped
  // before the scene is ready.
  Call("Slow", "Come");
  EXPECT_TRUE(IsReady(slow));
  EXPECT_EQ(told, 1);
}

TEST_F(Hotfix, ShowsABrokenSceneWithOneRecordOfEachFault) {
  // An exception in OnAssemble still leaves the scene ready, and the one in OnDispose does not
  // stop the switch.
  EXPECT_TRUE(IsReady(HalvSceneLauncher::TryLaunch("scenes/broken.scene")));
  SWorld::SwitchScene(nullptr);
  std::vector<std::string> lines = console.Take();
  std::erase_if(lines, [](const std::string& line) { return line.starts_with("Info: "); });
  EXPECT_THAT(lines, ElementsAre("Exception: a storm", "Exception: a wreck"));
}

TEST_F(Hotfix, ShowsScenesInsideOthersAndKeepsWhatIsUndead) {
  // Drops the note from startup.
  Diary();
  for (const char* type : {"Puzzle", "Winter.Rink", "Rink"}) {
    const Task<> play = Call("Puzzle", "Play", {type}).As<Task<>>();
    // Play goes on only while frames pass, so it is stepped to its end first; Wait then merely
    // passes on an exception it may have ended with.
    ASSERT_TRUE(StepUntilDone(play));
    play.Wait();
  }
  // Puzzle is already Current while it assembles, and Unload disposes it. Name leaves out the
  // namespace, so Winter.Rink and the global Rink both read "Rink".
  EXPECT_EQ(Diary(), "puzzle True;Puzzle True;solved;Rink True;Rink True;");
  Frame::Step(0.1f);
  EXPECT_FALSE(SceneObject::Find("Island"));

  // The frame loop is bound to an undead scene, so switching scenes does not end it; unregistering
  // the domain does, without a line in the log.
  Call("Puzzle", "Watch");
  SWorld::SwitchScene(nullptr);
  Frame::Step(0.1f);
  EXPECT_EQ(Diary(), "watch;");
  HalvDomain::UnRegisterAppDomain(game);
  console.Take();
  Frame::Step(0.1f);
  EXPECT_THAT(console.Take(), IsEmpty());
}

#if __has_feature(address_sanitizer)
TEST_F(Hotfix, ComesAndGoesWithoutATrace) {
  // The fixture's own game goes first, so that each visit starts with no game registered.
  HalvDomain::UnRegisterAppDomain(game);
  const auto bytesAfter = [&](int visits) {
    for (int i = 0; i < visits; ++i) {
      game = HalvDomain::RegisterAppDomain("game", Assembly());
      game->RunStartup(nullptr, Cast::Get("game")).Wait();
      HalvSceneLauncher::TryLaunch("scenes/broken.scene");
      Call("Puzzle", "Litter");
      Frame::Step(0.1f);
      SWorld::SwitchScene(nullptr);
      HalvDomain::UnRegisterAppDomain(game);
      Cast::Kill("game");
      // Litter added a handler for this message to the default caster, which outlives the game;
      // sending it after the unloading must not reach hot code.
      Cast::Default()->Send("tide");
      Destroy(SceneObject::Find("Litter"));
      // The test's own reference has to go too, or the domain would still be counted in the bytes.
      game = nullptr;
      Frame::Step(0.1f);
      console.Take();
    }
    return __sanitizer_get_current_allocated_bytes();
  };
  // Three visits fill whatever is created once and kept. Ten more may then add 1000 bytes in all,
  // about 100 each, far less than a domain left behind.
  const size_t before = bytesAfter(3);
  EXPECT_LE(bytesAfter(10), before + 1000);
}
#endif

}  // namespace
}  // namespace Brannock
