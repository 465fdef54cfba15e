/*
 * Registers callbacks as timeouts, intervals or frame loops, steps frames of chosen length and
 * counts how often the callbacks ran in each. The tests share one counter in the fixture, which
 * CallsIn reads and clears after every frame. The timers live in a scene object that outlasts a
 * single test, so the fixture's destructor has to remove it before the next test begins.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/base/timer/unsafe_global_timer_script.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;
using testing::EndsWith;
using testing::ThrowsMessage;

struct UnsafeGlobalTimerTest : testing::Test {
  UnsafeGlobalTimerTest() { App::Configure({}); }
  // A test may have stopped the time, so the scale goes back to 1 first. The empty frame comes
  // after Destroy to let the removal take effect; RemovingMakesNoTimer relies on finding no such
  // object.
  ~UnsafeGlobalTimerTest() override {
    Time::SetScale(1);
    Destroy(UnsafeGlobalTimerScript::Ins()->Owner());
    Frame::Step(0);
  }
  // Each call makes a separate action. A test that wants to remove timers by their action must
  // keep the one it registered, as RemovedOnesNeverFireAgain does with same.
  Action<> Count() {
    return [this] { ++calls; };
  }
  /// The number of calls in each of these frames.
  std::vector<int> CallsIn(std::initializer_list<float> frames) {
    std::vector<int> counts;
    for (float seconds : frames) {
      Frame::Step(seconds);
      counts.push_back(std::exchange(calls, 0));
    }
    return counts;
  }
  int calls = 0;
};

TEST_F(UnsafeGlobalTimerTest, TimeoutFiresOnceWhenItsTimeIsExceeded) {
  UnsafeGlobalTimer::AddTimeout(this, Count(), 1);
  // After two frames exactly 1 second has passed, which isn't enough; the call comes at 1.25. The
  // long last frame shows that the timeout is gone.
  EXPECT_THAT(CallsIn({0.5f, 0.5f, 0.25f, 5}), ElementsAre(0, 0, 1, 0));
  UnsafeGlobalTimer::AddTimeout(this, Count(), 0);
  // A timeout of 0 fires even in a frame that has no length.
  EXPECT_THAT(CallsIn({0, 0}), ElementsAre(1, 0));
}

TEST_F(UnsafeGlobalTimerTest, IntervalFiresOnceAFrameAndKeepsTheRemainder) {
  UnsafeGlobalTimer::AddInterval(this, Count(), 1);
  // 3.5 seconds give one call, not three, and leave 0.5. The next frame only reaches 1.0, the
  // third reaches 1.25 and fires, and the 0.25 left over makes the last frame fire too.
  EXPECT_THAT(CallsIn({3.5f, 0.5f, 0.25f, 1}), ElementsAre(1, 0, 1, 1));
}

TEST_F(UnsafeGlobalTimerTest, IntervalMayBeginAtOnce) {
  UnsafeGlobalTimer::AddInterval(this, Count(), 1, true);
  // It behaves as if a whole interval had already passed: 1.0 doesn't exceed 1, 1.25 does, then
  // 0.75 is too little and 1.25 fires again.
  EXPECT_THAT(CallsIn({0, 0.25f, 0.5f, 0.5f}), ElementsAre(0, 1, 0, 1));
}

TEST_F(UnsafeGlobalTimerTest, OnlyFrameLoopsRunWhileTheGameStands) {
  UnsafeGlobalTimer::AddTimeout(this, Count(), 1);
  auto loop = UnsafeGlobalTimer::AddFrameLoop(this, Count());
  Time::SetScale(0);
  EXPECT_THAT(CallsIn({5, 5}), ElementsAre(1, 1));
  UnsafeGlobalTimer::Remove(loop);
  Time::SetScale(1);
  // This call is the timeout's. The ten seconds at scale 0 didn't count towards it.
  EXPECT_THAT(CallsIn({5}), ElementsAre(1));
}

TEST_F(UnsafeGlobalTimerTest, RemovedOnesNeverFireAgain) {
  Action<> same = Count();
  UnsafeGlobalTimer::IDPtr id;
  int other = 0;
  // The first of the turn removes all the others, each in another way.
  UnsafeGlobalTimer::AddFrameLoop(&other, [&] {
    UnsafeGlobalTimer::Remove(id);
    UnsafeGlobalTimer::Remove(same);
    UnsafeGlobalTimer::RemoveAll(this);
    UnsafeGlobalTimer::RemoveAll(nullptr);
    ++other;
  });
  // The callback above holds id by reference, so it sees the value assigned here by the time the
  // first frame runs.
  id = UnsafeGlobalTimer::AddFrameLoop(nullptr, Count());
  UnsafeGlobalTimer::AddFrameLoop(nullptr, same);
  UnsafeGlobalTimer::AddInterval(nullptr, same, 0);
  UnsafeGlobalTimer::AddFrameLoop(this, Count());
  UnsafeGlobalTimer::AddFrameLoop(nullptr, Count());  // nobody's: stays
  // The one call a frame is that of the last loop: RemoveAll(nullptr) doesn't take timers without
  // an owner.
  EXPECT_THAT(CallsIn({1, 1}), ElementsAre(1, 1));
  EXPECT_EQ(other, 2);
}

TEST_F(UnsafeGlobalTimerTest, AnOwnerThatEndsWithItsTimerMayRemoveOthers) {
  struct Panel {
    ~Panel() { UnsafeGlobalTimer::RemoveAll(this); }
  };
  auto panel = std::make_shared<Panel>();
  UnsafeGlobalTimer::AddTimeout(nullptr, [panel] {}, 0);
  UnsafeGlobalTimer::AddFrameLoop(panel.get(), Count());
  UnsafeGlobalTimer::AddFrameLoop(nullptr, Count());
  // Now the timeout's callback holds the last reference, so the panel is destroyed when that timer
  // is dropped, and its destructor calls RemoveAll in the middle of the timers' work. Both loops
  // still run in the first frame, one in the second.
  panel = nullptr;
  EXPECT_THAT(CallsIn({1, 1}), ElementsAre(2, 1));
}

TEST_F(UnsafeGlobalTimerTest, RemovingMakesNoTimer) {
  UnsafeGlobalTimer::RemoveAll(this);
  UnsafeGlobalTimer::Remove(Count());
  EXPECT_FALSE(SceneObject::Find("UnsafeGlobalTimerScript(LazyMonoSingleton)"));
  UnsafeGlobalTimer::AddFrameLoop(this, Count());
  Ref<SceneObject> made = SceneObject::Find("UnsafeGlobalTimerScript(LazyMonoSingleton)");
  EXPECT_EQ(made->Parent()->Name(), "{Lumora.Corla}");
}

TEST_F(UnsafeGlobalTimerTest, AddedOnesTakePartAtOnceButDontHoldUpTheFrame) {
  ConsoleLines console;
  std::function<void()> again = [&] {
    ++calls;
    UnsafeGlobalTimer::AddTimeout(this, again, 0);
  };
  UnsafeGlobalTimer::AddTimeout(this, again, 0);
  // Each call adds a timeout that is due in the same frame, so the chain would never end. It is
  // cut off after 10'001 calls with one console line, and goes on in the next frame.
  EXPECT_THAT(CallsIn({1, 1}), ElementsAre(10'001, 10'001));
  EXPECT_EQ(console.Take().size(), 2);
}

TEST_F(UnsafeGlobalTimerTest, AnErrorKeepsNoOtherTimerFromItsCall) {
  ConsoleLines console;
  int failures = 0;
  auto fail = [&] {
    if (++failures < 3) throw InvalidOperationException("broken");
  };
  UnsafeGlobalTimer::AddTimeout(this, fail, 0);
  UnsafeGlobalTimer::AddFrameLoop(this, Count());
  EXPECT_THAT(CallsIn({1, 1, 1, 1}), ElementsAre(1, 1, 1, 1));
  // A timeout that throws is kept and tried again: it fails in frames one and two, succeeds in the
  // third and is gone by the fourth.
  EXPECT_EQ(failures, 3);
  EXPECT_THAT(console.Take(), ElementsAre("Exception: broken", "Exception: broken"));
}

TEST_F(UnsafeGlobalTimerTest, PassesOverWhatGamesHaveLeft) {
  ConsoleLines console;
  struct Left : Action<>::Target {
    void Call() override { throw ObjectDisposedException("The domain has gone."); }
    bool IsAlive() const override { return false; }
  };
  UnsafeGlobalTimer::AddFrameLoop(this, Action<>(std::make_shared<Left>()));
  UnsafeGlobalTimer::AddFrameLoop(this, Count());
  EXPECT_THAT(CallsIn({1, 1}), ElementsAre(1, 1));
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(UnsafeGlobalTimerTest, RefusesWhatCantBeTimed) {
  EXPECT_THAT([&] { UnsafeGlobalTimer::AddFrameLoop(this, nullptr); },
              ThrowsMessage<ArgumentException>(EndsWith("Parameter name: action")));
  EXPECT_THAT([&] { UnsafeGlobalTimer::AddTimeout(this, Count(), -1); },
              ThrowsMessage<ArgumentException>(EndsWith("Parameter name: timeout")));
  // NaN compares false with every number, so a plain test for less than zero wouldn't catch it.
  EXPECT_THAT([&] { UnsafeGlobalTimer::AddInterval(this, Count(), NAN); },
              ThrowsMessage<ArgumentException>(EndsWith("Parameter name: interval")));
}
