using System.Collections.Generic;

namespace System.Collections.Specialized {
  public interface IOrderedDictionary : IDictionary {
    object this[int index] { get; set; }
    new IDictionaryEnumerator GetEnumerator();
    void Insert(int index, object key, object value);
    void RemoveAt(int index);
  }

  /// Its keys keep the order in which they came, whatever was removed in between.
  public class OrderedDictionary : ObjectDictionary, IOrderedDictionary, ICompared {
    readonly List<object> _keys = new List<object>();
    readonly IEqualityComparer _comparer;

    public OrderedDictionary() : this(0) {}
    public OrderedDictionary(int capacity) : this(capacity, null) {}
    public OrderedDictionary(IEqualityComparer comparer) : this(0, comparer) {}
    public OrderedDictionary(int capacity, IEqualityComparer comparer)
        : base(new Dictionary<object, object>(capacity, TypedEquality.Of(comparer))) {
      _comparer = comparer;
    }

    object ICompared.GivenComparer => _comparer;

    public override ICollection Keys => _keys.AsReadOnly();
    public override ICollection Values => _keys.ConvertAll(key => this[key]).AsReadOnly();
    public object this[int index] { get => base[_keys[index]]; set => base[_keys[index]] = value; }

    public override object this[object key] {
      get => base[key];
      set {
        if (!Contains(key)) _keys.Add(key);
        base[key] = value;
      }
    }

    public override void Add(object key, object value) => Insert(Count, key, value);
    public void RemoveAt(int index) => Remove(_keys[index]);

    public void Insert(int index, object key, object value) {
      Demand.Index(index, Count + 1);
      base.Add(key, value);
      _keys.Insert(index, key);
    }

    public override void Remove(object key) {
      base.Remove(key);
      _keys.RemoveAll(known => _comparer?.Equals(known, key) ?? known.Equals(key));
    }

    public override void Clear() {
      base.Clear();
      _keys.Clear();
    }

    public override IDictionaryEnumerator GetEnumerator() {
      var inOrder = new Hashtable(Count);
      foreach (object key in _keys) inOrder.Add(key, this[key]);
      return inOrder.GetEnumerator();
    }
  }

  /// Texts by text, whatever the case of the letters.
  public class StringDictionary : IEnumerable {
    readonly Hashtable _map = new Hashtable();

    public virtual int Count => _map.Count;
    public virtual ICollection Keys => _map.Keys;
    public virtual ICollection Values => _map.Values;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;
    public virtual string this[string key] { get => (string)_map[Lower(key)]; set => _map[Lower(key)] = value; }

    public virtual void Add(string key, string value) => _map.Add(Lower(key), value);
    public virtual void Remove(string key) => _map.Remove(Lower(key));
    public virtual void Clear() => _map.Clear();
    public virtual bool ContainsKey(string key) => _map.ContainsKey(Lower(key));
    public virtual bool ContainsValue(string value) => _map.ContainsValue(value);
    public virtual void CopyTo(Array array, int index) => _map.CopyTo(array, index);
    public virtual IEnumerator GetEnumerator() => _map.GetEnumerator();

    static string Lower(string key) => Argument.NotNull(key, nameof(key)).ToLowerInvariant();
  }

  public abstract class NameObjectCollectionBase : ICollection {
    internal readonly List<string> _names = new List<string>();

    internal NameObjectCollectionBase() {}

    public virtual int Count => _names.Count;
    public virtual KeysCollection Keys => new KeysCollection(_names);
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
    public virtual IEnumerator GetEnumerator() => _names.GetEnumerator();

    public class KeysCollection : ICollection {
      readonly List<string> _names;

      internal KeysCollection(List<string> names) { _names = names; }

      public int Count => _names.Count;
      public string this[int index] => _names[index];
      public virtual string Get(int index) => _names[index];
      bool ICollection.IsSynchronized => false;
      object ICollection.SyncRoot => this;
      void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
      public IEnumerator GetEnumerator() => _names.GetEnumerator();
    }
  }

  /// Names with one or more values each, in their order, as in the query of an address. The case of names doesn't
  /// matter, and null is one, too.
  public class NameValueCollection : NameObjectCollectionBase {
    readonly List<List<string>> _values = new List<List<string>>();
    readonly IEqualityComparer _comparer;

    public NameValueCollection() : this((IEqualityComparer)null) {}
    public NameValueCollection(int capacity) : this() {}
    public NameValueCollection(IEqualityComparer equalityComparer) {
      _comparer = equalityComparer ?? StringComparer.OrdinalIgnoreCase;
    }
    public NameValueCollection(NameValueCollection col) : this() { Add(col); }

    public virtual string[] AllKeys => _names.ToArray();
    public string this[int index] => Get(index);
    public string this[string name] { get => Get(name); set => Set(name, value); }
    public bool HasKeys() => _names.Exists(name => name != null);

    public virtual string GetKey(int index) => _names[index];
    /// With commas between the values.
    public virtual string Get(int index) => Joined(GetValues(index));
    public virtual string Get(string name) => Joined(GetValues(name));
    public virtual string[] GetValues(int index) => _values[index].Count == 0 ? null : _values[index].ToArray();
    public virtual string[] GetValues(string name) {
      int index = IndexOf(name);
      return index < 0 ? null : GetValues(index);
    }

    public virtual void Add(string name, string value) {
      int index = IndexOf(name);
      if (index < 0) {
        index = _names.Count;
        _names.Add(name);
        _values.Add(new List<string>());
      }
      if (value != null) _values[index].Add(value);
    }

    public void Add(NameValueCollection c) {
      for (int i = 0; i < Argument.NotNull(c, nameof(c)).Count; i++) {
        foreach (string value in c.GetValues(i) ?? new string[] { null }) Add(c.GetKey(i), value);
      }
    }

    public virtual void Set(string name, string value) {
      int index = IndexOf(name);
      if (index >= 0) _values[index].Clear();
      Add(name, value);
    }

    public virtual void Remove(string name) {
      int index = IndexOf(name);
      if (index < 0) return;
      _names.RemoveAt(index);
      _values.RemoveAt(index);
    }

    public virtual void Clear() {
      _names.Clear();
      _values.Clear();
    }

    public void CopyTo(Array dest, int index) {
      for (int i = 0; i < Count; i++) dest.SetValue(Get(i), index + i);
    }

    static string Joined(string[] values) => values == null ? null : string.Join(",", values);
    int IndexOf(string name) => _names.FindIndex(known => _comparer.Equals(known, name));
  }
}
