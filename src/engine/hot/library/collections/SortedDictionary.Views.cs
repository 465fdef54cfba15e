namespace System.Collections.Generic {
  public partial class SortedDictionary<K, V> {
    public sealed class KeyCollection : DictionaryView<K> {
      readonly SortedDictionary<K, V> _dictionary;

      public KeyCollection(SortedDictionary<K, V> dictionary) : base(dictionary) { _dictionary = dictionary; }

      public Enumerator GetEnumerator() => new Enumerator { _pairs = _dictionary.GetEnumerator() };
      internal override IEnumerator<K> Enumerate() => GetEnumerator();
      internal override bool Has(K item) => _dictionary.ContainsKey(item);

      public struct Enumerator : IEnumerator<K> {
        internal SortedDictionary<K, V>.Enumerator _pairs;

        public K Current => _pairs.Current._key;
        object IEnumerator.Current => Current;
        public bool MoveNext() => _pairs.MoveNext();
        void IEnumerator.Reset() => _pairs.Restart();
        public void Dispose() {}
      }
    }

    public sealed class ValueCollection : DictionaryView<V> {
      readonly SortedDictionary<K, V> _dictionary;

      public ValueCollection(SortedDictionary<K, V> dictionary) : base(dictionary) { _dictionary = dictionary; }

      public Enumerator GetEnumerator() => new Enumerator { _pairs = _dictionary.GetEnumerator() };
      internal override IEnumerator<V> Enumerate() => GetEnumerator();

      public struct Enumerator : IEnumerator<V> {
        internal SortedDictionary<K, V>.Enumerator _pairs;

        public V Current => _pairs.Current._value;
        object IEnumerator.Current => Current;
        public bool MoveNext() => _pairs.MoveNext();
        void IEnumerator.Reset() => _pairs.Restart();
        public void Dispose() {}
      }
    }
  }
}
