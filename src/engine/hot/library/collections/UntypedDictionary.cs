namespace System.Collections.Generic {
  /// Gives an `IDictionary<K, V>` the interface that deals in objects.
  [SharedBase]
  public abstract class UntypedDictionary<K, V> : IDictionary {
    internal UntypedDictionary() {}

    IDictionary<K, V> Typed => (IDictionary<K, V>)this;

    int ICollection.Count => Typed.Count;
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    bool IDictionary.IsFixedSize => Typed.IsReadOnly;
    bool IDictionary.IsReadOnly => Typed.IsReadOnly;
    ICollection IDictionary.Keys => (ICollection)Typed.Keys;
    ICollection IDictionary.Values => (ICollection)Typed.Values;

    object IDictionary.this[object key] {
      get => IsKey(key) && Typed.TryGetValue((K)key, out V value) ? (object)value : null;
      set => Typed[Untyped.As<K>(key, "key")] = Untyped.As<V>(value);
    }

    void IDictionary.Remove(object key) {
      if (IsKey(key)) Typed.Remove((K)key);
    }

    void IDictionary.Add(object key, object value) => Typed.Add(Untyped.As<K>(key, "key"), Untyped.As<V>(value));
    bool IDictionary.Contains(object key) => IsKey(key) && Typed.ContainsKey((K)key);
    void IDictionary.Clear() => Typed.Clear();
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
    IDictionaryEnumerator IDictionary.GetEnumerator() => new Entries(Typed.GetEnumerator());
    IEnumerator IEnumerable.GetEnumerator() => Typed.GetEnumerator();

    internal bool HasPair(KeyValuePair<K, V> pair) =>
        Typed.TryGetValue(pair.Key, out V value) && Natural.Equal(value, pair.Value);

    static bool IsKey(object key) => Argument.NotNull(key, "key") is K;

    sealed class Entries : IDictionaryEnumerator {
      readonly IEnumerator<KeyValuePair<K, V>> _pairs;

      public Entries(IEnumerator<KeyValuePair<K, V>> pairs) { _pairs = pairs; }

      public object Key => _pairs.Current.Key;
      public object Value => _pairs.Current.Value;
      public DictionaryEntry Entry => new DictionaryEntry(Key, Value);
      public object Current => Entry;
      public bool MoveNext() => _pairs.MoveNext();
      public void Reset() => _pairs.Reset();
    }
  }
}
