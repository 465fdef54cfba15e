/*
 * Checks which work the main thread does while it idles between frames and which waits for
 * `RunPosted`. Work is either posted, as plain or prompt, or comes from coroutines that await a
 * task. One log records the order, and a worker thread finishes one task to show that waiters
 * still go on here.
 */
#include "engine/tasks/main_thread.h"

#include <thread>

#include <gmock/gmock.h>

#include "engine/tasks/async_operation.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using std::chrono::steady_clock;
using testing::ElementsAre;

struct MainThreadTest : testing::Test {
  Action<> Say(const char* word) {
    return [this, word] { log.push_back(word); };
  }
  void IdleUntilSaid(size_t count) {
    // Each turn idles for at most 10 ms, so a missing word ends the wait after about 30 seconds
    // instead of hanging.
    for (int i = 0; i < 3000 && log.size() < count; ++i) MainThread::Idle(steady_clock::now() + 10ms);
  }

  std::vector<std::string> log;
};

TEST_F(MainThreadTest, BetweenFramesOnlyPromptWorkGoesOn) {
  TaskSource<> work;
  auto sayAfter = [&](Task<> task, const char* word) -> Task<> {
    co_await task;
    log.push_back(MainThread::IsCurrent() ? word : "elsewhere");
  };
  MainThread::Post(Say("post"));
  Forget(sayAfter(Yield(), "yield"));
  Forget(sayAfter(work.Get(), "waiter"));
  Forget(sayAfter(AsyncOperation(work.Get()).Promptly(), "prompt waiter"));
  MainThread::PostPromptly(Say("prompt post"));
  // The operation has finished already, yet its waiter doesn't go on inside the call: it queues
  // behind the prompt post. That is why the log is still empty below.
  Forget(sayAfter(AsyncOperation(Task<>::Completed()).Promptly(), "late waiter"));
  EXPECT_TRUE(log.empty());
  // Started only now, so the prompt waiter comes last of the three. The plain waiter on the same
  // task stays back until `RunPosted`.
  std::jthread worker([&] { work.SetResult(); });
  IdleUntilSaid(3);
  EXPECT_THAT(std::exchange(log, {}), ElementsAre("prompt post", "late waiter", "prompt waiter"));
  MainThread::RunPosted();
  EXPECT_THAT(log, ElementsAre("post", "yield", "waiter"));
}

TEST_F(MainThreadTest, PromptWorkWithoutAnEndHoldsUpNoFrame) {
  bool goesOn = true;
  Action<> again = [&] {
    if (goesOn) MainThread::PostPromptly(again);
    else log.push_back("prompt");
  };
  again();
  // `again` keeps posting itself, so the queue never runs empty. `Idle` has to return at its
  // deadline all the same.
  MainThread::Idle(steady_clock::now() + 1ms);
  goesOn = false;
  MainThread::Post(Say("post"));
  // Also runs the prompt work that is left over, ahead of the plain post.
  MainThread::RunPosted();
  EXPECT_THAT(log, ElementsAre("prompt", "post"));
}

}  // namespace
}  // namespace Engine
