namespace System.Collections.Generic {
  public struct KeyValuePair<K, V> {
    internal K _key;
    internal V _value;

    public KeyValuePair(K key, V value) {
      _key = key;
      _value = value;
    }

    // The setters are for JSON, too: see `HashSet.Items`.
    public K Key {
      get => _key;
      set => _key = value;
    }
    public V Value {
      get => _value;
      set => _value = value;
    }

    public void Deconstruct(out K key, out V value) {
      key = _key;
      value = _value;
    }

    public override string ToString() => "[" + _key + ", " + _value + "]";
  }

  public static class KeyValuePair {
    public static KeyValuePair<K, V> Create<K, V>(K key, V value) => new KeyValuePair<K, V>(key, value);
  }
}

namespace System.Collections {
  public struct DictionaryEntry {
    public DictionaryEntry(object key, object value) {
      Key = key;
      Value = value;
    }

    public object Key { get; set; }
    public object Value { get; set; }

    public void Deconstruct(out object key, out object value) {
      key = Key;
      value = Value;
    }
  }
}
