using System;
using System.Threading;
using System.Threading.Tasks;

namespace Border {
  static class Tasks {
    static Task Begin() => new Task(0, null);
    static void Succeed(Task task) => task.TrySetDone();
    static void Fail(Task task, Exception error) => task.TrySetThrown(error);

    /// Finishes the host's task of this number as `task` ends.
    static void Watch(Task task, long number) => task.WhenDone(() => Finish(number, task, ErrorOf(task)));

    static Exception ErrorOf(Task task) {
      if (task.IsFaulted) return task.Exception.InnerException;
      return task.IsCanceled ? new TaskCanceledException(task) : null;
    }

    static extern void Finish(long number, Task task, Exception error);
  }

  static class Tasks<T> {
    static Task<T> Begin() => new Task<T>(0, null);
    static void Succeed(Task<T> task, ref T result) => task.TrySetResult(result);
    static void Read(Task<T> task, out T result) => result = task.Result;
  }

  /// Stands for the host's token that goes with a source of hot code. Either of the two may have been first.
  sealed class TokenLink {
    CancellationTokenSource _source;

    static TokenLink Of(CancellationTokenSource source) => source.Link;
    static void Read(TokenLink link, out CancellationToken token) => token = new CancellationToken(link._source);

    /// For a token of the host's.
    static void Follow(TokenLink link) => link._source = new CancellationTokenSource { Link = link };
    static void Fire(TokenLink link) => link._source.Cancel();

    /// For one of hot code.
    static void Lead(TokenLink link, CancellationTokenSource source) {
      link._source = source;
      source.Link = link;
      source.Register(link.CancelInHost);
    }

    extern void CancelInHost();
  }
}
