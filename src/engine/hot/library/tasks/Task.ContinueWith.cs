namespace System.Threading.Tasks {
  public partial class Task {
    public Task ContinueWith(Action<Task> action) =>
        ContinueWith(action, CancellationToken.None, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task> action, CancellationToken token) =>
        ContinueWith(action, token, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task> action, TaskContinuationOptions options) =>
        ContinueWith(action, CancellationToken.None, options, TaskScheduler.Current);
    public Task ContinueWith(Action<Task> action, TaskScheduler scheduler) =>
        ContinueWith(action, CancellationToken.None, 0, scheduler);
    public Task ContinueWith(Action<Task> action, CancellationToken token, TaskContinuationOptions options,
        TaskScheduler scheduler) =>
        Chain(new Task(() => action(this), token, Own(options, action)), options, scheduler);

    public Task ContinueWith(Action<Task, object> action, object state) =>
        ContinueWith(action, state, CancellationToken.None, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task, object> action, object state, CancellationToken token) =>
        ContinueWith(action, state, token, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task, object> action, object state, TaskContinuationOptions options) =>
        ContinueWith(action, state, CancellationToken.None, options, TaskScheduler.Current);
    public Task ContinueWith(Action<Task, object> action, object state, TaskScheduler scheduler) =>
        ContinueWith(action, state, CancellationToken.None, 0, scheduler);
    public Task ContinueWith(Action<Task, object> action, object state, CancellationToken token,
        TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task(given => action(this, given), state, token, Own(options, action)), options, scheduler);

    public Task<TResult> ContinueWith<TResult>(Func<Task, TResult> function) =>
        ContinueWith(function, CancellationToken.None, 0, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, TResult> function, CancellationToken token) =>
        ContinueWith(function, token, 0, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, TResult> function, TaskContinuationOptions options) =>
        ContinueWith(function, CancellationToken.None, options, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, TResult> function, TaskScheduler scheduler) =>
        ContinueWith(function, CancellationToken.None, 0, scheduler);
    public Task<TResult> ContinueWith<TResult>(Func<Task, TResult> function, CancellationToken token,
        TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task<TResult>(() => function(this), token, Own(options, function)), options, scheduler);

    public Task<TResult> ContinueWith<TResult>(Func<Task, object, TResult> function, object state) =>
        ContinueWith(function, state, CancellationToken.None, 0, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, object, TResult> function, object state,
        CancellationToken token) =>
        ContinueWith(function, state, token, 0, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, object, TResult> function, object state,
        TaskContinuationOptions options) =>
        ContinueWith(function, state, CancellationToken.None, options, TaskScheduler.Current);
    public Task<TResult> ContinueWith<TResult>(Func<Task, object, TResult> function, object state,
        TaskScheduler scheduler) =>
        ContinueWith(function, state, CancellationToken.None, 0, scheduler);
    public Task<TResult> ContinueWith<TResult>(Func<Task, object, TResult> function, object state,
        CancellationToken token, TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task<TResult>(given => function(this, given), state, token, Own(options, function)), options,
        scheduler);

    /// Those that are about the new task itself.
    internal static TaskCreationOptions Own(TaskContinuationOptions options, Delegate continuation) =>
        continuation == null ? throw new ArgumentNullException(nameof(continuation))
                             : (TaskCreationOptions)((int)options & 0x5F);
  }

  public partial class Task<TResult> {
    public Task ContinueWith(Action<Task<TResult>> action) =>
        ContinueWith(action, CancellationToken.None, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>> action, CancellationToken token) =>
        ContinueWith(action, token, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>> action, TaskContinuationOptions options) =>
        ContinueWith(action, CancellationToken.None, options, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>> action, TaskScheduler scheduler) =>
        ContinueWith(action, CancellationToken.None, 0, scheduler);
    public Task ContinueWith(Action<Task<TResult>> action, CancellationToken token, TaskContinuationOptions options,
        TaskScheduler scheduler) =>
        Chain(new Task(() => action(this), token, Own(options, action)), options, scheduler);

    public Task ContinueWith(Action<Task<TResult>, object> action, object state) =>
        ContinueWith(action, state, CancellationToken.None, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>, object> action, object state, CancellationToken token) =>
        ContinueWith(action, state, token, 0, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>, object> action, object state, TaskContinuationOptions options) =>
        ContinueWith(action, state, CancellationToken.None, options, TaskScheduler.Current);
    public Task ContinueWith(Action<Task<TResult>, object> action, object state, TaskScheduler scheduler) =>
        ContinueWith(action, state, CancellationToken.None, 0, scheduler);
    public Task ContinueWith(Action<Task<TResult>, object> action, object state, CancellationToken token,
        TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task(given => action(this, given), state, token, Own(options, action)), options, scheduler);

    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, TNew> function) =>
        ContinueWith(function, CancellationToken.None, 0, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, TNew> function, CancellationToken token) =>
        ContinueWith(function, token, 0, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, TNew> function, TaskContinuationOptions options) =>
        ContinueWith(function, CancellationToken.None, options, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, TNew> function, TaskScheduler scheduler) =>
        ContinueWith(function, CancellationToken.None, 0, scheduler);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, TNew> function, CancellationToken token,
        TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task<TNew>(() => function(this), token, Own(options, function)), options, scheduler);

    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, object, TNew> function, object state) =>
        ContinueWith(function, state, CancellationToken.None, 0, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, object, TNew> function, object state,
        CancellationToken token) =>
        ContinueWith(function, state, token, 0, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, object, TNew> function, object state,
        TaskContinuationOptions options) =>
        ContinueWith(function, state, CancellationToken.None, options, TaskScheduler.Current);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, object, TNew> function, object state,
        TaskScheduler scheduler) =>
        ContinueWith(function, state, CancellationToken.None, 0, scheduler);
    public Task<TNew> ContinueWith<TNew>(Func<Task<TResult>, object, TNew> function, object state,
        CancellationToken token, TaskContinuationOptions options, TaskScheduler scheduler) =>
        Chain(new Task<TNew>(given => function(this, given), state, token, Own(options, function)), options, scheduler);
  }
}
