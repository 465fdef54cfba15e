using System.Collections.Generic;

namespace System.Threading {
  public struct CancellationToken {
    internal readonly CancellationTokenSource Source;

    internal CancellationToken(CancellationTokenSource source) { Source = source; }
    public CancellationToken(bool canceled) { Source = canceled ? CancellationTokenSource.Canceled : null; }

    public static CancellationToken None => default(CancellationToken);

    public bool IsCancellationRequested => Source != null && Source.IsCancellationRequested;
    public bool CanBeCanceled => Source != null;
    public WaitHandle WaitHandle => Source?.WaitHandle ?? new ManualResetEvent(false);

    public void ThrowIfCancellationRequested() {
      if (IsCancellationRequested) throw new OperationCanceledException(this);
    }

    internal bool HasCaused(Exception error) =>
        IsCancellationRequested && (error as OperationCanceledException)?.CancellationToken == this;

    public CancellationTokenRegistration Register(Action callback) {
      Argument.NotNull(callback, nameof(callback));
      return Source == null ? default(CancellationTokenRegistration) : Source.Register(callback);
    }

    public CancellationTokenRegistration Register(Action<object> callback, object state) =>
        Register(callback == null ? null : new Action(() => callback(state)));
    public CancellationTokenRegistration Register(Action<object> callback, object state,
                                                  bool useSynchronizationContext) =>
        Register(callback == null ? null : new Action(() => callback(state)), useSynchronizationContext);

    public CancellationTokenRegistration Register(Action callback, bool useSynchronizationContext) {
      SynchronizationContext context = useSynchronizationContext ? SynchronizationContext.Current : null;
      return Register(context == null || callback == null ? callback : () => context.Send(_ => callback(), null));
    }

    public bool Equals(CancellationToken other) => Source == other.Source;
    public override bool Equals(object other) => other is CancellationToken && Equals((CancellationToken)other);
    public override int GetHashCode() => Source?.GetHashCode() ?? 0;
    public static bool operator ==(CancellationToken left, CancellationToken right) => left.Equals(right);
    public static bool operator !=(CancellationToken left, CancellationToken right) => !left.Equals(right);
  }

  public struct CancellationTokenRegistration : IDisposable {
    readonly CancellationCallback _callback;

    internal CancellationTokenRegistration(CancellationCallback callback) { _callback = callback; }

    public void Dispose() => _callback?.Unlink();
    public static bool operator ==(CancellationTokenRegistration left, CancellationTokenRegistration right) =>
        left._callback == right._callback;
    public static bool operator !=(CancellationTokenRegistration left, CancellationTokenRegistration right) =>
        !(left == right);
  }

  /// They form a ring, which has one without an action for its head.
  sealed class CancellationCallback {
    public readonly Action Action;
    public CancellationCallback Older, Newer;

    public CancellationCallback() { Older = Newer = this; }

    public CancellationCallback(Action action, CancellationCallback head) {
      Action = action;
      Older = head.Older;
      Newer = head;
      Older.Newer = head.Older = this;
    }

    [Atomic]
    public void Unlink() {
      Older.Newer = Newer;
      Newer.Older = Older;
      Older = Newer = this;
    }
  }

  public class CancellationTokenSource : IDisposable {
    static CancellationTokenSource _canceled;

    readonly CancellationCallback _head = new CancellationCallback();
    CancellationTokenRegistration[] _links;
    ManualResetEvent _event;
    Alarm _alarm;
    bool _isCanceled, _isDisposed;
    internal Border.TokenLink Link;  // once its token has crossed

    public CancellationTokenSource() {}
    public CancellationTokenSource(int millisecondsDelay) { CancelAfter(millisecondsDelay); }
    public CancellationTokenSource(TimeSpan delay) { CancelAfter(delay); }

    internal static CancellationTokenSource Canceled =>
        _canceled ?? (_canceled = new CancellationTokenSource { _isCanceled = true });

    public bool IsCancellationRequested => _isCanceled;
    public CancellationToken Token => _isDisposed ? throw Disposed() : new CancellationToken(this);

    internal WaitHandle WaitHandle {
      get {
        using (Exclusive.Begin()) return _event ?? (_event = new ManualResetEvent(_isCanceled));
      }
    }

    public static CancellationTokenSource CreateLinkedTokenSource(CancellationToken token1, CancellationToken token2) =>
        CreateLinkedTokenSource(new[] { token1, token2 });
    public static CancellationTokenSource CreateLinkedTokenSource(CancellationToken token) =>
        CreateLinkedTokenSource(new[] { token });

    public static CancellationTokenSource CreateLinkedTokenSource(params CancellationToken[] tokens) {
      Argument.NotNull(tokens, nameof(tokens));
      if (tokens.Length == 0) throw new ArgumentException("No tokens were supplied.");
      var linked = new CancellationTokenSource();
      linked._links = Array.ConvertAll(tokens, token => token.Register(() => linked.Fire(false)));
      return linked;
    }

    public void Cancel() => Cancel(false);

    public void Cancel(bool throwOnFirstException) {
      if (_isDisposed) throw Disposed();
      Fire(throwOnFirstException);
    }

    public void CancelAfter(TimeSpan delay) => CancelAfter(Deadline.Milliseconds(delay));

    public void CancelAfter(int millisecondsDelay) {
      if (_isDisposed) throw Disposed();
      Deadline.Check(millisecondsDelay, nameof(millisecondsDelay));
      using (Exclusive.Begin()) {
        _alarm?.Stop();
        if (millisecondsDelay >= 0 && !_isCanceled) _alarm = Alarm.Start(millisecondsDelay, () => Fire(false));
      }
    }

    public void Dispose() => Dispose(true);

    protected virtual void Dispose(bool disposing) {
      _isDisposed = true;
      _alarm?.Stop();
      if (_links == null) return;
      foreach (CancellationTokenRegistration link in _links) link.Dispose();
    }

    internal CancellationTokenRegistration Register(Action callback) {
      using (Exclusive.Begin()) {
        if (!_isCanceled) return new CancellationTokenRegistration(new CancellationCallback(callback, _head));
      }
      callback();
      return default(CancellationTokenRegistration);
    }

    /// Runs the callbacks, the latest first.
    void Fire(bool throwOnFirstException) {
      using (Exclusive.Begin()) {
        if (_isCanceled) return;
        _isCanceled = true;
      }
      _alarm?.Stop();
      _event?.Set();
      List<Exception> errors = null;
      for (Action callback; (callback = TakeLatest()) != null;) {
        try {
          callback();
        } catch (Exception error) when (!throwOnFirstException) {
          (errors ?? (errors = new List<Exception>())).Add(error);
        }
      }
      if (errors != null) throw new AggregateException(errors);
    }

    Action TakeLatest() {
      using (Exclusive.Begin()) {
        CancellationCallback latest = _head.Older;
        latest.Unlink();
        return latest.Action;
      }
    }

    static Exception Disposed() => new ObjectDisposedException(null, "The CancellationTokenSource has been disposed.");
  }
}
