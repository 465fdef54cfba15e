namespace System.Threading {
  /// All that threads and tasks need of the interpreter.
  ///
  /// One thread runs in a domain at a time, and another takes over only at a jump or a call. Where that must not happen
  /// there is `Exclusive`, and the cheaper `[Atomic]`.
  static class Kernel {
    public const int MainThreadId = 1;

    public static extern int ThreadId();
    public static extern long Now();  // in ticks of a clock that is never set
    /// Whether the domain is a program of its own, and no frame loop gives the main thread its turns.
    public static extern bool IsConsoleProgram();
    /// Whether the app lies in the background, where games stand still.
    public static extern bool IsInBackground();
    /// What the calling thread keeps between its visits.
    public static extern Thread Self { get; set; }

    /// Blocks until `Wake`, at most this many ticks, and may return for no reason. A `Wake` that came before counts.
    public static extern void Park(long ticks, bool runsEnginePosts);
    public static extern void Wake(int threadId);
    public static extern void GiveWay();

    public static extern void BeginExclusive();
    public static extern void EndExclusive();

    /// Each has `Kernel.Run` called with its duty, later and elsewhere.
    public static extern void Summon(Duty duty);
    public static extern void SetAlarm(long ticksFromNow);  // replaces the one before

    /// For an exception that nobody is left to catch.
    public static extern void ReportUnhandled(Exception error);

    public static bool IsMainThread => ThreadId() == MainThreadId;
    public static bool IsFrameThread => IsMainThread && !IsConsoleProgram();

    /// For work that nobody waits for.
    public static void Guarded(Action work) {
      try {
        work();
      } catch (Exception error) {
        ReportUnhandled(error);
      }
    }

    static void Run(Duty duty) {
      switch (duty) {
        case Duty.MainQueue: MainQueue.RunTurn(); break;
        case Duty.Thread: Thread.RunNext(); break;
        case Duty.Alarm: Alarm.RingDue(); break;
        default: ThreadPool.Work(); break;
      }
    }
  }

  /// The interpreter knows these by their numbers.
  enum Duty { MainQueue, Pool, PoolOnOwnThread, Thread, Alarm }

  /// No other thread runs between the calls of such a method, or of any method of such a class.
  sealed class AtomicAttribute : Attribute {}

  /// A section in which no other thread runs, and which neither blocks nor calls the guest:
  /// `using (Exclusive.Begin()) { ... }`.
  struct Exclusive : IDisposable {
    public static Exclusive Begin() {
      Kernel.BeginExclusive();
      return default(Exclusive);
    }

    public void Dispose() => Kernel.EndExclusive();
  }
}
