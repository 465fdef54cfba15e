using System.Threading;
using System.Threading.Tasks;

namespace System.IO {
  /// The asynchronous members of streams, readers and writers do their work at once, and give a task that is complete.
  static class AtOnce {
    public static Task Do(Action work, CancellationToken token = default(CancellationToken)) => Get(() => {
      work();
      return 0;
    }, token);

    public static IAsyncResult Begin<T>(Func<T> work, AsyncCallback callback, object state) {
      Task<T> task = Get(work, CancellationToken.None, state);
      callback?.Invoke(task);
      return task;
    }

    public static T End<T>(IAsyncResult begun) =>
        Argument.NotNull((Task<T>)begun, "asyncResult").GetAwaiter().GetResult();

    public static Task<T> Get<T>(Func<T> work, CancellationToken token = default(CancellationToken),
                                 object state = null) {
      var task = new Task<T>(0, state);
      try {
        token.ThrowIfCancellationRequested();
        task.TrySetResult(work());
      } catch (Exception error) {
        task.TrySetThrown(error);
      }
      return task;
    }
  }
}
