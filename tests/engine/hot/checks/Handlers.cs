using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

/// What control does around protected blocks and static constructors, and what it finds there.
static class Handlers {
  static string _log;

  [MethodImpl(MethodImplOptions.NoInlining)]
  static int FailIf(bool fails) => fails ? throw new InvalidOperationException() : 7;

  static bool Note(string what, bool answer = true) {
    _log += what;
    return answer;
  }

  struct Pair {
    public int a, b;
    public Pair(int a, bool fails) {
      this.a = a;
      b = FailIf(fails);
    }
  }

  public static void HandlersSeeVariablesAsTheyWereAtTheThrow() {
    int stage = 0, result = -1;
    Pair pair = new Pair(1, false);
    try {
      stage = 1;
      FailIf(false);
      stage = 2;
      result = FailIf(true);
      stage = 3;
    } catch (InvalidOperationException) when (stage++ == 2) {
      Check.Equal(3, stage);
    }
    Check.Equal(-1, result);
    try {
      pair = Made(2);
    } catch (InvalidOperationException) {
    }
    Check.Equal(1, pair.a);
  }

  static Pair Made(int a) => new Pair(a, true);

  public static void FiltersRunBeforeInnerFinallyBlocks() {
    _log = "";
    try {
      try {
        try {
          FailIf(true);
        } finally {
          Note("a");
        }
      } catch (Exception) when (Note("b", false)) {
        Note("c");
      }
    } catch (InvalidOperationException) when (Note("d")) {
      Note("e");
    }
    Check.Equal("bdae", _log);
  }

  static int Leaves(int way) {
    int n = 0;
    for (int i = 0; i < 2; i++) {
      try {
        try {
          switch (way) {
            case 0: continue;
            case 1: goto end;
            case 2: return n;
            case 3: FailIf(true); break;
          }
          n += 1000;
        } catch (InvalidOperationException) {
          break;
        } finally {
          n += 1;
        }
      } finally {
        n += 10;
      }
    }
    n += 100;
  end:
    return n;
  }

  public static void EveryWayOutRunsTheFinallyBlocks() {
    Check.Items("122, 11, 0, 111, 2122", new[] {Leaves(0), Leaves(1), Leaves(2), Leaves(3), Leaves(4)});
  }

  static IEnumerable<int> Counting() {
    try {
      for (int i = 0;; i++) yield return i;
    } finally {
      Note("!");
    }
  }

  public static void LeavingALoopDisposesItsIterator() {
    _log = "";
    foreach (int i in Counting()) {
      if (Note("" + i, i == 2)) break;
    }
    Check.Equal("012!", _log);
  }

  class Early {
    static Early() => Note("E");
    public static void Touch() {}
  }

  struct Valued {
    static Valued() => Note("V");
    public void Touch() {}
  }

  class Each<T> {
    public static int count;
    static Each() => Note("G");
  }

  public static void StaticConstructorsRunAtFirstUseAlsoWhenThatIsInlined() {
    _log = "";
    for (int i = 0; i < 2; i++) {
      Note("" + i);
      if (i == 1) Early.Touch();
      new Valued().Touch();
      Each<int>.count++;
    }
    Check.Equal(0, Each<string>.count);
    Check.Equal("0VG1EG", _log);
  }

  static int Inner(int[] items) => items[1];
  static int Outer(int[] items) => Inner(items) + 1;

  public static void TracesNameInlinedMethods() {
    string trace = Check.Throws<IndexOutOfRangeException>(() => Outer(new int[1])).StackTrace;
    Check.True(trace.IndexOf("Handlers.Inner") >= 0 && trace.IndexOf("Handlers.Inner") < trace.IndexOf("Handlers.Outer"));
  }
}
