namespace System.Threading.Tasks {
  public enum TaskStatus {
    Created, WaitingForActivation, WaitingToRun, Running, WaitingForChildrenToComplete,
    RanToCompletion, Canceled, Faulted,
  }

  [Flags]
  public enum TaskCreationOptions {
    None = 0, PreferFairness = 1, LongRunning = 2, AttachedToParent = 4, DenyChildAttach = 8, HideScheduler = 16,
    RunContinuationsAsynchronously = 64,
  }

  [Flags]
  public enum TaskContinuationOptions {
    None = 0, PreferFairness = 1, LongRunning = 2, AttachedToParent = 4, DenyChildAttach = 8, HideScheduler = 16,
    LazyCancellation = 32, RunContinuationsAsynchronously = 64,
    NotOnRanToCompletion = 0x10000, NotOnFaulted = 0x20000, NotOnCanceled = 0x40000,
    OnlyOnCanceled = 0x30000, OnlyOnFaulted = 0x50000, OnlyOnRanToCompletion = 0x60000,
    ExecuteSynchronously = 0x80000,
  }

  /// Where a task runs: on the pool, or through a context.
  public sealed class TaskScheduler {
    readonly SynchronizationContext _context;

    internal TaskScheduler(SynchronizationContext context) { _context = context; }

    public static TaskScheduler Default { get; } = new TaskScheduler(null);
    public static TaskScheduler Current => Default;

    public static TaskScheduler FromCurrentSynchronizationContext() => new TaskScheduler(
        SynchronizationContext.Current ??
        throw new InvalidOperationException("The current SynchronizationContext may not be used as a TaskScheduler."));

    internal bool IsHere => _context == null || _context == SynchronizationContext.Current;

    internal void Post(Action work) {
      if (_context == null) ThreadPool.Post(work);
      else _context.Post(work);
    }
  }
}
