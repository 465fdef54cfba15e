using System.Runtime.ExceptionServices;
using System.Threading;

namespace System.Threading {
  public enum LazyThreadSafetyMode { None, PublicationOnly, ExecutionAndPublication }
}

namespace System {
  /// Safe for threads in every mode: the lock costs little where nobody contends.
  public class Lazy<T> {
    readonly object _gate = new object();
    readonly bool _keepsErrors;
    Func<T> _factory;  // null while it runs, and after it
    T _value;
    ExceptionDispatchInfo _error;

    public Lazy() : this(Activator.CreateInstance<T>, LazyThreadSafetyMode.PublicationOnly) {}
    public Lazy(bool isThreadSafe) : this() {}
    public Lazy(LazyThreadSafetyMode mode) : this() {}
    public Lazy(Func<T> valueFactory) : this(valueFactory, LazyThreadSafetyMode.ExecutionAndPublication) {}
    public Lazy(Func<T> valueFactory, bool isThreadSafe) : this(valueFactory) {}

    public Lazy(Func<T> valueFactory, LazyThreadSafetyMode mode) {
      _factory = Argument.NotNull(valueFactory, "valueFactory");
      _keepsErrors = mode != LazyThreadSafetyMode.PublicationOnly;
    }

    public bool IsValueCreated { get; private set; }
    public T Value => IsValueCreated ? _value : Create();
    public override string ToString() => IsValueCreated ? _value.ToString() : "Value is not created.";

    T Create() {
      lock (_gate) {
        if (IsValueCreated) return _value;
        _error?.Throw();
        Func<T> factory = _factory ??
            throw new InvalidOperationException(
                "ValueFactory attempted to access the Value property of this instance.");
        _factory = null;
        try {
          _value = factory();
        } catch (Exception error) {
          if (_keepsErrors) _error = ExceptionDispatchInfo.Capture(error);
          else _factory = factory;
          throw;
        }
        IsValueCreated = true;
        return _value;
      }
    }
  }
}
