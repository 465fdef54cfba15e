/*
 * Pins down when components get their callbacks: the order within a frame, and what happens when
 * objects wake, move, fail or are destroyed in the middle of it. Recorders write each callback
 * into a log, and a hook named "then" lets a test act from inside one. Tests drive the clock
 * themselves through Frame::Step, and time decides whether fixed steps, timed calls and delayed
 * destruction are due. AddRecorder gives a recorder on an inactive object, so nothing is logged
 * until SetActive.
 */
#include <limits>

#include "engine/scene/world.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

// Runs up to its first wait inside StartRoutine, then goes on after the fixed callbacks, after the
// next frame's updates and after that frame's gui. The log is held by reference and has to outlive
// the routine.
Routine LogWaits(Log& log) {
  log.push_back("routine begins");
  co_yield WaitForFixedStep{};
  log.push_back("routine fixed");
  co_yield nullptr;
  log.push_back("routine next");
  co_yield WaitForEndOfFrame{};
  log.push_back("routine end");
}

TEST_F(World, AFrameHasOneOrder) {
  auto recorder = AddRecorder(log);
  EXPECT_THAT(log, ElementsAre());
  recorder->Owner()->SetActive(true);
  EXPECT_THAT(log, ElementsAre("create", "enable"));
  log.clear();

  const Action<> stages[] = {
      [&] { log.push_back("input"); }, [&] { log.push_back("before steps"); }, [&] { log.push_back("physics"); },
      [&] { log.push_back("animation"); }, [&] { log.push_back("drawing"); }};
  // This needs the five stages to follow one another in the enumeration, from Input on.
  for (int i = 0; i < 5; ++i) Frame::At(Frame::Stage(Frame::Input + i)) += stages[i];
  recorder->StartRoutine(LogWaits(log));
  recorder->InvokeAfter(0, [&] { log.push_back("timed"); });
  MainThread::Post([&] { log.push_back("posted"); });
  Frame::Step(Time::FixedDelta());
  EXPECT_THAT(log, ElementsAre("routine begins", "posted", "timed", "input", "before steps", "start", "fixed",
                               "routine fixed", "physics", "update", "animation", "late", "drawing", "gui"));
  log.clear();

  Destroy(recorder, 0.01f);
  // No time passes, so there is neither a fixed step nor physics, and the delayed destruction
  // isn't due yet.
  Frame::Step(0);
  EXPECT_THAT(log, ElementsAre("input", "before steps", "update", "routine next", "animation", "late", "drawing", "gui",
                               "routine end"));
  log.clear();

  Frame::Step(0.01f);
  // Once its time is up the recorder gets no update, late or gui any more. Its last two callbacks
  // come after drawing.
  EXPECT_THAT(log, ElementsAre("input", "before steps", "animation", "drawing", "disable", "destroy"));
  // The stages are shared beyond this test, while the actions write to its log, so they have to be
  // taken off again.
  for (int i = 0; i < 5; ++i) Frame::At(Frame::Stage(Frame::Input + i)) -= stages[i];
}

TEST_F(World, ExecutionOrderReachesTheEndsOfItsRange) {
  constexpr int32_t kLowest = std::numeric_limits<int32_t>::min(), kHighest = std::numeric_limits<int32_t>::max();
  std::vector<Ref<Recorder>> recorders;
  for (int32_t order : {kHighest, 0, kLowest, -5, 0}) {
    recorders.push_back(AddRecorder(log, std::to_string(recorders.size()) + " ", order));
  }
  for (const auto& recorder : recorders) recorder->Owner()->SetActive(true);
  log.clear();
  Frame::Step(0);
  // Sorted by order these are 2, 3, 1, 4, 0; recorders 1 and 4 both have 0 and keep the order they
  // came in. Comparing by subtraction would overflow at the two ends. Each phase is through with
  // everybody before the next begins.
  EXPECT_THAT(log, ElementsAre("2 start", "3 start", "1 start", "4 start", "0 start",       //
                               "2 update", "3 update", "1 update", "4 update", "0 update",  //
                               "2 late", "3 late", "1 late", "4 late", "0 late",            //
                               "2 gui", "3 gui", "1 gui", "4 gui", "0 gui"));
}

// Whatever a callback destroys, and whichever does it: nothing of that runs on but the last callbacks, everybody else's
// frame is whole.
TEST_F(World, EveryCallbackMayDestroyAnything) {
  enum Target { Itself, ItsObject, ItsNeighbour, ItsNeighbourNow, ItsObjectNow, BothNow };
  for (Target target : {Itself, ItsObject, ItsNeighbour, ItsNeighbourNow, ItsObjectNow, BothNow}) {
    for (std::string callback : {"create", "enable", "start", "fixed", "update", "late", "gui", "disable", "destroy"}) {
      SCOPED_TRACE(callback + " destroys " + std::to_string(target));
      log.clear();
      auto victim = AddRecorder(log);
      auto object = victim->Owner();
      auto neighbour = object->AddComponent<Recorder>();
      auto bystander = AddRecorder(others);
      // The hook refers to locals of this round of the loop, so the victim has to be gone before
      // the round ends. The last Step below sees to that.
      victim->then = [&](std::string_view current) {
        if (current != callback) return;
        if (target == Itself || target == BothNow) Destroy(victim);
        if (target == ItsObject) Destroy(object);
        if (target == ItsNeighbour) Destroy(neighbour);
        if (target == ItsNeighbourNow) DestroyNow(neighbour);
        if (target == ItsObjectNow || target == BothNow) DestroyNow(object);
      };
      object->SetActive(true);
      bystander->Owner()->SetActive(true);
      others.clear();
      Frame::Step(Time::FixedDelta());
      EXPECT_THAT(others, ElementsAre("start", "fixed", "update", "late", "gui"));
      // For most callbacks the object is already destroyed here, and doing it twice must be
      // harmless. For "disable" and "destroy" it is this call that brings them about.
      Destroy(object);
      Destroy(bystander->Owner());
      // References turn false at once, without waiting for the frame that runs the last callbacks.
      EXPECT_FALSE(object || victim || neighbour);
      Frame::Step(0);
      EXPECT_EQ(std::ranges::count(log, "destroy"), 1);
      EXPECT_EQ(log.back(), "destroy");
    }
  }
  EXPECT_THAT(console.Take(), ElementsAre());
}

TEST_F(World, NobodyIsEnabledBeforeItIsCreated) {
  auto recorder = AddRecorder(log);
  recorder->then = [&](std::string_view callback) {
    if (callback != "create") return;
    // Switching off and on within "create" must neither enable early nor log a "disable"; a single
    // "enable" follows when "create" has returned.
    recorder->SetEnabled(false);
    recorder->SetEnabled(true);
    log.push_back("created");
  };
  recorder->Owner()->SetActive(true);
  EXPECT_THAT(log, ElementsAre("create", "created", "enable"));
  // The hook refers to a local of this test, which the recorder may outlive.
  recorder->then = nullptr;
}

TEST_F(World, ObjectsCreatedInactiveWakeWithTheirParents) {
  auto recorder = AddRecorder(log);
  auto parent = SceneObject::Create("parent");
  parent->SetActive(false);
  recorder->Owner()->SetParent(parent);
  recorder->Owner()->SetActive(true);
  recorder->SetEnabled(false);
  Frame::Step(1);
  EXPECT_THAT(log, ElementsAre());
  EXPECT_FALSE(recorder->Owner()->ActiveInHierarchy());
  parent->SetActive(true);
  // An active object is enough for "create", but "enable" waits for the component itself to be
  // switched on.
  EXPECT_THAT(log, ElementsAre("create"));
  recorder->SetEnabled(true);
  recorder->SetEnabled(false);
  recorder->SetEnabled(true);
  recorder->Owner()->SetParent(nullptr);
  EXPECT_THAT(log, ElementsAre("create", "enable", "disable", "enable", "parent"));
  log.clear();
  Frame::Step(0);
  // It was enabled twice before this frame, yet starts once.
  EXPECT_THAT(log, ElementsAre("start", "update", "late", "gui"));
  EXPECT_THROW(parent->SetParent(parent), ArgumentException);

  auto neverActive = AddRecorder(log);
  log.clear();
  Destroy(neverActive->Owner());
  Frame::Step(0);
  // These come from the first recorder. What was never created gets no "destroy" either.
  EXPECT_THAT(log, ElementsAre("update", "late", "gui"));
}

// What is added during a phase takes part in the later ones of this frame, and in the same one from the next frame on.
TEST_F(World, WhoComesDuringAFrameJoinsItsNextPhase) {
  Ref<Recorder> late = AddRecorder(log, "late "), early = AddRecorder(log, "early ");
  early->then = [&](std::string_view callback) {
    if (callback == "update") late->Owner()->SetActive(true);
  };
  early->Owner()->SetActive(true);
  log.clear();
  Frame::Step(0);
  // The late one misses the update in which it woke, but its start still comes before anybody's
  // late callback.
  EXPECT_THAT(log, ElementsAre("early start", "early update", "late create", "late enable", "late start", "early late",
                               "late late", "early gui", "late gui"));
}

TEST_F(World, AnErrorInACallbackConcernsNobodyElse) {
  auto broken = AddRecorder(log, "broken "), whole = AddRecorder(log, "whole ");
  Log thrown;
  broken->then = [&](std::string_view callback) {
    thrown.push_back("Exception: " + std::string(callback));
    throw FormatException(Text(callback));
  };
  broken->Owner()->SetActive(true);
  whole->Owner()->SetActive(true);
  Frame::Step(Time::FixedDelta());
  Frame::Pause(true);
  Frame::Pause(false);
  Frame::Quit();
  Destroy(broken->Owner());
  Frame::Step(0);
  // Seven callbacks up to gui, then pause, resume, quit, disable and destroy: an error in one
  // doesn't keep the next from coming.
  EXPECT_EQ(thrown.size(), 12u);
  EXPECT_EQ(console.Take(), thrown);
  std::erase_if(log, [](const std::string& line) { return line.starts_with("broken"); });
  EXPECT_THAT(log, ElementsAre("whole create", "whole enable", "whole start", "whole fixed", "whole update",
                               "whole late", "whole gui", "whole pause", "whole resume", "whole quit", "whole update",
                               "whole late", "whole gui"));
}

TEST_F(World, TimedCallsFollowTheGameClock) {
  auto component = SceneObject::Create("clock")->AddComponent<Component>();
  Action<> every = [&] { log.push_back("every"); };
  component->InvokeEvery(1, 1, every);
  component->InvokeAfter(1, [&] {
    log.push_back("once");
    component->InvokeAfter(0, [&] { log.push_back("next frame"); });
  });
  // The calls are cancelled by their action, which is why it has a name. All three are due at one
  // second and run in the order they were added, so "every" is logged once before it ends.
  component->InvokeAfter(1, [&] { component->CancelInvokes(every); });
  Time::SetScale(0);
  Frame::Step(100);
  EXPECT_THAT(log, ElementsAre());
  Time::SetScale(0.5);
  Frame::Step(2);
  // Two seconds at half speed are one on the game clock. A call with no delay, made from a timed
  // call, still waits for the next frame.
  EXPECT_THAT(log, ElementsAre("every", "once"));
  Frame::Step(2);
  EXPECT_THAT(log, ElementsAre("every", "once", "next frame"));
  EXPECT_THROW(Time::SetScale(-1), ArgumentOutOfRangeException);

  log.clear();
  Time::SetScale(1);
  component->InvokeEvery(1, 1, every);
  for (float step : {3.5f, 0.25f, 0.25f, 0.5f}) Frame::Step(step);  // at 3.5, 3.75, 4 and 4.5 seconds
  // Four rounds were due, at 1, 2, 3 and 4 seconds, but only two calls come: rounds missed in a
  // long frame aren't made up for.
  EXPECT_THAT(log, ElementsAre("every", "every"));
  Destroy(component);
  Frame::Step(10);
  EXPECT_THAT(log, ElementsAre("every", "every"));
}

TEST_F(World, WhatTimedCallsHoldGoesWithTheComponent) {
  auto component = SceneObject::Create("clock")->AddComponent<Component>();
  auto held = std::make_shared<int>();
  component->InvokeAfter(100, [held] {});
  component->InvokeEvery(100, 1, [held] {});
  Destroy(component->Owner());
  Frame::Step(0);
  // Both calls lay 100 seconds ahead, yet their copies of the pointer are released along with the
  // component.
  EXPECT_EQ(held.use_count(), 1);
}

}  // namespace
}  // namespace Engine
