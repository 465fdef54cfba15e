using System;
using System.Collections.Generic;
using System.Reflection;
using System.Runtime.CompilerServices;

public static class Unwinding {
  static readonly List<string> log = new List<string>();

  static bool Say(string what, bool answer = true) {
    log.Add(what);
    return answer;
  }

  static void Said(string expected, [CallerLineNumber] int line = 0) {
    Check.Items(expected, log, line);
    log.Clear();
  }

  static int Fail(string message) => throw new InvalidOperationException(message);

  static void Descend(int depth) {
    string own = "finally " + depth;
    try {
      if (depth == 0) Fail("deep");
      Descend(depth - 1);
    } catch (Exception) when (Say("filter " + depth, false)) {
      Say("wrong");
    } finally {
      Say(own);
    }
  }

  public static void AllFiltersRunBeforeAnyFinallyBlock() {
    try {
      Descend(2);
    } catch (ArgumentException) {
      Say("wrong");
    } catch (Exception error) when (Say("outer " + error.Message)) {
      Say("caught");
    }
    Said("filter 0, filter 1, filter 2, outer deep, finally 0, finally 1, finally 2, caught");
  }

  static bool Churn(int depth) {
    if (depth > 0) return Churn(depth - 1) & Churn(0);
    GC.Collect();
    for (int i = 0; i < 200; i++) GC.KeepAlive("litter " + i);
    return true;
  }

  public static void WaitingFramesOutliveTheCallsAndCollectionsOfAFilter() {
    try {
      Descend(1);
    } catch (Exception error) when (Churn(8)) {
      Say(error.Message);
    }
    Said("filter 0, filter 1, finally 0, finally 1, deep");
  }

  static void SetAndFail(ref int variable) {
    try {
      Fail("");
    } finally {
      variable *= 10;
    }
  }

  public static void AFilterSharesItsFrameWithThoseWhoReferToIt() {
    int variable = 1;
    try {
      SetAndFail(ref variable);
    } catch (Exception) when (++variable == 2) {
      variable++;
    }
    Check.Equal(21, variable);
  }

  static bool FailingFilter() {
    Descend(0);
    return true;
  }

  public static void AFilterThatThrowsDeclines() {
    try {
      try {
        Fail("first");
      } catch (Exception) when (FailingFilter()) {
        Say("wrong");
      }
    } catch (Exception error) {
      Say(error.Message);
    }
    Said("filter 0, finally 0, first");
  }

  static void FailTwice(bool catchesSecond) {
    try {
      Fail("first");
    } finally {
      try {
        Fail("second");
      } catch (Exception) when (catchesSecond) {}
    }
  }

  public static void AnExceptionThatLeavesAFinallyBlockReplacesTheOneUnderWay() {
    Check.Equal("second", Check.Throws<InvalidOperationException>(() => FailTwice(false)).Message);
    Check.Equal("first", Check.Throws<InvalidOperationException>(() => FailTwice(true)).Message);
  }

  static int Leave() {
    for (int i = 0;; i++) {
      try {
        try {
          if (i == 0) continue;
          if (i == 1) Fail("");
          return i;
        } catch (InvalidOperationException) {
          throw new FormatException();
        } finally {
          Say("inner " + i);
        }
      } catch (FormatException) {
        Say("format");
      } finally {
        Say("outer " + i);
        if (i == 2) i = 9;
      }
    }
  }

  public static void EveryWayOutRunsTheFinallyBlocks() {
    Check.Equal(2, Leave());
    Said("inner 0, outer 0, inner 1, format, outer 1, inner 2, outer 2");
  }

  public static void ANativeMethodOnTheWayEndsTheSearchAndThrowsAnew() {
    MethodInfo descend = typeof(Unwinding).GetMethod("Descend", BindingFlags.Static | BindingFlags.NonPublic);
    try {
      descend.Invoke(null, new object[] { 0 });
    } catch (TargetInvocationException error) when (Say("outer")) {
      Say(error.InnerException.Message);
    }
    Said("filter 0, finally 0, outer, deep");
  }

  struct Pair { public long a, b; }

  public static void TheMachineThrowsTheLibrarysExceptions() {
    int zero = log.Count, lowest = int.MinValue + zero;
    int[] none = null;
    object[] texts = new string[1];
    object[,] grid = new string[1, 1];
    object boxed = 1;
    Check.Throws<NullReferenceException>(() => zero = none.Length);
    Check.Throws<NullReferenceException>(() => ((Action)null)());
    Check.Throws<NullReferenceException>(() => zero = (int)texts[0]);
    Check.Throws<NullReferenceException>(() => throw null);
    Check.Throws<IndexOutOfRangeException>(() => boxed = texts[zero - 1]);
    Check.Throws<IndexOutOfRangeException>(() => boxed = grid[0, zero + 1]);
    Check.Throws<IndexOutOfRangeException>(() => (new Pair[2, 2, 2])[0, 2, zero].b = 1);
    Check.Throws<ArrayTypeMismatchException>(() => texts[0] = boxed);
    Check.Throws<ArrayTypeMismatchException>(() => grid[0, 0] = boxed);
    Check.Throws<ArrayTypeMismatchException>(() => System.Threading.Interlocked.Exchange(ref texts[0], null));
    Check.Throws<OverflowException>(() => zero = lowest / (zero - 1));
    Check.Throws<OverflowException>(() => zero = lowest % (zero - 1));
    Check.Throws<OverflowException>(() => none = new int[lowest]);
    Check.Equal("Attempted to divide by zero.", Check.Throws<DivideByZeroException>(() => zero = 1 % zero).Message);
    Check.Equal("Unable to cast object of type 'System.Int32' to type 'System.String'.",
                Check.Throws<InvalidCastException>(() => texts[0] = (string)boxed).Message);
    Check.Throws<InvalidCastException>(() => zero = (int)(long)boxed);
    Check.Equal(0, zero);
  }

  class Link { public Link next; }

  [MethodImpl(MethodImplOptions.NoInlining)]
  static Link Walk(Link link) {
    try {
      link = link.next;
      link = link.next;
    } catch (NullReferenceException) {}
    return link;
  }

  public static void AHandlerSeesAllThatWasDoneBeforeTheFault() => Check.Equal(null, Walk(new Link()));

  static int Inner(int[] items) => items[1];
  static int Outer(int[] items) => Inner(items) + 1;

  static void Rethrow(bool anew) {
    try {
      Outer(new int[1]);
    } catch (Exception error) {
      if (anew) throw error;
      throw;
    }
  }

  public static void ATraceShowsInlinedCallsAndOutlivesARethrow() {
    const string rethrow = "  at Unwinding.Rethrow(System.Boolean)\n";
    Check.Equal(null, new Exception().StackTrace);
    Check.True(Check.Throws<IndexOutOfRangeException>(() => Rethrow(false)).StackTrace.StartsWith(
        "  at Unwinding.Inner(System.Int32[])\n  at Unwinding.Outer(System.Int32[])\n" + rethrow));
    Check.True(Check.Throws<IndexOutOfRangeException>(() => Rethrow(true)).StackTrace.StartsWith(rethrow));
  }

  class OfMissingBase : System.Runtime.Remoting.RemotingException {}

  public static void AClassThatCannotBeLoadedCatchesNothing() {
    int steps = 0;
    Check.Throws<IndexOutOfRangeException>(() => {
      try {
        Inner(new int[1]);
      } catch (OfMissingBase) {
        steps += 10;
      } finally {
        steps++;
      }
    });
    Check.Equal(1, steps);
  }

  static int entered, left;

  static void Count(int calls) {
    if (calls == 0) left++;
    else Count(calls - 1);
  }

  static void Recurse() {
    entered++;
    try {
      Recurse();
    } finally {
      Count(20);
    }
  }

  public static void AnOverflowOfTheStackLeavesRoomForFinallyBlocksEveryTime() {
    for (int round = 0; round < 2; round++) {
      string trace = Check.Throws<StackOverflowException>(Recurse).StackTrace;
      Check.True(entered > 500000 && trace.Length < 20000);
      Check.Equal(entered, left);
    }
  }

  static bool FilterWithoutEnd() {
    entered++;
    try {
      return Fail("first") == 0;
    } catch (Exception) when (FilterWithoutEnd()) {
      return true;
    }
  }

  public static void RecursionThroughFiltersEndsWithTheFirstException() {
    entered = 0;
    Check.Equal("first", Check.Throws<InvalidOperationException>(() => FilterWithoutEnd()).Message);
    Check.True(entered > 1000);
  }

  class Endless {
    public static void Again() => typeof(Endless).GetMethod("Again").Invoke(null, null);
  }

  public static void RecursionThroughNativeMethodsOverflowsToo() {
    Check.True(Check.Throws<TargetInvocationException>(Endless.Again).GetBaseException() is StackOverflowException);
  }
}
