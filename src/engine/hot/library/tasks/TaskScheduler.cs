using System.Collections.Generic;

namespace System.Threading.Tasks {
  /// Where tasks run.
  public abstract class TaskScheduler {
    static int _lastId;

    protected TaskScheduler() {}

    public static TaskScheduler Default { get; } = new PoolScheduler();
    public static TaskScheduler Current => Thread.CurrentThread.RunningTask?.SchedulerWithin ?? Default;

    public static TaskScheduler FromCurrentSynchronizationContext() => new ContextScheduler(
        SynchronizationContext.Current ??
        throw new InvalidOperationException("The current SynchronizationContext may not be used as a TaskScheduler."));

    public int Id { get; } = Interlocked.Increment(ref _lastId);
    public virtual int MaximumConcurrencyLevel => int.MaxValue;

    protected internal abstract void QueueTask(Task task);
    protected abstract bool TryExecuteTaskInline(Task task, bool taskWasPreviouslyQueued);
    protected abstract IEnumerable<Task> GetScheduledTasks();
    protected internal virtual bool TryDequeue(Task task) => false;

    protected bool TryExecuteTask(Task task) =>
        task.Scheduler == this
            ? task.TryExecute()
            : throw new InvalidOperationException("The task was queued to a different TaskScheduler.");

    internal bool TryInline(Task task, bool wasQueued) => TryExecuteTaskInline(task, wasQueued);
  }

  sealed class PoolScheduler : TaskScheduler {
    protected internal override void QueueTask(Task task) => ThreadPool.Post(() => task.TryExecute());
    protected override IEnumerable<Task> GetScheduledTasks() => throw new NotSupportedException();

    /// A worker runs what it waits for: work that splits itself and waits for the parts would use up the pool.
    protected override bool TryExecuteTaskInline(Task task, bool wasQueued) =>
        (!wasQueued || Thread.CurrentThread.IsThreadPoolThread) && task.TryExecute();
  }

  sealed class ContextScheduler : TaskScheduler {
    readonly SynchronizationContext _context;

    public ContextScheduler(SynchronizationContext context) { _context = context; }

    public override int MaximumConcurrencyLevel => 1;

    protected internal override void QueueTask(Task task) => _context.Post(() => task.TryExecute());
    protected override IEnumerable<Task> GetScheduledTasks() => throw new NotSupportedException();
    protected override bool TryExecuteTaskInline(Task task, bool wasQueued) =>
        _context == SynchronizationContext.Current && task.TryExecute();
  }
}
