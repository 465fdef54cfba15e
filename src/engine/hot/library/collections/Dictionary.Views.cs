namespace System.Collections.Generic {
  public partial class Dictionary<K, V> {
    public sealed class KeyCollection : DictionaryView<K> {
      readonly Dictionary<K, V> _dictionary;

      public KeyCollection(Dictionary<K, V> dictionary) : base(dictionary) { _dictionary = dictionary; }

      public Enumerator GetEnumerator() => new Enumerator { _pairs = _dictionary.GetEnumerator() };
      internal override IEnumerator<K> Enumerate() => GetEnumerator();
      internal override bool Has(K item) => _dictionary.ContainsKey(item);

      public struct Enumerator : IEnumerator<K> {
        internal Dictionary<K, V>.Enumerator _pairs;

        public K Current => _pairs._current._key;
        object IEnumerator.Current => Current;
        public bool MoveNext() => _pairs.MoveNext();
        void IEnumerator.Reset() => _pairs.Restart();
        public void Dispose() {}
      }
    }

    public sealed class ValueCollection : DictionaryView<V> {
      readonly Dictionary<K, V> _dictionary;

      public ValueCollection(Dictionary<K, V> dictionary) : base(dictionary) { _dictionary = dictionary; }

      public Enumerator GetEnumerator() => new Enumerator { _pairs = _dictionary.GetEnumerator() };
      internal override IEnumerator<V> Enumerate() => GetEnumerator();

      public struct Enumerator : IEnumerator<V> {
        internal Dictionary<K, V>.Enumerator _pairs;

        public V Current => _pairs._current._value;
        object IEnumerator.Current => Current;
        public bool MoveNext() => _pairs.MoveNext();
        void IEnumerator.Reset() => _pairs.Restart();
        public void Dispose() {}
      }
    }
  }
}
