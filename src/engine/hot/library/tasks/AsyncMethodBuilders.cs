using System.Threading;
using System.Threading.Tasks;

namespace System.Runtime.CompilerServices {
  public interface IAsyncStateMachine {
    void MoveNext();
    void SetStateMachine(IAsyncStateMachine stateMachine);
  }

  /// Where an async method lives from its first suspension on.
  abstract class Suspended {
    Action _resume;
    Flow _flow;

    /// What the method sets in an `AsyncLocal` is not for its caller.
    public static void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine {
      Flow outer = Flow.Current;
      machine.MoveNext();
      Flow.Current = outer;
    }

    /// Gives what resumes it. The builder lies in the machine and is copied with it, so `home` is set before that, and
    /// the builder has to have its task by now.
    public static Action Keep<TMachine>(ref TMachine machine, ref Suspended home, Task task)
        where TMachine : IAsyncStateMachine {
      if (home == null) {
        var made = new Of<TMachine>();
        home = made;
        made.Machine = machine;
        made._resume = made.Resume;
      }
      home._flow = Flow.Current;
      return home._resume;
    }

    sealed class Of<TMachine> : Suspended where TMachine : IAsyncStateMachine {
      public TMachine Machine;

      public void Resume() {
        if (MainQueue.HoldsBack) {
          MainQueue.Post(_resume);
          return;
        }
        Flow outer = Flow.Enter(_flow);
        Machine.MoveNext();
        Flow.Current = outer;
      }
    }
  }

  public struct AsyncVoidMethodBuilder {
    SynchronizationContext _context;
    Suspended _home;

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

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine =>
        Suspended.Start(ref machine);
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(Suspended.Keep(ref machine, ref _home, null));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(Suspended.Keep(ref machine, ref _home, null));
  }

  public struct AsyncTaskMethodBuilder {
    Task _task;
    Suspended _home;

    public static AsyncTaskMethodBuilder Create() => default(AsyncTaskMethodBuilder);

    public Task Task => _task ?? (_task = new Task(0, null));
    public void SetException(Exception exception) => Task.TrySetThrown(exception);

    public void SetResult() {
      if (_task == null) _task = Task.CompletedTask;
      else _task.TrySetDone();
    }

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine =>
        Suspended.Start(ref machine);
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(Suspended.Keep(ref machine, ref _home, Task));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(Suspended.Keep(ref machine, ref _home, Task));
  }

  public struct AsyncTaskMethodBuilder<TResult> {
    Task<TResult> _task;
    Suspended _home;

    public static AsyncTaskMethodBuilder<TResult> Create() => default(AsyncTaskMethodBuilder<TResult>);

    public Task<TResult> Task => _task ?? (_task = new Task<TResult>(0, null));
    public void SetResult(TResult result) => Task.TrySetResult(result);
    public void SetException(Exception exception) => Task.TrySetThrown(exception);

    public void Start<TMachine>(ref TMachine machine) where TMachine : IAsyncStateMachine =>
        Suspended.Start(ref machine);
    public void SetStateMachine(IAsyncStateMachine stateMachine) {}

    public void AwaitOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : INotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.OnCompleted(Suspended.Keep(ref machine, ref _home, Task));
    public void AwaitUnsafeOnCompleted<TAwaiter, TMachine>(ref TAwaiter awaiter, ref TMachine machine)
        where TAwaiter : ICriticalNotifyCompletion where TMachine : IAsyncStateMachine =>
        awaiter.UnsafeOnCompleted(Suspended.Keep(ref machine, ref _home, Task));
  }
}
