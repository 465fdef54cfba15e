/*
 * Steps frames by hand and checks which background waits end in which frame. Job awaits a waiter
 * and notes its name in `done`; DoneInAFrame steps one frame and empties the list. The target FPS
 * sets the time a frame may take before further waits are put off. It outlasts a test, so each
 * test sets it before it waits.
 */
#include "host/base/jobs/background_jobs.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "host/base/global/global_object.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// With this target the budget doesn't run out.
constexpr int32_t kNoLimit = 0;
// With this target no wait ends by budget, which leaves timeout, cancellation or the holder.
constexpr int32_t kNoTimeAtAll = -1;

// Spends 25 ms of each frame, more than the 20 ms that 50 FPS allow.
struct Busy : Component {
  void OnUpdate() override { std::this_thread::sleep_for(25ms); }
};

}  // namespace

struct BackgroundJobsTest : testing::Test {
  static void SetUpTestSuite() { BackgroundJobs::Initialize(60); }

  /// Waits, then does `work` and notes the name; or notes the error.
  Task<> Job(std::string name, std::shared_ptr<IBackgroundJobWaiter> waiter, Action<> work = nullptr) {
    try {
      co_await waiter->Task();
      if (work) work();
    } catch (const OperationCanceledException&) {
      name += " cancelled";
    }
    done.push_back(name);
  }
  std::vector<std::string> DoneInAFrame() {
    Frame::Step(0);
    return std::exchange(done, {});
  }
  std::vector<std::string> done;
};

TEST_F(BackgroundJobsTest, BudgetCountsTheFrameAndTheResumedCode) {
  BackgroundJobs::UpdateTargetFPS(50);
  Ref<Busy> busy = GlobalObject::Ins()->AddComponent<Busy>();
  Forget(Job("a", BackgroundJobs::Wait()));
  Forget(Job("b", BackgroundJobs::Wait()));
  // The 1 is a priority: this wait was added last but ends first. Its work then uses up the 250 ms
  // of a frame at 4 FPS, so "a" and "b" are left for the next one.
  Forget(Job("first", BackgroundJobs::Wait(0, 1), [] { std::this_thread::sleep_for(250ms); }));
  EXPECT_THAT(DoneInAFrame(), IsEmpty());

  Destroy(Ref<Component>(busy));
  BackgroundJobs::UpdateTargetFPS(4);
  EXPECT_THAT(DoneInAFrame(), ElementsAre("first"));
  EXPECT_THAT(DoneInAFrame(), ElementsAre("a", "b"));
}

TEST_F(BackgroundJobsTest, TimeoutBeatsTheBudget) {
  BackgroundJobs::UpdateTargetFPS(kNoTimeAtAll);
  Forget(Job("patient", BackgroundJobs::Wait()));
  Forget(Job("urgent", BackgroundJobs::Wait(0.001f)));
  // Longer than the timeout of 0.001 seconds, so "urgent" is due although there is no budget.
  std::this_thread::sleep_for(2ms);
  EXPECT_THAT(DoneInAFrame(), ElementsAre("urgent"));
  EXPECT_THAT(DoneInAFrame(), IsEmpty());
  BackgroundJobs::UpdateTargetFPS(kNoLimit);
  EXPECT_THAT(DoneInAFrame(), ElementsAre("patient"));
}

TEST_F(BackgroundJobsTest, CancelledWaitFailsAtTheEndOfTheFrame) {
  BackgroundJobs::UpdateTargetFPS(kNoTimeAtAll);
  CancelSource source;
  Forget(Job("a", BackgroundJobs::Wait(0, 0, source.Token())));
  source.Cancel();
  // Cancelling doesn't resume the job at once; that happens within the next frame.
  EXPECT_THAT(done, IsEmpty());
  EXPECT_THAT(DoneInAFrame(), ElementsAre("a cancelled"));
}

TEST_F(BackgroundJobsTest, HolderMayFinishTheWait) {
  BackgroundJobs::UpdateTargetFPS(kNoLimit);
  auto waiter = BackgroundJobs::Wait();
  Forget(Job("a", waiter));
  // The refused null leaves the wait open, so it can still be completed below.
  EXPECT_THROW(waiter->SetFailed(nullptr), ArgumentNullException);
  waiter->SetComplete();
  // SetComplete resumes the job before it returns, without a frame.
  EXPECT_THAT(done, ElementsAre("a"));
  waiter->SetFailed(InvalidOperationException().Share());
  // The one "a" is still that from SetComplete: neither the late failure nor the frame resumes the
  // job again.
  EXPECT_THAT(DoneInAFrame(), ElementsAre("a"));
  EXPECT_EQ(waiter->Task().Status(), TaskStatus::Succeeded);
}

TEST_F(BackgroundJobsTest, WaitsOfResumedCodeGetTheirTurnInTheSameFrame) {
  BackgroundJobs::UpdateTargetFPS(kNoLimit);
  Forget(Job("outer", BackgroundJobs::Wait(), [this] { Forget(Job("inner", BackgroundJobs::Wait())); }));
  EXPECT_THAT(DoneInAFrame(), ElementsAre("outer", "inner"));
}

TEST_F(BackgroundJobsTest, WaitingForEverDoesntHoldUpTheFrame) {
  BackgroundJobs::UpdateTargetFPS(kNoLimit);
  ConsoleLines console;
  int turns = 0;
  auto work = [](int& turn) -> Task<> {
    while (turn < 15'000) {
      co_await BackgroundJobs::Wait()->Task();
      ++turn;
    }
  };
  Forget(work(turns));
  Frame::Step(0);
  // A frame stops after 10,001 resumptions and logs one line. The other 4,999 follow in the next
  // frame.
  EXPECT_EQ(turns, 10'001);
  EXPECT_EQ(console.Take().size(), 1);
  Frame::Step(0);
  EXPECT_EQ(turns, 15'000);
}

TEST_F(BackgroundJobsTest, IdsCountUp) {
  BackgroundJobs::UpdateTargetFPS(kNoLimit);
  auto a = BackgroundJobs::Wait(), b = BackgroundJobs::Wait();
  EXPECT_EQ(std::stoll(b->Id().String()), std::stoll(a->Id().String()) + 1);
  // Ends both waits, so that they don't reach into another test.
  Frame::Step(0);
}
