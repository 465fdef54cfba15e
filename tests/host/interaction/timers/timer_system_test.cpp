/*
 * Checks when the timers of the shared TimerSystem fire, in which order, and what ends them.
 * Callbacks made by Note write their names into `heard`. HeardIn empties that list, steps one
 * frame of the given length and returns what was added, so each of its results covers a single
 * frame, however long. Two cases drive a SimpleTimer by hand through Update, with no system behind
 * it.
 */
#include "host/interaction/timers/timer_system.h"

#include "engine/application/app.h"
#include "engine/scene/world.h"
#include "support/console_lines.h"

namespace Lumora::Nimbra::Interaction {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class TimerSystemTest : public World {
 protected:
  TimerSystemTest() { App::Configure({}); }
  // The system outlives a scene, so its timers would run on into the next test and write into a
  // fixture that is gone.
  ~TimerSystemTest() override { Destroy(TimerSystem::Ins()->Owner()); }

  Action<> Note(std::string name) {
    return [this, name = std::move(name)] { heard.push_back(name); };
  }
  /// What was called in each of these frames.
  std::vector<std::string> HeardIn(float seconds) {
    heard.clear();
    Frame::Step(seconds);
    return heard;
  }
  std::vector<std::string> heard;
};

TEST_F(TimerSystemTest, TimeoutsFireOnce) {
  TimerSystem::Timeout(2, Note("two"));
  // Even a timeout of 0 waits for the next frame instead of firing within the call.
  const SimpleTimerPtr atOnce = TimerSystem::Timeout(0, Note("at once"));
  EXPECT_THAT(HeardIn(1), ElementsAre("at once"));
  EXPECT_FALSE(atOnce->IsRunning);
  EXPECT_THAT(HeardIn(1), ElementsAre("two"));
  EXPECT_THAT(HeardIn(5), IsEmpty());
}

TEST_F(TimerSystemTest, IntervalsFireForEveryPeriodOfALongFrame) {
  std::vector<int32_t> counts;
  const SimpleTimerPtr timer = TimerSystem::Interval(0.1f, [&](int32_t count) { counts.push_back(count); });
  // 0.35 holds three periods of 0.1. The 0.05 left over is half a period, and 0.06 more completes
  // the fourth.
  Frame::Step(0.35f);
  EXPECT_THAT(counts, ElementsAre(1, 2, 3));
  EXPECT_NEAR(timer->Progress(), 0.5f, 1e-4f);
  Frame::Step(0.06f);
  EXPECT_EQ(counts.back(), 4);
}

TEST_F(TimerSystemTest, APeriodBelowAFloatsPrecisionEnds) {
  SimpleTimer timer(SimpleTimerMode::Interval);
  // Taking 1e-9 from a float of 100 leaves it at 100, so counting off periods that way would not
  // end. The timer stops after 1000 calls and keeps less than one period as its rest.
  timer.Start(1e-9f);
  timer.Update(100);
  EXPECT_EQ(timer.TriggerTimes, 1000);
  EXPECT_LT(timer.Progress(), 1);
}

TEST_F(TimerSystemTest, NewerTimersFireFirst) {
  TimerSystem::FrameLoop(Note("a"));
  TimerSystem::FrameLoop([this] {
    heard.push_back("b");
    // Added while the timers are being run, so it waits for the next frame, where it is the newest
    // and comes first.
    TimerSystem::Timeout(0, Note("later"));
  });
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("b", "a"));
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("later", "b", "a"));
}

TEST_F(TimerSystemTest, TimersEndWithTheirObject) {
  const Ref<SceneObject> lamp = SceneObject::Create("Lamp");
  const auto plain = std::make_shared<SimpleTimer>();
  TimerSystem::Timeout(1, Note("lamp"), lamp);
  // `plain` is no scene object, so no destruction ends this loop; it takes RemoveTimer.
  TimerSystem::FrameLoop(plain, Note("plain"));
  TimerSystem::FrameLoop(Note("nobody's"));
  Destroy(lamp);
  EXPECT_THAT(HeardIn(2), ElementsAre("nobody's", "plain"));
  TimerSystem::RemoveTimer(Value(plain));
  EXPECT_THAT(HeardIn(2), ElementsAre("nobody's"));
  Scene::Unload(scene);
  EXPECT_THAT(HeardIn(2), ElementsAre("nobody's")) << "it outlives the scene";
}

TEST_F(TimerSystemTest, CallbacksMayRemoveAnyTimer) {
  const Ref<SceneObject> lamp = SceneObject::Create("Lamp");
  TimerSystem::FrameLoop(Note("first"));
  for (int i = 0; i < 3; ++i) TimerSystem::FrameLoop(Note("removed"), lamp);
  // Declared ahead of the call, so that the callback can name its own timer.
  SimpleTimerPtr newest;
  newest = TimerSystem::FrameLoop([&] {
    heard.push_back("newest");
    // Four timers go while the system is still walking through them. None of the three may fire
    // any more, yet the oldest still has its turn.
    TimerSystem::RemoveTimer(Value(lamp));
    TimerSystem::RemoveTimer(newest);
  });
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("newest", "first"));
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("first"));
}

TEST_F(TimerSystemTest, AnErrorStopsNoOtherTimer) {
  TimerSystem::FrameLoop(Note("older"));
  // A period of 0 fires once a frame, hence the single line in the console.
  TimerSystem::Interval(0, [](int32_t) { throw InvalidOperationException("broken"); });
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("older"));
  EXPECT_THAT(console.Take(), SizeIs(1));
  EXPECT_THAT(HeardIn(0.1f), ElementsAre("older"));
  console.Take();
}

TEST_F(TimerSystemTest, OnlyLoopsRunWhileTheGameStands) {
  TimerSystem::Timeout(0.1f, Note("time-out"));
  const SimpleTimerPtr loop = TimerSystem::FrameLoop(Note("loop"));
  // Scaled time stands still, so 5 seconds bring the timeout no nearer, while a loop counts
  // frames.
  Time::SetScale(0);
  EXPECT_THAT(HeardIn(5), ElementsAre("loop"));
  loop->Stop();
  EXPECT_THAT(HeardIn(5), IsEmpty());
}

TEST_F(TimerSystemTest, ATimeoutCanStartItselfAgain) {
  SimpleTimerPtr timer;
  timer = TimerSystem::Timeout(1, [&] {
    heard.push_back("due");
    // The timer has stopped before its callback runs, otherwise Start would throw. Two more frames
    // of a second make it due again.
    timer->Start(2);
  });
  EXPECT_THAT(HeardIn(1), ElementsAre("due"));
  EXPECT_THAT(HeardIn(1), IsEmpty());
  EXPECT_THAT(HeardIn(1), ElementsAre("due"));
}

TEST_F(TimerSystemTest, FixedLoopsFollowThePhysics) {
  const SimpleTimerPtr loop = TimerSystem::FixedFrameLoop(Note("step"));
  Frame::Step(0.001f);
  EXPECT_THAT(HeardIn(3 * Time::FixedDelta()), ElementsAre("step", "step", "step"));
  // Stop doesn't silence a fixed loop, unlike a frame loop.
  loop->Stop();
  EXPECT_THAT(HeardIn(Time::FixedDelta()), ElementsAre("step")) << "until it is removed";
}

TEST_F(TimerSystemTest, ARunningTimerCanNotBeStarted) {
  SimpleTimer timer;
  // A negative time counts by its amount.
  timer.Start(-3);
  EXPECT_EQ(timer.Time, 3);
  EXPECT_THROW(timer.Start(1), InvalidOperationException);
  timer.Update(3);
  EXPECT_TRUE(timer.Completed());
  // Starting again is allowed after the end, and keeps the number of calls so far.
  timer.Start(1);
  EXPECT_EQ(timer.TriggerTimes, 1);
}

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
