namespace System.Collections.Generic {
  public partial class SortedDictionary<K, V> : UntypedDictionary<K, V>, IDictionary<K, V>, IReadOnlyDictionary<K, V>,
                                                ICompared {
    readonly Tree<K, V> _tree;

    public SortedDictionary() : this((IComparer<K>)null) {}
    public SortedDictionary(IComparer<K> comparer) { _tree = new Tree<K, V>(comparer); }
    public SortedDictionary(IDictionary<K, V> dictionary) : this(dictionary, null) {}

    public SortedDictionary(IDictionary<K, V> dictionary, IComparer<K> comparer) : this(comparer) {
      foreach (KeyValuePair<K, V> pair in Argument.NotNull(dictionary, "dictionary")) Add(pair.Key, pair.Value);
    }

    public int Count => _tree.Count;
    public Dictionary<K, V> Items {
      get => new Dictionary<K, V>(this);
      set {
        Clear();
        if (value == null) return;
        foreach (KeyValuePair<K, V> pair in value) Add(pair.Key, pair.Value);
      }
    }
    public IComparer<K> Comparer => _tree.Comparer;
    object ICompared.GivenComparer => Natural.OrNull(Comparer);
    public KeyCollection Keys => new KeyCollection(this);
    public ValueCollection Values => new ValueCollection(this);

    public V this[K key] {
      get => (Find(key) ?? throw Misuse.NoKey(key)).Pair._value;
      set => _tree.Place(Demand.Key(key), out bool isNew).Pair._value = value;
    }

    public void Add(K key, V value) {
      Tree<K, V>.Node node = _tree.Place(Demand.Key(key), out bool isNew);
      if (!isNew) throw Misuse.SameKey(key);
      node.Pair._value = value;
    }

    public bool TryGetValue(K key, out V value) {
      Tree<K, V>.Node node = Find(key);
      value = node == null ? default(V) : node.Pair._value;
      return node != null;
    }

    public bool ContainsKey(K key) => Find(key) != null;
    public bool ContainsValue(V value) => Sequences.Contains(Values, value);
    public bool Remove(K key) => _tree.Remove(Find(key));
    public void Clear() => _tree.Clear();
    public void CopyTo(KeyValuePair<K, V>[] array, int index) => Sequences.CopyTo(this, Count, array, index);

    public Enumerator GetEnumerator() => new Enumerator { _walk = new Tree<K, V>.Walk(_tree, _tree.First, null) };
    IEnumerator<KeyValuePair<K, V>> IEnumerable<KeyValuePair<K, V>>.GetEnumerator() => GetEnumerator();

    ICollection<K> IDictionary<K, V>.Keys => Keys;
    ICollection<V> IDictionary<K, V>.Values => Values;
    IEnumerable<K> IReadOnlyDictionary<K, V>.Keys => Keys;
    IEnumerable<V> IReadOnlyDictionary<K, V>.Values => Values;
    bool ICollection<KeyValuePair<K, V>>.IsReadOnly => false;
    void ICollection<KeyValuePair<K, V>>.Add(KeyValuePair<K, V> pair) => Add(pair.Key, pair.Value);
    bool ICollection<KeyValuePair<K, V>>.Contains(KeyValuePair<K, V> pair) => HasPair(pair);
    bool ICollection<KeyValuePair<K, V>>.Remove(KeyValuePair<K, V> pair) => HasPair(pair) && Remove(pair.Key);

    Tree<K, V>.Node Find(K key) => _tree.Find(Demand.Key(key));

    public struct Enumerator : IEnumerator<KeyValuePair<K, V>> {
      internal Tree<K, V>.Walk _walk;

      public KeyValuePair<K, V> Current => _walk.Current;
      object IEnumerator.Current => Current;
      public bool MoveNext() => _walk.MoveNext();
      void IEnumerator.Reset() => Restart();
      public void Dispose() {}

      internal void Restart() => _walk.Restart();
    }
  }
}
