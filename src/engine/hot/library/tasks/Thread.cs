using System.Collections.Generic;
using System.Globalization;
using System.Security.Principal;
using System.Threading.Tasks;

namespace System.Threading {
  public delegate void ThreadStart();
  public delegate void ParameterizedThreadStart(object obj);

  public enum ThreadPriority { Lowest, BelowNormal, Normal, AboveNormal, Highest }

  public enum ApartmentState { STA, MTA, Unknown }

  [Flags]
  public enum ThreadState {
    Running = 0, StopRequested = 1, SuspendRequested = 2, Background = 4, Unstarted = 8, Stopped = 16,
    WaitSleepJoin = 32, Suspended = 64, AbortRequested = 128, Aborted = 256,
  }

  public sealed class Thread {
    const int MostThreads = 512;

    /// Those that hot code has started. A class of its own, so that who only asks for an id doesn't set it up.
    static class Started {
      public static readonly Queue<Thread> Waiting = new Queue<Thread>();
      public static readonly List<Thread> Alive = new List<Thread>();
      public static readonly Condition Changed = new Condition();
    }

    static int _othersCount;

    readonly Delegate _start;
    object _argument;
    ThreadState _state;
    ApartmentState _apartment = ApartmentState.Unknown;
    IPrincipal _principal;
    bool _isBackground, _isInterrupted;
    int _sleeper;  // its id in the kernel, once it has blocked

    internal SynchronizationContext Context;
    internal Task RunningTask;
    internal Flow Flow;
    internal int ContinuationDepth;
    /// Set while this thread completes a task whose creator forbids that its waiters run inside that call. What the
    /// library makes of such a task, as `WhenAll` does, keeps to it, too.
    internal bool PostsWaiters;
    internal bool MayRunWaiters => !PostsWaiters && !Alarm.IsRungBy(this);
    internal Dictionary<long, object> Statics;

    /// For one of the host's.
    Thread() {
      ManagedThreadId = Kernel.IsMainThread ? Kernel.MainThreadId : Kernel.MainThreadId + ++_othersCount;
      _isBackground = !Kernel.IsMainThread;
    }

    Thread(Delegate start) {
      _start = Argument.NotNull(start, nameof(start));
      ManagedThreadId = Kernel.MainThreadId + ++_othersCount;
      _state = ThreadState.Unstarted;
    }

    public Thread(ThreadStart start) : this((Delegate)start) {}
    public Thread(ParameterizedThreadStart start) : this((Delegate)start) {}
    public Thread(ThreadStart start, int maxStackSize) : this((Delegate)start) {}
    public Thread(ParameterizedThreadStart start, int maxStackSize) : this((Delegate)start) {}

    public static Thread CurrentThread => Kernel.Self ?? (Kernel.Self = new Thread());

    public int ManagedThreadId { get; }
    public string Name { get; set; }
    public ThreadPriority Priority { get; set; } = ThreadPriority.Normal;
    public bool IsThreadPoolThread { get; internal set; }
    public bool IsAlive => _state != ThreadState.Unstarted && _state != ThreadState.Stopped;
    public ThreadState ThreadState =>
        _isBackground && _state != ThreadState.Stopped ? _state | ThreadState.Background : _state;

    public bool IsBackground {
      get => _isBackground;
      set {
        _isBackground = value;
        Started.Changed.Signal();
      }
    }

    // A domain's threads share their culture.
    public CultureInfo CurrentCulture { get => CultureInfo.CurrentCulture; set => CultureInfo.CurrentCulture = value; }
    public CultureInfo CurrentUICulture {
      get => CultureInfo.CurrentUICulture;
      set => CultureInfo.CurrentUICulture = value;
    }

    /// That of the running task, unless it is the pool.
    internal TaskScheduler OwnScheduler =>
        RunningTask?.SchedulerWithin is PoolScheduler ? null : RunningTask?.SchedulerWithin;

    // There are no apartments, so the state is only kept.
    public ApartmentState GetApartmentState() => _apartment;
    public void SetApartmentState(ApartmentState state) => _apartment = state;
    public bool TrySetApartmentState(ApartmentState state) {
      _apartment = state;
      return true;
    }

    public static IPrincipal CurrentPrincipal {
      get => CurrentThread._principal ?? GenericPrincipal.Nobody;
      set => CurrentThread._principal = value;
    }

    public override int GetHashCode() => ManagedThreadId;

    public void Start() => Launch(null);

    public void Start(object parameter) {
      if (_start is ThreadStart)
        throw new InvalidOperationException(
            "The thread was created with a ThreadStart delegate that does not accept a parameter.");
      Launch(parameter);
    }

    void Launch(object argument) {
      using (Exclusive.Begin()) {
        if (_state != ThreadState.Unstarted)
          throw new ThreadStateException("Thread is running or terminated; it cannot restart.");
        if (Started.Alive.Count == MostThreads) throw new OutOfMemoryException("The domain has too many threads.");
        Kernel.Summon(Duty.Thread);
        _argument = argument;
        Flow = Flow.Current;
        _state = ThreadState.Running;
        Started.Alive.Add(this);
        Started.Waiting.Enqueue(this);
      }
    }

    internal static void RunNext() {
      Thread self;
      using (Exclusive.Begin()) Kernel.Self = self = Started.Waiting.Dequeue();
      Kernel.Guarded(self.RunStart);
      using (Exclusive.Begin()) {
        self._state = ThreadState.Stopped;
        Started.Alive.Remove(self);
        Started.Changed.Signal();
      }
    }

    void RunStart() {
      if (_start is ThreadStart) ((ThreadStart)_start)();
      else ((ParameterizedThreadStart)_start)(_argument);
    }

    public void Join() => Join(Timeout.Infinite);
    public bool Join(TimeSpan timeout) => Join(Deadline.Milliseconds(timeout));

    public bool Join(int millisecondsTimeout) {
      if (_state == ThreadState.Unstarted) throw new ThreadStateException("Thread has not been started.");
      return Started.Changed.Wait(() => _state == ThreadState.Stopped, millisecondsTimeout);
    }

    internal static void JoinForeground() {
      if (_othersCount > 0)
        Started.Changed.Wait(() => Started.Alive.TrueForAll(thread => thread._isBackground), Timeout.Infinite);
    }

    public static void Sleep(TimeSpan timeout) => Sleep(Deadline.Milliseconds(timeout));

    public static void Sleep(int millisecondsTimeout) {
      var deadline = new Deadline(millisecondsTimeout);
      if (millisecondsTimeout == 0) Yield();
      Thread self = CurrentThread;
      while (!deadline.HasPassed && !self.IsInterrupted) self.Block(deadline.TicksLeft, isSleep: true);
      self.ThrowIfInterrupted();
    }

    public static bool Yield() {
      if (Kernel.IsMainThread && Kernel.IsConsoleProgram()) Kernel.Park(0, runsEnginePosts: true);
      Kernel.GiveWay();
      return true;
    }

    /// Whoever spins waits for another thread, and that needs the domain to itself.
    public static void SpinWait(int iterations) => Kernel.GiveWay();
    public static void MemoryBarrier() => Interlocked.MemoryBarrier();
    public static int VolatileRead(ref int address) => Volatile.Read(ref address);
    public static long VolatileRead(ref long address) => Volatile.Read(ref address);
    public static void VolatileWrite(ref int address, int value) => address = value;
    public static void VolatileWrite(ref long address, long value) => address = value;

    /// Ends the thread's wait, or its next one, with an exception.
    public void Interrupt() {
      _isInterrupted = true;
      Kernel.Wake(_sleeper);
    }

    internal bool IsInterrupted => _isInterrupted;

    internal void ThrowIfInterrupted() {
      if (!_isInterrupted) return;
      _isInterrupted = false;
      throw new ThreadInterruptedException();
    }

    /// The calling thread, until it is woken, at most this long. May return for no reason.
    internal void Block(long ticks, bool isSleep) {
      _sleeper = Kernel.ThreadId();
      if (_isInterrupted) return;
      // The frame's thread may be waiting for the very thing that was posted to it.
      if (Kernel.IsFrameThread && !isSleep && MainQueue.RunOne()) return;
      _state = ThreadState.WaitSleepJoin;
      Alarm.Resign(this);
      if (IsThreadPoolThread) ThreadPool.Park(this, ticks);
      else Kernel.Park(ticks, runsEnginePosts: Kernel.IsMainThread && Kernel.IsConsoleProgram());
      _state = ThreadState.Running;
    }
  }

  public struct SpinWait {
    public int Count { get; private set; }
    public bool NextSpinWillYield => true;

    public void SpinOnce() => Thread.Sleep(++Count % 20 == 0 ? 1 : 0);
    public void Reset() => Count = 0;

    public static void SpinUntil(Func<bool> condition) => SpinUntil(condition, Timeout.Infinite);
    public static bool SpinUntil(Func<bool> condition, TimeSpan timeout) =>
        SpinUntil(condition, Deadline.Milliseconds(timeout));

    public static bool SpinUntil(Func<bool> condition, int millisecondsTimeout) {
      Argument.NotNull(condition, nameof(condition));
      var deadline = new Deadline(millisecondsTimeout);
      for (var spinner = new SpinWait(); !condition(); spinner.SpinOnce()) {
        if (deadline.HasPassed) return false;
      }
      return true;
    }
  }
}
