/*
 * Checks how a cancel source reaches its tokens, callbacks, linked sources and delays. `Cancel`
 * runs the callbacks inside the call, on the calling thread, and `CancelAfter` does so from a
 * timer. Holding a registration keeps its callback in place, and resetting it takes the callback
 * out. Several cases race two threads on purpose, or end objects while they are in use.
 */
#include "engine/tasks/cancellation.h"

#include <thread>

#include <gmock/gmock.h>

#include "support/turns.h"

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Cancellation, TheDefaultTokenNeverFires) {
  CancelToken none;
  EXPECT_FALSE(none.CanBeCanceled());
  EXPECT_FALSE(none.IsCancellationRequested());
  none.ThrowIfCancellationRequested();
  auto registration = none.Register([] { FAIL(); });

  // A null source accepts these calls and does nothing; its token equals the default one.
  CancelSource missing = nullptr;
  missing.Cancel();
  missing.CancelAfter(0);
  missing.Dispose();
  EXPECT_FALSE(missing.IsCancellationRequested());
  EXPECT_EQ(missing.Token(), none);
}

TEST(Cancellation, CallsBackOnceTheLatestFirst) {
  CancelSource source;
  std::vector<int> called;
  auto first = source.Token().Register([&] { called.push_back(1); });
  auto second = source.Token().Register([&] {
    called.push_back(2);
    throw FormatException("second");
  });
  auto third = source.Token().Register([&] { called.push_back(3); });
  auto fourth = source.Token().Register([&] { called.push_back(4); });
  third.Reset();
  // The exception from the second callback is held back until the first has run too, and only then
  // leaves `Cancel`.
  EXPECT_THROW(source.Cancel(), FormatException);
  source.Cancel();
  // Registering after the cancellation calls back at once, inside `Register`. The order is
  // therefore 4, 2, 1, then 5, with 3 taken out before.
  auto late = source.Token().Register([&] { called.push_back(5); });
  EXPECT_THAT(called, ElementsAre(4, 2, 1, 5));
  EXPECT_THROW(source.Token().ThrowIfCancellationRequested(), OperationCanceledException);
}

TEST(Cancellation, ACallbackMayEndItselfAndItsSource) {
  auto source = std::make_unique<CancelSource>();
  CancelToken::Registration registration;
  int called = 0;
  registration = source->Token().Register([&] {
    // `Reset` waits for a callback that runs on another thread, but here it is called from the
    // callback itself, where waiting would never end. The next line destroys the source while its
    // `Cancel` is still running.
    registration.Reset();
    source.reset();
    ++called;
  });
  source->Cancel();
  EXPECT_EQ(called, 1);
}

TEST(Cancellation, AnEndedRegistrationIsOverOnEveryThread) {
  for (int round = 0; round < 40; ++round) {
    CancelSource source;
    std::atomic<bool> begun{false};
    bool ended = false;  // not atomic: Reset alone must order it
    auto registration = source.Token().Register([&] {
      begun = true;
      // Keeps the callback busy for a while, so that `Reset` below meets it half done.
      for (int i = 0; i < 100; ++i) std::this_thread::yield();
      ended = true;
    });
    std::thread canceller([&] { source.Cancel(); });
    while (!begun) std::this_thread::yield();
    // Must return only after the callback has finished; otherwise `ended` could still be false,
    // and locals could be used after they are gone.
    registration.Reset();
    EXPECT_TRUE(ended);
    canceller.join();
  }
}

TEST(Cancellation, LinkedSourcesFollowTheirTokens) {
  CancelSource master, user;
  // The default token in the list can't fire and is simply passed over.
  auto child = CancelSource::Linked({master.Token(), CancelToken(), user.Token()});
  auto sibling = CancelSource::Linked({master.Token()});
  auto disposed = CancelSource::Linked({user.Token()});
  disposed.Dispose();
  child.Token().ThrowIfCancellationRequested();
  user.Cancel();
  // Cancelling goes from a token to the sources linked to it, never back up: `master` stays as it
  // was. A disposed link no longer follows.
  EXPECT_TRUE(child.IsCancellationRequested());
  EXPECT_FALSE(sibling.IsCancellationRequested());
  EXPECT_FALSE(master.IsCancellationRequested());
  EXPECT_FALSE(disposed.IsCancellationRequested());
  // Linking to a token that has already fired gives a source that is cancelled from the start.
  EXPECT_TRUE(CancelSource::Linked({user.Token()}).IsCancellationRequested());
}

TEST(Cancellation, FiresByTheClock) {
  CancelSource source;
  source.CancelAfter(1000);
  // A negative time takes the running timer back, and the later call sets a new one.
  source.CancelAfter(-1);
  EXPECT_FALSE(source.IsCancellationRequested());
  std::atomic<bool> elsewhere{false};
  auto registration = source.Token().Register([&] {
    elsewhere = !MainThread::IsCurrent();
    elsewhere.notify_all();
  });
  source.CancelAfter(0.001);
  // The main thread is blocked here, so the callback can only come from another one. The flag is
  // stored before it notifies, so a wake-up can't be missed.
  elsewhere.wait(false);
  EXPECT_TRUE(source.IsCancellationRequested());

  CancelSource now;
  // Zero seconds cancels inside the call, without a timer.
  now.CancelAfter(0);
  EXPECT_TRUE(now.IsCancellationRequested());
}

TEST(Cancellation, CutsADelayShort) {
  CancelSource source;
  auto delay = Delay(1000, source.Token());
  EXPECT_FALSE(delay.IsCompleted());
  // The delay ends as cancelled within this call, with no turn of the main thread. A token that
  // has already fired does the same for a new delay.
  source.Cancel();
  EXPECT_EQ(delay.Status(), TaskStatus::Cancelled);
  EXPECT_EQ(Delay(1000, source.Token()).Status(), TaskStatus::Cancelled);
}

// Both ends come from the timers' thread, while the main thread is still suspending or has just gone on.
TEST(Cancellation, ADelayMayEndAndBeCancelledAtOnce) {
  std::vector<Task<>> delays;
  for (int i = 0; i < 300; ++i) {
    CancelSource source;
    source.CancelAfter(0.0005);
    // The source is passed as a parameter, so the coroutine's frame holds it after this turn of
    // the loop has ended.
    delays.push_back([](CancelSource owner) -> Task<> { co_await Delay(0.0005, owner.Token()); }(source));
  }
  for (const Task<>& delay : delays) {
    EXPECT_TRUE(RunUntil([&] { return delay.IsCompleted(); }));
    // Either end may win the race, so both success and cancellation are right.
    EXPECT_NE(delay.Status(), TaskStatus::Failed);
  }
}

}  // namespace
}  // namespace Engine
