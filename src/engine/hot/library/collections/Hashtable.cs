using System.Collections.Generic;

namespace System.Collections {
  /// It enumerates in the order of a `Dictionary<K, V>`.
  public class Hashtable : IDictionary, ICloneable {
    readonly Dictionary<object, object> _map;

    public Hashtable() : this(0) {}
    public Hashtable(int capacity) : this(capacity, null) {}
    public Hashtable(IEqualityComparer equalityComparer) : this(0, equalityComparer) {}
    public Hashtable(IDictionary d) : this(d, null) {}

    public Hashtable(int capacity, IEqualityComparer equalityComparer) {
      EqualityComparer = equalityComparer;
      _map = new Dictionary<object, object>(capacity, equalityComparer == null ? null : new Typed(equalityComparer));
    }

    public Hashtable(IDictionary d, IEqualityComparer equalityComparer) : this(equalityComparer) {
      foreach (DictionaryEntry entry in Argument.NotNull(d, "d")) _map.Add(entry.Key, entry.Value);
    }

    protected IEqualityComparer EqualityComparer { get; }
    public virtual int Count => _map.Count;
    public virtual ICollection Keys => _map.Keys;
    public virtual ICollection Values => _map.Values;
    public virtual bool IsFixedSize => false;
    public virtual bool IsReadOnly => false;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;
    public virtual object this[object key] { get => _map.GetValueOrDefault(key); set => _map[key] = value; }

    public virtual void Add(object key, object value) => _map.Add(key, value);
    public virtual void Remove(object key) => _map.Remove(key);
    public virtual void Clear() => _map.Clear();
    public virtual bool Contains(object key) => ContainsKey(key);
    public virtual bool ContainsKey(object key) => _map.ContainsKey(key);
    public virtual bool ContainsValue(object value) => _map.ContainsValue(value);
    public virtual object Clone() => new Hashtable(this, EqualityComparer);
    public virtual void CopyTo(Array array, int arrayIndex) => Untyped.CopyTo(this, array, arrayIndex);
    public virtual IDictionaryEnumerator GetEnumerator() => ((IDictionary)_map).GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    sealed class Typed : IEqualityComparer<object> {
      readonly IEqualityComparer _comparer;

      public Typed(IEqualityComparer comparer) { _comparer = comparer; }

      public new bool Equals(object x, object y) => _comparer.Equals(x, y);
      public int GetHashCode(object obj) => _comparer.GetHashCode(obj);
    }
  }
}
