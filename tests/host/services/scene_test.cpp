#include "host/services/scene/scene.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/stand_in.h"
#include "host/services/loaded_scene.h"
#include "host/services/scene/middlewares.h"
#include "support/as_game.h"
#include "support/console_lines.h"
#include "support/modules.h"
#include "support/new_process.h"

namespace Pivra {
namespace {

using namespace Engine;
using Phase = Scene::MiddlewareProcessPhase;
using SessionState = Scene::SwitchSessionState;
using SessionPtr = Scene::ISwitchSessionPtr;
using AnimationPtr = Scene::ISwitchSceneAnimationPtr;
using testing::Contains;
using testing::ElementsAre;

struct Animation : Scene::ISwitchSceneAnimation {
  Task<> CurrentToLoadingPhase() override { return Task<>::Completed(); }
  Task<> LoadingPhaseComplete() override { return Task<>::Completed(); }
  Task<> LoadingToTargetPhase() override { return Task<>::Completed(); }
  Task<> TargetPhaseComplete() override { return Task<>::Completed(); }
};

/// Loads as soon as `loading` is finished, and fails with it.
struct Loader : Scene::ISceneLoader {
  struct Activator : Scene::ISceneActivator {
    Res::ISceneResPtr SceneRes() const override { return scene; }
    bool IsAsyncOperation() const override { return false; }
    void Activate() override {}
    Task<> ActivateAsync() override { throw NotSupportedException(); }
    Res::ISceneResPtr scene = std::make_shared<LoadedScene>();
  };
  Task<std::shared_ptr<Scene::ISceneActivator>> Load(Text, Scene::LoadFrom, LoadSceneMode) override {
    // A failed task throws here and so ends Session::Run before its later phases; a pending one
    // holds the switch open until the test finishes it.
    co_await loading;
    co_return std::make_shared<Activator>();
  }
  Task<> loading = Task<>::Completed();
};

/// Comes through the later phases of a switch.
struct Session : Scene::ISwitchSession, std::enable_shared_from_this<Session> {
  Session(Text target, Scene::Tag tag) : target(std::move(target)), tag(tag) {}

  Text TargetScene() const override { return target; }
  Scene::Tag Tag() const override { return tag; }
  float MinLoadingSceneStayTime() const override { return stayTime; }
  void SetMinLoadingSceneStayTime(float value) override { stayTime = value; }
  Scene::LeaveLoadingMode LeaveLoadingMode() const override { return {}; }
  void SetLeaveLoadingMode(Scene::LeaveLoadingMode) override {}
  Engine::LoadSceneMode LoadSceneMode() const override { return mode; }
  SessionState State() const override { return state; }

  void AddMiddlewares(const std::vector<Scene::ISwitchSceneMiddlewarePtr>& added) override {
    middlewares.insert(middlewares.end(), added.begin(), added.end());
  }
  void AddMiddleware(const Scene::ISwitchSceneMiddlewarePtr& added) override { middlewares.push_back(added); }
  void RemoveMiddleware(const TypeInfo&, bool) override {}
  void SetAnimation(const AnimationPtr& value) override { animation = value; }
  void SetSceneLoader(const Scene::ISceneLoaderPtr& value) override { loader = value; }

  Task<> Begin() override { co_await Run(Engine::LoadSceneMode::Single); }
  Task<Res::ISceneResPtr> BeginAdditive() override { return Run(Engine::LoadSceneMode::Additive); }
  Task<> End() override { return Task<>::Completed(); }
  // A session that has run to its end is left alone; one dropped while waiting, or left in Started
  // by a failed load, still gets its animation finished. The state is set first, so it counts as
  // Ended even if the animation throws.
  void Dispose() override {
    if (state == SessionState::Ended) return;
    state = SessionState::Ended;
    if (animation) Forget(animation->TargetPhaseComplete());
  }

  // The overloads differ only in the form of the process and its phase. Each process becomes a
  // middleware at the end of the shared list, so within a phase it runs in the order of adding,
  // after the defaults the session was created with.
  void AddBeforeProcess(Action<> process) override { Add(process, Phase::BeforeLoadTarget); }
  void AddBeforeProcess(Delegate<Task<>()> process) override { AddAsync(process, Phase::BeforeLoadTarget); }
  void AddBeforeProcess(Action<SessionPtr> process) override { Add(process, Phase::BeforeLoadTarget); }
  void AddBeforeProcess(Delegate<Task<>(SessionPtr)> process) override { AddAsync(process, Phase::BeforeLoadTarget); }
  void AddAfterProcess(Action<> process) override { Add(process, Phase::AfterLoadTarget); }
  void AddAfterProcess(Delegate<Task<>()> process) override { AddAsync(process, Phase::AfterLoadTarget); }
  void AddAfterProcess(Action<SessionPtr> process) override { Add(process, Phase::AfterLoadTarget); }
  void AddAfterProcess(Delegate<Task<>(SessionPtr)> process) override { AddAsync(process, Phase::AfterLoadTarget); }
  void AddCompleteCallback(Action<> callback) override { Add(callback, Phase::Complete); }

  template <class F>
  void Add(F process, Phase phase) {
    AddMiddleware(std::make_shared<Scene::ActionMiddleware>(process, phase));
  }
  template <class F>
  void AddAsync(F process, Phase phase) {
    AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(process, phase));
  }
  Task<Res::ISceneResPtr> Run(Engine::LoadSceneMode loadMode) {
    // Holds the session through the suspensions below, even if the caller drops its pointer.
    auto self = shared_from_this();
    mode = loadMode;
    state = SessionState::Started;
    co_await RunPhase(Phase::BeforeLoadTarget);
    auto activator = co_await loader->Load(target, Scene::LoadFrom::BuiltIn, mode);
    co_await RunPhase(Phase::AfterLoadTarget);
    // Ended comes before the Complete phase, so callbacks see a finished session. If the load
    // throws, this isn't reached and the state stays Started until Dispose.
    state = SessionState::Ended;
    co_await RunPhase(Phase::Complete);
    co_return activator->SceneRes();
  }
  Task<> RunPhase(Phase phase) {
    // Iterates over a copy because a middleware may add others to the session while it runs; those
    // join from the next phase on. Waiting for each in turn keeps the order of the list.
    for (const auto& middleware : std::vector(middlewares)) {
      if (middleware->ProcessPhase() != phase) continue;
      if (middleware->IsAsyncProcess()) co_await middleware->ProcessAsync(shared_from_this());
      else middleware->Process(shared_from_this());
    }
  }

  Text target;
  Scene::Tag tag;
  float stayTime = 0;
  Engine::LoadSceneMode mode = Engine::LoadSceneMode::Single;
  SessionState state = SessionState::Ready;
  std::vector<Scene::ISwitchSceneMiddlewarePtr> middlewares;
  AnimationPtr animation;
  Scene::ISceneLoaderPtr loader;
};

struct SessionFactory : Scene::ISwitchSessionFactory {
  SessionPtr Create(const Text& target, Scene::LoadFrom, Scene::Tag tag) override {
    return std::make_shared<Session>(target, tag);
  }
  void Redirect(const SessionPtr& session, const Text& target, Scene::LoadFrom, Scene::Tag) override {
    std::static_pointer_cast<Session>(session)->target = target;
  }
};

/// Knows one scene to go back to, or none.
struct GoBackManager : Scene::ISceneGoBackManager {
  struct Info : Scene::IGoBackInfo {
    Text SceneName() const override { return "Map"; }
    Scene::LoadFrom LoadFrom() const override { return Scene::LoadFrom::BuiltIn; }
    Scene::Tag Tag() const override { return Scene::Tag::Module; }
  };
  SessionPtr GoBack(const AnimationPtr& anim) override { return GoBack(Scene::Tag::Module, anim); }
  // Asks for a session like any caller, so going back also replaces one that hasn't begun. With
  // nowhere to go it gives null and leaves the current one alone.
  SessionPtr GoBack(Scene::Tag tag, const AnimationPtr& anim) override {
    auto info = Peek(tag);
    return info ? Scene::GetOrCreateSession(info->SceneName(), info->LoadFrom(), info->Tag(), anim) : nullptr;
  }
  SessionPtr GoRoot(const AnimationPtr& anim) override { return GoBack(Scene::Tag::Welcome, anim); }
  // The tag doesn't matter here: Map is the answer even for the Welcome tag that GoRoot passes.
  std::shared_ptr<Scene::IGoBackInfo> Peek(Scene::Tag) override { return isEmpty ? nullptr : std::make_shared<Info>(); }
  void Clear() override { isEmpty = true; }
  // This is the one call that provides somewhere to go, whichever scene it names.
  void SetCurrentScene(const Text&, Scene::LoadFrom, Scene::Tag) override { isEmpty = false; }
  void TagCurrentScene(Scene::Tag) override {}
  bool isEmpty = true;
};

struct SceneTest : testing::Test {
  SceneTest() {
    // The module gets a copy of the pointer, so what a test later puts in loader->loading reaches
    // the sessions. loader is declared below but, being a member, is initialised before this body
    // runs.
    RegisterModule("Scene", [loader = loader] {
      Scene::SetInstance(std::make_shared<SessionFactory>());
      Scene::SetInstance(Scene::ISceneLoaderPtr(loader));
      Scene::SetInstance(std::make_shared<GoBackManager>());
    });
  }

  // Besides creating, this ends an earlier session that hasn't begun, and it throws if one has
  // started.
  static std::shared_ptr<Session> New(const Text& target = "Map", const AnimationPtr& animation = nullptr) {
    return std::static_pointer_cast<Session>(
        Scene::GetOrCreateSession(target, Scene::LoadFrom::BuiltIn, Scene::Tag::Normal, animation));
  }
  static auto DoNothing() {
    return std::make_shared<Scene::ActionMiddleware>([] {}, Phase::AfterLoadTarget);
  }

  std::shared_ptr<Loader> loader = std::make_shared<Loader>();
};

TEST(SceneWithoutModule, DoesNothing) {
  // A fresh process has no Scene module registered, so there is nothing to delegate to. The calls
  // must end with an empty result and error lines, not with an exception.
  InNewProcess([] {
    ConsoleLines console;
    EXPECT_FALSE(Scene::GetOrCreateSession("Map"));
    EXPECT_FALSE(Scene::IsSwitching());
    EXPECT_EQ(Scene::DirectSwitchAsync("Map").Status(), TaskStatus::Succeeded);
    EXPECT_EQ(Scene::AddSceneAsync("Map").Result(), nullptr);
    EXPECT_FALSE(Scene::GoBackSession());
    Scene::GoRoot();
    EXPECT_THAT(console.Take(), testing::Each("Error: 无法找到名为Scene的bootstrapper!"));
    EXPECT_EQ(Scene::DefaultMinLoadingSceneStayTime(), 1);
  });
}

TEST_F(SceneTest, WhatAGameReplacesComesBackAsSoonAsItIsLeft) {
  const auto own = std::make_shared<Animation>();
  Scene::SetDefaultSwitchSceneAnimation(own);
  const auto ownWay = Scene::GoBackManager();
  // From here on, what is set counts as the game's and is undone by Leave, so own and ownWay have
  // to be in place before.
  const AsGame game;
  const auto way = std::make_shared<GoBackManager>();
  const auto middleware = DoNothing();
  // Null is a choice of its own and must hide own, not fall through to it.
  Scene::SetDefaultSwitchSceneAnimation(nullptr);  // it wants none
  Scene::SetInstance(way);
  Scene::SetInstance(std::make_shared<Loader>());
  Scene::AddDefaultMiddleware(middleware);
  EXPECT_EQ(New()->animation, nullptr);
  EXPECT_NE(New()->loader, loader);
  EXPECT_EQ(Scene::GoBackManager(), way);
  EXPECT_THAT(New()->middlewares, Contains(middleware));
  game.guest->Leave();
  EXPECT_EQ(New()->animation, own);
  EXPECT_EQ(New()->loader, loader);
  EXPECT_EQ(Scene::GoBackManager(), ownWay);
  EXPECT_THAT(New()->middlewares, testing::Not(Contains(middleware)));
}

TEST_F(SceneTest, SessionGetsTheDefaultsOfItsTime) {
  auto standard = std::make_shared<Animation>(), own = std::make_shared<Animation>();
  EXPECT_EQ(New()->animation, nullptr);
  Scene::SetDefaultSwichSceneAnimation(standard);
  Scene::SetDefaultMinLoadingSceneStayTime(0.5f);
  auto early = DoNothing(), late = DoNothing();
  // Adding the same one twice keeps it once: the session gets a Complete one, the one for added
  // scenes and early, which makes 3.
  Scene::AddDefaultMiddlewares({early, early});

  auto session = New();
  // The session took its list at creation, so late appears only in the next one.
  Scene::AddDefaultMiddleware(late);
  EXPECT_EQ(session->loader, loader);
  EXPECT_EQ(session->animation, standard);
  EXPECT_EQ(session->stayTime, 0.5f);
  ASSERT_EQ(session->middlewares.size(), 3u);
  EXPECT_EQ(session->middlewares[0]->ProcessPhase(), Phase::Complete);
  EXPECT_TRUE(dynamic_cast<Scene::DestroyAddedScenesMiddleware*>(session->middlewares[1].get()));
  EXPECT_EQ(session->middlewares[2], early);

  EXPECT_EQ(New("Map", own)->animation, own);
  EXPECT_THAT(New()->middlewares, Contains(late));
}

TEST_F(SceneTest, RemovesDefaultMiddlewaresWithDerivedOnes) {
  auto middleware = DoNothing();
  Scene::AddDefaultMiddleware(middleware);
  Scene::RemoveDefaultMiddleware<Scene::AsyncActionMiddleware>();
  Scene::RemoveDefaultMiddleware<Value>();
  EXPECT_THAT(New()->middlewares, Contains(middleware));
  // With true the derived types go too, here the whole list of defaults. The one left is the
  // Complete middleware that a session gets apart from them.
  Scene::RemoveDefaultMiddleware<Scene::ISwitchSceneMiddleware>(true);
  EXPECT_EQ(New()->middlewares.size(), 1u);
  Scene::AddDefaultMiddleware(std::make_shared<Scene::DestroyAddedScenesMiddleware>());
}

TEST_F(SceneTest, OneSwitchAtATime) {
  // Made in this order: Map replaces Never, which hadn't begun and is therefore disposed.
  auto never = New("Never"), session = New("Map");
  EXPECT_EQ(never->state, SessionState::Ended);
  EXPECT_TRUE(Scene::HasSession());
  EXPECT_FALSE(Scene::IsSwitching());

  TaskSource<> loading;
  loader->loading = loading.Get();
  bool hadSession = true;
  // Scene must forget the session before this callback runs, so that the callback finds the way
  // free for another switch.
  session->AddCompleteCallback([&] { hadSession = Scene::HasSession(); });
  Task<> running = session->Begin();
  EXPECT_TRUE(Scene::IsSwitching());
  EXPECT_THROW(New(), Scene::SwitchSceneAlreadyStartedException);
  EXPECT_THROW(Scene::DirectSwitchAsync("Shop").Wait(), Scene::SwitchSceneAlreadyStartedException);
  EXPECT_EQ(Scene::CurrentSession(), session);
  EXPECT_EQ(session->state, SessionState::Started);

  loading.SetResult();
  running.Wait();
  EXPECT_FALSE(hadSession);
  EXPECT_FALSE(Scene::CurrentSession());
}

TEST_F(SceneTest, FailedSwitchLeavesTheWayFree) {
  // Gives GoBack below a scene to return to; without it no switch would start and only one line
  // would appear.
  Scene::SetCurrentSceneTag("Map");
  loader->loading = Task<>::Failed(InvalidOperationException("torn bundle").Share());
  EXPECT_THROW(Scene::DirectSwitchAsync("Shop").Wait(), InvalidOperationException);
  EXPECT_FALSE(Scene::CurrentSession());
  EXPECT_THROW(Scene::AddSceneAsync("Shop").Wait(), InvalidOperationException);
  EXPECT_FALSE(Scene::CurrentSession());
  {
    ConsoleLines console;
    // DirectSwitch and GoBack hand out no task here, so their failures show on the console, one
    // line each.
    Scene::DirectSwitch("Shop");
    Scene::GoBack();
    EXPECT_THAT(console.Take(), ElementsAre("Exception: torn bundle", "Exception: torn bundle"));
  }
  loader->loading = Task<>::Completed();
  EXPECT_EQ(Scene::DirectSwitchAsync("Shop").Status(), TaskStatus::Succeeded);
}

TEST_F(SceneTest, FailingAnimationIsNotInTheWay) {
  struct Broken : Animation {
    // Throws from the call itself, not through a failed task, so it leaves Session::Dispose as an
    // exception and Forget doesn't see it.
    Task<> TargetPhaseComplete() override { throw InvalidOperationException("no overlay"); }
  };
  ConsoleLines console;
  auto never = New("Never", std::make_shared<Broken>());
  EXPECT_EQ(New("Map", std::make_shared<Broken>())->state, SessionState::Ready);
  loader->loading = Task<>::Failed(InvalidOperationException("torn bundle").Share());
  Task<> failed = Scene::DirectSwitchAsync("Shop", {}, {}, std::make_shared<Broken>());
  EXPECT_EQ(failed.Error()->Message(), "torn bundle");
  // Three sessions end through Dispose: Never is replaced by Map, Map by Shop, and Shop goes with
  // its failed load.
  EXPECT_EQ(console.Take(), std::vector<std::string>(3, "Exception: no overlay"));
}

TEST_F(SceneTest, FullSwitchReleasesAddedScenes) {
  auto isReleased = [](const Res::ISceneResPtr& scene) { return static_cast<LoadedScene&>(*scene).isReleased; };
  auto first = Scene::AddSceneAsync("Shop").Result(), second = Scene::AddSceneAsync("Map").Result();
  EXPECT_FALSE(isReleased(first));
  // One scene fails while being released; the other must still be released and the switch succeed.
  static_cast<LoadedScene&>(*first).isStuck = true;
  ConsoleLines console;
  EXPECT_EQ(Scene::DirectSwitchAsync("Title").Status(), TaskStatus::Succeeded);
  EXPECT_TRUE(isReleased(first));
  EXPECT_TRUE(isReleased(second));
  EXPECT_THAT(console.Take(), ElementsAre("Exception: stuck"));
}

TEST_F(SceneTest, GoesBackWhenThereIsSomewhereToGo) {
  EXPECT_FALSE(Scene::GoBackSession());
  Scene::GoBack();
  EXPECT_FALSE(Scene::CurrentSession());
  Scene::SetCurrentSceneTag("Map");
  auto session = Scene::GoBackSession(Scene::Tag::Title);
  ASSERT_TRUE(session);
  EXPECT_EQ(session->State(), SessionState::Ready);
  Scene::SessionRedirect(session, "Shop", Scene::LoadFrom::BuiltIn, Scene::Tag::Normal);
  EXPECT_EQ(session->TargetScene(), "Shop");
  // Replaces the waiting session and runs to its end within the call, which leaves none.
  Scene::GoRoot();
  EXPECT_FALSE(Scene::CurrentSession());
}

TEST_F(SceneTest, SessionAwaitsProcessesThatGiveATask) {
  std::vector<std::string> calls;
  TaskSource<> warm;
  auto session = New();
  session->AddBeforeProcess([&] { calls.push_back("plain"); });
  // Takes its values as parameters because a coroutine keeps those in its frame, while a lambda's
  // captures may be gone when it resumes.
  const auto process = [](TaskSource<> warmed, std::vector<std::string>& called) -> Task<> {
    co_await warmed.Get();
    called.push_back("task");
  };
  session->AddBeforeProcess([&] { return process(warm, calls); });
  session->AddBeforeProcess([&](SessionPtr seen) { calls.push_back("with " + seen->TargetScene()); });
  session->AddBeforeProcess([&](SessionPtr seen) -> Task<> {
    calls.push_back("task with " + seen->TargetScene());
    return Task<>::Completed();
  });
  Task<> running = session->Begin();
  // The unfinished task holds back the processes after it. SetResult resumes the session before it
  // returns, so the rest is recorded even ahead of running.Wait().
  EXPECT_THAT(calls, ElementsAre("plain"));
  warm.SetResult();
  EXPECT_THAT(calls, ElementsAre("plain", "task", "with Map", "task with Map"));
  running.Wait();
}

TEST(SceneMiddleware, FailsInTheWrongForm) {
  // An empty delegate counts as done, not as an error; it is the wrong form of call that throws.
  Scene::AsyncActionMiddleware async(Delegate<Task<>()>(), Phase::Complete);
  EXPECT_EQ(async.ProcessAsync(nullptr).Status(), TaskStatus::Succeeded);
  EXPECT_THROW(async.Process(nullptr), NotSupportedException);
  EXPECT_THROW((void)Scene::ActionMiddleware(Action<>(), Phase::Complete).ProcessAsync(nullptr), NotSupportedException);
  EXPECT_THROW((void)Scene::DestroyAddedScenesMiddleware().ProcessAsync(nullptr), NotImplementedException);
}

}  // namespace
}  // namespace Pivra
