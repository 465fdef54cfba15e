using System.Threading.Tasks;

namespace System.Runtime.CompilerServices {
  public interface INotifyCompletion { void OnCompleted(Action continuation); }
  public interface ICriticalNotifyCompletion : INotifyCompletion { void UnsafeOnCompleted(Action continuation); }

  public struct TaskAwaiter : ICriticalNotifyCompletion {
    readonly Task _task;

    internal TaskAwaiter(Task task) { _task = task; }

    public bool IsCompleted => _task.IsCompleted;
    public void GetResult() => _task.Conclude();
    public void OnCompleted(Action continuation) => _task.Await(continuation, true);
    public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
  }

  public struct TaskAwaiter<TResult> : ICriticalNotifyCompletion {
    readonly Task<TResult> _task;

    internal TaskAwaiter(Task<TResult> task) { _task = task; }

    public bool IsCompleted => _task.IsCompleted;
    public TResult GetResult() => _task.Conclude();
    public void OnCompleted(Action continuation) => _task.Await(continuation, true);
    public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
  }

  public struct ConfiguredTaskAwaitable {
    readonly ConfiguredTaskAwaiter _awaiter;

    internal ConfiguredTaskAwaitable(Task task, bool comesBack) {
      _awaiter = new ConfiguredTaskAwaiter(task, comesBack);
    }

    public ConfiguredTaskAwaiter GetAwaiter() => _awaiter;

    public struct ConfiguredTaskAwaiter : ICriticalNotifyCompletion {
      readonly Task _task;
      readonly bool _comesBack;

      internal ConfiguredTaskAwaiter(Task task, bool comesBack) {
        _task = task;
        _comesBack = comesBack;
      }

      public bool IsCompleted => _task.IsCompleted;
      public void GetResult() => _task.Conclude();
      public void OnCompleted(Action continuation) => _task.Await(continuation, _comesBack);
      public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
    }
  }

  public struct ConfiguredTaskAwaitable<TResult> {
    readonly ConfiguredTaskAwaiter _awaiter;

    internal ConfiguredTaskAwaitable(Task<TResult> task, bool comesBack) {
      _awaiter = new ConfiguredTaskAwaiter(task, comesBack);
    }

    public ConfiguredTaskAwaiter GetAwaiter() => _awaiter;

    public struct ConfiguredTaskAwaiter : ICriticalNotifyCompletion {
      readonly Task<TResult> _task;
      readonly bool _comesBack;

      internal ConfiguredTaskAwaiter(Task<TResult> task, bool comesBack) {
        _task = task;
        _comesBack = comesBack;
      }

      public bool IsCompleted => _task.IsCompleted;
      public TResult GetResult() => _task.Conclude();
      public void OnCompleted(Action continuation) => _task.Await(continuation, _comesBack);
      public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
    }
  }

  public struct YieldAwaitable {
    public YieldAwaiter GetAwaiter() => default(YieldAwaiter);

    public struct YieldAwaiter : ICriticalNotifyCompletion {
      public bool IsCompleted => false;
      public void GetResult() {}
      public void OnCompleted(Action continuation) => Continuation.ToHere(continuation).Post();
      public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
    }
  }
}
