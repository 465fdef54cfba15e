using System.Collections.Generic;

namespace System.Collections.Concurrent {
  /// A dictionary behind a lock. Factories run outside it, and whoever walks it sees the moment when they began.
  public class ConcurrentDictionary<K, V> : UntypedDictionary<K, V>, IDictionary<K, V>, IReadOnlyDictionary<K, V>,
                                            ICompared {
    readonly Dictionary<K, V> _items;

    public ConcurrentDictionary() { _items = new Dictionary<K, V>(); }
    public ConcurrentDictionary(int concurrencyLevel, int capacity) : this() {}
    public ConcurrentDictionary(IEqualityComparer<K> comparer) { _items = new Dictionary<K, V>(comparer); }
    public ConcurrentDictionary(int concurrencyLevel, int capacity, IEqualityComparer<K> comparer) : this(comparer) {}
    public ConcurrentDictionary(IEnumerable<KeyValuePair<K, V>> collection) : this(collection, null) {}

    public ConcurrentDictionary(IEnumerable<KeyValuePair<K, V>> collection, IEqualityComparer<K> comparer)
        : this(comparer) {
      foreach (var pair in Argument.NotNull(collection, nameof(collection))) _items.Add(pair.Key, pair.Value);
    }

    public int Count { get { lock (_items) return _items.Count; } }
    public bool IsEmpty => Count == 0;
    object ICompared.GivenComparer => ((ICompared)_items).GivenComparer;
    public ICollection<K> Keys { get { lock (_items) return new List<K>(_items.Keys).AsReadOnly(); } }
    public ICollection<V> Values { get { lock (_items) return new List<V>(_items.Values).AsReadOnly(); } }

    public V this[K key] {
      get { lock (_items) return _items[key]; }
      set { lock (_items) _items[key] = value; }
    }

    public bool ContainsKey(K key) { lock (_items) return _items.ContainsKey(key); }
    public bool TryGetValue(K key, out V value) { lock (_items) return _items.TryGetValue(key, out value); }
    public bool TryAdd(K key, V value) { lock (_items) return _items.TryAdd(key, value); }
    public bool TryRemove(K key, out V value) { lock (_items) return _items.Remove(key, out value); }
    public void Clear() { lock (_items) _items.Clear(); }
    public KeyValuePair<K, V>[] ToArray() { lock (_items) return new List<KeyValuePair<K, V>>(_items).ToArray(); }

    public bool TryUpdate(K key, V newValue, V comparisonValue) {
      lock (_items) {
        if (!HasPair(KeyValuePair.Create(key, comparisonValue))) return false;
        _items[key] = newValue;
        return true;
      }
    }

    public V GetOrAdd(K key, V value) { lock (_items) return _items.TryAdd(key, value) ? value : _items[key]; }
    public V GetOrAdd(K key, Func<K, V> valueFactory) =>
        TryGetValue(key, out V value) ? value : GetOrAdd(key, valueFactory(key));
    public V GetOrAdd<A>(K key, Func<K, A, V> valueFactory, A factoryArgument) =>
        GetOrAdd(key, _ => valueFactory(key, factoryArgument));

    public V AddOrUpdate(K key, V addValue, Func<K, V, V> updateValueFactory) =>
        AddOrUpdate(key, _ => addValue, updateValueFactory);

    public V AddOrUpdate(K key, Func<K, V> addValueFactory, Func<K, V, V> updateValueFactory) {
      while (true) {
        bool isThere = TryGetValue(key, out V old);
        V value = isThere ? updateValueFactory(key, old) : addValueFactory(key);
        if (isThere ? TryUpdate(key, value, old) : TryAdd(key, value)) return value;
      }
    }

    public IEnumerator<KeyValuePair<K, V>> GetEnumerator() =>
        ((IEnumerable<KeyValuePair<K, V>>)ToArray()).GetEnumerator();

    IEnumerable<K> IReadOnlyDictionary<K, V>.Keys => Keys;
    IEnumerable<V> IReadOnlyDictionary<K, V>.Values => Values;
    void IDictionary<K, V>.Add(K key, V value) { lock (_items) _items.Add(key, value); }
    bool IDictionary<K, V>.Remove(K key) { lock (_items) return _items.Remove(key); }
    bool ICollection<KeyValuePair<K, V>>.IsReadOnly => false;
    void ICollection<KeyValuePair<K, V>>.Add(KeyValuePair<K, V> pair) =>
        ((IDictionary<K, V>)this).Add(pair.Key, pair.Value);
    bool ICollection<KeyValuePair<K, V>>.Contains(KeyValuePair<K, V> pair) => HasPair(pair);
    void ICollection<KeyValuePair<K, V>>.CopyTo(KeyValuePair<K, V>[] array, int index) =>
        ToArray().CopyTo(array, index);

    bool ICollection<KeyValuePair<K, V>>.Remove(KeyValuePair<K, V> pair) {
      lock (_items) return HasPair(pair) && _items.Remove(pair.Key);
    }
  }
}
