/*
 * Checks when and on which thread a coroutine goes on after `co_await`, how errors and
 * cancellation travel, and how tasks join. A `TaskSource` ends its task by hand, which lets a test
 * choose the moment and the thread. What finishes on the main thread resumes its waiters inside
 * that call; what finishes elsewhere is posted and needs `RunPosted` or `RunUntil`. The last cases
 * cover worker jobs and `AsyncOperation`.
 */
#include "engine/tasks/task.h"

#include <thread>

#include <gmock/gmock.h>

#include "engine/core/guarded.h"
#include "engine/tasks/async_operation.h"
#include "engine/tasks/cancellation.h"
#include "engine/tasks/workers.h"
#include "support/console_lines.h"
#include "support/turns.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

// The name and the task are taken by value and live in the coroutine's frame; the log is a
// reference and must outlive it.
Task<int> LogAndWait(Log& log, std::string name, Task<int> task) {
  log.push_back(name + " begins");
  int result = co_await task;
  log.push_back(name + " has " + std::to_string(result));
  co_return result;
}

TEST(Task, RunsAtOnceAndGoesOnInsideTheCompletingCall) {
  Log log;
  TaskSource<int> source;
  auto a = LogAndWait(log, "A", source.Get());
  auto b = LogAndWait(log, "B", source.Get());
  log.push_back("set");
  // Both waiters go on before this returns, in the order in which they began to wait. C comes
  // later, finds the task finished and doesn't suspend at all.
  EXPECT_TRUE(source.SetResult(7));
  log.push_back("after");
  auto c = LogAndWait(log, "C", source.Get());
  EXPECT_THAT(log, ElementsAre("A begins", "B begins", "set", "A has 7", "B has 7", "after", "C begins", "C has 7"));
  // A task ends once. The second result is refused and the 7 stays, so the sum is 3 * 7 = 21.
  EXPECT_FALSE(source.SetResult(8));
  EXPECT_EQ(a.Result() + b.Result() + c.Result(), 21);
}

TEST(Task, WhatFinishesElsewhereGoesOnInTheNextTurn) {
  std::thread::id resumed;
  bool done = false;
  auto wait = [&](Task<> task) -> Task<> {
    co_await task;
    resumed = std::this_thread::get_id();
    done = true;
  };
  TaskSource<> source;
  auto waiting = wait(source.Get());
  std::thread([&] { source.SetResult(); }).join();
  // The other thread has finished, but it only posted the waiter. `done` and `resumed` are touched
  // on this thread alone and need no lock.
  EXPECT_FALSE(done);
  EXPECT_EQ(MainThread::RunPosted(), 1u);
  EXPECT_TRUE(done);
  EXPECT_EQ(resumed, std::this_thread::get_id());
  EXPECT_EQ(waiting.Status(), TaskStatus::Succeeded);
}

// The waiter goes on, and its frame may be gone, while the awaiting thread is still on its way out of `co_await`.
TEST(Task, AWaiterMayGoOnElsewhereWhileItIsStillSuspending) {
  constexpr int kRounds = 2000;
  std::atomic<int> sum{0};
  // `OnAnyThread` lets the waiter go on in the finisher's thread, right inside `SetResult`. The
  // lambda itself must outlive its coroutines, because they reach `sum` through its capture.
  auto add = [&sum](Task<int> task) -> Task<> { sum += co_await task.OnAnyThread(); };
  // A slot for one source: the main thread fills it only when it is empty, and the finisher takes
  // the source out and owns it from then on.
  std::atomic<const TaskSource<int>*> next{nullptr};
  std::thread finisher([&] {
    for (int i = 0; i < kRounds; ++i) {
      const TaskSource<int>* source;
      while (!(source = next.exchange(nullptr))) std::this_thread::yield();
      source->SetResult(1);
      // The source goes while its task may still be in use, so the task's state can't depend on
      // it.
      delete source;
    }
  });
  for (int i = 0; i < kRounds; ++i) {
    auto* source = new TaskSource<int>();
    // Taken before the source is handed over, since the finisher may delete it right after that.
    Task<int> task = source->Get();
    while (next.load()) std::this_thread::yield();
    next = source;
    Forget(add(std::move(task)));
  }
  // Afterwards no waiter is left: each went on either in the finisher or at once in this thread,
  // so `sum` is complete without a turn.
  finisher.join();
  EXPECT_EQ(sum, kRounds);
}

TEST(Task, CarriesItsErrorUnchanged) {
  auto fail = []() -> Task<int> {
    throw ArgumentNullException("section");
    // Never reached, but it makes the lambda a coroutine. Without it the exception would leave the
    // call itself instead of being kept in the task.
    co_return 0;
  };
  auto pass = [](Task<int> task) -> Task<> { co_await task; };
  auto failed = pass(fail());
  EXPECT_EQ(failed.Status(), TaskStatus::Failed);
  try {
    failed.Wait();
    FAIL();
  } catch (const ArgumentNullException& error) {
    EXPECT_EQ(error.ParamName(), "section");
  }
  // A cancellation passes through the waiting task as `Cancelled`, not as `Failed`.
  EXPECT_EQ(pass(Task<int>::Failed(OperationCanceledException().Share())).Status(), TaskStatus::Cancelled);
  // Awaiting a null task throws inside the coroutine, so the error shows up only at `Wait`.
  EXPECT_THROW(pass(nullptr).Wait(), NullReferenceException);
}

TEST(Task, AllEndWithTheFirstErrorOfTheList) {
  TaskSource<> first, second, third;
  auto all = WhenAll({first.Get(), second.Get(), third.Get()});
  third.SetError(FormatException("third").Share());
  second.SetError(InvalidOperationException("second").Share());
  // Two errors are known, but the joined task waits for all three. It then reports "second", which
  // stands before "third" in the list although it came later.
  EXPECT_FALSE(all.IsCompleted());
  first.SetResult();
  ASSERT_TRUE(all.Error());
  EXPECT_EQ(all.Error()->Message(), "second");
}

TEST(Task, AnyEndsWithTheFirstThatEnds) {
  TaskSource<> first, second;
  auto any = WhenAny({first.Get(), second.Get()});
  EXPECT_FALSE(any.IsCompleted());
  second.SetError(FormatException("second").Share());
  // The result is the index of the task that ended. Its error isn't passed on, so `Result` doesn't
  // throw.
  EXPECT_EQ(any.Result(), 1u);
  EXPECT_THROW((void)WhenAny({}), ArgumentException);
}

TEST(Task, AForgottenErrorIsReportedOnTheMainThread) {
  ConsoleLines console;
  std::vector<Text> reported;
  Action<ErrorPtr> listener = [&](const ErrorPtr& error) {
    EXPECT_TRUE(MainThread::IsCurrent());
    reported.push_back(error->Message());
  };
  UnhandledError() += listener;
  Forget(Task<>::Failed(FormatException("here").Share()));
  Forget(Workers::Run([] { throw FormatException("there"); }));
  // The worker's error reaches the listener only when the main thread takes its turns, which
  // `RunUntil` does.
  EXPECT_TRUE(RunUntil([&] { return reported.size() == 2; }));
  EXPECT_THAT(reported, ElementsAre("here", "there"));
  EXPECT_THAT(console.Take(), ElementsAre("Exception: here", "Exception: there"));
  // The event outlives this test, and the listener refers to the local `reported`.
  UnhandledError() -= listener;
}

TEST(Task, AFailingContinuationLeavesTheOthersAlone) {
  ConsoleLines console;
  int ran = 0;
  TaskSource<> source;
  source.Get().Then([] { throw FormatException(); });
  source.Get().Then([&] { ++ran; });
  source.SetResult();
  // The source has finished, so this continuation runs at once. Its exception goes to the console
  // like the first, not to the caller, which makes two lines.
  source.Get().Then([] { throw FormatException(); });
  EXPECT_EQ(ran, 1);
  EXPECT_EQ(console.Take().size(), 2u);
}

TEST(Task, DelaysEndInALaterTurn) {
  auto delay = Delay(0);
  while (MainThread::RunPosted() == 0) {
    // As long as no post has run, the delay must be open, even one of zero seconds.
    EXPECT_FALSE(delay.IsCompleted());
    // Sleeps until something is posted instead of spinning.
    MainThread::WaitForPost(30);
  }
  EXPECT_TRUE(delay.IsCompleted());
  auto yield = Yield();
  EXPECT_FALSE(yield.IsCompleted());
  MainThread::RunPosted();
  EXPECT_TRUE(yield.IsCompleted());
}

TEST(Workers, ABlockedJobHoldsUpNoOther) {
  constexpr int kJobs = 16;
  std::atomic<int> arrived{0};
  std::vector<Task<>> jobs;
  // Each job blocks until all 16 have arrived, so a pool that kept some of them queued behind
  // blocked ones would never finish.
  for (int i = 0; i < kJobs; ++i) {
    jobs.push_back(Workers::Run([&] {
      if (++arrived == kJobs) arrived.notify_all();
      // `wait` returns at once if the count is no longer `seen`, so an arrival between reading and
      // waiting isn't lost.
      for (int seen; (seen = arrived) < kJobs;) arrived.wait(seen);
    }));
  }
  for (const Task<>& job : jobs) job.Wait();
  EXPECT_EQ(arrived, kJobs);
}

TEST(Workers, AJobThatIsCancelledBeforeItStartsNeverDoes) {
  CancelSource source;
  source.Cancel();
  bool ran = false;
  // The token has fired before the job is handed over, so the task ends as cancelled and `ran`
  // stays false.
  auto job = Workers::Run([&] { ran = true; }, source.Token());
  EXPECT_THROW(job.Wait(), OperationCanceledException);
  EXPECT_EQ(job.Status(), TaskStatus::Cancelled);
  EXPECT_FALSE(ran);
}

TEST(AsyncOperation, TellsItsEndOnceAlsoWhenAskedLate) {
  TaskSource<> work;
  AsyncOperation operation(work.Get());
  int early = 0, late = 0;
  operation.OnCompleted([&] { ++early; });
  std::thread([&] { work.SetResult(); }).join();
  EXPECT_TRUE(operation.IsDone());
  // The work ended on another thread, so the callback is posted and waits for this thread's next
  // turn.
  EXPECT_EQ(early, 0);
  // The operation is done by now, so this callback runs inside the call, even ahead of the earlier
  // one.
  operation.OnCompleted([&] { ++late; });
  EXPECT_EQ(late, 1);
  MainThread::RunPosted();
  EXPECT_EQ(early, 1);
}

}  // namespace
}  // namespace Engine
