namespace System.Threading {
  public abstract class WaitHandle : IDisposable {
    public const int WaitTimeout = 258;

    /// One for all, since a thread may wait for several.
    internal static readonly Condition Changed = new Condition();

    bool _isDisposed;

    internal WaitHandle() {}

    internal abstract bool IsFreeFor(Thread thread);
    internal abstract void Take(Thread thread);

    public virtual bool WaitOne() => WaitOne(Timeout.Infinite);
    public virtual bool WaitOne(int millisecondsTimeout) => WaitAny(new[] { this }, millisecondsTimeout) == 0;
    public virtual bool WaitOne(TimeSpan timeout) => WaitOne(Deadline.Milliseconds(timeout));
    public virtual bool WaitOne(int millisecondsTimeout, bool exitContext) => WaitOne(millisecondsTimeout);
    public virtual bool WaitOne(TimeSpan timeout, bool exitContext) => WaitOne(timeout);

    public static int WaitAny(WaitHandle[] waitHandles) => WaitAny(waitHandles, Timeout.Infinite);
    public static int WaitAny(WaitHandle[] waitHandles, TimeSpan timeout) =>
        WaitAny(waitHandles, Deadline.Milliseconds(timeout));

    public static int WaitAny(WaitHandle[] waitHandles, int millisecondsTimeout) {
      Check(waitHandles);
      Thread self = Thread.CurrentThread;
      int index = -1;
      return Changed.Wait(() => {
        index = Array.FindIndex(waitHandles, handle => handle.IsFreeFor(self));
        if (index >= 0) waitHandles[index].Take(self);
        return index >= 0;
      }, millisecondsTimeout) ? index : WaitTimeout;
    }

    public static bool WaitAll(WaitHandle[] waitHandles) => WaitAll(waitHandles, Timeout.Infinite);
    public static bool WaitAll(WaitHandle[] waitHandles, TimeSpan timeout) =>
        WaitAll(waitHandles, Deadline.Milliseconds(timeout));

    public static bool WaitAll(WaitHandle[] waitHandles, int millisecondsTimeout) {
      Check(waitHandles);
      Thread self = Thread.CurrentThread;
      return Changed.Wait(() => {
        if (!Array.TrueForAll(waitHandles, handle => handle.IsFreeFor(self))) return false;
        foreach (WaitHandle handle in waitHandles) handle.Take(self);
        return true;
      }, millisecondsTimeout);
    }

    public virtual void Close() => Dispose();
    public void Dispose() => _isDisposed = true;

    internal void CheckOpen() {
      if (_isDisposed) throw new ObjectDisposedException(null, "Safe handle has been closed");
    }

    static void Check(WaitHandle[] waitHandles) {
      Argument.NotNull(waitHandles, nameof(waitHandles));
      if (waitHandles.Length == 0) throw new ArgumentException("Waithandle array may not be empty.");
      foreach (WaitHandle handle in waitHandles) (Argument.NotNull(handle, nameof(waitHandles))).CheckOpen();
    }
  }

  public enum EventResetMode { AutoReset, ManualReset }

  public class EventWaitHandle : WaitHandle {
    readonly EventResetMode _mode;
    internal bool IsSet;

    public EventWaitHandle(bool initialState, EventResetMode mode) {
      IsSet = initialState;
      _mode = mode;
    }

    public bool Set() => Change(true);
    public bool Reset() => Change(false);

    bool Change(bool isSet) {
      CheckOpen();
      using (Exclusive.Begin()) {
        IsSet = isSet;
        if (isSet) Changed.Signal();
      }
      return true;
    }

    internal sealed override bool IsFreeFor(Thread thread) => IsSet;
    internal sealed override void Take(Thread thread) => IsSet = _mode == EventResetMode.ManualReset;
  }

  public sealed class ManualResetEvent : EventWaitHandle {
    public ManualResetEvent(bool initialState) : base(initialState, EventResetMode.ManualReset) {}
  }

  public sealed class AutoResetEvent : EventWaitHandle {
    public AutoResetEvent(bool initialState) : base(initialState, EventResetMode.AutoReset) {}
  }

  public sealed class Mutex : WaitHandle {
    Thread _owner;
    int _depth;

    public Mutex() {}

    public Mutex(bool initiallyOwned) {
      if (initiallyOwned) Take(Thread.CurrentThread);
    }

    public void ReleaseMutex() {
      if (_owner != Thread.CurrentThread)
        throw new ApplicationException(
            "Object synchronization method was called from an unsynchronized block of code.");
      if (--_depth == 0) _owner = null;
      Changed.Signal();
    }

    internal override bool IsFreeFor(Thread thread) => _owner == null || _owner == thread;

    internal override void Take(Thread thread) {
      _owner = thread;
      _depth++;
    }
  }

  public sealed class Semaphore : WaitHandle {
    Permits _permits;

    public Semaphore(int initialCount, int maximumCount) { _permits = new Permits(initialCount, maximumCount); }

    public int Release() => Release(1);

    public int Release(int releaseCount) {
      int before = _permits.Add(releaseCount);
      Changed.Signal();
      return before;
    }

    internal override bool IsFreeFor(Thread thread) => _permits.Count > 0;
    internal override void Take(Thread thread) => _permits.TryTake();
  }
}
