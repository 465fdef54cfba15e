using System.Threading;
using System.Threading.Tasks;

namespace System.Runtime.CompilerServices {
  public interface IAsyncStateMachine {
    void MoveNext();
    void SetStateMachine(IAsyncStateMachine stateMachine);
  }

  /// Where an async method lives from its first suspension on.
  sealed class Suspended<TMachine> where TMachine : IAsyncStateMachine {
    TMachine _machine;

    /// The builder lies in the machine and is copied with it, so `resume` and the task have to be there before.
    public static Action Keep(ref TMachine machine, ref Action resume, Task task) {
      var home = new Suspended<TMachine>();
      resume = home.MoveNext;
      home._machine = machine;
      return resume;
    }

    void MoveNext() => _machine.MoveNext();
  }

  public struct AsyncVoidMethodBuilder {
    SynchronizationContext _context;
    Action _resume;

    public static AsyncVoidMethodBuilder Create() {
      var builder = new AsyncVoidMethodBuilder { _context = Thread.CurrentThread.Context };
      builder._context?.OperationStarted();
      return builder;
    }

    public void SetResult() => _context?.OperationCompleted();

    public void SetException(Exception exception) {
      Argument.NotNull(exception, nameof(exception));
      if (_context == null) Kernel.ReportUnhandled(exception);
      else _context.Post(ExceptionServices.ExceptionDispatchInfo.Capture(exception).Throw);
      SetResult();
    }

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine => machine.MoveNext();
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, null));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, null));
  }

  public struct AsyncTaskMethodBuilder {
    Task _task;
    Action _resume;

    public static AsyncTaskMethodBuilder Create() => default(AsyncTaskMethodBuilder);

    public Task Task => _task ?? (_task = new Task(0, null));
    public void SetException(Exception exception) => Task.TrySetThrown(exception);

    public void SetResult() {
      if (_task == null) _task = Task.CompletedTask;
      else _task.TrySetDone();
    }

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine => machine.MoveNext();
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, Task));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, Task));
  }

  public struct AsyncTaskMethodBuilder<TResult> {
    Task<TResult> _task;
    Action _resume;

    public static AsyncTaskMethodBuilder<TResult> Create() => default(AsyncTaskMethodBuilder<TResult>);

    public Task<TResult> Task => _task ?? (_task = new Task<TResult>(0, null));
    public void SetResult(TResult result) => Task.TrySetResult(result);
    public void SetException(Exception exception) => Task.TrySetThrown(exception);

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine => machine.MoveNext();
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, Task));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(_resume ?? Suspended<TMachine>.Keep(ref machine, ref _resume, Task));
  }
}
