using System.Runtime.CompilerServices;
using System.Threading.Tasks;

namespace System.Threading.Tasks {
  public struct ValueTask {
    internal readonly Task Pending;  // null for one that was done from the start

    public ValueTask(Task task) { Pending = Argument.NotNull(task, nameof(task)); }

    public Task AsTask() => Pending ?? Task.CompletedTask;
    public bool IsCompleted => Pending == null || Pending.IsCompleted;
    public bool IsCompletedSuccessfully => Pending == null || Pending.IsCompletedSuccessfully;
    public bool IsFaulted => Pending != null && Pending.IsFaulted;
    public bool IsCanceled => Pending != null && Pending.IsCanceled;
    public ValueTaskAwaiter GetAwaiter() => new ValueTaskAwaiter(this);
    public ConfiguredValueTaskAwaitable ConfigureAwait(bool continueOnCapturedContext) =>
        new ConfiguredValueTaskAwaitable(AsTask(), continueOnCapturedContext);
  }

  public struct ValueTask<TResult> {
    internal readonly Task<TResult> Pending;  // null for one that was done from the start
    readonly TResult _result;

    public ValueTask(TResult result) : this() { _result = result; }
    public ValueTask(Task<TResult> task) : this() { Pending = Argument.NotNull(task, nameof(task)); }

    public TResult Result => Pending == null ? _result : Pending.Conclude();
    public Task<TResult> AsTask() => Pending ?? Task.FromResult(_result);
    public override string ToString() => IsCompletedSuccessfully ? Result?.ToString() ?? "" : "";
    public bool IsCompleted => Pending == null || Pending.IsCompleted;
    public bool IsCompletedSuccessfully => Pending == null || Pending.IsCompletedSuccessfully;
    public bool IsFaulted => Pending != null && Pending.IsFaulted;
    public bool IsCanceled => Pending != null && Pending.IsCanceled;
    public ValueTaskAwaiter<TResult> GetAwaiter() => new ValueTaskAwaiter<TResult>(this);
    public ConfiguredValueTaskAwaitable<TResult> ConfigureAwait(bool continueOnCapturedContext) =>
        new ConfiguredValueTaskAwaitable<TResult>(AsTask(), continueOnCapturedContext);
  }
}

namespace System.Runtime.CompilerServices {
  public struct ValueTaskAwaiter : ICriticalNotifyCompletion {
    ValueTask _value;

    internal ValueTaskAwaiter(ValueTask value) { _value = value; }

    public bool IsCompleted => _value.IsCompleted;
    public void GetResult() => _value.Pending?.Conclude();
    public void OnCompleted(Action continuation) => _value.AsTask().Await(continuation, true);
    public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
  }

  public struct ConfiguredValueTaskAwaitable {
    ConfiguredValueTaskAwaiter _awaiter;

    internal ConfiguredValueTaskAwaitable(Task task, bool comesBack) {
      _awaiter = new ConfiguredValueTaskAwaiter { Task = task, ComesBack = comesBack };
    }

    public ConfiguredValueTaskAwaiter GetAwaiter() => _awaiter;

    public struct ConfiguredValueTaskAwaiter : ICriticalNotifyCompletion {
      internal Task Task;
      internal bool ComesBack;

      public bool IsCompleted => Task.IsCompleted;
      public void GetResult() => Task.Conclude();
      public void OnCompleted(Action continuation) => Task.Await(continuation, ComesBack);
      public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
    }
  }

  public struct AsyncValueTaskMethodBuilder {
    AsyncTaskMethodBuilder _plain;

    public static AsyncValueTaskMethodBuilder Create() => default(AsyncValueTaskMethodBuilder);

    public ValueTask Task => new ValueTask(_plain.Task);
    public void SetResult() => _plain.SetResult();
    public void SetException(Exception exception) => _plain.SetException(exception);
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}
    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine => machine.MoveNext();

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        _plain.AwaitOnCompleted(ref awaiter, ref machine);
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        _plain.AwaitUnsafeOnCompleted(ref awaiter, ref machine);
  }

  public struct ValueTaskAwaiter<TResult> : ICriticalNotifyCompletion {
    ValueTask<TResult> _value;

    internal ValueTaskAwaiter(ValueTask<TResult> value) { _value = value; }

    public bool IsCompleted => _value.IsCompleted;
    public TResult GetResult() => _value.Result;
    public void OnCompleted(Action continuation) => _value.AsTask().Await(continuation, true);
    public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
  }

  public struct ConfiguredValueTaskAwaitable<TResult> {
    ConfiguredValueTaskAwaiter _awaiter;

    internal ConfiguredValueTaskAwaitable(Task<TResult> task, bool comesBack) {
      _awaiter = new ConfiguredValueTaskAwaiter { Task = task, ComesBack = comesBack };
    }

    public ConfiguredValueTaskAwaiter GetAwaiter() => _awaiter;

    public struct ConfiguredValueTaskAwaiter : ICriticalNotifyCompletion {
      internal Task<TResult> Task;
      internal bool ComesBack;

      public bool IsCompleted => Task.IsCompleted;
      public TResult GetResult() => Task.Conclude();
      public void OnCompleted(Action continuation) => Task.Await(continuation, ComesBack);
      public void UnsafeOnCompleted(Action continuation) => OnCompleted(continuation);
    }
  }

  public struct AsyncValueTaskMethodBuilder<TResult> {
    AsyncTaskMethodBuilder<TResult> _plain;

    public static AsyncValueTaskMethodBuilder<TResult> Create() => default(AsyncValueTaskMethodBuilder<TResult>);

    public ValueTask<TResult> Task => new ValueTask<TResult>(_plain.Task);
    public void SetResult(TResult result) => _plain.SetResult(result);
    public void SetException(Exception exception) => _plain.SetException(exception);
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}
    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine => machine.MoveNext();

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        _plain.AwaitOnCompleted(ref awaiter, ref machine);
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        _plain.AwaitUnsafeOnCompleted(ref awaiter, ref machine);
  }
}
