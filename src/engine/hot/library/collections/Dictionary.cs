using System.Runtime.CompilerServices;
using System.Runtime.Serialization;

namespace System.Collections.Generic {
  /// One that is shared with the host has an empty table, so the host is asked only after a key wasn't found.
  public partial class Dictionary<K, V> : UntypedDictionary<K, V>, IDictionary<K, V>, IReadOnlyDictionary<K, V>,
                                          ICompared, ISerializable, IDeserializationCallback {
    Table<K, V> _table;
    internal HostTable<K, V> _host;
    KeyCollection _keys;
    ValueCollection _values;

    public Dictionary() : this(0, null) {}
    public Dictionary(int capacity) : this(capacity, null) {}
    public Dictionary(IEqualityComparer<K> comparer) : this(0, comparer) {}
    public Dictionary(int capacity, IEqualityComparer<K> comparer) { _table.Initialize(capacity, comparer); }
    public Dictionary(IDictionary<K, V> dictionary) : this(dictionary, null) {}
    public Dictionary(IDictionary<K, V> dictionary, IEqualityComparer<K> comparer)
        : this((IEnumerable<KeyValuePair<K, V>>)Argument.NotNull(dictionary, "dictionary"), comparer) {}
    public Dictionary(IEnumerable<KeyValuePair<K, V>> collection) : this(collection, null) {}
    internal Dictionary(HostTable<K, V> host) : this() { _host = host; }

    public Dictionary(IEnumerable<KeyValuePair<K, V>> collection, IEqualityComparer<K> comparer) : this(comparer) {
      foreach (KeyValuePair<K, V> pair in Argument.NotNull(collection, "collection")) Add(pair.Key, pair.Value);
    }

    protected Dictionary(SerializationInfo info, StreamingContext context)
        : this((KeyValuePair<K, V>[])Argument.NotNull(info, "info").GetValue("Pairs", typeof(KeyValuePair<K, V>[])),
               (IEqualityComparer<K>)info.GetValue("Comparer", typeof(IEqualityComparer<K>))) {}

    public virtual void GetObjectData(SerializationInfo info, StreamingContext context) {
      Argument.NotNull(info, "info").AddValue("Pairs", Sequences.ToArray(this));
      info.AddValue("Comparer", _table.Comparer);
    }

    /// It has been filled before.
    public virtual void OnDeserialization(object sender) {}

    public int Count => _host == null ? _table.Count : _host.Count;
    public IEqualityComparer<K> Comparer => _table.Comparer ?? EqualityComparer<K>.Default;
    object ICompared.GivenComparer => _table.Comparer;
    public KeyCollection Keys => _keys ?? (_keys = new KeyCollection(this));
    public ValueCollection Values => _values ?? (_values = new ValueCollection(this));

    public V this[K key] {
      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      get {
        int slot = _table.Find(key);
        return slot < 0 ? GetFromHost(key) : _table.Entries[slot].Pair._value;
      }
      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      set {
        if (IsForHost(key)) {
          SetInHost(key, value);
        } else {
          int slot = _table.Place(key);
          _table.Entries[slot].Pair._value = value;
        }
      }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool TryGetValue(K key, out V value) {
      int slot = _table.Find(key);
      if (slot >= 0) {
        value = _table.Entries[slot].Pair._value;
        return true;
      }
      if (IsForHost(key) && HostHas(key)) {
        value = GetFromHost(key);
        return true;
      }
      value = default(V);
      return false;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool ContainsKey(K key) => _table.Find(key) >= 0 || (IsForHost(key) && HostHas(key));
    public bool ContainsValue(V value) => Sequences.Contains(Values, value);

    public void Add(K key, V value) {
      if (!TryAdd(key, value)) throw Misuse.SameKey(key);
    }

    public bool TryAdd(K key, V value) {
      if (IsForHost(key)) {
        if (HostHas(key)) return false;
        SetInHost(key, value);
        return true;
      }
      int slot = _table.Add(key);
      if (slot < 0) return false;
      _table.Entries[slot].Pair._value = value;
      return true;
    }

    public bool Remove(K key) => IsForHost(key) ? RemoveFromHost(key) : _table.Remove(key);
    public bool Remove(K key, out V value) => TryGetValue(key, out value) && Remove(key);

    public void Clear() {
      _table.Clear();
      if (_host == null) return;
      foreach (K key in Sequences.ToArray(Keys)) _host.Remove(key);
    }

    public int EnsureCapacity(int capacity) => _table.Reserve(capacity);
    public void TrimExcess() => TrimExcess(Count);

    public void TrimExcess(int capacity) {
      if (capacity < Count) throw new ArgumentOutOfRangeException("capacity");
      if (_host == null) _table = new Dictionary<K, V>(this, _table.Comparer)._table;
    }

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<KeyValuePair<K, V>> IEnumerable<KeyValuePair<K, V>>.GetEnumerator() => GetEnumerator();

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

    /// From now on the entries lie in `host`.
    internal void MoveTo(HostTable<K, V> host) {
      foreach (KeyValuePair<K, V> pair in this) host.Set(pair.Key, pair.Value);
      _table.Clear();
      _host = host;
    }

    /// The same when `host` has the entries already. Not for a table that compares keys in a way of its own.
    internal bool Join(HostTable<K, V> host) {
      if (_table.Comparer != null) return false;
      _table.Clear();
      _host = host;
      return true;
    }

    internal void ComeHome() {
      KeyValuePair<K, V>[] pairs = Sequences.ToArray(this);
      _host = null;
      foreach (KeyValuePair<K, V> pair in pairs) this[pair.Key] = pair.Value;
    }

    /// Also the one place that refuses a null key.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    bool IsForHost(K key) {
      if (key == null) throw Misuse.Null("key");
      return _host != null;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    bool HostHas(K key) => _host.TryGet(key, out V value);

    [MethodImpl(MethodImplOptions.NoInlining)]
    void SetInHost(K key, V value) => _host.Set(key, value);

    [MethodImpl(MethodImplOptions.NoInlining)]
    bool RemoveFromHost(K key) => _host.Remove(key);

    [MethodImpl(MethodImplOptions.NoInlining)]
    V GetFromHost(K key) {
      if (IsForHost(key) && _host.TryGet(key, out V value)) return value;
      throw Misuse.NoKey(key);
    }

    public struct Enumerator : IEnumerator<KeyValuePair<K, V>> {
      readonly Dictionary<K, V> _dictionary;
      readonly int _version;
      int _next;
      long _hostCursor;
      internal KeyValuePair<K, V> _current;

      internal Enumerator(Dictionary<K, V> dictionary) : this() {
        _dictionary = dictionary;
        _version = dictionary._table.Version;
      }

      public KeyValuePair<K, V> Current => _current;
      object IEnumerator.Current => _current;

      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      public bool MoveNext() {
        if (_version != _dictionary._table.Version) throw Misuse.Modified();
        if (_dictionary._table.Next(ref _next, ref _current)) return true;
        if (_dictionary._host == null) return false;
        // Through variables, since an enumerator whose address is taken can't stay in registers.
        long cursor = _hostCursor;
        bool hasNext = _dictionary._host.Next(ref cursor, out K key, out V value);
        _hostCursor = cursor;
        _current = new KeyValuePair<K, V>(key, value);
        return hasNext;
      }

      void IEnumerator.Reset() => Restart();
      public void Dispose() {}

      internal void Restart() => _hostCursor = _next = 0;
    }
  }
}
