using System.Collections.Generic;

namespace System.Threading {
  /// Threads that wait for something: all that blocks is made of this. A waiter brings an attempt, which takes what it
  /// waits for if that is there. Attempts are atomic, and may run on another thread.
  sealed class Condition {
    sealed class Waiter {
      public readonly int ThreadId = Kernel.ThreadId();
      public readonly long Since = Kernel.Now();
      public Func<bool> Attempt;
      public bool IsServed;

      public void Wake() => Kernel.Wake(ThreadId);
    }

    readonly long _patience;
    List<Waiter> _waiters;
    bool _hasSleepers;

    /// `Signal` serves the waiters itself, in their order, so none misses a state that is over before it runs.
    public Condition() {}
    Condition(long patience) { _patience = patience; }

    /// Handing a lock over would cost a switch of threads at every use. So those who wait for one are only woken to try
    /// again, until they have waited long.
    public static Condition OfLock() => new Condition(5 * TimeSpan.TicksPerMillisecond);

    public bool Wait(Func<bool> attempt, int millisecondsTimeout,
                     CancellationToken token = default(CancellationToken)) {
      var deadline = new Deadline(millisecondsTimeout);
      token.ThrowIfCancellationRequested();
      Waiter waiter;
      using (Exclusive.Begin()) {
        if (attempt()) return true;
        if (millisecondsTimeout == 0) return false;
        waiter = new Waiter { Attempt = attempt };
        (_waiters ?? (_waiters = new List<Waiter>())).Add(waiter);
      }
      Thread self = Thread.CurrentThread;
      try {
        using (token.Register(waiter.Wake)) {
          while (!Retry(waiter) && !deadline.HasPassed && !token.IsCancellationRequested && !self.IsInterrupted)
            self.Block(deadline.TicksLeft, isSleep: false);
        }
      } finally {
        using (Exclusive.Begin()) _waiters.Remove(waiter);
      }
      if (waiter.IsServed) return true;
      token.ThrowIfCancellationRequested();
      self.ThrowIfInterrupted();
      return false;
    }

    bool Retry(Waiter waiter) {
      using (Exclusive.Begin()) {
        _hasSleepers = true;
        return waiter.IsServed || (waiter.IsServed = waiter.Attempt());
      }
    }

    /// After a change that may let attempts succeed.
    public void Signal() {
      if (_hasSleepers || (_patience == 0 && _waiters != null)) WakeAll();
    }

    void WakeAll() {
      using (Exclusive.Begin()) {
        _hasSleepers = false;
        long now = Kernel.Now();
        for (int i = 0; i < _waiters.Count; i++) {
          Waiter waiter = _waiters[i];
          if (waiter.IsServed) continue;
          if (now - waiter.Since < _patience || (waiter.IsServed = waiter.Attempt())) waiter.Wake();
          else _hasSleepers = true;
        }
      }
    }
  }

  /// Opens once, and stays open.
  sealed class Latch {
    readonly Condition _opened = new Condition();

    public bool IsOpen { get; private set; }

    public void Open() {
      IsOpen = true;
      _opened.Signal();
    }

    public bool Wait(int millisecondsTimeout, CancellationToken token = default(CancellationToken)) =>
        _opened.Wait(() => IsOpen, millisecondsTimeout, token);
  }
}
