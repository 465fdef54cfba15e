namespace System.Threading.Tasks {
  /// What the two factories share.
  public abstract class TaskStarter {
    internal TaskStarter() {}

    public CancellationToken CancellationToken { get; internal set; }
    public TaskCreationOptions CreationOptions { get; internal set; }
    public TaskContinuationOptions ContinuationOptions { get; internal set; }
    public TaskScheduler Scheduler { get; internal set; }
    internal TaskScheduler Target => Scheduler ?? TaskScheduler.Current;

    internal static T Queued<T>(T task, TaskScheduler scheduler) where T : Task {
      task.TryQueue(TaskStatus.Created, scheduler);
      return task;
    }
  }

  public class TaskFactory : TaskStarter {
    internal static readonly TaskFactory Plain = new TaskFactory();

    public TaskFactory() {}
    public TaskFactory(CancellationToken cancellationToken) { CancellationToken = cancellationToken; }
    public TaskFactory(TaskScheduler scheduler) { Scheduler = scheduler; }
    public TaskFactory(TaskCreationOptions creationOptions, TaskContinuationOptions continuationOptions)
        : this(CancellationToken.None, creationOptions, continuationOptions, null) {}

    public TaskFactory(CancellationToken cancellationToken, TaskCreationOptions creationOptions,
                       TaskContinuationOptions continuationOptions, TaskScheduler scheduler) {
      CancellationToken = cancellationToken;
      CreationOptions = creationOptions;
      ContinuationOptions = continuationOptions;
      Scheduler = scheduler;
    }

    public Task StartNew(Action action) => StartNew(action, CancellationToken, CreationOptions, Target);
    public Task StartNew(Action action, CancellationToken token) => StartNew(action, token, CreationOptions, Target);
    public Task StartNew(Action action, TaskCreationOptions options) =>
        StartNew(action, CancellationToken, options, Target);
    public Task StartNew(Action action, CancellationToken token, TaskCreationOptions options,
        TaskScheduler scheduler) =>
        Queued(new Task(action, token, options), scheduler);

    public Task StartNew(Action<object> action, object state) =>
        StartNew(action, state, CancellationToken, CreationOptions, Target);
    public Task StartNew(Action<object> action, object state, CancellationToken token) =>
        StartNew(action, state, token, CreationOptions, Target);
    public Task StartNew(Action<object> action, object state, TaskCreationOptions options) =>
        StartNew(action, state, CancellationToken, options, Target);
    public Task StartNew(Action<object> action, object state, CancellationToken token, TaskCreationOptions options,
        TaskScheduler scheduler) =>
        Queued(new Task(action, state, token, options), scheduler);

    public Task<TResult> StartNew<TResult>(Func<TResult> function) =>
        StartNew(function, CancellationToken, CreationOptions, Target);
    public Task<TResult> StartNew<TResult>(Func<TResult> function, CancellationToken token) =>
        StartNew(function, token, CreationOptions, Target);
    public Task<TResult> StartNew<TResult>(Func<TResult> function, TaskCreationOptions options) =>
        StartNew(function, CancellationToken, options, Target);
    public Task<TResult> StartNew<TResult>(Func<TResult> function, CancellationToken token,
        TaskCreationOptions options, TaskScheduler scheduler) =>
        Queued(new Task<TResult>(function, token, options), scheduler);

    public Task<TResult> StartNew<TResult>(Func<object, TResult> function, object state) =>
        StartNew(function, state, CancellationToken, CreationOptions, Target);
    public Task<TResult> StartNew<TResult>(Func<object, TResult> function, object state, CancellationToken token) =>
        StartNew(function, state, token, CreationOptions, Target);
    public Task<TResult> StartNew<TResult>(Func<object, TResult> function, object state, TaskCreationOptions options) =>
        StartNew(function, state, CancellationToken, options, Target);
    public Task<TResult> StartNew<TResult>(Func<object, TResult> function, object state, CancellationToken token,
        TaskCreationOptions options, TaskScheduler scheduler) =>
        Queued(new Task<TResult>(function, state, token, options), scheduler);

    public Task ContinueWhenAll(Task[] tasks, Action<Task[]> continuation) =>
        Task.WhenAll(tasks).ContinueWith(when => continuation(tasks), CancellationToken, ContinuationOptions, Target);
    public Task ContinueWhenAll<T>(Task<T>[] tasks, Action<Task<T>[]> continuation) =>
        Task.WhenAll(tasks).ContinueWith(when => continuation(tasks), CancellationToken, ContinuationOptions, Target);
    public Task<TResult> ContinueWhenAll<TResult>(Task[] tasks, Func<Task[], TResult> continuation) =>
        Task.WhenAll(tasks).ContinueWith(when => continuation(tasks), CancellationToken, ContinuationOptions, Target);
    public Task<TResult> ContinueWhenAll<T, TResult>(Task<T>[] tasks, Func<Task<T>[], TResult> continuation) =>
        Task.WhenAll(tasks).ContinueWith(when => continuation(tasks), CancellationToken, ContinuationOptions, Target);
    public Task ContinueWhenAny(Task[] tasks, Action<Task> continuation) =>
        Task.WhenAny(tasks).ContinueWith(
            when => continuation(when.Result), CancellationToken, ContinuationOptions, Target);
    public Task ContinueWhenAny<T>(Task<T>[] tasks, Action<Task<T>> continuation) =>
        Task.WhenAny(tasks).ContinueWith(
            when => continuation(when.Result), CancellationToken, ContinuationOptions, Target);
    public Task<TResult> ContinueWhenAny<TResult>(Task[] tasks, Func<Task, TResult> continuation) =>
        Task.WhenAny(tasks).ContinueWith(
            when => continuation(when.Result), CancellationToken, ContinuationOptions, Target);
    public Task<TResult> ContinueWhenAny<T, TResult>(Task<T>[] tasks, Func<Task<T>, TResult> continuation) =>
        Task.WhenAny(tasks).ContinueWith(
            when => continuation(when.Result), CancellationToken, ContinuationOptions, Target);
  }

  public class TaskFactory<TResult> : TaskStarter {
    public Task<TResult> StartNew(Func<TResult> function) =>
        StartNew(function, CancellationToken, CreationOptions, Target);
    public Task<TResult> StartNew(Func<TResult> function, CancellationToken token) =>
        StartNew(function, token, CreationOptions, Target);
    public Task<TResult> StartNew(Func<TResult> function, TaskCreationOptions options) =>
        StartNew(function, CancellationToken, options, Target);
    public Task<TResult> StartNew(Func<TResult> function, CancellationToken token, TaskCreationOptions options,
        TaskScheduler scheduler) =>
        Queued(new Task<TResult>(function, token, options), scheduler);

    public Task<TResult> StartNew(Func<object, TResult> function, object state) =>
        StartNew(function, state, CancellationToken, CreationOptions, Target);
    public Task<TResult> StartNew(Func<object, TResult> function, object state, CancellationToken token) =>
        StartNew(function, state, token, CreationOptions, Target);
    public Task<TResult> StartNew(Func<object, TResult> function, object state, TaskCreationOptions options) =>
        StartNew(function, state, CancellationToken, options, Target);
    public Task<TResult> StartNew(Func<object, TResult> function, object state, CancellationToken token,
        TaskCreationOptions options, TaskScheduler scheduler) =>
        Queued(new Task<TResult>(function, state, token, options), scheduler);
  }
}
