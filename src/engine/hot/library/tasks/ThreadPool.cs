using System.Collections.Generic;

namespace System.Threading {
  public delegate void WaitCallback(object state);

  /// Only one thread runs in a domain, so one worker is enough. Another is hired when all are blocked, or when the
  /// queue hasn't moved for a while: they may be spinning, or waiting in the host.
  public static class ThreadPool {
    internal const int MostWorkers = 256;
    const int MostBorrowed = 16;  // from the engine's workers, which others need too
    const int Patience = 10;

    static readonly Queue<Action> _work = new Queue<Action>();
    static int _workers, _coming, _blocked, _taken;
    static bool _isWatched;

    public static bool QueueUserWorkItem(WaitCallback callBack) => QueueUserWorkItem(callBack, null);
    public static bool UnsafeQueueUserWorkItem(WaitCallback callBack, object state) =>
        QueueUserWorkItem(callBack, state);

    public static bool QueueUserWorkItem(WaitCallback callBack, object state) {
      Argument.NotNull(callBack, nameof(callBack));
      Post(() => callBack(state));
      return true;
    }

    public static void GetMaxThreads(out int workerThreads, out int completionPortThreads) =>
        workerThreads = completionPortThreads = MostWorkers;
    public static void GetMinThreads(out int workerThreads, out int completionPortThreads) =>
        workerThreads = completionPortThreads = 1;

    public static void GetAvailableThreads(out int workerThreads, out int completionPortThreads) {
      workerThreads = MostWorkers - _workers;
      completionPortThreads = MostWorkers;
    }

    /// Both refuse: the pool keeps its own limits.
    public static bool SetMinThreads(int workerThreads, int completionPortThreads) => false;
    public static bool SetMaxThreads(int workerThreads, int completionPortThreads) => false;

    internal static void Post(Action work) {
      using (Exclusive.Begin()) {
        _work.Enqueue(work);
        Staff();
      }
    }

    internal static void Work() {
      _coming--;
      Thread self = Thread.CurrentThread;
      self.IsThreadPoolThread = true;
      for (Action work; (work = TakeOrRetire(self)) != null; self.Context = null) Kernel.Guarded(work);
    }

    static Action TakeOrRetire(Thread self) {
      using (Exclusive.Begin()) {
        _taken++;
        if (_work.Count > 0) return _work.Dequeue();
        self.IsThreadPoolThread = false;
        _workers--;
        return null;
      }
    }

    /// Blocks a worker.
    internal static void Park(long ticks) {
      using (Exclusive.Begin()) {
        _blocked++;
        Staff();
      }
      Kernel.Park(ticks, false);
      _blocked--;
    }

    static void Staff() {
      if (_work.Count == 0) return;
      if (_workers == _blocked) Hire();
      if (!_isWatched) Watch();
    }

    static void Hire() {
      if (_workers == MostWorkers) return;
      Kernel.Summon(_workers < MostBorrowed ? Duty.Pool : Duty.PoolOnOwnThread);
      _workers++;
      _coming++;
    }

    /// The more are running, the longer it looks on: long computations must not get a thread each.
    static void Watch() {
      _isWatched = true;
      int seen = _taken, running = Math.Max(1, Math.Min(_workers - _blocked, 10));
      Alarm.Start(Patience * running * running, () => {
        using (Exclusive.Begin()) {
          _isWatched = false;
          if (_work.Count > 0 && _taken == seen && _coming == 0) Hire();
          Staff();
        }
      });
    }
  }
}
