using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.ExceptionServices;

namespace System.Threading.Tasks {
  /// This part has its outcome, and those who wait for that.
  public partial class Task : IAsyncResult, IDisposable {
    static int _lastId;

    internal TaskStatus _status;
    Continuation _first, _last;
    Failure _failure;
    int _id;

    sealed class Failure {
      public AggregateException Errors;    // unless it was canceled
      public ExceptionDispatchInfo Cause;  // what an `await` throws; null for a cancellation without an exception
      public CancellationToken Token;
    }

    /// One without a body, which somebody completes by hand.
    internal Task(TaskCreationOptions options, object state) {
      _status = TaskStatus.WaitingForActivation;
      CreationOptions = options;
      AsyncState = state;
    }

    public TaskStatus Status => _status;
    public bool IsCompleted => _status >= TaskStatus.RanToCompletion;
    public bool IsCompletedSuccessfully => _status == TaskStatus.RanToCompletion;
    public bool IsCanceled => _status == TaskStatus.Canceled;
    public bool IsFaulted => _status == TaskStatus.Faulted;
    public AggregateException Exception => _failure?.Errors;
    public object AsyncState { get; }
    public TaskCreationOptions CreationOptions { get; }
    public int Id { [Atomic] get => _id != 0 ? _id : _id = ++_lastId; }
    internal CancellationToken Token => _failure?.Token ?? CancellationToken.None;

    bool IAsyncResult.CompletedSynchronously => false;

    WaitHandle IAsyncResult.AsyncWaitHandle {
      get {
        var done = new ManualResetEventSlim();
        WhenDone(done.Set);
        return done.WaitHandle;
      }
    }

    public TaskAwaiter GetAwaiter() => new TaskAwaiter(this);
    public ConfiguredTaskAwaitable ConfigureAwait(bool continueOnCapturedContext) =>
        new ConfiguredTaskAwaitable(this, continueOnCapturedContext);

    public void Dispose() {
      if (!IsCompleted)
        throw new InvalidOperationException("A task may only be disposed if it is in a completion state.");
    }

    internal bool TrySetDone() => TryEnd(TaskStatus.RanToCompletion, null);
    internal bool TrySetException(Exception error) => TrySetErrors(new AggregateException(error));

    internal bool TrySetErrors(AggregateException errors) => TryEnd(
        TaskStatus.Faulted,
        new Failure { Errors = errors, Cause = ExceptionDispatchInfo.Capture(errors.InnerException) });

    internal bool TrySetCanceled(CancellationToken token) => TryEnd(TaskStatus.Canceled, new Failure { Token = token });

    /// As an async method ends that throws it: canceled by an `OperationCanceledException`, faulted by any other.
    internal bool TrySetThrown(Exception error) {
      var canceled = error as OperationCanceledException;
      if (canceled == null) return TrySetException(error);
      return TryEnd(TaskStatus.Canceled,
                    new Failure { Token = canceled.CancellationToken, Cause = ExceptionDispatchInfo.Capture(error) });
    }

    /// Takes the outcome of one that is complete, but not its result.
    internal bool TryEndLike(Task other) => TryEnd(other._status, other._failure);

    [Atomic]
    bool TryEnd(TaskStatus status, Failure failure) {
      if (_status >= TaskStatus.RanToCompletion) return false;
      _failure = failure;
      _status = status;
      ResumeWaiters();
      return true;
    }

    internal void ResumeWaiters() {
      _last = null;
      for (Continuation waiter = Interlocked.Exchange(ref _first, null); waiter != null; waiter = waiter.Next)
        waiter.Resume((CreationOptions & TaskCreationOptions.RunContinuationsAsynchronously) == 0);
    }

    /// False when it is complete already.
    [Atomic]
    bool TryAdd(Continuation waiter) {
      if (_status >= TaskStatus.RanToCompletion) return false;
      if (_last == null) _first = waiter;
      else _last.Next = waiter;
      _last = waiter;
      return true;
    }

    /// For waits that end otherwise: a task that lasts must not collect them.
    void Remove(Continuation waiter) {
      using (Exclusive.Begin()) {
        Continuation before = null, current = _first;
        for (; current != null && current != waiter; current = current.Next) before = current;
        if (current == null) return;
        if (before == null) _first = waiter.Next;
        else before.Next = waiter.Next;
        if (_last == waiter) _last = before;
      }
    }

    /// Calls `action` inside the call that completes the task, on whichever thread; at once when it is complete.
    internal Continuation WhenDone(Action action) {
      var waiter = new Continuation(action, Continuation.Place.Inline);
      if (!TryAdd(waiter)) action();
      return waiter;
    }

    internal void Await(Action action, bool comesBack) {
      var waiter = comesBack ? Continuation.ToHere(action) : new Continuation(action, Continuation.Place.Free);
      if (!TryAdd(waiter)) waiter.Post();
    }

    /// Calls `onTime` or `onCancel` when either comes before the task is complete.
    internal void EndBy(int milliseconds, Action onTime, CancellationToken token, Action onCancel) {
      Alarm alarm = milliseconds < 0 ? null : Alarm.Start(milliseconds, onTime);
      CancellationTokenRegistration registration = token.Register(onCancel);
      WhenDone(() => {
        alarm?.Stop();
        registration.Dispose();
      });
    }

    public void Wait() => Wait(Timeout.Infinite);
    public void Wait(CancellationToken cancellationToken) => Wait(Timeout.Infinite, cancellationToken);
    public bool Wait(int millisecondsTimeout) => Wait(millisecondsTimeout, CancellationToken.None);
    public bool Wait(TimeSpan timeout) => Wait(Deadline.Milliseconds(timeout));

    public bool Wait(int millisecondsTimeout, CancellationToken cancellationToken) {
      if (!Block(millisecondsTimeout, cancellationToken)) return false;
      if (IsCompletedSuccessfully) return true;
      throw new AggregateException(Errors);
    }

    IEnumerable<Exception> Errors =>
        Exception?.InnerExceptions ?? (IEnumerable<Exception>)new Exception[] { new TaskCanceledException(this) };

    /// As `await` ends: with the first error itself.
    internal void Conclude() {
      if (_status == TaskStatus.RanToCompletion) return;
      Block(Timeout.Infinite, CancellationToken.None);
      if (_failure == null) return;
      _failure.Cause?.Throw();
      throw new TaskCanceledException(this);
    }

    bool Block(int millisecondsTimeout, CancellationToken token) {
      if (millisecondsTimeout == Timeout.Infinite && !token.CanBeCanceled) OfferToRun();
      if (IsCompleted) return true;
      var done = new Latch();
      Continuation waiter = WhenDone(done.Open);
      try {
        return done.Wait(millisecondsTimeout, token) || IsCompleted;
      } finally {
        Remove(waiter);
      }
    }
  }

  public partial class Task<TResult> : Task {
    TResult _result;

    internal Task(TaskCreationOptions options, object state) : base(options, state) {}

    public TResult Result {
      get {
        if (_status != TaskStatus.RanToCompletion) Wait();
        return _result;
      }
    }

    public new TaskAwaiter<TResult> GetAwaiter() => new TaskAwaiter<TResult>(this);
    public new ConfiguredTaskAwaitable<TResult> ConfigureAwait(bool continueOnCapturedContext) =>
        new ConfiguredTaskAwaitable<TResult>(this, continueOnCapturedContext);

    [Atomic]
    internal bool TrySetResult(TResult result) {
      if (_status >= TaskStatus.RanToCompletion) return false;
      _result = result;
      _status = TaskStatus.RanToCompletion;
      ResumeWaiters();
      return true;
    }

    internal new TResult Conclude() {
      base.Conclude();
      return _result;
    }
  }
}
