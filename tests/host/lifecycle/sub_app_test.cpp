/*
 * Takes sub-apps through their whole life in the real system, with loaders that work in memory.
 * All games share one piece of guest code, which behaves by the name it is started with.
 * TestLoader supplies entries, code, resources and scenes; it writes to the same log as the stage
 * handlers and the loading animation, so the order of the lines shows how their steps interleave.
 * The tests start a task, step frames until it is done, and then look at the state, the log and
 * the console.
 */
#include "host/lifecycle/sub_app.h"

#include "engine/hot/guest.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/hotcode/domains/s_object_adaptor.h"
#include "host/hotcode/world/scene_world.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/simple_scene_loader.h"
#include "host/scenes/switch_fixture.h"
#include "host/services/cast/bootstrapper.h"
#include "support/console_log.h"

namespace App::Main {
namespace {

using namespace Brannock;
using namespace Engine;
using Pivra::Cast;
using Pivra::NotedAnimation;
using Switch = Pivra::Scene;
using State = SubApp::StateValue;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A game whose options say how it behaves.
constexpr const char* kGame = R"(
using System;
using App.Main;
using Brannock;
using Brannock.Bridging;

static class HotfixStartup {
  public static object options;
  static void Run(string name, object options) {
    HotfixStartup.options = options;
    HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, "Map", typeof(Map));
    HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, "Title", typeof(Title));
    if (name == "broken") throw new Exception("it doesn't start");
    if (name != "curious") return;
    SubAppSystem.AddGlobalStageHandler(new Watcher());
    SubAppSystem.CurrentSubApp.AddStageHandler(new Watcher());
    SubAppSystem.IOC.Set<ISubAppCastingHandler>(null, true).ToSingleInstance(new Deaf());
  }
  static object[] CheckRedirectEntry(string target) =>
    target == "Detour" ? new object[] { "Map", 1, 1 } : null;
}
namespace Brannock {
  public abstract class SScene {
    public bool IsReady { get; set; }
    public void Assemble() => IsReady = this is Map;
    public void Dispose() {}
  }
  static class HalvTunnel {
    public static HalvBridge Bridge;
    static void SetBridge(HalvBridge bridge) => Bridge = bridge;
  }
}
class Watcher : ISubAppStageHandler {
  public SubAppStageValue Stage => SubAppStageValue.Destroyed;
  public bool IsAsync => false;
  public void Handle(SubApp subApp) {}
  public System.Threading.Tasks.Task HandleAsync(SubApp subApp) => null;
}
class Deaf : ISubAppCastingHandler {
  public void AddListeners(Pivra.Cast.ICaster caster) {}
}
class Map : SScene {}
class Title : SScene {}     // never ready by itself
)";

/// Games that need no files: each has the entries "Map", "Title", "Detour" and "Shop", which has no code.
struct TestLoader : ISubAppLoader, IAppDomainLoader, ISubAppResPreloader, ISubAppCastingHandler, Switch::ISceneLoader {
  explicit TestLoader(std::vector<std::string>& log) : log(log) {}

  // This sends the system to the Load methods; the LoadAsync ones throw, so a wrong choice shows
  // at once.
  bool IsAsyncLoader() const override { return false; }
  SubAppPtr Load(const Text& id, SubAppLaunchMode mode) override {
    // Null is the answer for an id that doesn't exist.
    if (id == "nowhere") return nullptr;
    auto arguments = std::make_shared<SubAppLaunchArgs>();
    std::vector<SubAppEntryDataPtr> entries;
    for (const char* key : {"Map", "Title", "Detour", "Shop"}) {
      entries.push_back(std::make_shared<SubAppEntryData>());
      entries.back()->resKey = key;
    }
    arguments->Entries = Array<SubAppEntryDataPtr>(entries);
    return std::make_shared<SubApp>(id, mode, arguments, std::make_shared<SubAppVersionInfo>("1.2", "3"));
  }
  Task<SubAppPtr> LoadAsync(Text, SubAppLaunchMode) override { throw NotImplementedException(); }

  HalvDomainPtr Load(const Text& codeName) override {
    // Compiled once, at the first call; each code name then gets a domain of its own from the same
    // bytes.
    static const Bytes assembly = BytesOf(CompileGuest(kGame));
    return codeName == "codeless" ? nullptr : HalvDomain::RegisterAppDomain(codeName, assembly);
  }
  Task<HalvDomainPtr> LoadAsync(Text) override { throw NotImplementedException(); }

  Task<> Preload(SubAppPtr subApp) override {
    // The large one takes 0.2 seconds where others take 0.01, which leaves time to end it while it
    // still loads.
    return Note("preload " + subApp->Id(), subApp->Id() == "large" ? 0.2 : 0.01);
  }
  Task<> UnloadAll(SubAppPtr subApp) override {
    // This is no coroutine, so the exception leaves the call itself, before there is a task to
    // wait for.
    if (subApp->Id() == "stuck") throw InvalidOperationException("it holds on");
    return Note("release " + subApp->Id());
  }
  void AddListeners(const Cast::ICasterPtr&) override { log.emplace_back("listen"); }

  Task<std::shared_ptr<Switch::ISceneActivator>> Load(Text name, Switch::LoadFrom, LoadSceneMode mode) override {
    // The source that is asked for is ignored: the scenes are built in, so a game needs no files.
    return Pivra::Impl::Scene::Nimbra::SimpleSceneLoader().Load(name, Switch::LoadFrom::BuiltIn, mode);
  }

  Task<> Note(const Text& line, double seconds = 0.01) {
    // Written at the call, while the task ends later: a line marks the beginning of a step, not
    // its end.
    log.push_back(line.String());
    return Delay(seconds);
  }
  std::vector<std::string>& log;
};

struct NotedStage : ISubAppStageHandler {
  NotedStage(SubAppStageValue stage, std::vector<std::string>& log) : stage(stage), log(log) {}
  SubAppStageValue Stage() const override { return stage; }
  // Started is handled through the plain call and the other stages through the task, so both ways
  // are used.
  bool IsAsync() const override { return stage != SubAppStageValue::Started; }
  void Handle(const SubAppPtr& subApp) override { Forget(HandleAsync(subApp)); }
  Task<> HandleAsync(SubAppPtr subApp) override {
    log.push_back(fmt::format("{} {}", Enum(stage).Name(), subApp->Id()));
    // The line is written before the throw. A start goes through this mistake in each test here,
    // and must go on in spite of it.
    if (stage == SubAppStageValue::Starting) throw InvalidOperationException("a handler's mistake");
    return Task<>::Completed();
  }
  SubAppStageValue stage;
  std::vector<std::string>& log;
};

struct SubAppTest : Pivra::SwitchTest {
  SubAppTest() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    // One object plays all the parts, so that their calls come in one order in one log.
    SubAppSystem::Configure([&](const auto& shell) {
      SubAppSystemIOCExtensions::SetSubAppLoader(shell, loader);
      SubAppSystemIOCExtensions::SetAppDomainLoader(shell, loader);
      SubAppSystemIOCExtensions::SetResPreloader(shell, loader);
      SubAppSystemIOCExtensions::SetCastingHandler(shell, loader);
    });
    Switch::SetInstance(loader);
    // One handler for each stage from -1 to 5.
    for (int stage = -1; stage <= 5; ++stage) {
      handlers.push_back(std::make_shared<NotedStage>(static_cast<SubAppStageValue>(stage), log));
      SubAppSystem::AddGlobalStageHandler(handlers.back());
      // Adding the same handler again must change nothing: the tests expect the line of each stage
      // just once.
      SubAppSystem::AddGlobalStageHandler(handlers.back());
    }
  }
  ~SubAppTest() override {
    // Taken before the loop, as each unloading changes the system's own list.
    const auto loaded = SubAppSystem::LoadedSubApps();
    // Errors aren't looked at here, since the sub-app "stuck" fails at its end each time.
    for (const auto& subApp : loaded) StepUntilDone(SubAppSystem::UnloadAsync(subApp));
    // The handlers are global and refer to this fixture's log, so they have to go before it does.
    // They go after the sub-apps, whose last stages they still note.
    for (const auto& handler : handlers) SubAppSystem::RemoveGlobalStageHandler(handler);
  }

  // For launches that succeed; tests that expect an error or a cancellation keep the task and look
  // at it themselves.
  SubAppPtr Launch(const Text& id, SubAppLaunchMode mode = SubAppLaunchMode::Single) {
    const auto launch = SubAppSystem::LaunchAsync(id, std::make_shared<NotedAnimation>(log), mode);
    EXPECT_TRUE(StepUntilDone(launch));
    return launch.Result();
  }
  /// Starts at another entry than the first.
  SubAppPtr LaunchAt(const Text& entry, const Text& id = "game") {
    // Creating and starting are separate here, so that the entry can be set in between. The result
    // is there without a frame, as the loader isn't asynchronous.
    const auto creation = SubAppSystem::CreateAsync(id);
    const auto subApp = creation.Result();
    subApp->LaunchArgs()->EntryResKey = entry;
    EXPECT_TRUE(StepUntilDone(subApp->StartupAsync()));
    return subApp;
  }
  static std::vector<std::string> Loaded() {
    std::vector<std::string> ids;
    for (const auto& subApp : SubAppSystem::LoadedSubApps()) ids.push_back(subApp->Id().String());
    return ids;
  }

  // Declared before the loader and the handlers, which hold references to it: it is made first and
  // destroyed last.
  std::vector<std::string> log;
  std::shared_ptr<TestLoader> loader = std::make_shared<TestLoader>(log);
  std::vector<ISubAppStageHandlerPtr> handlers;
};

TEST_F(SubAppTest, GoesThroughItsStagesInTheirOrder) {
  const auto game = Launch("game");
  EXPECT_EQ(game->State(), State::Running);
  EXPECT_EQ(SubAppSystem::CurrentSubApp(), game);
  EXPECT_FALSE(game->StartupSession());
  EXPECT_FALSE(Switch::HasSession());
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
  // The resources come before the code, and the listeners before the scene, so that a scene finds
  // both when it begins. The mistake in Starting has stopped nothing.
  EXPECT_THAT(log, ElementsAre("cover", "BeforeStart game", "covered", "Starting game", "preload game",
                               "StartDomainLoading game", "listen", "target loaded", "StartSceneLoading game",
                               "Started game", "uncover"));
  EXPECT_THAT(console.Take(), Contains(HasSubstr("a handler's mistake")));
  log.clear();
  game->OnDispose().AddListener([&](const SubAppPtr&) { log.emplace_back("dispose"); });
  // Two requests at once: both tasks must end, but the log shows a single way down.
  ASSERT_TRUE(StepUntilDone(WhenAll({SubAppSystem::UnloadAsync(game), SubAppSystem::UnloadAsync(game)})));
  EXPECT_THAT(log, ElementsAre("Destroying game", "dispose", "release game", "Destroyed game"));
  EXPECT_EQ(game->State(), State::Unloaded);
  EXPECT_THAT(Loaded(), IsEmpty());
  EXPECT_FALSE(SubAppSystem::CurrentSubApp());
  EXPECT_FALSE(HalvDomain::GetDomain("game"));
  // The false asks for a caster without making a new one, which would hide that the old one is
  // gone.
  EXPECT_FALSE(Cast::Get("game", false));
  EXPECT_TRUE(game->StartupAsync().IsCompleted()) << "no way back";
  EXPECT_EQ(game->State(), State::Unloaded);
}

TEST_F(SubAppTest, WaitsUntilItsFirstSceneIsReady) {
  // The entry's key is "Title", so it is found whatever the case of its letters. Its scene doesn't
  // become ready by itself, which keeps the game in Starting and the switch open until the message
  // comes.
  const auto game = LaunchAt("title");
  EXPECT_EQ(game->State(), State::Starting);
  EXPECT_TRUE(Switch::IsSwitching());
  game->Caster()->Send("SceneReady");
  ASSERT_TRUE(StepUntil([&] { return game->State() == State::Running; }));
  EXPECT_FALSE(Switch::HasSession());
  EXPECT_FALSE(game->Caster()->Send("SceneReady")) << "nobody listens any more";
}

TEST_F(SubAppTest, ItsCodeMayChooseAnotherEntry) {
  // The sub-app does have this entry, but CheckRedirectEntry in the guest answers it with "Map".
  LaunchAt("Detour");
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
  EXPECT_THAT(console.Take(), Contains(HasSubstr("检测到子包初始化入口重定向至：Map")));
}

TEST_F(SubAppTest, EndsTheLoadingSceneWhateverIsMissing) {
  // A scene without code still lets the game run, while missing code or an unknown entry leaves it
  // in Starting. The session must be closed in all three cases, or the loading scene would stay.
  const struct {
    const char *id, *entry, *line;
    State state;
  } cases[] = {
      {"game", "Shop", "当前子包: game 程序集中没有对应场景的可执行代码: scenePath: \"Shop\"", State::Running},
      {"codeless", "Map", "无法通过SubAppSystem加载名为：codeless 的程序集！", State::Starting},
      {"game", "Sea", "当前subapp: game 没有找到入口场景！", State::Starting},
  };
  for (const auto& c : cases) {
    const auto subApp = LaunchAt(c.entry, c.id);
    EXPECT_EQ(subApp->State(), c.state) << c.line;
    EXPECT_FALSE(Switch::HasSession()) << c.line;
    EXPECT_THAT(console.Take(), Contains(HasSubstr(c.line)));
  }
}

TEST_F(SubAppTest, AFailedStartLeavesTheWayFree) {
  const auto launch = SubAppSystem::LaunchAsync("broken");
  ASSERT_TRUE(StepUntilDone(launch));
  EXPECT_THAT(launch.Error()->Message(), HasSubstr("it doesn't start"));
  // The failed one stays in the list until the next single launch takes its place.
  EXPECT_THAT(Loaded(), ElementsAre("broken"));
  EXPECT_FALSE(Switch::HasSession());
  EXPECT_EQ(Launch("game")->State(), State::Running);
  EXPECT_THAT(Loaded(), ElementsAre("game"));

  SubAppSystem::Launch("nowhere");
  SubAppSystem::Launch("nowhere", 1);
  EXPECT_THAT(console.Take(), Contains(HasSubstr("不存在subAppId名为：\"nowhere\"的子包")));
}

TEST_F(SubAppTest, ASingleOneEndsAllThatArentMultiple) {
  Launch("main");
  Launch("guest", SubAppLaunchMode::Multiple);
  // This ends main, which is single, and spares guest, which is multiple.
  Launch("game");
  EXPECT_THAT(Loaded(), ElementsAre("guest", "game"));
  Launch("more", SubAppLaunchMode::Multiple);
  EXPECT_THAT(Loaded(), ElementsAre("guest", "game", "more"));
  EXPECT_EQ(SubAppSystem::CurrentSubApp()->Id(), "more");
  log.clear();
  // It is game that ends now, though it isn't the current one any more; more is current but
  // multiple, so it stays.
  Launch("last");
  EXPECT_THAT(Loaded(), ElementsAre("guest", "more", "last"));
}

TEST_F(SubAppTest, CanBeLaunchedAgainWhileItRuns) {
  const auto before = Launch("main");
  const auto now = Launch("main");
  EXPECT_EQ(before->State(), State::Unloaded);
  EXPECT_EQ(now->State(), State::Running);
  // Casters are found by id, and both launches have the same: the end of the old one must not take
  // away the caster of the new one.
  EXPECT_EQ(Cast::Get("main", false), now->Caster());
}

TEST_F(SubAppTest, StartsAgainAfterAFailedEnd) {
  const auto stuck = Launch("stuck");
  const auto end = SubAppSystem::UnloadAsync(stuck);
  ASSERT_TRUE(StepUntilDone(end));
  EXPECT_THAT(end.Error()->Message(), HasSubstr("it holds on"));
  // The failed release doesn't keep it from becoming Unloaded, but it stays in the list. The same
  // id must be free for a launch all the same.
  EXPECT_EQ(stuck->State(), State::Unloaded);
  EXPECT_THAT(Loaded(), ElementsAre("stuck"));
  EXPECT_EQ(Launch("stuck")->State(), State::Running);
}

TEST_F(SubAppTest, WhatItHasGivenTheHostEndsWithIt) {
  // At its start this game adds two stage handlers and replaces the casting handler with one that
  // does nothing.
  const auto curious = Launch("curious");
  const auto end = SubAppSystem::UnloadAsync(curious);
  ASSERT_TRUE(StepUntilDone(end));
  EXPECT_FALSE(end.Error()) << end.Error()->Message().View();
  EXPECT_THAT(Loaded(), IsEmpty());
  // Emptied, so that a "listen" can only come from the next game. It is written by the loader,
  // which must be the casting handler again.
  log.clear();
  EXPECT_EQ(Launch("game")->State(), State::Running);
  EXPECT_THAT(log, Contains("listen")) << "the host's own strategy has come back";
}

TEST_F(SubAppTest, RunsThoughTheLoadingAnimationFailsAtItsEnd) {
  struct Torn : NotedAnimation {
    using NotedAnimation::NotedAnimation;
    // Thrown by the call itself, so the switch can't rely on getting a task from the animation.
    Task<> TargetPhaseComplete() override { throw InvalidOperationException("torn"); }
  };
  const auto game = SubAppSystem::CreateAsync("game").Result();
  // This scene waits for its message, so the test decides when the start can come to its end.
  game->LaunchArgs()->EntryResKey = "Title";
  ASSERT_TRUE(StepUntilDone(game->StartupAsync(std::make_shared<Torn>(log))));
  game->Caster()->Send("SceneReady");
  EXPECT_TRUE(StepUntil([&] { return game->State() == State::Running; }));
  EXPECT_FALSE(Switch::HasSession());
  EXPECT_THAT(console.Take(), Contains(HasSubstr("torn")));
  // One more switch shows that the torn animation doesn't block those that follow.
  EXPECT_TRUE(StepUntilDone(Switch::DirectSwitchAsync("Map")));
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
}

TEST_F(SubAppTest, CanBeEndedWhileItStarts) {
  // Each line marks a point at which the start is broken off: while the resources load, once the
  // code is there, and once the scene is. A full launch and its end close each round, so the next
  // begins with nothing loaded.
  for (const char* step : {"preload large", "listen", "target loaded"}) {
    log.clear();
    const auto launch = SubAppSystem::LaunchAsync("large", std::make_shared<NotedAnimation>(log));
    ASSERT_TRUE(StepUntil([&] { return std::ranges::count(log, step) > 0; }));
    ASSERT_TRUE(StepUntilDone(SubAppSystem::UnloadAsync(SubAppSystem::GetSubApp("large"))));
    ASSERT_TRUE(StepUntilDone(launch));
    // Ending it is no mistake, so the launch counts as cancelled and not as failed.
    EXPECT_EQ(launch.Status(), TaskStatus::Cancelled) << step;
    EXPECT_FALSE(HalvDomain::GetDomain("large")) << step;
    EXPECT_FALSE(Switch::HasSession()) << step;
    EXPECT_EQ(Launch("large")->State(), State::Running) << step;
    ASSERT_TRUE(StepUntilDone(SubAppSystem::UnloadAsync(SubAppSystem::GetSubApp("large"))));
  }
}

TEST_F(SubAppTest, ItsLaterScenesHaveTheirCodeToo) {
  const auto game = Launch("game");
  // This scene has an entry but no class in the guest; the switch must end all the same, with a
  // line on the console.
  ASSERT_TRUE(StepUntilDone(Switch::DirectSwitchAsync("Shop")));
  EXPECT_THAT(
      console.Take(), Contains(HasSubstr("当前运行的所有子包程序集中没有对应场景的可执行代码: scenePath: \"Shop\"")));
  const auto change = Switch::DirectSwitchAsync("Title");
  StepUntil([] { return LoadedScenes() == std::vector<std::string>{"Title"}; });
  // Steps through 14 seconds. The console gets its warning in this time, but the switch goes on
  // waiting and ends only with the message.
  for (int second = 0; second < 14; ++second) {
    for (int i = 0; i < 10; ++i) Frame::Step(0.1F);
  }
  EXPECT_FALSE(change.IsCompleted());
  EXPECT_THAT(console.Take(), Contains(HasSubstr("当前场景尚未发送Ready()通知，请检查场景准备代码！")));
  game->Caster()->Send("SceneReady");
  EXPECT_TRUE(StepUntilDone(change));

  const auto endless = Switch::DirectSwitchAsync("Title");
  // Goes on once the guest's scene is there, so that the game is unloaded in the middle of the
  // wait; the first condition keeps a switch that is already over from holding up the test.
  StepUntil([] { return !Switch::IsSwitching() || SWorld::CurrentScene(); });
  SubAppSystem::Unload(game);
  EXPECT_TRUE(StepUntilDone(endless)) << "nobody is left who could send it";
}

}  // namespace
}  // namespace App::Main
