using System.Collections.Generic;

namespace System.Threading.Tasks {
  /// Two schedulers that share one gate: tasks of the first run beside each other, those of the second only alone.
  public class ConcurrentExclusiveSchedulerPair {
    readonly Queue<Task> _concurrent = new Queue<Task>(), _exclusive = new Queue<Task>();
    readonly TaskScheduler _target;
    readonly TaskCompletionSource<bool> _completion = new TaskCompletionSource<bool>();
    readonly int _most;
    int _running;  // -1 while an exclusive task runs
    bool _isCompleting;

    public ConcurrentExclusiveSchedulerPair() : this(TaskScheduler.Default) {}
    public ConcurrentExclusiveSchedulerPair(TaskScheduler taskScheduler) : this(taskScheduler, int.MaxValue) {}
    public ConcurrentExclusiveSchedulerPair(TaskScheduler taskScheduler, int maxConcurrencyLevel) {
      _target = Argument.NotNull(taskScheduler, nameof(taskScheduler));
      _most = maxConcurrencyLevel == -1 ? int.MaxValue
                                        : Argument.Positive(maxConcurrencyLevel, nameof(maxConcurrencyLevel));
      ConcurrentScheduler = new Side(this, _concurrent, _most);
      ExclusiveScheduler = new Side(this, _exclusive, 1);
    }

    public TaskScheduler ConcurrentScheduler { get; }
    public TaskScheduler ExclusiveScheduler { get; }
    public Task Completion => _completion.Task;

    /// Neither takes more tasks; `Completion` ends when those that it has are done.
    public void Complete() {
      _isCompleting = true;
      Advance();
    }

    void Advance() {
      for (Action next; (next = Next()) != null;) new Task(next).Start(_target);
      if (_isCompleting && _running == 0) _completion.TrySetResult(true);
    }

    /// What may run now, or null. An exclusive task that waits keeps further concurrent ones back.
    [Atomic]
    Action Next() {
      bool isAlone = _exclusive.Count > 0;
      if (isAlone ? _running != 0 : _running < 0 || _running == _most || _concurrent.Count == 0) return null;
      Task task = (isAlone ? _exclusive : _concurrent).Dequeue();
      int weight = isAlone ? -1 : 1;
      _running += weight;
      return () => {
        task.TryExecute();
        Interlocked.Add(ref _running, -weight);
        Advance();
      };
    }

    sealed class Side : TaskScheduler {
      readonly ConcurrentExclusiveSchedulerPair _pair;
      readonly Queue<Task> _tasks;

      public Side(ConcurrentExclusiveSchedulerPair pair, Queue<Task> tasks, int most) {
        _pair = pair;
        _tasks = tasks;
        MaximumConcurrencyLevel = most;
      }

      public override int MaximumConcurrencyLevel { get; }

      protected internal override void QueueTask(Task task) {
        if (_pair._isCompleting) throw new InvalidOperationException("The scheduler takes no more tasks.");
        using (Exclusive.Begin()) _tasks.Enqueue(task);
        _pair.Advance();
      }

      protected override IEnumerable<Task> GetScheduledTasks() => _tasks.ToArray();

      /// A task that waits for another one of its own side runs that itself.
      protected override bool TryExecuteTaskInline(Task task, bool taskWasPreviouslyQueued) =>
          TaskScheduler.Current == this && TryExecuteTask(task);
    }
  }
}
