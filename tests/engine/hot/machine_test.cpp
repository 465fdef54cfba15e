/*
 * Runs small C# programs on the machine and checks how they end: cut off by disposal from another
 * thread, after a full heap, after a stack overflow, or with the sum that the C++ side works out
 * alongside. Each program is compiled, loaded into a `Domain` and started with `RunMain`. Where
 * output matters, a callback gathers it in a string that is declared before the domain, so that it
 * outlives the callback.
 */
#include <thread>

#include <gtest/gtest.h>

#include "engine/hot/domain.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

// The argument picks one way not to finish. "counting" starts at 1 and adds 2, so `i` stays odd
// even when it wraps around and never reaches 0. `Tree(200)` would make 2 to the power of 200
// calls at its lowest level.
constexpr const char* kEndless = R"(
using System;
static class Endless {
  static long Tree(int depth) => depth == 0 ? 1 : Tree(depth - 1) + Tree(depth - 1);
  static void Overflow() { try { Overflow(); } catch (StackOverflowException) { Overflow(); } }
  static class Never { public static int value; static Never() { for (;;) {} } }

  static void Main(string[] arguments) {
    try {
      Console.Write("begun");
      switch (arguments[0]) {
        case "loop": for (;;) {}
        case "counting": for (uint i = 1; i != 0; i += 2) {} break;
        case "switch": switch (arguments.Length) { case 0: goto case 2; case 1: goto case 0; case 2: goto case 1; } break;
        case "recursion": Tree(200); break;
        case "overflow": Overflow(); break;
        case "catching": for (;;) try { throw new Exception(); } catch {}
        case "filter": try { throw new Exception(); } catch when (Tree(200) > 0) {} break;
        case "finally": try { throw new Exception(); } finally { Tree(200); }
        case "initializer": Never.value++; break;
      }
    } catch {
      Console.Write(", caught");
    } finally {
      Console.Write(", finally");
    }
  }
})";

TEST(Machine, DisposalEndsWhatWouldNeverEndAndRunsNoHandler) {
  const std::string assembly = CompileSource(kEndless, "-target:exe");
  for (const Text way :
       {"loop", "counting", "switch", "recursion", "overflow", "catching", "filter", "finally", "initializer"}) {
    std::string printed;
    std::atomic<bool> hasBegun = false;
    Domain domain({.output = [&](std::string_view text) {
      printed += text;
      hasBegun = true;
      hasBegun.notify_one();
    }});
    domain.Load(assembly);
    // Declared after the domain, so it is joined before the domain is destroyed. It waits for
    // "begun", since only then is `Main` inside its `try`, and the pause gives it time to get into
    // the endless part.
    std::jthread disposer([&] {
      hasBegun.wait(false);
      std::this_thread::sleep_for(std::chrono::milliseconds(30));
      domain.Dispose();
    });
    domain.RunMain({&way, 1});
    // A `catch` or `finally` that ran during disposal would have added its own word.
    EXPECT_EQ(printed, "begun") << way.View();
  }
}

// The second round shows that the memory of the first was really given back. The array takes
// 500000 * 4 = 2,000,000 bytes of a heap of 8 MiB, so it fits only once the links are gone.
TEST(Machine, AFullHeapIsAnExceptionThatAProgramRecoversFrom) {
  std::string printed;
  Domain domain({.heapLimit = 8 << 20, .output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(R"(
using System;
class Link {
  Link next;
  static Link all;
  static void Main() {
    for (int round = 0; round < 2; round++) {
      try {
        for (;;) all = new Link { next = all };
      } catch (OutOfMemoryException) {
        while (all != null) { Link next = all.next; all.next = null; all = next; }
      }
      Console.Write(new int[500000].Length + " ");
    }
  }
})",
                            "-target:exe"));
  domain.RunMain({});
  EXPECT_EQ(printed, "500000 500000 ");
}

// Each level throws, and its `finally` goes one level deeper before that exception can leave. The
// overflow at the bottom then takes the place of the exceptions that are pending above it.
TEST(Machine, RecursionThroughFinallyBlocksOverflowsTheStackInGoodTime) {
  std::string printed;
  Domain domain({.output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(R"(
    using System;
    static class Endless {
      static void Fail() { try { throw new Exception(); } finally { Fail(); } }
      static void Main() { try { Fail(); } catch (StackOverflowException) { Console.Write("overflow"); } }
    })",
                            "-target:exe"));
  domain.RunMain({});
  EXPECT_EQ(printed, "overflow");
}

TEST(Machine, AMethodThatIsTooLargeToImproveRunsAsItIs) {
  std::string source = "static class Huge { static int Main(string[] given) { long sum = 0; int n = given.Length;";
  int64_t sum = 0;
  for (int i = 0; i < 10000; ++i) {
    source += fmt::format("if (sum % 7 != {}) sum += given.Length + 1; else sum += System.Math.Max(n, {});", i % 7, i);
    // The same step as in the generated code, where `given.Length` and `n` are 0. From `i` = 1 on
    // it adds 1 each time, so the sum ends at 9999 and the cast to `int` loses nothing.
    sum += sum % 7 != i % 7 ? 1 : i;
  }
  Domain domain({});
  domain.Load(CompileSource(source + "return (int)sum; } }", "-target:exe"));
  EXPECT_EQ(domain.RunMain({}), sum);
}

}  // namespace
}  // namespace Engine::Hot
