namespace System.Threading {
  /// What the two events share.
  public abstract class WaitableEvent : IDisposable {
    internal readonly ManualResetEvent Event = new ManualResetEvent(false);

    internal WaitableEvent() {}

    public bool IsSet => Event.IsSet;
    public WaitHandle WaitHandle => Event;

    public void Wait() => Wait(Timeout.Infinite);
    public void Wait(CancellationToken cancellationToken) => Wait(Timeout.Infinite, cancellationToken);
    public bool Wait(int millisecondsTimeout) => Wait(millisecondsTimeout, CancellationToken.None);
    public bool Wait(TimeSpan timeout) => Wait(Deadline.Milliseconds(timeout));
    public bool Wait(TimeSpan timeout, CancellationToken cancellationToken) =>
        Wait(Deadline.Milliseconds(timeout), cancellationToken);

    public bool Wait(int millisecondsTimeout, CancellationToken cancellationToken) {
      Event.CheckOpen();
      return WaitHandle.Changed.Wait(() => IsSet, millisecondsTimeout, cancellationToken);
    }

    public void Dispose() => Event.Dispose();
  }

  public class ManualResetEventSlim : WaitableEvent {
    public ManualResetEventSlim() {}
    public ManualResetEventSlim(bool initialState) { Event.IsSet = initialState; }
    public ManualResetEventSlim(bool initialState, int spinCount) : this(initialState) {}

    public void Reset() => Event.Reset();

    /// Allowed after `Dispose`: who was woken by an earlier call may have gone that far.
    public void Set() {
      using (Exclusive.Begin()) {
        Event.IsSet = true;
        WaitHandle.Changed.Signal();
      }
    }
  }

  public class CountdownEvent : WaitableEvent {
    public CountdownEvent(int initialCount) { Reset(initialCount); }

    public int InitialCount { get; private set; }
    public int CurrentCount { get; private set; }

    public void Reset() => Reset(InitialCount);

    public void Reset(int count) {
      if (count < 0) throw new ArgumentOutOfRangeException(nameof(count));
      using (Exclusive.Begin()) SetCount(InitialCount = count);
    }

    public bool Signal() => Signal(1);

    public bool Signal(int signalCount) {
      if (signalCount < 1) throw new ArgumentOutOfRangeException(nameof(signalCount));
      using (Exclusive.Begin()) {
        if (signalCount > CurrentCount)
          throw new InvalidOperationException("Invalid attempt made to decrement the event's count below zero.");
        SetCount(CurrentCount - signalCount);
        return IsSet;
      }
    }

    public void AddCount() => AddCount(1);

    public void AddCount(int signalCount) {
      if (!TryAddCount(signalCount))
        throw new InvalidOperationException("The event is already signaled and cannot be incremented.");
    }

    public bool TryAddCount() => TryAddCount(1);

    public bool TryAddCount(int signalCount) {
      if (signalCount < 1) throw new ArgumentOutOfRangeException(nameof(signalCount));
      using (Exclusive.Begin()) {
        if (!IsSet) SetCount(checked(CurrentCount + signalCount));
        return !IsSet;
      }
    }

    void SetCount(int count) {
      CurrentCount = count;
      if (count == 0) Event.Set();
      else Event.Reset();
    }
  }
}
