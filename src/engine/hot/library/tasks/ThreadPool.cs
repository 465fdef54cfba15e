using System.Collections.Generic;

namespace System.Threading {
  public delegate void WaitCallback(object state);
  public delegate void WaitOrTimerCallback(object state, bool timedOut);

  /// Only one thread runs in a domain, so one worker is enough: the lead, who takes the work in its order. It loses
  /// that place when it blocks, or when the queue hasn't moved for a while: it may be spinning, or waiting in the host.
  public static class ThreadPool {
    internal const int MostWorkers = 256;
    const int MostBorrowed = 16;  // from the engine's workers, which others need too
    const int MillisecondsBetweenLooks = 10;

    static readonly Queue<Action> _work = new Queue<Action>();
    static Thread _lead;
    static int _workers, _blocked;
    static int _looksAtStandstill;
    static bool _isOneComing, _isWatched;

    public static bool QueueUserWorkItem(WaitCallback callBack) => QueueUserWorkItem(callBack, null);
    public static bool UnsafeQueueUserWorkItem(WaitCallback callBack, object state) =>
        QueueUserWorkItem(callBack, state);

    public static bool QueueUserWorkItem(WaitCallback callBack, object state) {
      Argument.NotNull(callBack, nameof(callBack));
      Post(Flow.Carry(() => callBack(state)));
      return true;
    }

    /// Calls each time when the handle is free or the time is over, until it is unregistered.
    public static RegisteredWaitHandle RegisterWaitForSingleObject(
        WaitHandle waitObject, WaitOrTimerCallback callBack, object state, int millisecondsTimeOutInterval,
        bool executeOnlyOnce) {
      Argument.NotNull(waitObject, nameof(waitObject));
      Argument.NotNull(callBack, nameof(callBack));
      var registered = new RegisteredWaitHandle();
      var handles = new[] { waitObject, registered.Ended };
      Post(Flow.Carry(() => {
        do {
          int free = WaitHandle.WaitAny(handles, millisecondsTimeOutInterval);
          if (free == 1) return;
          callBack(state, free == WaitHandle.WaitTimeout);
        } while (!executeOnlyOnce);
      }));
      return registered;
    }

    public static RegisteredWaitHandle RegisterWaitForSingleObject(
        WaitHandle waitObject, WaitOrTimerCallback callBack, object state, TimeSpan timeout, bool executeOnlyOnce) =>
        RegisterWaitForSingleObject(waitObject, callBack, state, Deadline.Milliseconds(timeout), executeOnlyOnce);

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
      Thread self = Thread.CurrentThread;
      using (Exclusive.Begin()) {
        _isOneComing = false;
        _lead = _lead ?? self;
      }
      self.IsThreadPoolThread = true;
      for (Action work; (work = TakeOrRetire(self)) != null;) {
        Kernel.Guarded(work);
        self.Context = null;
        self.Flow = null;
      }
    }

    static Action TakeOrRetire(Thread self) {
      using (Exclusive.Begin()) {
        if (_lead == self) _lead = null;
        if (_lead == null && _work.Count > 0) {
          _lead = self;
          _looksAtStandstill = 0;
          return _work.Dequeue();
        }
        self.IsThreadPoolThread = false;
        _workers--;
        return null;
      }
    }

    /// Blocks a worker.
    internal static void Park(Thread self, long ticks) {
      using (Exclusive.Begin()) {
        if (_lead == self) _lead = null;
        Staff();
        _blocked++;
      }
      Kernel.Park(ticks, false);
      _blocked--;
    }

    static void Staff() {
      if (_work.Count == 0) return;
      if (_lead == null && !_isOneComing && _workers < MostWorkers) {
        Kernel.Summon(_workers < MostBorrowed ? Duty.Pool : Duty.PoolOnOwnThread);
        _workers++;
        _isOneComing = true;
      }
      if (!_isWatched) Alarm.Start(MillisecondsBetweenLooks, Look);
      _isWatched = true;
    }

    /// Looks are counted instead of time, so that work doesn't change its order when the whole device stalls. The more
    /// are running, the more it takes: long computations must not get a thread each.
    static void Look() {
      using (Exclusive.Begin()) {
        _isWatched = false;
        int running = Math.Min(_workers - _blocked, 10);
        if (_work.Count > 0 && ++_looksAtStandstill > 2 + running * running) _lead = null;
        Staff();
      }
    }
  }

  public sealed class RegisteredWaitHandle : MarshalByRefObject {
    internal readonly ManualResetEvent Ended = new ManualResetEvent(false);

    internal RegisteredWaitHandle() {}

    /// `waitObject` is set when no further call will begin.
    public bool Unregister(WaitHandle waitObject) {
      Ended.Set();
      (waitObject as EventWaitHandle)?.Set();
      return true;
    }
  }
}
