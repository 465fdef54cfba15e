/*
 * Runs complete scene switches frame by frame and checks their order, their ends and their
 * failures. Middlewares, the noted animation and the handler for loaded scenes write into one log,
 * so a single list shows how they interleave: the screen is covered, the loading scene comes, then
 * the target, and the cover goes. Begin returns a task that moves on while the test steps frames;
 * End, Dispose, a redirect or an exception may step in at different moments. Several tests also
 * check that the loading priority is normal again and that no session stays behind, since either
 * would affect the next switch.
 */
#include "host/scenes/scene_switch_session.h"

#include "engine/content/scene_loading.h"
#include "engine/core/clock.h"
#include "engine/core/stand_in.h"
#include "host/scenes/switch_fixture.h"
#include "host/services/scene/overdue_switch.h"
#include "support/as_game.h"

namespace Pivra {
namespace {

using Impl::Scene::Nimbra::SceneSwitchSession;
using SessionPtr = std::shared_ptr<SceneSwitchSession>;

struct SceneSwitchSessionTest : SwitchTest {
  // The event outlives the test and the handler holds this object, so the destructor has to remove
  // it. It is a member so that the same delegate can be taken off again.
  SceneSwitchSessionTest() { Engine::Scene::WasLoaded() += onLoaded; }
  ~SceneSwitchSessionTest() override { Engine::Scene::WasLoaded() -= onLoaded; }

  // The cast isn't checked at run time: it relies on the factory making sessions of this very
  // type.
  SessionPtr New(const Text& target = "Map") {
    return std::static_pointer_cast<SceneSwitchSession>(
        Scene::GetOrCreateSession(target, {}, {}, std::make_shared<NotedAnimation>(log)));
  }

  std::vector<std::string> log;
  Action<Ref<Engine::Scene>, LoadSceneMode> onLoaded = [this](Ref<Engine::Scene> scene, LoadSceneMode) {
    log.push_back("-> " + scene->Name().String());
  };
};

TEST_F(SceneSwitchSessionTest, GoesThroughItsStepsInTheirOrder) {
  const SessionPtr session = New();
  // Each phase has a middleware that is awaited, and a later one that still runs before it.
  static constexpr std::string_view kNames[] = {
      "before unload", "after unload", "before load", "after load", "complete", "prepare"};
  // The index is both the place in kNames and the value of the phase; "prepare" has the last value
  // but runs first.
  for (int phase = 0; phase < 6; ++phase) {
    const std::string name(kNames[phase]);
    session->AddMiddleware(std::make_shared<Scene::AsyncActionMiddleware>(
        [this, name]() -> Task<> {
          log.push_back(name);
          return Delay(0.02);
        },
        static_cast<Phase>(phase)));
    session->AddMiddleware(std::make_shared<Scene::ActionMiddleware>(
        [this, name, &session = *session] {
          log.push_back(fmt::format("{} ({}{})", name, Value(session.State()).ToText(),
                                    SceneLoading::Priority() == LoadingPriority::High ? ", hurries" : ""));
        },
        static_cast<Phase>(phase)));
  }
  const Task<> running = session->Begin();
  // The error is in the returned task and comes out with Wait; the switch already under way isn't
  // disturbed.
  EXPECT_THROW(session->Begin().Wait(), Scene::SwitchSceneAlreadyStartedException) << "though it is still preparing";
  ASSERT_TRUE(StepUntilDone(running));
  running.Wait();
  // In each phase the line with the state comes from the middleware added second. The priority is
  // high from before the target loads until the completion callbacks have run, and is checked to
  // be normal again after that.
  EXPECT_THAT(
      log,
      ElementsAre("prepare (Ready)", "prepare", "cover", "before unload (Started)", "before unload", "-> __Loading__",
                  "after unload (Started)", "after unload", "covered", "before load (Started, hurries)", "before load",
                  "-> Map", "target loaded", "after load (Started, hurries)", "after load", "uncover",
                  "complete (Ended, hurries)", "complete"));
  EXPECT_EQ(SceneLoading::Priority(), LoadingPriority::Normal);
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
  // A session is good for one switch, so an ended one can't begin again either.
  EXPECT_THROW(session->Begin().Wait(), Scene::SwitchSceneAlreadyStartedException);
}

TEST_F(SceneSwitchSessionTest, AnAddedSceneStandsBesideTheOthers) {
  ASSERT_TRUE(StepUntilDone(Scene::DirectSwitchAsync("Map")));
  const Task<Res::ISceneResPtr> adding = Scene::AddSceneAsync("Shop", {}, std::make_shared<NotedAnimation>(log));
  // Cleared after the call, so the load of Map and whatever the new switch wrote before its first
  // wait are gone.
  log.clear();
  ASSERT_TRUE(StepUntilDone(adding));
  // No loading scene comes in between, unlike in a full switch.
  EXPECT_THAT(log, ElementsAre("covered", "-> Shop", "target loaded", "uncover"));
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map", "Shop"));
  EXPECT_EQ(Engine::Scene::Active()->Name(), "Shop");
  EXPECT_EQ(adding.Result()->Result().As<Ref<Engine::Scene>>(), Engine::Scene::Active());
  // The result owns the added scene: disposing of it unloads Shop at once, without another frame.
  adding.Result()->Dispose();
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
}

TEST_F(SceneSwitchSessionTest, TheLoadingSceneStaysInWholeMilliseconds) {
  // Fractions of a millisecond are cut off, so 0.0015 seconds need only last 0.001; zero and
  // negative times ask for no stay at all.
  for (const auto& [stay, atLeast] : {std::pair{0.25f, 0.25}, {0.0015f, 0.001}, {0.f, 0.}, {-1.f, 0.}}) {
    const SessionPtr session = New();
    session->SetMinLoadingSceneStayTime(stay);
    session->SetLeaveLoadingMode(Scene::LeaveLoadingMode::Manual);
    double begun = 0;
    session->AddBeforeProcess([&] { begun = Clock::Seconds(); });
    const Task<> running = session->Begin();
    // Frames of a millisecond, as longer ones would hide whether the short stay was kept.
    ASSERT_TRUE(StepUntil([&] { return session->State() == SessionState::SceneLoaded; }, 0.001f));
    EXPECT_GE(Clock::Seconds() - begun, atLeast - 1e-6) << stay;
    EXPECT_EQ(running.Status(), TaskStatus::Succeeded) << "nobody has to end it first";
    // The manual session is still the current one here and has to end before the next round makes
    // its own.
    ASSERT_TRUE(StepUntilDone(session->End()));
  }
}

TEST_F(SceneSwitchSessionTest, AManualOneEndsWhenSomebodySaysSo) {
  enum When { BeforeItBegins, WhileItLoads, Loaded };
  for (When when : {BeforeItBegins, WhileItLoads, Loaded}) {
    const SessionPtr session = New();
    session->SetLeaveLoadingMode(Scene::LeaveLoadingMode::Manual);
    int completions = 0;
    session->AddCompleteCallback([&] { ++completions; });
    // An end asked for too early is done at once but remembered: the switch then runs through
    // without waiting.
    if (when == BeforeItBegins) EXPECT_TRUE(session->End().IsCompleted());
    // The callback lets go of the task instead of waiting for the end of the switch it is part of.
    if (when == WhileItLoads) session->AddBeforeProcess([&] { Forget(session->End()); });
    ASSERT_TRUE(StepUntilDone(session->Begin()));
    if (when == Loaded) {
      EXPECT_EQ(session->State(), SessionState::SceneLoaded);
      EXPECT_TRUE(Scene::IsSwitching());
      const Task<> ending = session->End();
      // Two calls at once share one ending: both tasks finish, and the callback is still counted
      // once.
      ASSERT_TRUE(StepUntilDone(WhenAll({ending, session->End()})));
    }
    EXPECT_EQ(session->State(), SessionState::Ended);
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(Scene::CurrentSession());
  }
}

TEST_F(SceneSwitchSessionTest, WhatIsLeftOfADisposedSwitchIsDropped) {
  const SessionPtr dropped = New("Shop");
  // The session goes while its own callback runs. The next callback is skipped and the target
  // isn't loaded, but the animation still uncovers the screen, which would otherwise stay dark.
  dropped->AddBeforeProcess([&]() -> Task<> {
    dropped->Dispose();
    return Task<>::Completed();
  });
  dropped->AddBeforeProcess([&]() -> Task<> {
    log.push_back("never");
    return Task<>::Completed();
  });
  const Task<> first = dropped->Begin();
  ASSERT_TRUE(StepUntilDone(first));
  EXPECT_EQ(first.Status(), TaskStatus::Cancelled);
  EXPECT_EQ(dropped->State(), SessionState::Ended);
  EXPECT_EQ(SceneLoading::Priority(), LoadingPriority::Normal);
  EXPECT_THAT(log, ElementsAre("cover", "-> __Loading__", "covered", "uncover"));
}

/// A scene that was on its way comes late: it must not take the place of the next switch's target.
TEST_F(SceneSwitchSessionTest, ALateSceneDoesNotReplaceTheNextOne) {
  struct SlowLoader : Scene::ISceneLoader {
    // Starts the real load but holds back the activation, so the operation hangs until the test
    // releases it. Keeping the operation lets the test choose that moment.
    Task<std::shared_ptr<Scene::ISceneActivator>> Load(Text name, Scene::LoadFrom, LoadSceneMode mode) override {
      operation = SceneLoading::LoadAsync(name, mode);
      operation->SetAllowsActivation(false);
      co_await *operation;
      co_return nullptr;
    }
    SceneOperationPtr operation;
  };
  const auto loader = std::make_shared<SlowLoader>();
  const SessionPtr late = New("Shop");
  late->SetSceneLoader(loader);
  const Task<> first = late->Begin();
  ASSERT_TRUE(StepUntil([&] { return loader->operation != nullptr; }));
  late->Dispose();
  ASSERT_TRUE(StepUntilDone(Scene::DirectSwitchAsync("Map")));
  // Shop may arrive now, after its session was disposed of and Map has taken its place.
  loader->operation->SetAllowsActivation(true);
  ASSERT_TRUE(StepUntilDone(first));
  EXPECT_EQ(first.Status(), TaskStatus::Cancelled);
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
  EXPECT_FALSE(Scene::CurrentSession());
}

TEST_F(SceneSwitchSessionTest, AnErrorLeavesTheWayFreeForTheNextSwitch) {
  // As a default middleware it joins every session, so it has to pick out Shop by the target's
  // name.
  Scene::AddDefaultMiddleware(std::make_shared<Scene::ActionMiddleware>(
      [](Scene::ISwitchSessionPtr session) {
        if (session->TargetScene() == "Shop") throw InvalidOperationException("closed");
      },
      Phase::AfterLoadTarget));
  const SessionPtr session = New("Shop");
  const Task<> direct = session->Begin();
  ASSERT_TRUE(StepUntilDone(direct));
  EXPECT_EQ(direct.Error()->Message(), "closed");
  EXPECT_FALSE(Scene::HasSession());
  EXPECT_EQ(SceneLoading::Priority(), LoadingPriority::Normal);

  // One fails in the middleware after loading, the other in the loading itself; both must restore
  // the priority.
  for (const char* target : {"Shop", "Nowhere"}) {
    const Task<> failing = Scene::DirectSwitchAsync(target);
    ASSERT_TRUE(StepUntilDone(failing));
    EXPECT_EQ(failing.Status(), TaskStatus::Failed);
    EXPECT_EQ(SceneLoading::Priority(), LoadingPriority::Normal);
  }
  const Task<> next = Scene::DirectSwitchAsync("Map");
  ASSERT_TRUE(StepUntilDone(next));
  EXPECT_EQ(next.Status(), TaskStatus::Succeeded);
}

TEST_F(SceneSwitchSessionTest, OneThatHasFailedIsNeverOverdue) {
  const Scene::ISwitchSessionPtr session = Scene::GetOrCreateSession("Nowhere");
  const Task<Res::ISceneResPtr> adding = session->BeginAdditive();
  // Only the clock moves, no frame runs, so the switch is still pending and its time counts.
  clock.Advance(3);
  EXPECT_GT(OverdueSwitch::Seconds(), 2);
  ASSERT_TRUE(StepUntilDone(adding));
  EXPECT_THROW(adding.Wait(), Exception);
  clock.Advance(20);
  EXPECT_EQ(OverdueSwitch::Seconds(), 0) << "the back key would end the game";
}

TEST_F(SceneSwitchSessionTest, WaitsOnlyAFewSecondsForTheAnimationOfAGameThatEnds) {
  struct Curtain : NotedAnimation {
    using NotedAnimation::NotedAnimation;
    // Nobody completes this source, so waiting for the cover without a limit would hold the switch
    // forever.
    Task<> CurrentToLoadingPhase() override { return TaskSource<>().Get(); }
  };
  const AsGame game;
  const auto session = Scene::GetOrCreateSession("Map", {}, {}, std::make_shared<Curtain>(log));
  // The game leaves after handing over its animation but before the switch begins.
  game.guest->Leave();
  const Task<> running = session->Begin();
  ASSERT_TRUE(StepUntilDone(running));
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
}

TEST_F(SceneSwitchSessionTest, CanBeRedirectedUntilItsTargetIsThere) {
  const SessionPtr session = New("Shop");
  session->AddBeforeProcess([&] {
    Scene::SessionRedirect(session, "Map", Scene::LoadFrom::BuiltIn, Scene::Tag::Title);
  });
  ErrorPtr tooLate;
  session->AddAfterProcess([&] {
    // Caught inside the callback, because an exception that escaped would fail the whole switch.
    try {
      session->Redirect("Title", Scene::LoadFrom::BuiltIn, Scene::Tag::Normal);
    } catch (const NotSupportedException& error) {
      tooLate = error.Share();
    }
  });
  ASSERT_TRUE(StepUntilDone(session->Begin()));
  ASSERT_TRUE(tooLate);
  EXPECT_EQ(tooLate->Message(), "重定向时机太晚，目标场景已经加载完毕。");
  EXPECT_THAT(LoadedScenes(), ElementsAre("Map"));
  // The first redirect brought its tag along, and the refused one changed nothing.
  EXPECT_EQ(session->Tag(), Scene::Tag::Title);
}

/// Does what its name says, as a hot one does whose sub-app may go.
struct MortalMiddleware : Scene::ActionMiddleware, IStandIn {
  using ActionMiddleware::ActionMiddleware;
  // Even asking for the phase throws once it is dead, so a session has to check IsAlive before any
  // other call.
  Phase ProcessPhase() const override {
    if (!isAlive) throw ObjectDisposedException("The domain has gone.");
    return ActionMiddleware::ProcessPhase();
  }
  Value Original() const override { return nullptr; }
  bool IsAlive() const override { return isAlive; }
  bool isAlive = true;
};

TEST_F(SceneSwitchSessionTest, MiddlewaresOfGoneCodeAreSkipped) {
  const auto mortal = std::make_shared<MortalMiddleware>([&] { log.push_back("alive"); }, Phase::BeforeLoadTarget);
  Scene::AddDefaultMiddleware(mortal);
  ASSERT_TRUE(StepUntilDone(New()->Begin()));
  EXPECT_THAT(log, testing::Contains("alive"));
  log.clear();
  Scene::RemoveDefaultMiddleware<Scene::ActionMiddleware>();
  // It dies either well before its phase or within it. In the second case the killer, added first,
  // runs just ahead of it, so a check at the start of the phase would come too early.
  for (Phase dies : {Phase::PrepareUnloadPrevious, Phase::BeforeLoadTarget}) {
    mortal->isAlive = true;
    const SessionPtr session = New();
    session->AddMiddleware(std::make_shared<Scene::ActionMiddleware>([&] { mortal->isAlive = false; }, dies));
    session->AddMiddleware(mortal);
    const Task<> running = session->Begin();
    ASSERT_TRUE(StepUntilDone(running));
    EXPECT_EQ(running.Status(), TaskStatus::Succeeded);
    EXPECT_THAT(log, testing::Not(testing::Contains("alive")));
  }
}

TEST_F(SceneSwitchSessionTest, GoesOnWithoutTheAnimationOfAGameThatEnds) {
  struct MortalAnimation : NotedAnimation, IStandIn {
    using NotedAnimation::NotedAnimation;
    Value Original() const override { return nullptr; }
    bool IsAlive() const override { return isAlive; }
    bool isAlive = true;
  };
  const auto animation = std::make_shared<MortalAnimation>(log);
  const auto session = Scene::GetOrCreateSession("Map", {}, {}, animation);
  // It dies between "covered" and the target's arrival, so "target loaded" and "uncover" are
  // missing from the log, yet the switch succeeds.
  session->AddMiddleware(
      std::make_shared<Scene::ActionMiddleware>([&] { animation->isAlive = false; }, Phase::BeforeLoadTarget));
  const Task<> running = session->Begin();
  ASSERT_TRUE(StepUntilDone(running));
  running.Wait();
  EXPECT_THAT(log, ElementsAre("cover", "-> __Loading__", "covered", "-> Map"));
}

TEST_F(SceneSwitchSessionTest, RemovesMiddlewaresWithDerivedOnes) {
  const SessionPtr session = New();
  int calls = 0;
  session->AddMiddleware(std::make_shared<MortalMiddleware>([&] { ++calls; }, Phase::BeforeLoadTarget));
  // With true, classes derived from the named one go too, which is what removes the
  // MortalMiddleware.
  session->RemoveMiddleware<Scene::ActionMiddleware>(true);
  try {
    session->RemoveMiddleware(TypeOf<Value>());
    // Reached only if the call above didn't throw.
    ADD_FAILURE();
  } catch (const InvalidOperationException& error) {
    EXPECT_EQ(error.Message(), "类型System.Object必须实现接口Pivra.Scene+ISwitchSceneMiddleware");
  }
  ASSERT_TRUE(StepUntilDone(session->Begin()));
  EXPECT_EQ(calls, 0);
}

TEST_F(SceneSwitchSessionTest, RunsCollectionsOfAnyCallbacks) {
  struct Session : SceneSwitchSession {
    using SceneSwitchSession::SceneSwitchSession, SceneSwitchSessionBase::InvokeCollection;
    // Collects the errors, so the test can tell a logged error from a thrown one.
    void LogError(const Text& text) override { errors.push_back(text.String()); }
    std::vector<std::string> errors;
  };
  const auto session = std::make_shared<Session>("Map", Scene::LoadFrom::BuiltIn, Scene::Tag::Normal);
  const auto seen = [&](const Scene::ISwitchSessionPtr& given) { log.push_back(given->TargetScene().String()); };
  // The null is passed over in silence and the 7 is logged as an error; neither stops the
  // callbacks after it. They run in the order of the list, with or without the session as an
  // argument.
  session
      ->InvokeCollection({Action<>([&] { log.push_back("plain"); }), nullptr, 7,
                          Delegate<Task<>(Scene::ISwitchSessionPtr)>([&](Scene::ISwitchSessionPtr given) {
                            seen(given);
                            return Task<>::Completed();
                          }),
                          Action<Scene::ISwitchSessionPtr>(seen), Delegate<Task<>()>([&] {
                            log.push_back("task");
                            return Task<>::Completed();
                          })})
      .Wait();
  EXPECT_THAT(log, ElementsAre("plain", "Map", "Map", "task"));
  ASSERT_TRUE(StepUntilDone(session->End()));
  // Disposing puts the session into its ended state, so the second End is refused with a logged
  // error, while its task still completes without throwing.
  session->Dispose();
  session->End().Wait();
  EXPECT_THAT(session->errors, ElementsAre("7在场景切换中不被支持", "当前State：Ended,不能结束场景切换!"));
}

}  // namespace
}  // namespace Pivra
