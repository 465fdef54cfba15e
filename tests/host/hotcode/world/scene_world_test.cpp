/*
 * Compiles a small guest assembly whose scenes write what happens to them into a diary string, and
 * drives SWorld and HalvSceneLauncher from the host against it. A test registers, launches,
 * switches or unloads scenes, then fetches the diary through reflection, so the order of the
 * guest's calls is what gets compared. Fetching the diary also empties it, and each expectation
 * therefore covers only what happened since the last fetch. The world, the launcher and the list
 * of domains are reached through static calls, so the fixture has to clear them after each test.
 */
#include "host/hotcode/world/scene_world.h"

#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/world/scene_launcher.h"

namespace Brannock {
namespace {

using namespace Engine;
using testing::HasSubstr;
using testing::ThrowsMessage;

/// Scenes that write down what happens to them.
constexpr const char* kScenes = R"(
using System;
using System.Linq;
using Brannock;

namespace Brannock {
  public abstract class SScene {
    public virtual void Assemble() => Island.Note("+");
    public void Dispose() => Island.Note("-" + GetType().Name + (SWorld.CurrentScene == this ? "" : " too late"));
  }
  public abstract class SSubScene {
    static SSubScene __currentScene__;
    public void Assemble() => Island.Note("+" + __currentScene__.GetType().Name);
    public void Dispose() => Island.Note("-" + GetType().Name);
  }
  public class UndeadScene : ISObject {
    public bool Destroyed { get; set; }
    public void Assemble() => Island.Note("+Undead");
    public void Dispose() { Destroyed = true; Island.Note("-Undead"); }
  }
}
class Island : SScene {
  public static string diary = "";
  public static void Note(string line) => diary += line + " ";
  public override void Assemble() { Note("+Island"); throw new Exception("a storm"); }
}
class Cave : SScene {}
class Shop : SSubScene {}
class Rock { public Rock() { Island.Note("rock"); } }

static class Tests {
  static string Diary() { var diary = Island.diary; Island.diary = ""; return diary; }
  static void Register(IDomainShell domain, string key, string type) =>
    HalvSceneLauncher.AddLaunchInfo(domain, key, Type.GetType(type));
  static void Listen() => SWorld.OnSceneChanged += () => Island.Note("now:" + SWorld.CurrentScene?.GetType().Name);
  static int Undead() => SWorld.UndeadScenes.Count;
  static void DisposeUndead() => ((UndeadScene)SWorld.UndeadScenes[0]).Dispose();
}
)";

class SceneWorldTest : public HotLayer {
 protected:
  // The static bytes are compiled on the first call only; every later domain is registered from
  // the same assembly under its own name.
  static HalvDomainPtr Load(const Text& name) {
    static const Bytes assembly = BytesOf(CompileGuest(kScenes));
    return HalvDomain::RegisterAppDomain(name, assembly);
  }
  // The current scene goes first, while the domain its guest code lives in is still registered.
  ~SceneWorldTest() override {
    SWorld::SwitchScene(nullptr);
    for (const auto& domain : HalvDomain::Domains()) HalvDomain::UnRegisterAppDomain(domain);
  }
  // Runs a static method of the guest's Tests class, hence the null instance, and always in
  // `toys`, even when a test has loaded a second domain.
  Value Call(const Text& method, const Arguments& arguments = {}) const {
    return ILReflectCache::Invoke(toys->ILDomain()->GetType("Tests"), nullptr, method, arguments);
  }
  std::string Diary() const { return std::string(Call("Diary").As<Text>().View()); }
  // Goes through the guest because Type.GetType has to find the class from inside the domain that
  // registers it. Exceptions of the launcher come back out through the call, which later tests
  // rely on.
  void Register(const HalvDomainPtr& domain, const Text& key, const Text& type) const {
    ILReflectCache::Invoke(domain->ILDomain()->GetType("Tests"), nullptr, "Register", {domain->ILDomain(), key, type});
  }

  HalvDomainPtr toys = Load("toys");
};

TEST_F(SceneWorldTest, EndsOneSceneBeforeTheNext) {
  Register(toys, "scenes/Island", "Island");
  Register(toys, "cave", "Cave");
  Call("Listen");
  // The name differs from the registered key in case only. Island throws after its note, yet the
  // launch must succeed and the change must still be announced.
  ASSERT_TRUE(HalvSceneLauncher::TryLaunch("scenes/island"));
  EXPECT_EQ(Diary(), "+Island now:Island ");  // its error is logged
  SWorld::AddSubScene(toys->ILDomain(), "Shop");
  const Value second = SWorld::AddSubScene(toys->ILDomain(), "Shop");
  SWorld::UnloadSubScene(second);
  // Unloading the same sub scene again must do nothing: the diary shows one "-Shop", and the first
  // Shop stays loaded.
  SWorld::UnloadSubScene(second);
  EXPECT_EQ(Diary(), "+Shop +Shop -Shop ");
  // The folder and the extension don't hinder the match with "cave". The Shop that is left goes
  // before its main scene, and Island is disposed while it is still the current scene, or the
  // diary would say "too late". The bare "+" is the Assemble that Cave inherits.
  ASSERT_TRUE(HalvSceneLauncher::TryLaunch("Assets/Cave.scene"));
  EXPECT_EQ(Diary(), "-Shop -Island + now:Cave ");
  // Switching to nothing is announced as well; the listener then finds no current scene and writes
  // "now:" with no name.
  SWorld::SwitchScene(nullptr);
  EXPECT_EQ(Diary(), "-Cave now: ");
  EXPECT_FALSE(SWorld::CurrentScene());
}

TEST_F(SceneWorldTest, KeepsUndeadScenesUntilTheyAreDestroyed) {
  SWorld::InitializeUndeadScene(toys->ILDomain());
  const Value second = SWorld::InitializeUndeadScene(toys->ILDomain());
  // Undead scenes outlive a switch, so both are still counted.
  SWorld::SwitchScene(nullptr);
  EXPECT_EQ(Call("Undead"), Value(2));
  // The guest disposes the first one by itself, without SWorld. Destroyed is then set, and after
  // the next switch the list must hold only the second.
  Call("DisposeUndead");
  SWorld::SwitchScene(nullptr);
  EXPECT_EQ(Call("Undead"), Value(1));
  SWorld::UnloadUndeadScene(second);
  EXPECT_EQ(Call("Undead"), Value(0));
  EXPECT_EQ(Diary(), "+Undead +Undead -Undead -Undead ");
}

TEST_F(SceneWorldTest, RefusesWhatIsNoScene) {
  const auto domain = toys->ILDomain();
  EXPECT_THROW(SWorld::AddSubScene(nullptr, "Shop"), ArgumentNullException);
  EXPECT_THROW(SWorld::AddSubScene(domain, ""), ArgumentNullException);
  EXPECT_THAT([&] { SWorld::AddSubScene(domain, "Sea"); },
              ThrowsMessage<NullReferenceException>(HasSubstr("找不到名为\"Sea\"的类")));
  // The object is created before the cast fails, so the constructor's "rock" reaches the diary
  // although nothing joins the sub scenes.
  EXPECT_THROW(SWorld::AddSubScene(domain, "Rock"), InvalidCastException);
  EXPECT_EQ(Diary(), "rock ");
  EXPECT_TRUE(SWorld::SubScenes()->empty());
  // Unlike AddSubScene, a switch to something that is no scene doesn't throw; it leaves the world
  // without a scene.
  SWorld::SwitchScene(domain->CreateInstance("Rock"));
  EXPECT_FALSE(SWorld::CurrentScene());
  EXPECT_THROW(Register(toys, "rock", "Rock"), InvalidCastException);
}

TEST_F(SceneWorldTest, FindsASceneByItsKeyOrFile) {
  // A key matches the end of a name, whatever the case and with or without the extension. Whole
  // path parts aren't needed: "land" fits "scenes/island", while "scenes" stands at the front and
  // doesn't.
  const struct {
    const char *key, *name;
    bool matches;
  } cases[] = {
      {"Island", "island", true},
      {"land", "scenes/island", true},
      {"scenes", "scenes/island", false},
      {"Island.scene", "scenes/island", true},
      {"island", "scenes/island.scene", true},
      {"one/map.scene", "levels/one/map.scene", true},
      {"one/map.scene", "levels/two/map.scene", false},
  };
  const auto& type = toys->ILDomain()->GetType("Island")->CLRType();
  for (const auto& c : cases) {
    EXPECT_EQ(HalvSceneLauncher::TryMatchSceneName({c.key, type}, c.name), c.matches) << c.key << " " << c.name;
  }
}

TEST_F(SceneWorldTest, ForgetsTheScenesOfADomainThatEnds) {
  const auto more = Load("more");
  Register(toys, "cave", "Cave");
  // Within one domain a key is taken whatever its case; another domain may use it again, as `more`
  // does next.
  EXPECT_THROW(Register(toys, "CAVE", "Island"), LaunchingInfoAlreadyExistsException);
  Register(more, "cave", "Island");
  HalvDomain::UnRegisterAppDomain(toys);
  const auto scene = HalvSceneLauncher::TryLaunch("cave");
  ASSERT_TRUE(scene);
  // `toys` had tied "cave" to Cave, so getting Island proves that the entry of `more` answered.
  EXPECT_EQ(scene->Type()->CLRType().FullName(), "Island");
  HalvDomain::UnRegisterAppDomain(more);
  EXPECT_FALSE(HalvSceneLauncher::TryLaunch("cave"));
}

}  // namespace
}  // namespace Brannock
