/*
 * Steps frames by hand and checks when TaskUtil waits resume their coroutines: at which point of a
 * frame, after how much game time, on which thread, and what cancelling changes. Coroutines run as
 * soon as they are called, up to their first unfinished wait, and append names to the fixture's
 * log. DoneIn() steps one frame and empties that log, so an expectation built on it covers exactly
 * one frame. Time scale, the driver object and the background jobs are shared by the process and
 * outlast a single test.
 */
#include "host/services/task_util/task_util.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "host/base/jobs/background_jobs.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;
using testing::IsEmpty;

struct TaskUtilTest : testing::Test {
  // The scale is global: a test that stopped while it was 0 would freeze the delays of the tests
  // after it.
  ~TaskUtilTest() override { Time::SetScale(1); }

  /// Notes the name when the wait is over.
  template <class Wait>
  Task<> Note(std::string name, Wait wait) {
    try {
      co_await wait;
    } catch (const OperationCanceledException&) {
      name += " cancelled";
    }
    // Stands behind the try block so that a cancelled wait is noted as well, with its suffix.
    log.push_back(name);
  }
  std::vector<std::string> DoneIn(float seconds) {
    Frame::Step(seconds);
    return std::exchange(log, {});
  }
  std::vector<std::string> log;
};

namespace {

// Components are made by the engine and get no constructor arguments, so they reach the log
// through this pointer. Set it before a frame runs with a Probe in it.
std::vector<std::string>* probed;

/// Shows where the callbacks of other components stand.
template <int32_t Order>
struct Probe : Component {
  void OnUpdate() override { probed->push_back("update"); }
  void OnLateUpdate() override { probed->push_back("late update"); }
  int32_t ExecutionOrder() const override { return Order; }
};

}  // namespace

TEST_F(TaskUtilTest, PhasesComeInTheirOrder) {
  // The type of each member picks the overload: the same function name gives the plain wait in one
  // column and the one with a token in the other.
  static const struct {
    const char* name;
    SimpleTaskPtr (*wait)();
    Task<> (*cancellable)(CancelToken);
  } phases[] = {
      {"PreUpdate", TaskUtil::PreUpdate, TaskUtil::PreUpdate},
      {"Update", TaskUtil::Update, TaskUtil::Update},
      {"PostUpdate", TaskUtil::PostUpdate, TaskUtil::PostUpdate},
      {"CoroutineStage", TaskUtil::CoroutineStage, TaskUtil::CoroutineStage},
      {"PreLateUpdate", TaskUtil::PreLateUpdate, TaskUtil::PreLateUpdate},
      {"LateUpdate", TaskUtil::LateUpdate, TaskUtil::LateUpdate},
      {"PostLateUpdate", TaskUtil::PostLateUpdate, TaskUtil::PostLateUpdate},
      {"EndOfFrame", TaskUtil::EndOfFrame, TaskUtil::EndOfFrame},
      {"EndOfFrame", TaskUtil::EndOfFrame, TaskUtil::EndOfFrame},  // has just passed: the next frame's
  };
  auto walk = [](std::vector<std::string>& names, bool cancellable) -> Task<> {
    // Starts the walk at the end of a frame, so that PreUpdate of the next frame is the first
    // phase it meets.
    co_await TaskUtil::EndOfFrame();
    for (const auto& phase : phases) {
      if (cancellable) co_await phase.cancellable({});
      else co_await phase.wait();
      names.push_back(phase.name);
    }
  };

  probed = &log;
  Ref<SceneObject> object = SceneObject::Create("probes");
  // These orders show how far out the phases lie: PreUpdate comes even before a callback of order
  // -32767, and PostUpdate even after one of order 32766. Update falls between the two.
  object->AddComponent<Probe<-32767>>();
  object->AddComponent<Probe<32766>>();
  for (bool cancellable : {false, true}) {
    Forget(walk(log, cancellable));
    // This frame only brings the walk to its starting point; the probes' notes from it are thrown
    // away.
    DoneIn(0);
    EXPECT_THAT(DoneIn(0),
                ElementsAre("PreUpdate", "update", "Update", "update", "PostUpdate", "CoroutineStage", "PreLateUpdate",
                            "late update", "LateUpdate", "late update", "PostLateUpdate", "EndOfFrame"));
    // The second EndOfFrame entry was awaited when that moment had just passed, so it takes one
    // more whole frame.
    EXPECT_THAT(DoneIn(0), ElementsAre("update", "update", "late update", "late update", "EndOfFrame"));
  }
  Destroy(object);
  // Lets the removal take effect while the log still exists; a probe left behind would write
  // through a dangling pointer.
  Frame::Step(0);
}

TEST_F(TaskUtilTest, DelayCountsGameTimeAtUpdate) {
  Forget(Note("one second", TaskUtil::Delay(1)));
  Forget(Note("none", TaskUtil::Delay(0)));
  Forget(Note("negative", TaskUtil::Delay(-1, CancelToken())));
  EXPECT_THAT(log, IsEmpty());
  Time::SetScale(0);
  // Even a delay of zero or less waits for the next frame, but it needs no game time, so a scale
  // of 0 doesn't hold it up.
  EXPECT_THAT(DoneIn(9), ElementsAre("none", "negative"));
  EXPECT_THAT(DoneIn(9), IsEmpty());
  Time::SetScale(1);
  // The 18 seconds at scale 0 count for nothing. Three steps of 0.4 give 0.4, 0.8 and 1.2, and
  // only the third gets past 1.
  EXPECT_THAT(DoneIn(0.4f), IsEmpty());
  EXPECT_THAT(DoneIn(0.4f), IsEmpty());
  EXPECT_THAT(DoneIn(0.4f), ElementsAre("one second"));
}

TEST_F(TaskUtilTest, CancellationIsNoticedAtThePhase) {
  CancelSource source;
  Forget(Note("late", TaskUtil::LateUpdate(source.Token())));
  Forget(Note("delay", TaskUtil::Delay(100, source.Token())));
  source.Cancel();
  EXPECT_THAT(log, IsEmpty());
  // Cancel() itself resumes nobody. The delay looks at its token at Update and so comes before the
  // LateUpdate wait, though it was started after it.
  EXPECT_THAT(DoneIn(0), ElementsAre("delay cancelled", "late cancelled"));
}

TEST_F(TaskUtilTest, FinishedWaitGoesStraightOn) {
  SimpleTaskPtr wait = TaskUtil::Update();
  int completed = 0;
  Action<> listener = [&] { ++completed; };
  wait->Complete() += listener;
  wait->Complete() += listener;
  // Removing a listener takes away one of its two entries, so it is called once.
  wait->Complete() -= listener;
  while (!wait->IsDone()) Frame::Step(0);
  EXPECT_EQ(completed, 1);

  // Awaiting a finished wait doesn't suspend: the coroutine runs to its end within the call, and
  // the await yields the wait itself.
  auto again = [](SimpleTaskPtr awaited) -> Task<SimpleTaskPtr> { co_return co_await awaited; };
  Task<SimpleTaskPtr> task = again(wait);
  ASSERT_TRUE(task.IsCompleted());
  EXPECT_EQ(task.Result(), wait);
}

TEST_F(TaskUtilTest, EveryThreadComesBackToTheMainOne) {
  // Static, so that comeHome needs no captures: its coroutines may outlive the lambda object, and
  // captures would go with it.
  static std::atomic<int> atHome = 0, lost = 0;
  auto comeHome = []() -> Task<> {
    co_await TaskUtil::Update();
    ++(MainThread::IsCurrent() ? atHome : lost);
  };
  const std::jthread other([=] {
    for (int i = 0; i < 300; ++i) Forget(comeHome());
  });
  while (atHome + lost < 300) Frame::Step(0);
  EXPECT_EQ(lost, 0);
}

TEST_F(TaskUtilTest, WaitsOutliveTheirDriver) {
  Forget(Note("first", TaskUtil::PostLateUpdate()));
  Destroy(SceneObject::Find("{TaskUtilMan}"));
  // With the driver gone nothing resumes the first wait, but it isn't forgotten: the next request
  // gets things going again, and both finish in the order they were made.
  EXPECT_THAT(DoneIn(0), IsEmpty());
  Forget(Note("second", TaskUtil::PostLateUpdate()));
  EXPECT_THAT(DoneIn(0), ElementsAre("first", "second"));
}

/// Whoever comes first gets the earlier callback, so the waits are there before the jobs.
TEST_F(TaskUtilTest, WorkAtTheEarliestPhaseCountsForTheFrameBudget) {
  using Lumora::Corla::BackgroundJobs;
  TaskUtil::PreUpdate();
  Frame::Step(0);
  BackgroundJobs::Initialize(50);
  auto busy = []() -> Task<> {
    co_await TaskUtil::PreUpdate();
    // At 50 frames a second a frame has 20 ms, so these 25 ms alone use up more than the whole
    // budget.
    std::this_thread::sleep_for(std::chrono::milliseconds(25));
  };
  Task<> work = busy();
  auto waiter = BackgroundJobs::Wait();
  BackgroundJobs::UpdateTargetFPS(-1);
  Frame::Step(0);  // the wait becomes active
  BackgroundJobs::UpdateTargetFPS(50);
  Frame::Step(0);
  EXPECT_TRUE(work.IsCompleted());
  EXPECT_FALSE(waiter->Task().IsCompleted());
  // Now a frame has 1000 ms, and the job that was held back gets its turn.
  BackgroundJobs::UpdateTargetFPS(1);
  Frame::Step(0);
  EXPECT_TRUE(waiter->Task().IsCompleted());
}
