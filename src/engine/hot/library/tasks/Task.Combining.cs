using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace System.Threading.Tasks {
  /// This part makes tasks of values, of time and of other tasks.
  public partial class Task {
    static Task _completed;

    public static Task CompletedTask =>
        _completed ?? (_completed = new Task(0, null) { _status = TaskStatus.RanToCompletion });

    public static Task<TResult> FromResult<TResult>(TResult result) {
      var task = new Task<TResult>(0, null);
      task.TrySetResult(result);
      return task;
    }

    public static Task FromException(Exception exception) => FromException<bool>(exception);

    public static Task<TResult> FromException<TResult>(Exception exception) {
      var task = new Task<TResult>(0, null);
      task.TrySetException(Argument.NotNull(exception, nameof(exception)));
      return task;
    }

    public static Task FromCanceled(CancellationToken cancellationToken) => FromCanceled<bool>(cancellationToken);

    public static Task<TResult> FromCanceled<TResult>(CancellationToken cancellationToken) {
      if (!cancellationToken.IsCancellationRequested) throw new ArgumentOutOfRangeException(nameof(cancellationToken));
      var task = new Task<TResult>(0, null);
      task.TrySetCanceled(cancellationToken);
      return task;
    }

    public static YieldAwaitable Yield() => default(YieldAwaitable);

    public static Task Delay(TimeSpan delay) => Delay(Deadline.Milliseconds(delay));
    public static Task Delay(int millisecondsDelay) => Delay(millisecondsDelay, CancellationToken.None);
    public static Task Delay(TimeSpan delay, CancellationToken cancellationToken) =>
        Delay(Deadline.Milliseconds(delay), cancellationToken);

    public static Task Delay(int millisecondsDelay, CancellationToken cancellationToken) {
      Deadline.Check(millisecondsDelay, nameof(millisecondsDelay));
      if (cancellationToken.IsCancellationRequested) return FromCanceled(cancellationToken);
      if (millisecondsDelay == 0) return CompletedTask;
      var task = new Task(0, null);
      task.EndBy(millisecondsDelay, () => task.TrySetDone(),
                 cancellationToken, () => task.TrySetCanceled(cancellationToken));
      return task;
    }

    public static Task WhenAll(params Task[] tasks) => WhenAll((IEnumerable<Task>)tasks);
    public static Task<TResult[]> WhenAll<TResult>(params Task<TResult>[] tasks) =>
        WhenAll((IEnumerable<Task<TResult>>)tasks);

    public static Task WhenAll(IEnumerable<Task> tasks) {
      var all = new Task(0, null);
      all.Gather(Listed(tasks), () => all.TrySetDone());
      return all;
    }

    public static Task<TResult[]> WhenAll<TResult>(IEnumerable<Task<TResult>> tasks) {
      var all = new Task<TResult[]>(0, null);
      List<Task> parts = Listed(tasks);
      all.Gather(parts, () => {
        var results = new TResult[parts.Count];
        for (int i = 0; i < results.Length; i++) results[i] = ((Task<TResult>)parts[i]).Result;
        all.TrySetResult(results);
      });
      return all;
    }

    /// When all parts are complete: fails with their errors in the list's order, or is canceled, or calls `succeed`.
    void Gather(List<Task> parts, Action succeed) {
      int missing = parts.Count + 1;
      Action count = () => {
        if (Interlocked.Decrement(ref missing) > 0) return;
        var errors = new List<Exception>();
        Task canceled = null;
        foreach (Task part in parts) {
          if (part.IsFaulted) errors.AddRange(part.Errors);
          if (part.IsCanceled && canceled == null) canceled = part;
        }
        if (errors.Count > 0) TrySetErrors(new AggregateException(errors));
        else if (canceled != null) TryEndLike(canceled);
        else succeed();
      };
      foreach (Task part in parts) part.WhenDone(count);
      count();
    }

    public static Task<Task> WhenAny(params Task[] tasks) => First<Task>(Listed(tasks));
    public static Task<Task> WhenAny(IEnumerable<Task> tasks) => First<Task>(Listed(tasks));
    public static Task<Task<TResult>> WhenAny<TResult>(params Task<TResult>[] tasks) =>
        First<Task<TResult>>(Listed(tasks));
    public static Task<Task<TResult>> WhenAny<TResult>(IEnumerable<Task<TResult>> tasks) =>
        First<Task<TResult>>(Listed(tasks));

    static Task<T> First<T>(List<Task> tasks) where T : Task {
      if (tasks.Count == 0) throw new ArgumentException("The tasks argument contains no tasks.", nameof(tasks));
      var first = new Task<T>(0, null);
      var waiters = new List<Continuation>();
      for (int i = 0; i < tasks.Count && !first.IsCompleted; i++) {
        var task = (T)tasks[i];
        waiters.Add(task.WhenDone(() => first.TrySetResult(task)));
      }
      first.WhenDone(() => {
        for (int i = 0; i < waiters.Count; i++) tasks[i].Remove(waiters[i]);
      });
      return first;
    }

    public static void WaitAll(params Task[] tasks) => WaitAll(tasks, Timeout.Infinite);
    public static void WaitAll(Task[] tasks, CancellationToken cancellationToken) =>
        WaitAll(tasks, Timeout.Infinite, cancellationToken);
    public static bool WaitAll(Task[] tasks, TimeSpan timeout) => WaitAll(tasks, Deadline.Milliseconds(timeout));
    public static bool WaitAll(Task[] tasks, int millisecondsTimeout) =>
        WaitAll(tasks, millisecondsTimeout, CancellationToken.None);

    public static bool WaitAll(Task[] tasks, int millisecondsTimeout, CancellationToken cancellationToken) {
      Task all = WhenAll(tasks);
      if (millisecondsTimeout == Timeout.Infinite && !cancellationToken.CanBeCanceled) {
        foreach (Task task in tasks) task.OfferToRun();
      }
      if (!all.Block(millisecondsTimeout, cancellationToken)) return false;
      if (all.IsCompletedSuccessfully) return true;
      if (all.IsCanceled) cancellationToken.ThrowIfCancellationRequested();
      var errors = new List<Exception>();
      foreach (Task task in tasks) {
        if (!task.IsCompletedSuccessfully) errors.AddRange(task.Errors);
      }
      throw new AggregateException(errors);
    }

    public static int WaitAny(params Task[] tasks) => WaitAny(tasks, Timeout.Infinite);
    public static int WaitAny(Task[] tasks, CancellationToken cancellationToken) =>
        WaitAny(tasks, Timeout.Infinite, cancellationToken);
    public static int WaitAny(Task[] tasks, TimeSpan timeout) => WaitAny(tasks, Deadline.Milliseconds(timeout));
    public static int WaitAny(Task[] tasks, int millisecondsTimeout) =>
        WaitAny(tasks, millisecondsTimeout, CancellationToken.None);

    public static int WaitAny(Task[] tasks, int millisecondsTimeout, CancellationToken cancellationToken) {
      List<Task> list = Listed(tasks);
      if (list.Count == 0) return -1;
      Task<Task> first = First<Task>(list);
      try {
        return first.Block(millisecondsTimeout, cancellationToken) ? list.IndexOf(first.Result) : -1;
      } finally {
        first.TrySetResult(null);
      }
    }

    static List<Task> Listed(IEnumerable<Task> tasks) {
      var list = new List<Task>();
      foreach (Task task in Argument.NotNull(tasks, nameof(tasks)))
        list.Add(task ?? throw new ArgumentException("The tasks argument included a null value.", nameof(tasks)));
      return list;
    }
  }

  public static class TaskExtensions {
    public static Task Unwrap(this Task<Task> task) {
      var whole = new Task(0, null);
      Forward(task, whole, inner => whole.TrySetDone());
      return whole;
    }

    public static Task<TResult> Unwrap<TResult>(this Task<Task<TResult>> task) {
      var whole = new Task<TResult>(0, null);
      Forward(task, whole, inner => whole.TrySetResult(inner.Result));
      return whole;
    }

    static void Forward<T>(Task<T> task, Task whole, Action<T> succeed) where T : Task {
      Argument.NotNull(task, nameof(task));
      task.WhenDone(() => {
        T inner = task.IsCompletedSuccessfully ? task.Result : null;
        if (task.IsFaulted && task.Exception.InnerException is OperationCanceledException)
          whole.TrySetThrown(task.Exception.InnerException);
        else if (!task.IsCompletedSuccessfully) whole.TryEndLike(task);
        else if (inner == null) whole.TrySetCanceled(CancellationToken.None);
        else inner.WhenDone(() => {
          if (inner.IsCompletedSuccessfully) succeed(inner);
          else whole.TryEndLike(inner);
        });
      });
    }
  }
}
