using System.Collections.Generic;

namespace System.Threading {
  public class ThreadLocal<T> : IDisposable {
    readonly Func<T> _valueFactory;
    readonly bool _tracksAllValues;
    Dictionary<int, T> _values = new Dictionary<int, T>();

    public ThreadLocal() {}
    public ThreadLocal(bool trackAllValues) { _tracksAllValues = trackAllValues; }
    public ThreadLocal(Func<T> valueFactory) : this(valueFactory, false) {}

    public ThreadLocal(Func<T> valueFactory, bool trackAllValues) : this(trackAllValues) {
      _valueFactory = Argument.NotNull(valueFactory, nameof(valueFactory));
    }

    Dictionary<int, T> ByThread => _values ?? throw new ObjectDisposedException("ThreadLocal");

    public T Value {
      get {
        using (Exclusive.Begin()) {
          if (ByThread.TryGetValue(Environment.CurrentManagedThreadId, out T value)) return value;
        }
        return Value = _valueFactory == null ? default(T) : _valueFactory();
      }
      set {
        using (Exclusive.Begin()) ByThread[Environment.CurrentManagedThreadId] = value;
      }
    }

    public bool IsValueCreated {
      get {
        using (Exclusive.Begin()) return ByThread.ContainsKey(Environment.CurrentManagedThreadId);
      }
    }

    public IList<T> Values {
      get {
        if (!_tracksAllValues) throw new InvalidOperationException("The ThreadLocal object is not tracking values.");
        using (Exclusive.Begin()) return new List<T>(ByThread.Values);
      }
    }

    public override string ToString() => Value.ToString();
    public void Dispose() => _values = null;
  }

  /// The interpreter looks here for fields that are marked `[ThreadStatic]`.
  static class ThreadStatics<T> {
    static ref T PlaceOf(long field) {
      Thread self = Thread.CurrentThread;
      Dictionary<long, object> places = self.Statics ?? (self.Statics = new Dictionary<long, object>());
      if (!places.TryGetValue(field, out object place)) places[field] = place = new T[1];
      return ref ((T[])place)[0];
    }
  }
}

namespace System {
  public class ThreadStaticAttribute : Attribute {}
}
