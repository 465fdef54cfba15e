using System.Collections.Generic;

namespace System.Collections {
  /// What the generic collections need to serve the interfaces that deal in objects.
  static class Untyped {
    public static bool Is<T>(object value) => value is T || (value == null && default(T) == null);

    public static T As<T>(object value, string name = "value") {
      if (Is<T>(value)) return (T)value;
      if (value == null) throw Misuse.Null(name);
      throw new ArgumentException("The value \"" + value + "\" is not of type \"" + typeof(T) +
                                  "\" and cannot be used in this generic collection.", name);
    }

    public static void CopyTo(ICollection items, Array array, int index) {
      Demand.Room(array, index, items.Count);
      foreach (object item in items) array.SetValue(item, index++);
    }

    public static int Add<T>(IList<T> list, object value) {
      list.Add(As<T>(value));
      return list.Count - 1;
    }

    public static int IndexOf<T>(IList<T> list, object value) => Is<T>(value) ? list.IndexOf((T)value) : -1;

    public static void Remove<T>(IList<T> list, object value) {
      if (Is<T>(value)) list.Remove((T)value);
    }

    public static object Get<K, V>(IDictionary<K, V> map, object key) =>
        Demand.Present(key, "key") is K && map.TryGetValue((K)key, out V value) ? (object)value : null;

    public static bool Contains<K, V>(IDictionary<K, V> map, object key) =>
        Demand.Present(key, "key") is K && map.ContainsKey((K)key);

    public static void Remove<K, V>(IDictionary<K, V> map, object key) {
      if (Demand.Present(key, "key") is K) map.Remove((K)key);
    }

    public sealed class Entries<K, V> : IDictionaryEnumerator {
      readonly IEnumerator<KeyValuePair<K, V>> _pairs;

      public Entries(IEnumerable<KeyValuePair<K, V>> pairs) { _pairs = pairs.GetEnumerator(); }

      public object Key => _pairs.Current.Key;
      public object Value => _pairs.Current.Value;
      public DictionaryEntry Entry => new DictionaryEntry(Key, Value);
      public object Current => Entry;
      public bool MoveNext() => _pairs.MoveNext();
      public void Reset() => _pairs.Reset();
    }
  }
}
