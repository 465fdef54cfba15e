/*
 * Drives a root HalvTime by hand and compares the names that callbacks note, in order, with what
 * each step should have called. Time enters at the root through Operate, runs its handlers and
 * then goes down to the child nodes, each of which multiplies it by its own scale. The tests cover
 * timeouts, intervals, frame loops and repeated checks, then what becomes of them when handlers,
 * nodes or bound objects go away, also in the middle of a step. Notes are gathered in one vector
 * that Step clears first and hands over at the end.
 */
#include "host/hotcode/world/halv_time.h"

#include <gmock/gmock.h>

#include "host/hotcode/world/time_handlers.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace Brannock {
namespace {

using Engine::Action;
using testing::ElementsAre;
using testing::IsEmpty;
using Type = HalvTime::OperateType;

class Clock : public testing::Test {
 protected:
  Clock() { ConsoleLog::Register(); }

  /// A callback that notes its name.
  Action<> Note(std::string name) {
    return [this, name] { notes.push_back(name); };
  }
  Action<float> Times(std::string name) {
    // Four significant digits keep the noise of float sums out of the compared texts.
    return [this, name](float t) { notes.push_back(fmt::format("{} {:.4g}", name, t)); };
  }
  /// What was noted in one step.
  std::vector<std::string> Step(float t, Type type = Type::Update) {
    // Whatever was noted between two steps is dropped here, so a result holds only calls made
    // inside Operate. When Operate throws, the notes stay in the member and can still be looked
    // at.
    notes.clear();
    root->Operate(type, t);
    return std::exchange(notes, {});
  }
  int Calls(float t) { return static_cast<int>(Step(t).size()); }

  ConsoleLines console;
  std::vector<std::string> notes;
  std::shared_ptr<SObjectInternal> owner = std::make_shared<SObjectInternal>();
  std::shared_ptr<HalvTime> root = std::make_shared<HalvTime>(nullptr, HalvTime::OperateMode::Instructed);
};

TEST_F(Clock, CallsATimeoutOnceWhateverHappensToItMeanwhile) {
  const auto paused = root->AddTimeout(owner, Note("paused"), 0.5f);
  const auto stopped = root->AddTimeout(owner, Note("stopped"), 0.5f);
  const auto late = root->AddTimeout(owner, Note("late"), 0.5f, false);
  root->AddTimeout(owner, Note("never started"), 0, false);
  // Even with no delay the callback comes in the next step and not inside AddTimeout, while one
  // that was not started is not called at all.
  root->AddTimeout(owner, Note("at once"), 0);
  EXPECT_THAT(Step(0.25f), ElementsAre("at once"));

  paused->Pause();
  stopped->Stop();
  late->Start();
  EXPECT_THAT(Step(0.25f), IsEmpty());
  // The pause keeps the 0.25 already counted, so one more step of 0.25 completes the 0.5. The late
  // one was started after the first step and has counted two steps of its own by then.
  paused->Start();
  EXPECT_THAT(Step(0.25f), ElementsAre("paused", "late"));
  EXPECT_THAT(Step(9), IsEmpty());
}

TEST_F(Clock, CallsAnIntervalForAllTheTimeThatHasPassed) {
  // The pairs are applied in turn to one handler, so what a step leaves over counts in the next:
  // 30 at 0.25 makes 120 calls due, of which 100 come at once and 20 in a step of no length.
  struct Case {
    float interval;
    std::vector<std::pair<float, int>> callsAfter;
  };
  const Case cases[] = {
      {0.25f, {{1, 4}, {0.125f, 0}, {0.125f, 1}}},
      {0.25f, {{30, 100}, {0, 20}, {0, 0}}},  // at most 100 in one step; the rest is made up for
      {0.1f, {{1, 9}}},                       // sums of 32-bit floats
      {0.1f, {{0.3f, 3}}},
  };
  for (const Case& each : cases) {
    const auto handler = root->AddInterval(owner, Note("tick"), each.interval);
    for (auto [step, calls] : each.callsAfter) EXPECT_EQ(Calls(step), calls) << each.interval << " in " << step;
    root->Remove(handler);
    Step(0);
  }
  // The refused interval must leave nothing behind, which the step after it shows.
  EXPECT_THROW(root->AddInterval(owner, Note("too often"), 0.009f), Engine::ArgumentOutOfRangeException);
  EXPECT_EQ(Calls(1), 0);
}

TEST_F(Clock, EndsAnIntervalInTheCallThatEndsItsObject) {
  int calls = 0;
  root->AddInterval(
      owner,
      [&] {
        // A step of 1 holds four intervals of 0.25; the two that remain after the object has ended
        // are not called.
        if (++calls == 2) owner->Dispose();
      },
      0.25f);
  Step(1);
  EXPECT_EQ(calls, 2);
}

TEST_F(Clock, CountsTheCallsOfAnIntervalFromItsStart) {
  std::vector<int> counts;
  // The last two arguments start the handler and have it called as soon as it starts. Start
  // therefore calls at once each time: after Pause the count goes on with 3, after Stop it begins
  // again at 1.
  const auto handler = root->AddInterval(owner, [&](int32_t count) { counts.push_back(count); }, 1, true, true);
  EXPECT_THAT(counts, ElementsAre(1)) << "inside AddInterval";
  Step(1);
  handler->Pause();
  handler->Start();
  handler->Stop();
  handler->Start();
  EXPECT_THAT(counts, ElementsAre(1, 2, 3, 1));
  // Less than one interval has passed since the last start, so no call is due.
  Step(0.75f);
  EXPECT_EQ(counts.size(), 4);
}

TEST_F(Clock, RunsItsNodesInTheirOwnTime) {
  const auto fast = root->GetTime(owner), still = fast->GetTime(owner);
  fast->SetTimeScale(2);
  // The scale 0 is applied below a node of scale 2. Its frame loops still run, with a time of 0,
  // but its timeout gets no nearer.
  still->SetTimeScale(0);
  still->AddFrameLoop(owner, Times("still"));
  still->AddTimeout(owner, Note("never"), 0.1f);
  fast->AddFrameLoop(owner, Times("fast"));
  fast->AddTimeout(owner, Note("in half the time"), 1);
  root->AddFrameLoop(owner, Times("root"));
  EXPECT_THAT(Step(0.25f), ElementsAre("root 0.25", "fast 0.5", "still 0"));
  // Two steps of 0.25 count 0.5 each at scale 2, which makes up the 1 that the timeout asks for.
  EXPECT_THAT(Step(0.25f), ElementsAre("root 0.25", "fast 0.5", "in half the time", "still 0"));
  EXPECT_EQ(fast->DeltaTime(), 0.5f);
  EXPECT_THAT(console.Take(), IsEmpty());

  // Each of these three calls is refused with a line in the log and no exception, and the scale
  // stays at 2.
  fast->SetTimeScale(std::numeric_limits<float>::infinity());
  root->SetTimeScale(3);
  fast->Operate(Type::Update, 1);
  EXPECT_EQ(fast->TimeScale(), 2);
  EXPECT_THAT(
      console.Take(),
      ElementsAre("Error: TimeScale不允许被设置为NaN或Infinity", "Error: 指令模式的HalvTime不允许设置TimeScale。",
                  "Error: 非指令模式的HalvTime不允许执行Operate方法。"));
}

TEST_F(Clock, DropsWhatIsBoundToADestroyedObject) {
  const auto child = root->GetTime(owner);
  const std::weak_ptr<HalvTime> below = child->GetTime(std::make_shared<SObjectInternal>());
  // The test keeps no reference to this object, yet the loop runs: a bound object ends its
  // handlers by being disposed.
  child->AddFrameLoop(std::make_shared<SObjectInternal>(), Times("child"));
  root->AddFrameLoop(owner, Times("root"));
  const auto disposed = root->AddFrameLoop(std::make_shared<SObjectInternal>(), Times("disposed"));
  disposed->Dispose();
  EXPECT_THAT(Step(1), ElementsAre("root 1", "child 1"));
  owner->Dispose();
  EXPECT_THAT(Step(1), IsEmpty());
  Step(1);
  // The test still holds the child itself, so this shows that the child let go of its own nodes.
  EXPECT_TRUE(below.expired()) << "a node that was dropped keeps nothing";

  root->AddFrameLoop(nullptr, Times("unbound"));
  // A node made for an unsupported object is logged once, and nothing added to it runs, even when
  // bound to a proper object.
  root->GetTime(std::make_shared<Engine::Exception>())->AddFrameLoop(std::make_shared<SObjectInternal>(), Times("no"));
  EXPECT_THAT(Step(1), IsEmpty());
  const std::string unsupported = "Error: 传入不支持的refObj,当前针对HalvTime的操作将不会运行，且会在下一帧被移除释放";
  EXPECT_THAT(console.Take(), ElementsAre(unsupported, unsupported));
}

TEST_F(Clock, BearsWhatHandlersDoToItMeanwhile) {
  ITimeHandlerPtr self;
  const auto child = root->GetTime(owner);
  self = root->AddFrameLoop(owner, [&](float) {
    notes.push_back("first");
    // A handler may remove itself while it runs. What it adds to the root or further down still
    // runs in the same step.
    root->Remove(self);
    root->AddFrameLoop(owner, Times("added"));
    child->GetTime(owner)->AddFrameLoop(owner, Times("below"));
  });
  EXPECT_THAT(Step(1), ElementsAre("first", "added 1", "below 1"));
  EXPECT_THAT(Step(1), ElementsAre("added 1", "below 1"));

  const auto other = std::make_shared<SObjectInternal>();
  root->AddFrameLoop(other, Times("other"));
  // This takes the owner's handlers from the root only; the one noted as "below" sits two nodes
  // deeper and stays.
  root->RemoveAll(owner);
  EXPECT_THAT(Step(1), ElementsAre("other 1", "below 1")) << "children stay";

  // The child disposes itself from within its own loop, which takes "below" with it, while the
  // sibling made on the next line has to go on in the steps that follow.
  child->AddFrameLoop(owner, [&](float) { child->Dispose(); });
  root->GetTime(other)->AddFrameLoop(other, Times("next"));
  const auto dead = child->GetTime(std::make_shared<SObjectInternal>());
  dead->Dispose();
  Step(1);
  EXPECT_THAT(Step(1), ElementsAre("other 1", "next 1"));
  EXPECT_THAT(Step(1), ElementsAre("other 1", "next 1"));
}

TEST_F(Clock, AsksForFixedAndLateStepsWhileSomebodyWaitsForThem) {
  // Two levels deep, so the wish for fixed and late steps has to travel up through a parent to the
  // root.
  const auto node = root->GetTime(owner)->GetTime(owner);
  EXPECT_FALSE(root->FixedUpdateEnabled() || root->LateUpdateEnabled());
  const auto fixed = node->AddFixedFrameLoop(owner, Times("fixed"));
  node->AddLateFrameLoop(owner, Times("late"));
  EXPECT_TRUE(root->FixedUpdateEnabled() && root->LateUpdateEnabled());
  EXPECT_THAT(Step(1), IsEmpty());
  EXPECT_THAT(Step(1, Type::FixedUpdate), ElementsAre("fixed 1"));
  EXPECT_THAT(Step(1, Type::LateUpdate), ElementsAre("late 1"));

  node->Remove(fixed);
  Step(1);
  EXPECT_TRUE(root->FixedUpdateEnabled()) << "until a child of that node is dropped";
  // This child is made only to be dropped. The late loop is still there, so its flag stays up.
  node->GetTime(owner)->Dispose();
  Step(1);
  Step(1);
  EXPECT_FALSE(root->FixedUpdateEnabled());
  EXPECT_TRUE(root->LateUpdateEnabled());
}

TEST_F(Clock, AsksUntilItHearsYesOrTheTimeIsUp) {
  int answerAt = 2;
  const Engine::Delegate<bool(Engine::Value)> checker = [&](const Engine::Value& target) {
    notes.push_back(fmt::format("asked for {}", target.ToText()));
    // True at the second question only. In the second check the number goes on below zero, so the
    // answer is always no.
    return --answerAt == 0;
  };
  root->Check(owner, 7, checker, Note("yes"), Note("too late"), 2);
  EXPECT_THAT(notes, IsEmpty());
  EXPECT_THAT(Step(1), ElementsAre("asked for 7"));
  EXPECT_THAT(Step(1), ElementsAre("asked for 7", "yes", "too late")) << "both at once";
  EXPECT_THAT(Step(1), IsEmpty());
  // With no callback for the time limit the check just ends after one step.
  root->Check(owner, 8, checker, Note("yes"), nullptr, 1);
  EXPECT_THAT(Step(1), ElementsAre("asked for 8"));
  EXPECT_THAT(Step(1), IsEmpty());
}

TEST_F(Clock, LogsErrorsOfTimeoutsAndIntervalsAndPassesOthersOn) {
  auto fail = [this](const char* name) {
    return [this, name] {
      notes.push_back(name);
      throw Engine::FormatException(name);
    };
  };
  root->AddTimeout(owner, fail("timeout"), 1);
  const auto interval = root->AddInterval(owner, fail("interval"), 1);
  // A failed call stays due, so the interval is tried up to the limit of 100 calls in a step; the
  // timeout is called just once.
  EXPECT_EQ(Calls(1), 1 + 100) << "an interval that fails is tried again";
  EXPECT_EQ(console.Take().size(), 101);
  root->Remove(interval);

  root->AddFrameLoop(owner, [loop = fail("loop")](float) { loop(); });
  root->AddFrameLoop(owner, Times("next"));
  for (int i = 0; i < 2; ++i) {
    // An exception from a frame loop leaves Operate before "next" is reached. The loop is not
    // removed for it and fails again in the next step.
    EXPECT_THROW(Step(1), Engine::FormatException);
    EXPECT_THAT(notes, ElementsAre("loop"));
  }
}

TEST_F(Clock, RefusesMissingCallbacksBeforeAnythingElse) {
  auto parameterOf = [](const auto& call) -> std::string {
    try {
      call();
    } catch (const Engine::ArgumentNullException& error) {
      return error.ParamName().String();
    }
    return "none";
  };
  using Checker = Engine::Delegate<bool(Engine::Value)>;
  const Checker yes = [](const Engine::Value&) { return true; };
  EXPECT_EQ(parameterOf([&] { root->AddTimeout(nullptr, nullptr, 1); }), "timeoutAction");
  // The owner is null and the interval 0 as well, but the missing callback is reported first, and
  // nothing is logged about the owner.
  EXPECT_EQ(parameterOf([&] { root->AddInterval(nullptr, Action<>(), 0); }), "intervalAction");
  EXPECT_EQ(parameterOf([&] { root->AddLateFrameLoop(nullptr, nullptr); }), "frameLoopAction");
  EXPECT_EQ(parameterOf([&] { root->Check(nullptr, nullptr, nullptr, nullptr, nullptr); }), "target");
  EXPECT_EQ(parameterOf([&] { root->Check(nullptr, 1, nullptr, nullptr, nullptr); }), "checker");
  EXPECT_EQ(parameterOf([&] { root->Check(nullptr, 1, yes, nullptr, nullptr); }), "onComplete");
  EXPECT_THAT(console.Take(), IsEmpty());
}

}  // namespace
}  // namespace Brannock
