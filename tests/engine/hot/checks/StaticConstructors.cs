using System;
using System.Threading;

public static class StaticConstructors {
  static int runs;

  static class Hen {
    public static int Value = 1;
    static Hen() { Value = 10 + Egg.Value; }
  }

  static class Egg {
    public static int Value;
    static Egg() { Value = 100 + Hen.Value; }
  }

  public static void ACircleSeesTheClassAsItIs() => Check.Equal("111 101", Hen.Value + " " + Egg.Value);

  static class Broken {
    public static int Value;
    static Broken() { throw new FormatException("run " + ++runs); }
  }

  public static void AFailureLasts() {
    runs = 0;
    for (int i = 0; i < 2; i++) {
      var error = Check.Throws<TypeInitializationException>(() => Broken.Value++);
      Check.Equal("StaticConstructors+Broken run 1", error.TypeName + " " + error.InnerException.Message);
    }
  }

  static class Deep {
    public static int Value = Depth(1000);
  }
  static int Depth(int depth) => depth == 0 ? 7 : Depth(depth - 1);
  static int Fall(int depth) {
    try {
      return Fall(depth + 1) + 1;
    } catch (StackOverflowException) {
      return Deep.Value;  // here is no room for its constructor
    }
  }

  public static void AStackOverflowIsNotTheClassesFault() {
    Fall(0);
    Check.Equal(7, Deep.Value);
  }

  static class Late<T> {
    public static int Step;
    static Late() { Step = ++runs; }
  }

  static long Sum(int depth) {
    long sum = 0;
    try {
      for (int i = 0; i < 200; i++) {
        sum += Late<int>.Step;
        if (i == 10 && depth > 0) sum += Sum(depth - 1);
        if (i >= 100) sum += Late<long>.Step;
      }
    } finally {
      for (int i = 0; i < 100; i++) sum += Late<byte>.Step;
    }
    return sum;
  }

  public static void FramesGoOnWhileTheirCodeIsRevised() {
    runs = 0;
    Check.Equal(3 * (200 * 1 + 100 * 2 + 100 * 3L), Sum(2));
  }

  static readonly ManualResetEvent slowHasBegun = new ManualResetEvent(false);

  static class Slow {
    public static int Value;
    static Slow() {
      slowHasBegun.Set();
      Thread.Sleep(30);
      Value = 7;
    }
  }

  public static void AnotherThreadWaits() {
    var first = new Thread(() => runs = Slow.Value);
    first.Start();
    slowHasBegun.WaitOne();
    Check.Equal(7, Slow.Value);
    first.Join();
  }

  static int arrived;

  static void Meet() {
    Interlocked.Increment(ref arrived);
    while (Volatile.Read(ref arrived) < 2) Thread.Sleep(1);
  }

  static class Left {
    public static int Value;
    static Left() {
      Meet();
      Value = 1 + Right.Value;
    }
  }

  static class Right {
    public static int Value;
    static Right() {
      Meet();
      Value = 1 + Left.Value;
    }
  }

  public static void TwoThreadsDontWaitForEachOther() {
    var other = new Thread(() => runs = Right.Value);
    other.Start();
    int left = Left.Value;
    other.Join();
    Check.Equal(3, left + Right.Value);
  }
}
