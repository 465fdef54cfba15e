using System.Collections.Generic;

namespace System.Collections.ObjectModel {
  public class ReadOnlyDictionary<K, V> : UntypedDictionary<K, V>, IDictionary<K, V>, IReadOnlyDictionary<K, V> {
    public ReadOnlyDictionary(IDictionary<K, V> dictionary) { Dictionary = Argument.NotNull(dictionary, "dictionary"); }

    protected IDictionary<K, V> Dictionary { get; }
    public int Count => Dictionary.Count;
    public KeyCollection Keys => new KeyCollection(this);
    public ValueCollection Values => new ValueCollection(this);
    public V this[K key] => Dictionary[key];

    public bool ContainsKey(K key) => Dictionary.ContainsKey(key);
    public bool TryGetValue(K key, out V value) => Dictionary.TryGetValue(key, out value);
    public IEnumerator<KeyValuePair<K, V>> GetEnumerator() => Dictionary.GetEnumerator();

    IEnumerable<K> IReadOnlyDictionary<K, V>.Keys => Keys;
    IEnumerable<V> IReadOnlyDictionary<K, V>.Values => Values;
    ICollection<K> IDictionary<K, V>.Keys => Keys;
    ICollection<V> IDictionary<K, V>.Values => Values;
    V IDictionary<K, V>.this[K key] { get => this[key]; set => throw Misuse.ReadOnly(); }
    void IDictionary<K, V>.Add(K key, V value) => throw Misuse.ReadOnly();
    bool IDictionary<K, V>.Remove(K key) => throw Misuse.ReadOnly();
    bool ICollection<KeyValuePair<K, V>>.IsReadOnly => true;
    void ICollection<KeyValuePair<K, V>>.Add(KeyValuePair<K, V> pair) => throw Misuse.ReadOnly();
    bool ICollection<KeyValuePair<K, V>>.Remove(KeyValuePair<K, V> pair) => throw Misuse.ReadOnly();
    void ICollection<KeyValuePair<K, V>>.Clear() => throw Misuse.ReadOnly();
    bool ICollection<KeyValuePair<K, V>>.Contains(KeyValuePair<K, V> pair) => Dictionary.Contains(pair);
    void ICollection<KeyValuePair<K, V>>.CopyTo(KeyValuePair<K, V>[] array, int index) =>
        Dictionary.CopyTo(array, index);

    public sealed class KeyCollection : DictionaryView<K> {
      readonly ReadOnlyDictionary<K, V> _owner;

      internal KeyCollection(ReadOnlyDictionary<K, V> owner) : base(owner) { _owner = owner; }

      public IEnumerator<K> GetEnumerator() => Enumerate();
      internal override IEnumerator<K> Enumerate() => _owner.Dictionary.Keys.GetEnumerator();
      internal override bool Has(K item) => _owner.ContainsKey(item);
    }

    public sealed class ValueCollection : DictionaryView<V> {
      readonly ReadOnlyDictionary<K, V> _owner;

      internal ValueCollection(ReadOnlyDictionary<K, V> owner) : base(owner) { _owner = owner; }

      public IEnumerator<V> GetEnumerator() => Enumerate();
      internal override IEnumerator<V> Enumerate() => _owner.Dictionary.Values.GetEnumerator();
    }
  }
}
