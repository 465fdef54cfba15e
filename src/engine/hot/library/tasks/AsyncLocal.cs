namespace System.Threading {
  /// A value that goes along with the work: across awaits, and into the tasks and threads that it starts.
  public sealed class AsyncLocal<T> {
    public T Value {
      get => (T)(Flow.Current?.Find(this) ?? default(T));
      set => Flow.Set(this, value);
    }
  }

  /// The values of all `AsyncLocal`s, as a list that never changes. Null is the empty one.
  sealed class Flow {
    static bool _isUsed;  // Most programs never set one, and their awaits needn't ask the thread.

    object _local, _value;
    Flow _rest;

    public static Flow Current {
      get => _isUsed ? Thread.CurrentThread.Flow : null;
      set {
        if (_isUsed) Thread.CurrentThread.Flow = value;
      }
    }

    /// Gives the one before.
    public static Flow Enter(Flow flow) => _isUsed ? Interlocked.Exchange(ref Thread.CurrentThread.Flow, flow) : null;

    /// For work that begins on a thread of its own or of the pool.
    public static Action Carry(Action work) {
      Flow flow = Current;
      return flow == null ? work : () => {
        Current = flow;
        work();
      };
    }

    public static void Set(object local, object value) {
      _isUsed = true;
      Flow others = null;
      for (Flow each = Current; each != null; each = each._rest) {
        if (each._local != local) others = new Flow { _local = each._local, _value = each._value, _rest = others };
      }
      Current = value == null ? others : new Flow { _local = local, _value = value, _rest = others };
    }

    public object Find(object local) => _local == local ? _value : _rest?.Find(local);
  }
}
