/*
 * Checks the assembly that stays loaded between games and the scene change animation it can bring
 * along. Start compiles a source, installs a loader for it, lets DaemonAssembly load it and
 * returns what was logged. CrossLoading::Initialize then takes the animation from the assembly, or
 * else the one it is given, or else the default. It has to come after loading, because it looks
 * for the animation in the loaded assembly.
 */
#include "host/hotcode/domains/daemon_assembly.h"

#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/interpreter_shells.h"

namespace Brannock {
namespace {

using namespace Engine;
using Pivra::Scene;
using testing::ElementsAre;
using testing::IsEmpty;

// Finishes each phase at once. The tests need it mainly as an instance that they can recognise.
struct PlainAnimation : Scene::ISwitchSceneAnimation {
  Task<> CurrentToLoadingPhase() override { return Task<>::Completed(); }
  Task<> LoadingPhaseComplete() override { return Task<>::Completed(); }
  Task<> LoadingToTargetPhase() override { return Task<>::Completed(); }
  Task<> TargetPhaseComplete() override { return Task<>::Completed(); }
};

// Lets hot code stand in for a native animation: each call is passed on by name, so the strings
// must match the methods of the C# interface.
struct AnimationAdaptor : Hot::Adaptor, Scene::ISwitchSceneAnimation {
  Task<> CurrentToLoadingPhase() override { return Ask<Task<>>("CurrentToLoadingPhase"); }
  Task<> LoadingPhaseComplete() override { return Ask<Task<>>("LoadingPhaseComplete"); }
  Task<> LoadingToTargetPhase() override { return Ask<Task<>>("LoadingToTargetPhase"); }
  Task<> TargetPhaseComplete() override { return Ask<Task<>>("TargetPhaseComplete"); }
};

class Daemons : public HotLayer {
 protected:
  struct Loader : IDaemonAppDomainLoader {
    explicit Loader(std::string_view source) : assembly(CompileHot(source)) {}
    bool IsAsyncLoader() const override { return isAsync; }
    IDomainShellPtr Load() override { return InterpreterDomainShell::Load("daemon", assembly, 0); }
    // Always fails, so with `isAsync` set the test follows the path of a loader that can't
    // deliver.
    Task<IDomainShellPtr> LoadAsync() override {
      return Task<IDomainShellPtr>::Failed(std::make_shared<Exception>("lost"));
    }
    Bytes assembly;
    bool isAsync = false;
  };
  Daemons() {
    RegisterModule("Scene");
    // `usual` already exists here, because members are initialised before the constructor's body,
    // and it serves as the default that tests compare with.
    Scene::SetDefaultSwitchSceneAnimation(usual);
    // Runs whenever a domain is loaded. Without this adaptor a hot class couldn't be used as a
    // native ISwitchSceneAnimation.
    initializer->prepare = [](Hot::Domain& domain) {
      domain.RegisterAdaptor<AnimationAdaptor, Scene::ISwitchSceneAnimation>();
    };
    console.Take();
  }
  std::vector<std::string> Start(std::string_view source, bool isAsync = false) {
    const auto loader = std::make_shared<Loader>(source);
    loader->isAsync = isAsync;
    Install<IDaemonAppDomainLoader>(loader);
    DaemonAssembly::TryLoadAssembly().Wait();
    return console.Take();
  }

  std::shared_ptr<PlainAnimation> usual = std::make_shared<PlainAnimation>();
};

TEST_F(Daemons, BringTheAnimationBetweenGames) {
  EXPECT_THAT(Start(R"(
    using System.Threading.Tasks;
    class DaemonStartup { static void Run() => System.Console.WriteLine("good morning"); }
    namespace CrossLoading {
      class LoadingAnimation : Pivra.Scene.ISwitchSceneAnimation {
        TaskCompletionSource<int> _curtain = new TaskCompletionSource<int>();
        public Task CurrentToLoadingPhase() => _curtain.Task;
        public Task LoadingPhaseComplete() { _curtain.SetResult(1); return Task.CompletedTask; }
        public Task LoadingToTargetPhase() => Task.CompletedTask;
        public Task TargetPhaseComplete() => Task.CompletedTask;
      }
    })"),
              ElementsAre("Info: good morning", "Info: DaemonAssembly加载完毕"));
  CrossLoading::Initialize(usual);
  EXPECT_THAT(
      console.Take(), ElementsAre("Info: CrossLoading转场动画加载成功！，当前实例为：CrossLoading.LoadingAnimation"));
  const Scene::ISwitchSceneAnimationPtr animation = CrossLoading::CurrentSwitchAnimation();
  EXPECT_EQ(Scene::DefaultSwitchSceneAnimation(), animation);
  // The task comes from hot code and stays open until LoadingPhaseComplete sets its result, so
  // native code can wait for something that hot code finishes later.
  const Task<> curtain = animation->CurrentToLoadingPhase();
  EXPECT_FALSE(curtain.IsCompleted());
  animation->LoadingPhaseComplete().Wait();
  EXPECT_TRUE(curtain.IsCompleted());
}

TEST_F(Daemons, AreMissedInTheLogAndNowhereElse) {
  // No loader is installed yet, which counts as having no such assembly and is not logged as an
  // error.
  DaemonAssembly::TryLoadAssembly().Wait();
  EXPECT_EQ(DaemonAssembly::Current(), nullptr);
  EXPECT_THAT(console.Take(), IsEmpty());
  CrossLoading::Initialize(nullptr);
  EXPECT_EQ(CrossLoading::CurrentSwitchAnimation(), usual);

  EXPECT_THAT(Start("class A {}", true), ElementsAre("Exception: lost"));
  EXPECT_THAT(Start("class A {}"), ElementsAre("Error: Daemon程序集缺少DaemonStartup类，无法初始化！"));
  // The method exists but is public. Only a non-public Run is found, like the one in the test
  // above.
  EXPECT_THAT(Start("class DaemonStartup { public static void Run() {} }"),
              ElementsAre("Error: Daemon程序集的DaemonStartup类缺少Run方法，无法初始化！"));
  // A given animation is used when the assembly has none, but it doesn't become the default for
  // scene changes, unlike one that comes from the assembly.
  const auto own = std::make_shared<PlainAnimation>();
  CrossLoading::Initialize(own);
  EXPECT_EQ(CrossLoading::CurrentSwitchAnimation(), own);
  EXPECT_EQ(Scene::DefaultSwitchSceneAnimation(), usual);
  EXPECT_THAT(console.Take(), IsEmpty());
}

}  // namespace
}  // namespace Brannock
