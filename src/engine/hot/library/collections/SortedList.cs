namespace System.Collections.Generic {
  public class SortedList<K, V> : UntypedDictionary<K, V>, IDictionary<K, V>, IReadOnlyDictionary<K, V>, ICompared {
    readonly List<K> _keys;
    readonly List<V> _values;
    readonly IComparer<K> _comparer;

    public SortedList() : this(0, null) {}
    public SortedList(int capacity) : this(capacity, null) {}
    public SortedList(IComparer<K> comparer) : this(0, comparer) {}
    public SortedList(IDictionary<K, V> dictionary) : this(dictionary, null) {}

    public SortedList(int capacity, IComparer<K> comparer) {
      _keys = new List<K>(capacity);
      _values = new List<V>(capacity);
      _comparer = Natural.OrNull(comparer);
      Keys = _keys.AsReadOnly();
      Values = _values.AsReadOnly();
    }

    public SortedList(IDictionary<K, V> dictionary, IComparer<K> comparer) : this(comparer) {
      foreach (KeyValuePair<K, V> pair in new SortedDictionary<K, V>(dictionary, comparer)) Add(pair.Key, pair.Value);
    }

    public int Count => _keys.Count;
    public Dictionary<K, V> Items {
      get => new Dictionary<K, V>(this);
      set {
        Clear();
        if (value == null) return;
        foreach (KeyValuePair<K, V> pair in value) Add(pair.Key, pair.Value);
      }
    }
    public int Capacity { get => _keys.Capacity; set => _keys.Capacity = _values.Capacity = value; }
    public IComparer<K> Comparer => _comparer ?? Comparer<K>.Default;
    object ICompared.GivenComparer => Natural.OrNull(Comparer);
    public IList<K> Keys { get; }
    public IList<V> Values { get; }

    public V this[K key] {
      get => TryGetValue(key, out V value) ? value : throw Misuse.NoKey(key);
      set {
        int index = Search(key);
        if (index >= 0) _values[index] = value;
        else Insert(~index, key, value);
      }
    }

    public void Add(K key, V value) {
      int index = Search(key);
      if (index >= 0) throw Misuse.SameKey(key);
      Insert(~index, key, value);
    }

    public bool TryGetValue(K key, out V value) {
      int index = Search(key);
      value = index >= 0 ? _values[index] : default(V);
      return index >= 0;
    }

    public bool ContainsKey(K key) => Search(key) >= 0;
    public bool ContainsValue(V value) => _values.Contains(value);
    public int IndexOfKey(K key) => Math.Max(Search(key), -1);
    public int IndexOfValue(V value) => _values.IndexOf(value);

    public bool Remove(K key) {
      int index = Search(key);
      if (index >= 0) RemoveAt(index);
      return index >= 0;
    }

    public void RemoveAt(int index) {
      _keys.RemoveAt(index);
      _values.RemoveAt(index);
    }

    public void Clear() {
      _keys.Clear();
      _values.Clear();
    }

    public void TrimExcess() => Capacity = Count;

    public IEnumerator<KeyValuePair<K, V>> GetEnumerator() {
      int index = 0;
      foreach (K key in _keys) yield return new KeyValuePair<K, V>(key, _values[index++]);
    }

    ICollection<K> IDictionary<K, V>.Keys => Keys;
    ICollection<V> IDictionary<K, V>.Values => Values;
    IEnumerable<K> IReadOnlyDictionary<K, V>.Keys => Keys;
    IEnumerable<V> IReadOnlyDictionary<K, V>.Values => Values;
    bool ICollection<KeyValuePair<K, V>>.IsReadOnly => false;
    void ICollection<KeyValuePair<K, V>>.Add(KeyValuePair<K, V> pair) => Add(pair.Key, pair.Value);
    bool ICollection<KeyValuePair<K, V>>.Contains(KeyValuePair<K, V> pair) => HasPair(pair);
    bool ICollection<KeyValuePair<K, V>>.Remove(KeyValuePair<K, V> pair) => HasPair(pair) && Remove(pair.Key);
    void ICollection<KeyValuePair<K, V>>.CopyTo(KeyValuePair<K, V>[] array, int index) =>
        Sequences.CopyTo(this, Count, array, index);

    int Search(K key) => _keys.BinarySearch(Demand.Key(key), _comparer);

    void Insert(int index, K key, V value) {
      _keys.Insert(index, key);
      _values.Insert(index, value);
    }
  }
}
