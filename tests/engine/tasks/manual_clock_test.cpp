/*
 * Checks a clock that moves only when told to. While a `ManualClock` exists, `Advance` moves the
 * date, the seconds and the timers begun under it together, and `RunPosted` then delivers what
 * fell due. When it is gone, real time goes on.
 */
#include "engine/tasks/manual_clock.h"

#include <gtest/gtest.h>

#include "engine/core/clock.h"
#include "engine/tasks/cancellation.h"
#include "support/turns.h"

namespace Engine {
namespace {

TEST(ManualClock, MovesAllTimesTogether) {
  ManualClock clock(DateTime(2024, 2, 28, 23, 59, 0));
  const double start = Clock::Seconds();
  const Task<> delay = Delay(60);
  const Task<> longDelay = Delay(60 * 24 * 3600);
  CancelSource source;
  source.CancelAfter(60);

  // Just short of the minute, so nothing may be due yet.
  clock.Advance(59.9);
  MainThread::RunPosted();
  EXPECT_FALSE(delay.IsCompleted());
  EXPECT_FALSE(source.IsCancellationRequested());

  clock.Advance(0.1);
  MainThread::RunPosted();
  EXPECT_TRUE(delay.IsCompleted());
  EXPECT_TRUE(source.IsCancellationRequested());
  // One minute after 23:59 on 28 February is the 29th, since 2024 is a leap year.
  EXPECT_EQ(DateTime::Now(), DateTime(2024, 2, 29));
  EXPECT_NEAR(Clock::Seconds() - start, 60, 1e-6);

  // The long delay began together with the others, so the minute that has already passed is taken
  // off.
  clock.Advance(60 * 24 * 3600 - 60);
  MainThread::RunPosted();
  EXPECT_TRUE(longDelay.IsCompleted());
}

TEST(ManualClock, LeavesTimersThatWereStartedBeforeItRunningAfterIt) {
  const Task<> shortDelay = Delay(0.01);
  const Task<> longDelay = Delay(3600);
  double before;
  {
    ManualClock clock;
    before = Clock::Seconds();
    clock.Advance(3000);
  }
  EXPECT_TRUE(RunUntil([&] { return shortDelay.IsCompleted(); }));
  EXPECT_FALSE(longDelay.IsCompleted());
  // The seconds don't fall back when the manual clock ends; what it added stays, so time never
  // runs backwards for callers.
  EXPECT_GE(Clock::Seconds(), before + 3000);
  // New timers must work in spite of that jump.
  const Task<> next = Delay(0.001);
  EXPECT_TRUE(RunUntil([&] { return next.IsCompleted(); }));
}

}  // namespace
}  // namespace Engine
