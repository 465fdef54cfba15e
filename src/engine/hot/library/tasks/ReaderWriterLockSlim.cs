using System.Collections.Generic;

namespace System.Threading {
  public enum LockRecursionPolicy { NoRecursion, SupportsRecursion }

  /// A writer that waits keeps new readers out.
  public class ReaderWriterLockSlim : IDisposable {
    // Each has a thread once for every time that it has entered.
    readonly List<Thread> _readers = new List<Thread>(), _upgraders = new List<Thread>(), _writers = new List<Thread>();
    readonly Condition _exited = Condition.OfLock();
    int _waitingWriters;

    public ReaderWriterLockSlim() {}
    public ReaderWriterLockSlim(LockRecursionPolicy recursionPolicy) { RecursionPolicy = recursionPolicy; }

    public LockRecursionPolicy RecursionPolicy { get; }
    public int CurrentReadCount => _readers.Count;
    public int WaitingWriteCount => _waitingWriters;
    public bool IsReadLockHeld => IsAmong(_readers);
    public bool IsUpgradeableReadLockHeld => IsAmong(_upgraders);
    public bool IsWriteLockHeld => IsAmong(_writers);

    public void EnterReadLock() => TryEnterReadLock(Timeout.Infinite);
    public void EnterUpgradeableReadLock() => TryEnterUpgradeableReadLock(Timeout.Infinite);
    public void EnterWriteLock() => TryEnterWriteLock(Timeout.Infinite);
    public bool TryEnterReadLock(TimeSpan timeout) => TryEnterReadLock(Deadline.Milliseconds(timeout));
    public bool TryEnterUpgradeableReadLock(TimeSpan timeout) =>
        TryEnterUpgradeableReadLock(Deadline.Milliseconds(timeout));
    public bool TryEnterWriteLock(TimeSpan timeout) => TryEnterWriteLock(Deadline.Milliseconds(timeout));
    public void ExitReadLock() => Exit(_readers);
    public void ExitUpgradeableReadLock() => Exit(_upgraders);
    public void ExitWriteLock() => Exit(_writers);

    public bool TryEnterReadLock(int millisecondsTimeout) => Enter(_readers, millisecondsTimeout);
    public bool TryEnterUpgradeableReadLock(int millisecondsTimeout) => Enter(_upgraders, millisecondsTimeout);

    public bool TryEnterWriteLock(int millisecondsTimeout) {
      _waitingWriters++;
      try {
        return Enter(_writers, millisecondsTimeout);
      } finally {
        _waitingWriters--;
        _exited.Signal();
      }
    }

    public void Dispose() {}

    bool Enter(List<Thread> holders, int millisecondsTimeout) {
      bool mayWrite = IsWriteLockHeld || IsUpgradeableReadLockHeld, reads = IsReadLockHeld;
      bool recurses = reads || IsWriteLockHeld || IsAmong(holders);
      if (RecursionPolicy == LockRecursionPolicy.NoRecursion ? recurses : reads && !mayWrite && holders != _readers)
        throw new LockRecursionException();

      Thread self = Thread.CurrentThread;
      return _exited.Wait(() => {
        bool isFree = IsAlone(self, _writers) && (holders == _readers || IsAlone(self, _upgraders)) &&
                      (holders == _writers ? IsAlone(self, _readers) : mayWrite || reads || _waitingWriters == 0);
        if (isFree) holders.Add(self);
        return isFree;
      }, millisecondsTimeout);
    }

    void Exit(List<Thread> holders) {
      using (Exclusive.Begin()) {
        if (!holders.Remove(Thread.CurrentThread))
          throw new SynchronizationLockException("The lock is being released without being held.");
      }
      _exited.Signal();
    }

    static bool IsAlone(Thread self, List<Thread> holders) => holders.TrueForAll(holder => holder == self);

    static bool IsAmong(List<Thread> holders) {
      using (Exclusive.Begin()) return holders.Contains(Thread.CurrentThread);
    }
  }
}
