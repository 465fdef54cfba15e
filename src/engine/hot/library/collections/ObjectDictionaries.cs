using System.Collections.Generic;

namespace System.Collections {
  /// What the dictionaries of objects have in common: each is a generic one inside.
  [SharedBase]
  public abstract class ObjectDictionary : IDictionary {
    readonly IDictionary _map;

    internal ObjectDictionary(IDictionary map) { _map = map; }

    public virtual int Count => _map.Count;
    public virtual ICollection Keys => _map.Keys;
    public virtual ICollection Values => _map.Values;
    public virtual bool IsFixedSize => false;
    public virtual bool IsReadOnly => false;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;
    public virtual object this[object key] { get => _map[key]; set => _map[key] = value; }

    public virtual void Add(object key, object value) => _map.Add(key, value);
    public virtual void Remove(object key) => _map.Remove(key);
    public virtual void Clear() => _map.Clear();
    public virtual bool Contains(object key) => ContainsKey(key);
    public virtual bool ContainsKey(object key) => _map.Contains(key);
    public virtual bool ContainsValue(object value) => Sequences.Contains((IEnumerable<object>)_map.Values, value);
    public virtual void CopyTo(Array array, int arrayIndex) => Untyped.CopyTo(this, array, arrayIndex);
    public virtual IDictionaryEnumerator GetEnumerator() => _map.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal void AddAll(IDictionary d) {
      foreach (DictionaryEntry entry in Argument.NotNull(d, "d")) _map.Add(entry.Key, entry.Value);
    }
  }

  sealed class TypedEquality : IEqualityComparer<object> {
    IEqualityComparer _comparer;

    public static TypedEquality Of(IEqualityComparer comparer) =>
        comparer == null ? null : new TypedEquality { _comparer = comparer };

    public new bool Equals(object x, object y) => _comparer.Equals(x, y);
    public int GetHashCode(object obj) => _comparer.GetHashCode(obj);
  }

  /// It enumerates in the order of a `Dictionary<K, V>`.
  public class Hashtable : ObjectDictionary, ICloneable, ICompared {
    public Hashtable() : this(0) {}
    public Hashtable(int capacity) : this(capacity, null) {}
    public Hashtable(int capacity, float loadFactor) : this(capacity) {}
    public Hashtable(IEqualityComparer equalityComparer) : this(0, equalityComparer) {}
    public Hashtable(IDictionary d) : this(d, null) {}
    public Hashtable(IDictionary d, IEqualityComparer equalityComparer) : this(equalityComparer) { AddAll(d); }

    public Hashtable(int capacity, IEqualityComparer equalityComparer)
        : base(new Dictionary<object, object>(capacity, TypedEquality.Of(equalityComparer))) {
      EqualityComparer = equalityComparer;
    }

    protected IEqualityComparer EqualityComparer { get; }
    object ICompared.GivenComparer => EqualityComparer;

    public virtual object Clone() => new Hashtable(this, EqualityComparer);
  }

  public class SortedList : ObjectDictionary, ICompared {
    readonly SortedList<object, object> _list;
    readonly IComparer _comparer;

    public SortedList() : this((IComparer)null) {}
    public SortedList(int initialCapacity) : this(new SortedList<object, object>(initialCapacity)) {}
    public SortedList(IComparer comparer) : this(new SortedList<object, object>(Comparer.Typed(comparer))) {
      _comparer = comparer;
    }
    public SortedList(IDictionary d) : this() { AddAll(d); }
    SortedList(SortedList<object, object> list) : base(list) { _list = list; }

    object ICompared.GivenComparer => _comparer;
    public virtual object GetKey(int index) => _list.Keys[index];
    public virtual object GetByIndex(int index) => _list.Values[index];
    public virtual void SetByIndex(int index, object value) => _list[GetKey(index)] = value;
    public virtual int IndexOfKey(object key) => _list.IndexOfKey(key);
    public virtual int IndexOfValue(object value) => _list.IndexOfValue(value);
    public virtual void RemoveAt(int index) => _list.RemoveAt(index);
    public virtual IList GetKeyList() => (IList)_list.Keys;
    public virtual IList GetValueList() => (IList)_list.Values;
  }
}
