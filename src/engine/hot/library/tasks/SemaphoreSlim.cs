using System.Collections.Generic;
using System.Threading.Tasks;

namespace System.Threading {
  /// What a semaphore counts.
  struct Permits {
    readonly int _most;
    public int Count;

    public Permits(int initialCount, int maxCount) {
      if (maxCount < 1) throw new ArgumentOutOfRangeException(nameof(maxCount));
      if (initialCount < 0 || initialCount > maxCount) throw new ArgumentOutOfRangeException(nameof(initialCount));
      Count = initialCount;
      _most = maxCount;
    }

    /// Gives the count before.
    [Atomic]
    public int Add(int releaseCount) {
      if (releaseCount < 1) throw new ArgumentOutOfRangeException(nameof(releaseCount));
      if (releaseCount > _most - Count) throw new SemaphoreFullException();
      return (Count += releaseCount) - releaseCount;
    }

    public bool TryTake() => Count > 0 && Count-- > 0;
  }

  public class SemaphoreSlim : IDisposable {
    readonly Condition _released = Condition.OfLock();
    readonly Queue<Task<bool>> _awaiting = new Queue<Task<bool>>();  // those that gave up stay for a while
    Permits _permits;
    bool _isDisposed;

    public SemaphoreSlim(int initialCount) : this(initialCount, int.MaxValue) {}
    public SemaphoreSlim(int initialCount, int maxCount) { _permits = new Permits(initialCount, maxCount); }

    public int CurrentCount => _permits.Count;

    public void Wait() => Wait(Timeout.Infinite);
    public void Wait(CancellationToken cancellationToken) => Wait(Timeout.Infinite, cancellationToken);
    public bool Wait(int millisecondsTimeout) => Wait(millisecondsTimeout, CancellationToken.None);
    public bool Wait(TimeSpan timeout) => Wait(Deadline.Milliseconds(timeout));
    public bool Wait(TimeSpan timeout, CancellationToken cancellationToken) =>
        Wait(Deadline.Milliseconds(timeout), cancellationToken);

    public bool Wait(int millisecondsTimeout, CancellationToken cancellationToken) {
      CheckOpen();
      return _released.Wait(() => _permits.TryTake(), millisecondsTimeout, cancellationToken);
    }

    public Task WaitAsync() => WaitAsync(Timeout.Infinite);
    public Task WaitAsync(CancellationToken cancellationToken) => WaitAsync(Timeout.Infinite, cancellationToken);
    public Task<bool> WaitAsync(int millisecondsTimeout) => WaitAsync(millisecondsTimeout, CancellationToken.None);
    public Task<bool> WaitAsync(TimeSpan timeout) => WaitAsync(Deadline.Milliseconds(timeout));
    public Task<bool> WaitAsync(TimeSpan timeout, CancellationToken cancellationToken) =>
        WaitAsync(Deadline.Milliseconds(timeout), cancellationToken);

    public Task<bool> WaitAsync(int millisecondsTimeout, CancellationToken cancellationToken) {
      CheckOpen();
      Deadline.Check(millisecondsTimeout, nameof(millisecondsTimeout));
      if (cancellationToken.IsCancellationRequested) return Task.FromCanceled<bool>(cancellationToken);
      Task<bool> task;
      using (Exclusive.Begin()) {
        if (_permits.TryTake()) return Task.FromResult(true);
        if (millisecondsTimeout == 0) return Task.FromResult(false);
        while (_awaiting.Count > 0 && _awaiting.Peek().IsCompleted) _awaiting.Dequeue();
        // Who releases goes on first.
        _awaiting.Enqueue(task = new Task<bool>(TaskCreationOptions.RunContinuationsAsynchronously, null));
      }
      task.EndBy(millisecondsTimeout, () => {
        if (Claim(task)) task.TrySetResult(false);
      }, cancellationToken, () => {
        if (Claim(task)) task.TrySetCanceled(cancellationToken);
      });
      return task;
    }

    /// The right to complete it: a permit must not go to one that is just timing out.
    static bool Claim(Task task) => task.TryMove(TaskStatus.WaitingForActivation, TaskStatus.Running);

    public int Release() => Release(1);

    public int Release(int releaseCount) {
      CheckOpen();
      int before = _permits.Add(releaseCount);
      _released.Signal();
      for (Task<bool> next; (next = TakeServed()) != null;) next.TrySetResult(true);
      return before;
    }

    Task<bool> TakeServed() {
      using (Exclusive.Begin()) {
        while (_awaiting.Count > 0 && _permits.Count > 0) {
          Task<bool> next = _awaiting.Dequeue();
          if (Claim(next) && _permits.TryTake()) return next;
        }
        return null;
      }
    }

    public void Dispose() => _isDisposed = true;

    void CheckOpen() {
      if (_isDisposed) throw new ObjectDisposedException(null, "The semaphore has been disposed.");
    }
  }
}
