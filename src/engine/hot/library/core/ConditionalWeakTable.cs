using System.Collections.Generic;

namespace System.Runtime.CompilerServices {
  /// The values of dead keys are dropped as the table grows. A value that refers to its own key keeps it alive.
  public sealed class ConditionalWeakTable<TKey, TValue> where TKey : class where TValue : class {
    public delegate TValue CreateValueCallback(TKey key);

    sealed class WeakKey : WeakReference {
      readonly int _hash;

      public WeakKey(TKey key) : base(Argument.NotNull(key, nameof(key))) { _hash = RuntimeHelpers.GetHashCode(key); }

      public override int GetHashCode() => _hash;
      public override bool Equals(object obj) => ((WeakKey)obj).Target == Target;
    }

    const int FirstSweep = 16;

    readonly Dictionary<WeakKey, TValue> _values = new Dictionary<WeakKey, TValue>();
    int _nextSweep = FirstSweep;

    public TValue GetOrCreateValue(TKey key) => GetValue(key, _ => Activator.CreateInstance<TValue>());

    public TValue GetValue(TKey key, CreateValueCallback createValueCallback) {
      Argument.NotNull(createValueCallback, nameof(createValueCallback));
      if (TryGetValue(key, out TValue known)) return known;
      TValue made = createValueCallback(key);
      lock (_values) {
        if (TryGetValue(key, out known)) return known;
        Add(key, made);
        return made;
      }
    }

    public bool TryGetValue(TKey key, out TValue value) {
      lock (_values) return _values.TryGetValue(new WeakKey(key), out value);
    }

    public void Add(TKey key, TValue value) {
      lock (_values) {
        if (_values.Count >= _nextSweep) Sweep();
        _values.Add(new WeakKey(key), value);
      }
    }

    public bool Remove(TKey key) {
      lock (_values) return _values.Remove(new WeakKey(key));
    }

    void Sweep() {
      foreach (WeakKey key in new List<WeakKey>(_values.Keys)) {
        if (!key.IsAlive) _values.Remove(key);
      }
      _nextSweep = FirstSweep + 2 * _values.Count;
    }
  }
}
