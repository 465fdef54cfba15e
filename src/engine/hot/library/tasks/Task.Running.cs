using System.Collections.Generic;

namespace System.Threading.Tasks {
  /// This part is about tasks that have a body.
  public partial class Task {
    Job _job;

    sealed class Job {
      public Delegate Body;
      public CancellationToken Token;
      public TaskScheduler Scheduler;
      public List<Task> Children;
      public readonly Flow Flow = Flow.Current;
    }

    public Task(Action action) : this(CancellationToken.None, 0, action, null) {}
    public Task(Action action, CancellationToken cancellationToken) : this(cancellationToken, 0, action, null) {}
    public Task(Action action, TaskCreationOptions creationOptions)
        : this(CancellationToken.None, creationOptions, action, null) {}
    public Task(Action action, CancellationToken cancellationToken, TaskCreationOptions creationOptions)
        : this(cancellationToken, creationOptions, action, null) {}
    public Task(Action<object> action, object state) : this(CancellationToken.None, 0, action, state) {}
    public Task(Action<object> action, object state, CancellationToken cancellationToken)
        : this(cancellationToken, 0, action, state) {}
    public Task(Action<object> action, object state, TaskCreationOptions creationOptions)
        : this(CancellationToken.None, creationOptions, action, state) {}
    public Task(Action<object> action, object state, CancellationToken cancellationToken,
        TaskCreationOptions creationOptions)
        : this(cancellationToken, creationOptions, action, state) {}

    internal Task(CancellationToken token, TaskCreationOptions options, Delegate body, object state)
        : this(options, state) {
      _job = new Job { Body = Argument.NotNull(body, "action"), Token = token };
      _status = TaskStatus.Created;
      if ((options & TaskCreationOptions.AttachedToParent) != 0) Thread.CurrentThread.RunningTask?.Adopt(this);
      if (token.CanBeCanceled) EndBy(Timeout.Infinite, null, token, CancelUnlessBegun);
    }

    public static TaskFactory Factory => TaskFactory.Plain;
    public static int? CurrentId => Thread.CurrentThread.RunningTask?.Id;

    internal TaskScheduler Scheduler => _job?.Scheduler;
    /// The current one for its body.
    internal TaskScheduler SchedulerWithin =>
        (CreationOptions & TaskCreationOptions.HideScheduler) == 0 ? Scheduler : null;

    public void Start() => Start(TaskScheduler.Current);
    public void RunSynchronously() => RunSynchronously(TaskScheduler.Current);

    public void Start(TaskScheduler scheduler) {
      if (!TryQueue(TaskStatus.Created, scheduler)) throw CannotStart();
    }

    public void RunSynchronously(TaskScheduler scheduler) {
      if (!TryQueue(TaskStatus.Created, scheduler, mayRunInline: true)) throw CannotStart();
      Block(Timeout.Infinite, CancellationToken.None);
    }

    Exception CannotStart() => new InvalidOperationException(
        IsCompleted ? "Start may not be called on a task that has completed."
                    : "Start may not be called on a task that was already started.");

    [Atomic]
    internal bool TryMove(TaskStatus from, TaskStatus to) {
      if (_status != from) return false;
      _status = to;
      return true;
    }

    internal bool TryQueue(TaskStatus from, TaskScheduler scheduler, bool mayRunInline = false) {
      Argument.NotNull(scheduler, nameof(scheduler));
      if (!TryMove(from, TaskStatus.WaitingToRun)) return false;
      _job.Scheduler = scheduler;
      if (!mayRunInline || !scheduler.TryInline(this, wasQueued: false)) scheduler.QueueTask(this);
      return true;
    }

    [Atomic]
    internal void CancelUnlessBegun() {
      if (_status >= TaskStatus.Running) return;
      _status = TaskStatus.Running;
      TrySetCanceled(_job.Token);
    }

    void Adopt(Task child) {
      if ((CreationOptions & TaskCreationOptions.DenyChildAttach) == 0)
        (_job.Children ?? (_job.Children = new List<Task>())).Add(child);
    }

    /// Before the caller waits for it without end.
    void OfferToRun() {
      if (_status == TaskStatus.WaitingToRun) Scheduler?.TryInline(this, wasQueued: true);
    }

    /// Runs the body, unless another thread was first.
    internal bool TryExecute() {
      if (!TryMove(TaskStatus.WaitingToRun, TaskStatus.Running)) return false;
      Exception thrown = null;
      Thread self = Thread.CurrentThread;
      Task outer = Interlocked.Exchange(ref self.RunningTask, this);
      Flow outerFlow = Flow.Enter(_job.Flow);
      try {
        Invoke(Interlocked.Exchange(ref _job.Body, null));
      } catch (Exception error) {
        thrown = error;
      }
      self.RunningTask = outer;
      Flow.Current = outerFlow;
      if (_job.Children == null) End(thrown);
      else EndAfterChildren(thrown);
      return true;
    }

    internal virtual void Invoke(Delegate body) {
      if (body is Action) ((Action)body)();
      else ((Action<object>)body)(AsyncState);
    }

    void End(Exception thrown) {
      if (thrown == null) TrySetDone();
      else if (_job.Token.HasCaused(thrown)) TrySetThrown(thrown);
      else TrySetException(thrown);
    }

    void EndAfterChildren(Exception thrown) {
      _status = TaskStatus.WaitingForChildrenToComplete;
      WhenAll(_job.Children).WhenDone(() => {
        var errors = _job.Children.FindAll(child => child.IsFaulted).ConvertAll<Exception>(child => child.Exception);
        if (errors.Count > 0 && thrown != null) errors.Insert(0, thrown);
        if (errors.Count > 0) TrySetErrors(new AggregateException(errors));
        else End(thrown);
      });
    }

    /// Lets `next` run when this one is complete, if `options` allow it then.
    internal T Chain<T>(T next, TaskContinuationOptions options, TaskScheduler scheduler) where T : Task {
      Argument.NotNull(scheduler, nameof(scheduler));
      next.TryMove(TaskStatus.Created, TaskStatus.WaitingForActivation);
      WhenDone(() => next.Follow(this, options, scheduler));
      return next;
    }

    void Follow(Task before, TaskContinuationOptions options, TaskScheduler scheduler) {
      TaskContinuationOptions veto = before.IsFaulted    ? TaskContinuationOptions.NotOnFaulted
                                     : before.IsCanceled ? TaskContinuationOptions.NotOnCanceled
                                                         : TaskContinuationOptions.NotOnRanToCompletion;
      bool mayRunInline =
          (options & TaskContinuationOptions.ExecuteSynchronously) != 0 && Thread.CurrentThread.MayRunWaiters;
      if ((options & veto) != 0) CancelUnlessBegun();
      else TryQueue(TaskStatus.WaitingForActivation, scheduler, mayRunInline);
    }

    public static Task Run(Action action) => Run(action, CancellationToken.None);
    public static Task Run(Func<Task> function) => Run(function, CancellationToken.None);
    public static Task<TResult> Run<TResult>(Func<TResult> function) => Run(function, CancellationToken.None);
    public static Task<TResult> Run<TResult>(Func<Task<TResult>> function) => Run(function, CancellationToken.None);

    public static Task Run(Action action, CancellationToken cancellationToken) =>
        Factory.StartNew(action, cancellationToken, TaskCreationOptions.DenyChildAttach, TaskScheduler.Default);
    public static Task<TResult> Run<TResult>(Func<TResult> function, CancellationToken cancellationToken) =>
        Factory.StartNew(function, cancellationToken, TaskCreationOptions.DenyChildAttach, TaskScheduler.Default);
    public static Task Run(Func<Task> function, CancellationToken cancellationToken) =>
        Run<Task>(function, cancellationToken).Unwrap();
    public static Task<TResult> Run<TResult>(Func<Task<TResult>> function, CancellationToken cancellationToken) =>
        Run<Task<TResult>>(function, cancellationToken).Unwrap();
  }

  public partial class Task<TResult> {
    public Task(Func<TResult> function) : base(CancellationToken.None, 0, function, null) {}
    public Task(Func<TResult> function, CancellationToken cancellationToken)
        : base(cancellationToken, 0, function, null) {}
    public Task(Func<TResult> function, TaskCreationOptions creationOptions)
        : base(CancellationToken.None, creationOptions, function, null) {}
    public Task(Func<TResult> function, CancellationToken cancellationToken, TaskCreationOptions creationOptions)
        : base(cancellationToken, creationOptions, function, null) {}
    public Task(Func<object, TResult> function, object state) : base(CancellationToken.None, 0, function, state) {}
    public Task(Func<object, TResult> function, object state, CancellationToken cancellationToken)
        : base(cancellationToken, 0, function, state) {}
    public Task(Func<object, TResult> function, object state, TaskCreationOptions creationOptions)
        : base(CancellationToken.None, creationOptions, function, state) {}
    public Task(Func<object, TResult> function, object state, CancellationToken cancellationToken,
        TaskCreationOptions creationOptions)
        : base(cancellationToken, creationOptions, function, state) {}

    public static new TaskFactory<TResult> Factory => new TaskFactory<TResult>();

    internal sealed override void Invoke(Delegate body) =>
        _result = body is Func<TResult> ? ((Func<TResult>)body)() : ((Func<object, TResult>)body)(AsyncState);
  }
}
