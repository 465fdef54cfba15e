/*
 * Checks how guest threads, host threads and disposal share one runtime. `Guest` is a C# class
 * whose methods start threads that spin, sleep, wait or await, and the `Threading` fixture calls
 * them one by one through `Run`. Host code gets in with `Entered` or `Visit` and steps aside with
 * `Unlocked`. Two further tests need no fixture: one drives a bare `Lock` from three threads, the
 * other runs the guest as a console program and compares exit codes.
 */
#include <thread>

#include <gmock/gmock.h>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "engine/tasks/main_thread.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

using namespace std::chrono_literals;

// `_count` is how the guest reports progress to the host. In `Crowd` the caller takes the gate and
// never gives it back, so the thread that wants it waits until disposal. `Flood` counts a thread
// after `Start` has succeeded, so the count stops at the number that were let in. `Main` calls
// `Spin` first, which means that a busy background thread runs in each of its cases.
constexpr std::string_view kGuest = R"(
using System;
using System.Threading;
using System.Threading.Tasks;

static class Guest {
  static int _count;
  static int Count() => _count;
  static void Start(ThreadStart work) => new Thread(work) { IsBackground = true }.Start();

  static void Spin() => Start(() => { while (true) _count++; });

  static void Crowd() {
    var gate = new object();
    Monitor.Enter(gate);
    foreach (Action stay in new Action[] { () => { while (true) {} }, () => Thread.Sleep(-1),
                                           () => Monitor.Enter(gate), () => Task.Delay(100000).Wait() }) {
      Start(() => {
        try {
          _count++;
          stay();
        } finally {
          Console.Write("finally");
        }
      });
    }
  }

  static void Flood() {
    try {
      for (;; _count++) Start(() => Thread.Sleep(-1));
    } catch (OutOfMemoryException) {}
  }

  static async void Frames() {
    for (; _count < 2; _count++) await Task.Yield();
    throw new FormatException("lost");
  }

  static void Main(string[] args) {
    Spin();
    switch (args[0]) {
      case "throws": Frames(); Thread.Sleep(-1); break;
      case "exits": Start(() => Environment.Exit(7)); Thread.Sleep(-1); break;
      case "spins": for (Task task = Later(); !task.IsCompleted;) {} break;
      case "blocks": Meet(); break;
    }
    Environment.ExitCode = 3;
  }

  static async Task Later() => await Task.Yield();

  // What goes on after an await must not run on top of `Main`, for which it may wait.
  static void Meet() {
    var both = new Barrier(2);
    var begun = new ManualResetEventSlim();
    Func<Task> other = async () => {
      await Task.Yield();  // a busy machine may end a short delay before it is awaited, and then `Main` would go on here
      await Task.Delay(1);
      begun.Set();
      if (!both.SignalAndWait(20000)) Environment.Exit(9);
    };
    other();
    begun.Wait();
    both.SignalAndWait();
  }
})";

// Compiled once and shared by the tests, which load it into domains of their own.
const std::string& Guest() {
  static const std::string assembly = CompileSource(kGuest, "");
  return assembly;
}

template <class Test>
bool Eventually(const Test& test) {
  // Tries at once, then about every millisecond for up to 20 seconds. The limit matters only for a
  // failure, so it can be generous without slowing a good run.
  for (const double end = Clock::Seconds() + 20; Clock::Seconds() < end; std::this_thread::sleep_for(1ms)) {
    if (test()) return true;
  }
  return false;
}

class Threading : public testing::Test {
 protected:
  // The members below are initialized before this body runs, so the domain is there to load into.
  Threading() { domain->Load(Guest()); }

  template <class R = void>
  R Run(std::string_view name) {
    return Visit(runtime, [&](Thread& thread) {
      return Invoke<R>(thread, *runtime.loader->Find("Guest")->FindMethod(name, 0));
    });
  }

  // Optional, so that a test can end the domain early with `reset`. The guest should print
  // nothing: a `finally` of `Crowd` that ran during disposal would fail the test here.
  std::optional<Domain> domain{std::in_place, Options{.output = [](std::string_view text) { ADD_FAILURE() << text; }}};
  // Doesn't keep the runtime alive. Tests that reset the domain take a weak pointer beforehand and
  // ask that one afterwards.
  Runtime& runtime = domain->Inside();
};

TEST_F(Threading, ScopesNestAcrossHostCallsAndDomains) {
  Domain other;
  Entered outer(runtime);
  // Entering again on the same thread gives the same `Thread`, not a second one.
  EXPECT_EQ(&Entered(runtime).thread, &outer.thread);
  Unlocked(outer.thread, [&] {
    Entered elsewhere(other.Inside());
    EXPECT_EQ(runtime.threads.Current(), &outer.thread);
    // A thread of the host is unknown to the runtime until it enters. It can enter here because
    // the outer scope has stepped aside; otherwise the `join` would wait for a thread that waits
    // for this one.
    std::thread([&] {
      EXPECT_EQ(runtime.threads.Current(), nullptr);
      EXPECT_NE(&Entered(runtime).thread, &outer.thread);
    }).join();
    EXPECT_EQ(&Entered(runtime).thread, &outer.thread);
  });
  EXPECT_EQ(other.Inside().threads.Current(), nullptr);
}

TEST_F(Threading, BusyWorkersDontStallTheMainThreadAndStillGetOn) {
  for (int i = 0; i < 3; ++i) Run("Spin");
  // Standing in line behind them would take a slice every time. A busy machine only takes more tries.
  for (int frame = 0, count = 0; frame < 20; ++frame) {
    ASSERT_TRUE(Eventually([&] {
      const double start = Clock::Milliseconds();
      // `exchange` stores the new count and gives the one from the last look. A try passes only if
      // the spinning threads have moved on since then and the call itself took less than a
      // millisecond.
      const int before = std::exchange(count, Run<int32_t>("Count"));
      return count != before && Clock::Milliseconds() - start < 1;
    }));
  }
}

TEST_F(Threading, DisposalEndsRunningSleepingAndWaitingThreads) {
  Run("Crowd");
  // Each thread counts itself inside its `try`, so at 4 they all have a `finally` that disposal
  // must not run.
  ASSERT_TRUE(Eventually([&] { return Run<int32_t>("Count") == 4; }));
  const std::weak_ptr<Runtime> weak = runtime.weak_from_this();
  domain.reset();
  EXPECT_TRUE(Eventually([&] { return weak.expired(); }));
}

TEST_F(Threading, TheLastToLeaveReleasesAndRefusesWhoComesThen) {
  // Lives as a part of the runtime and is destroyed along with it. Its destructor tries to enter
  // at that very moment, which has to be refused.
  struct Caller {
    explicit Caller(Runtime& owner) : runtime(owner) {}
    ~Caller() {
      EXPECT_THROW(Entered{runtime}, ObjectDisposedException);
      *isReleased = true;
    }
    Runtime& runtime;
    bool* isReleased = nullptr;
  };
  // Declared outside the block, since the runtime writes to it while `entered` is being destroyed.
  bool isReleased = false;
  {
    Entered entered(runtime);
    runtime.Part<Caller>().isReleased = &isReleased;
    // The domain goes while this thread has stepped aside, so coming back throws. The runtime
    // itself stays, as `entered` still holds on to it; leaving the block releases it.
    EXPECT_THROW(Unlocked(entered.thread, [&] { domain.reset(); }), Aborted);
    EXPECT_THROW(Entered{runtime}, ObjectDisposedException);
    EXPECT_FALSE(isReleased);
  }
  EXPECT_TRUE(isReleased);
}

TEST_F(Threading, AGuestCantStartThreadsWithoutLimit) {
  Run("Flood");
  EXPECT_EQ(Run<int32_t>("Count"), 512);
  const std::weak_ptr<Runtime> weak = runtime.weak_from_this();
  domain.reset();
  EXPECT_TRUE(Eventually([&] { return weak.expired(); }));
}

// Each `RunPosted` takes the guest one `Yield` further. The first raises the count to 1 and posts
// again, and that continuation has to wait for the second call, which raises the count to 2, ends
// the loop and throws.
TEST_F(Threading, YieldTakesATurnAndAnEscapingErrorIsReported) {
  std::vector<Text> reported;
  // Kept in a variable, so that the same action can be taken off again below.
  const Action<ErrorPtr> note = [&](const ErrorPtr& error) { reported.push_back(error->Message()); };
  UnhandledError() += note;
  Run("Frames");
  MainThread::RunPosted();
  EXPECT_EQ(Run<int32_t>("Count"), 1);
  MainThread::RunPosted();
  UnhandledError() -= note;
  EXPECT_THAT(reported, testing::ElementsAre("lost"));
}

TEST(ThreadLock, HasOneHolderHoweverTheOthersLetGo) {
  std::atomic<bool> attention = false;
  Lock lock(attention);
  // Plain integers on purpose of the test: only the lock keeps them right, so two holders at once
  // would show up in either.
  int holders = 0, turns = 0;
  auto visit = [&] {
    for (int i = 0; i < 10'000; ++i) {
      ASSERT_TRUE(lock.Enter());
      // Each lap begins and ends with the lock held. In between it is released, in some rounds
      // entered and left once more, and then acquired again.
      for (bool comesBackSoon : {true, true, false}) {
        ASSERT_EQ(++holders, 1);
        ++turns;
        --holders;
        lock.Release(comesBackSoon);
        if (i % 3 == 0) {  // as when the host calls back
          ASSERT_TRUE(lock.Enter());
          lock.Leave(true);
        }
        lock.Acquire(true);
      }
      // Whoever holds the lock and finds the flag set clears it and lets others go first.
      if (attention.exchange(false)) lock.GiveWay();
      lock.Leave(i % 2 == 0);
    }
  };
  {
    // The threads are joined at the end of the block, so the counts are final when they are read:
    // 3 threads * 10,000 rounds * 3 laps = 90,000.
    const std::jthread a(visit), b(visit), c(visit);
  }
  EXPECT_EQ(turns, 90'000);
  EXPECT_TRUE(lock.Close());
}

TEST(ThreadingInAProgram, EndsWhileABackgroundThreadRuns) {
  // "returns" matches no case of the guest's switch and goes straight to exit code 3. In "exits"
  // and "throws" `Main` sleeps forever, so the end has to come from elsewhere. "blocks" would give
  // 9 if the two sides didn't meet within 20 seconds.
  const std::tuple<const char*, int, const char*> kCases[] = {
      {"returns", 3, ""},
      {"spins", 3, ""},
      {"blocks", 3, ""},
      {"exits", 7, ""},
      {"throws", 1, "Unhandled exception. System.FormatException: lost"}};
  for (const auto& [how, code, complaint] : kCases) {
    std::string errors;
    Domain domain({.isConsoleProgram = true, .errorOutput = [&](std::string_view text) { errors += text; }});
    domain.Load(Guest());
    EXPECT_EQ(domain.RunMain(std::array{Text(how)}), code) << how;
    // Compares the first line alone. Without a line break `find` gives `npos`, and `substr` then
    // takes the whole text.
    EXPECT_EQ(errors.substr(0, errors.find('\n')), complaint);
  }
}

}  // namespace
}  // namespace Engine::Hot
