/*
 * Checks how code waits for an IYieldableAndAwaitable: by co_await, by a callback on a
 * GeneralAwaiter or one tied to an owner, and by a yield in a routine. Job plays the awaited
 * object and is finished by hand; Finish sets done and raises complete, which moves the waiting
 * code on. On the main thread that happens within Finish. When another thread finishes the job,
 * the continuation waits until the main thread calls MainThread::RunPosted.
 */
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/cancellation.h"
#include "host/services/await_extensions.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Pivra;
using namespace Lumora::Corla;

namespace {

struct Job : IYieldableAndAwaitable {
  void AddComplete(Action<> callback) override {
    // Finishes before the callback is stored, as another thread could between a check of IsDone
    // and the subscription. The callback misses this call of complete, so an awaiter has to look
    // at IsDone again after subscribing.
    if (finishesWhileSubscribing) Finish();
    complete += std::move(callback);
  }
  void RemoveComplete(const Action<>& callback) override { complete -= callback; }
  bool IsDone() const override { return done; }
  void Finish() {
    // Set before the callbacks run, so that code they resume finds the job done.
    done = true;
    complete();
  }
  // Atomic because some tests call Finish on another thread.
  std::atomic<bool> done{false};
  Event<> complete;
  bool finishesWhileSubscribing = false;
};

struct Answer : Job, IYieldableAndAwaitableResult {
  Value GetResult() const override { return 42; }
};
struct Upload : Job, IYieldableAndAwaitableVoidResult {
  void GetResult() const override { throw InvalidOperationException("refused"); }
};

/// What awaiting it gave, and where it went on.
struct Outcome {
  Value result;
  bool onMain = false;
};
// The parameter is a plain Job, so the result interface of an Answer or Upload has to be found at
// run time. Taken by value, the pointer keeps the job alive while the coroutine is suspended.
Task<Outcome> Await(std::shared_ptr<Job> job) {
  Value result = co_await job;
  co_return Outcome{result, MainThread::IsCurrent()};
}

}  // namespace

// Stands outside the unnamed namespace, as a specialization has to be in a namespace that encloses
// its template.
template <>
const TypeInfo Described<Job>::info{.fullName = "Test.Job", .kind = TypeKind::Class, .native = &typeid(Job)};

TEST(Awaitable, FinishedResultGoesStraightOn) {
  auto answer = std::make_shared<Answer>();
  answer->done = true;
  Task<Outcome> outcome = Await(answer);
  ASSERT_TRUE(outcome.IsCompleted());
  EXPECT_EQ(outcome.Result().result, Value(42));
  // A job that is done isn't subscribed to in the first place.
  EXPECT_FALSE(answer->complete);
}

TEST(Awaitable, GivesNothingWithoutAResult) {
  auto job = std::make_shared<Job>();
  Task<Outcome> outcome = Await(job);
  EXPECT_FALSE(outcome.IsCompleted());
  job->Finish();
  ASSERT_TRUE(outcome.IsCompleted());
  EXPECT_TRUE(outcome.Result().result.IsNone());
}

TEST(Awaitable, ThrowsTheErrorOfItsResult) {
  auto upload = std::make_shared<Upload>();
  upload->done = true;
  // The error of GetResult ends up in the task and doesn't leave the call of Await.
  EXPECT_EQ(Await(upload).Error()->Message(), "refused");
}

TEST(Awaitable, CompletionWhileSubscribingIsntLost) {
  auto job = std::make_shared<Job>();
  job->finishesWhileSubscribing = true;
  EXPECT_TRUE(Await(job).IsCompleted());

  job = std::make_shared<Job>();
  job->finishesWhileSubscribing = true;
  int calls = 0;
  GeneralAwaiter(job).OnCompleted([&] { ++calls; });
  // The callback has run by now, because the job finished while subscribing. Raising complete once
  // more mustn't run it a second time.
  job->complete();
  EXPECT_EQ(calls, 1);
}

TEST(Awaitable, MainThreadGoesOnWhereItWaited) {
  auto job = std::make_shared<Job>();
  Task<Outcome> outcome = Await(job);
  // After the join Finish has returned, so the next check shows that the continuation was posted
  // and not merely late.
  std::thread([job] { job->Finish(); }).join();
  EXPECT_FALSE(outcome.IsCompleted());
  MainThread::RunPosted();
  ASSERT_TRUE(outcome.IsCompleted());
  EXPECT_TRUE(outcome.Result().onMain);
}

TEST(Awaitable, HotCodeOfTheMainThreadGoesOnThere) {
  auto job = std::make_shared<Job>();
  bool wentOn = false, onMain = false;
  GeneralAwaiter(job).OnCompleted([&] {
    wentOn = true;
    onMain = MainThread::IsCurrent();
  });
  std::thread([job] { job->Finish(); }).join();
  EXPECT_FALSE(wentOn);
  MainThread::RunPosted();
  EXPECT_TRUE(onMain);
}

TEST(Awaitable, GamesThatEndWhileTheyWaitDontDisturbOthers) {
  // Acts as a callback into a game that is gone: IsAlive says so, and a call throws.
  struct Left : Action<>::Target {
    void Call() override { throw ObjectDisposedException("The domain has gone."); }
    bool IsAlive() const override { return false; }
  };
  const Action<> left(std::make_shared<Left>());
  ConsoleLines console;
  auto job = std::make_shared<Job>();
  // Both callbacks come before the coroutine in the job's event, so an error that got through
  // would keep it from going on.
  GeneralAwaiter(job).OnCompleted(left);
  GeneralAwaiter(job).AddCallback(left);
  Task<Outcome> outcome = Await(job);
  job->Finish();
  EXPECT_TRUE(outcome.IsCompleted());

  auto other = std::make_shared<Job>();
  GeneralAwaiter(other).OnCompleted(left);
  std::thread([other] { other->Finish(); }).join();
  MainThread::RunPosted();
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST(Awaitable, NothingToWaitForIsAnError) {
  // The coroutine keeps its error in the task until Wait, while the two calls below throw at once.
  EXPECT_THROW(Await(nullptr).Wait(), NullReferenceException);
  EXPECT_THROW(Yield(nullptr), NullReferenceException);
  EXPECT_THROW(AsyncOperationExtensions::GetAwaiter(nullptr), NullReferenceException);
}

TEST(Awaitable, CompletionCallbackEndsWithItsOwner) {
  auto panel = std::make_shared<SimpleDestroyable>(), closed = std::make_shared<SimpleDestroyable>();
  auto job = std::make_shared<Job>();
  std::vector<std::string> calls;
  auto note = [&](std::string name) {
    // A "?" after the name would tell that the callback got something other than the job.
    return [&calls, name, job](const std::shared_ptr<Job>& done) { calls.push_back(name + (done == job ? "" : "?")); };
  };
  AddCompleteCallback(job, panel, note("panel"));
  AddCompleteCallback(job, closed, note("closed"));
  closed->Dispose();
  job->Finish();
  // The job is done already, so this callback runs at once. The one of closed is dropped, as its
  // owner was disposed before the job finished.
  AddCompleteCallback(job, panel, note("late"));
  EXPECT_THAT(calls, testing::ElementsAre("panel", "late"));
}

TEST(Awaitable, RoutinesWaitForResultsAndTasks) {
  struct Host : Component {};
  Ref<SceneObject> object = SceneObject::Create("routines");
  auto job = std::make_shared<Job>();
  TaskSource<> source;
  std::vector<std::string> steps;
  // The coroutine gets what it needs as parameters, which are kept in its frame, whereas captures
  // would live in the lambda object. log is a reference, so steps has to outlive the routine.
  auto routine = [](std::shared_ptr<Job> awaited, Task<> task, std::vector<std::string>& log) -> Routine {
    co_yield Yield(awaited);
    log.push_back("result");
    co_yield RoutinePtr(std::make_shared<TaskYielder>(nullptr));
    log.push_back("no task");
    co_yield RoutinePtr(std::make_shared<TaskYielder>(task));
    log.push_back("task");
  };
  object->AddComponent<Host>()->StartRoutine(routine(job, source.Get(), steps));
  Frame::Step(0);
  EXPECT_THAT(steps, testing::IsEmpty());
  job->Finish();
  Frame::Step(0);
  // One frame passes two yields, since a yielder without a task has nothing to wait for.
  EXPECT_THAT(steps, testing::ElementsAre("result", "no task"));
  // A cancelled task counts as finished: the routine goes on and doesn't see the error.
  source.SetError(OperationCanceledException().Share());
  Frame::Step(0);
  EXPECT_THAT(steps, testing::ElementsAre("result", "no task", "task"));
  Destroy(object);
  Frame::Step(0);
}
