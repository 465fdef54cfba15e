using System.Collections.Generic;

namespace System.Threading.Tasks {
  public class TaskCompletionSource<TResult> {
    public TaskCompletionSource() : this(null, TaskCreationOptions.None) {}
    public TaskCompletionSource(object state) : this(state, TaskCreationOptions.None) {}
    public TaskCompletionSource(TaskCreationOptions creationOptions) : this(null, creationOptions) {}
    public TaskCompletionSource(object state, TaskCreationOptions creationOptions) {
      Task = new Task<TResult>(creationOptions, state);
    }

    public Task<TResult> Task { get; }

    public bool TrySetResult(TResult result) => Task.TrySetResult(result);
    public bool TrySetCanceled() => Task.TrySetCanceled(CancellationToken.None);
    public bool TrySetCanceled(CancellationToken cancellationToken) => Task.TrySetCanceled(cancellationToken);
    public bool TrySetException(Exception exception) =>
        Task.TrySetException(Argument.NotNull(exception, nameof(exception)));

    public bool TrySetException(IEnumerable<Exception> exceptions) {
      var errors = new AggregateException(exceptions);
      if (errors.InnerException == null)
        throw new ArgumentException("The exceptions collection was empty.", nameof(exceptions));
      return Task.TrySetErrors(errors);
    }

    public void SetResult(TResult result) => MustBeFirst(TrySetResult(result));
    public void SetCanceled() => MustBeFirst(TrySetCanceled());
    public void SetException(Exception exception) => MustBeFirst(TrySetException(exception));
    public void SetException(IEnumerable<Exception> exceptions) => MustBeFirst(TrySetException(exceptions));

    static void MustBeFirst(bool isFirst) {
      if (!isFirst)
        throw new InvalidOperationException(
            "An attempt was made to transition a task to a final state when it had already completed.");
    }
  }
}
