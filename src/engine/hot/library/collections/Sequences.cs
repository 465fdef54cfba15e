namespace System.Collections.Generic {
  /// What several collections do alike with what they enumerate.
  static class Sequences {
    public static void CopyTo<T>(IEnumerable<T> items, int count, T[] array, int index) {
      Demand.Room(array, index, count);
      foreach (T item in items) array[index++] = item;
    }

    /// Always a new one, and exactly a `T[]`.
    public static T[] ToArray<T>(IEnumerable<T> items, string name = "collection") {
      var collection = Argument.NotNull(items, name) as ICollection<T>;
      if (collection == null) {
        var list = new List<T>();
        foreach (T item in items) list.Add(item);
        return list.ToArray();
      }
      var array = new T[collection.Count];
      collection.CopyTo(array, 0);
      return array;
    }

    public static bool Contains<T>(IEnumerable<T> items, T value) {
      foreach (T item in items) {
        if (Natural.Equal(item, value)) return true;
      }
      return false;
    }

    /// The capacity that follows `capacity` when `needed` items have to fit.
    public static int Grown(int capacity, int needed) {
      int doubled = capacity == 0 ? 4 : capacity * 2;
      return doubled < needed ? needed : doubled;
    }
  }

  public static class CollectionExtensions {
    public static V GetValueOrDefault<K, V>(this IReadOnlyDictionary<K, V> dictionary, K key) =>
        dictionary.GetValueOrDefault(key, default(V));

    public static V GetValueOrDefault<K, V>(this IReadOnlyDictionary<K, V> dictionary, K key, V defaultValue) =>
        Argument.NotNull(dictionary, "dictionary").TryGetValue(key, out V value) ? value : defaultValue;

    public static bool TryAdd<K, V>(this IDictionary<K, V> dictionary, K key, V value) {
      if (Argument.NotNull(dictionary, "dictionary").ContainsKey(key)) return false;
      dictionary.Add(key, value);
      return true;
    }

    public static bool Remove<K, V>(this IDictionary<K, V> dictionary, K key, out V value) =>
        Argument.NotNull(dictionary, "dictionary").TryGetValue(key, out value) && dictionary.Remove(key);
  }
}
