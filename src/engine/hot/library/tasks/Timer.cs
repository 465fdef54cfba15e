namespace System.Threading {
  public delegate void TimerCallback(object state);

  /// Calls on the pool until it is disposed, whether or not anybody holds it.
  public sealed class Timer : IDisposable {
    readonly Action _call;
    Alarm _next;
    int _schedule;  // tells an alarm that is just ringing that it was replaced
    bool _isDisposed;

    public Timer(TimerCallback callback) : this(callback, null, Timeout.Infinite, Timeout.Infinite) {
      _call = Flow.Carry(() => callback(this));
    }

    public Timer(TimerCallback callback, object state, int dueTime, int period)
        : this(callback, state, (long)dueTime, period) {}
    public Timer(TimerCallback callback, object state, TimeSpan dueTime, TimeSpan period)
        : this(callback, state, Deadline.Milliseconds(dueTime), Deadline.Milliseconds(period)) {}

    public Timer(TimerCallback callback, object state, long dueTime, long period) {
      Argument.NotNull(callback, nameof(callback));
      _call = Flow.Carry(() => callback(state));
      Change(dueTime, period);
    }

    public bool Change(int dueTime, int period) => Change((long)dueTime, period);
    public bool Change(TimeSpan dueTime, TimeSpan period) =>
        Change(Deadline.Milliseconds(dueTime), Deadline.Milliseconds(period));

    public bool Change(long dueTime, long period) {
      Deadline.Check(dueTime, nameof(dueTime));
      Deadline.Check(period, nameof(period));
      using (Exclusive.Begin()) {
        if (_isDisposed) throw new ObjectDisposedException(null);
        _next?.Stop();
        _schedule++;
        if (dueTime >= 0)
          Plan(Kernel.Now() + dueTime * TimeSpan.TicksPerMillisecond, period * TimeSpan.TicksPerMillisecond);
      }
      return true;
    }

    public void Dispose() {
      using (Exclusive.Begin()) {
        if (!_isDisposed) Change(Timeout.Infinite, Timeout.Infinite);
        _isDisposed = true;
      }
    }

    /// Periods that were missed aren't made up for.
    void Plan(long due, long period) {
      int schedule = _schedule;
      _next = Alarm.StartAt(due, () => {
        using (Exclusive.Begin()) {
          if (schedule != _schedule) return;
          if (period > 0) Plan(due + ((Kernel.Now() - due) / period + 1) * period, period);
        }
        ThreadPool.Post(() => {
          if (schedule == _schedule) _call();
        });
      });
    }
  }
}
