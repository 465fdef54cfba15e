using System.Collections.Generic;

namespace System.Runtime.CompilerServices {
  /// A value lives as long as its key, also when it refers to that. What is left of dead keys goes as the table grows.
  public sealed class ConditionalWeakTable<TKey, TValue> where TKey : class where TValue : class {
    public delegate TValue CreateValueCallback(TKey key);

    sealed class WeakKey {
      readonly int _hash;
      readonly object _cell;

      public WeakKey(TKey key) {
        _hash = RuntimeHelpers.GetHashCode(Argument.NotNull(key, nameof(key)));
        _cell = WeakReference.NewCell(key);
      }

      public object Target => WeakReference.TargetOf(_cell);
      public object Hold(TValue value) => WeakReference.NewCell(value, _cell);

      public override int GetHashCode() => _hash;
      public override bool Equals(object obj) => ((WeakKey)obj).Target == Target;
    }

    const int FirstSweep = 16;

    readonly Dictionary<WeakKey, object> _cells = new Dictionary<WeakKey, object>();
    int _nextSweep = FirstSweep;

    public TValue GetOrCreateValue(TKey key) => GetValue(key, _ => Activator.CreateInstance<TValue>());

    public TValue GetValue(TKey key, CreateValueCallback createValueCallback) {
      Argument.NotNull(createValueCallback, nameof(createValueCallback));
      if (TryGetValue(key, out TValue known)) return known;
      TValue made = createValueCallback(key);
      lock (_cells) {
        if (TryGetValue(key, out known)) return known;
        Add(key, made);
        return made;
      }
    }

    public bool TryGetValue(TKey key, out TValue value) {
      lock (_cells) {
        bool isKnown = _cells.TryGetValue(new WeakKey(key), out object cell);
        value = (TValue)WeakReference.TargetOf(cell);
        return isKnown;
      }
    }

    public void Add(TKey key, TValue value) {
      lock (_cells) {
        if (_cells.Count >= _nextSweep) Sweep();
        var weakKey = new WeakKey(key);
        _cells.Add(weakKey, weakKey.Hold(value));
      }
    }

    public bool Remove(TKey key) {
      lock (_cells) return _cells.Remove(new WeakKey(key));
    }

    void Sweep() {
      foreach (WeakKey key in new List<WeakKey>(_cells.Keys)) {
        if (key.Target == null) _cells.Remove(key);
      }
      _nextSweep = FirstSweep + 2 * _cells.Count;
    }
  }
}
