using System.Threading;

namespace System {
  /// Reports through the context of where it was made, or else on the pool.
  public class Progress<T> : IProgress<T> {
    readonly SynchronizationContext _context = SynchronizationContext.Current ?? new SynchronizationContext();
    readonly Action<T> _handler;

    public Progress() {}
    public Progress(Action<T> handler) { _handler = Argument.NotNull(handler, nameof(handler)); }

    public event EventHandler<T> ProgressChanged;

    void IProgress<T>.Report(T value) => OnReport(value);

    protected virtual void OnReport(T value) => _context.Post(() => {
      _handler?.Invoke(value);
      ProgressChanged?.Invoke(this, value);
    });
  }
}
