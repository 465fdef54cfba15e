namespace System.Threading {
  public static class Timeout {
    public const int Infinite = -1;
    public static readonly TimeSpan InfiniteTimeSpan = new TimeSpan(Infinite * TimeSpan.TicksPerMillisecond);
  }

  /// When a wait ends.
  struct Deadline {
    const long Never = long.MaxValue;
    readonly long _time;

    public Deadline(int millisecondsTimeout) {
      Check(millisecondsTimeout, nameof(millisecondsTimeout));
      _time = millisecondsTimeout < 0 ? Never : Kernel.Now() + millisecondsTimeout * TimeSpan.TicksPerMillisecond;
    }

    public long TicksLeft => _time == Never ? Never : _time - Kernel.Now();
    public bool HasPassed => TicksLeft <= 0;

    public static int Milliseconds(TimeSpan timeout) => Check(timeout.Ticks / TimeSpan.TicksPerMillisecond, "timeout");

    public static int Check(long milliseconds, string name) =>
        milliseconds >= Timeout.Infinite && milliseconds <= int.MaxValue
            ? (int)milliseconds
            : throw new ArgumentOutOfRangeException(name, "Number must be either non-negative or -1.");
  }
}
