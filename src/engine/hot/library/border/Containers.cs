using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

/// What the border does in C#, because that is shorter than in C++. It finds these methods by their names alone.
namespace Border {
  static class Lists<T> {
    static List<T> Of(T[] items) => new List<T>(items);
    static T[] Items(List<T> list) => list.ToArray();
    static T[] ItemsOf(object sequence) => sequence as T[] ?? ((IEnumerable)sequence).Cast<T>().ToArray();
    static List<T> Over(HostList<T> host) => host.Owner = new List<T>(host);
    static void Move(List<T> list, HostList<T> host) => (host.Owner = list).MoveTo(host);
    static bool Join(List<T> list, HostList<T> host) => (host.Owner = list).Join(host);
    static void ComeHome(List<T> list) => list.ComeHome();
  }

  /// For collections that the host has no like of, and for GUIDs.
  static class Contents {
    /// An array, or a dictionary whose keys are texts unless they have a type of their own. A GUID gives its text.
    static object Get(object collection) {
      if (collection is Guid) return collection.ToString();
      Type pairs = collection is IDictionary ? GenericInterface(collection, typeof(IDictionary<,>)) : null;
      if (collection is IDictionary dictionary) {
        Type[] types = pairs?.GetGenericArguments() ?? new[] { typeof(string), typeof(object) };
        var copy = (IDictionary)Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(types));
        foreach (DictionaryEntry entry in dictionary)
          copy[pairs == null ? Convert.ToString(entry.Key) : entry.Key] = entry.Value;
        return copy;
      }
      if (collection is Array array && array.Rank > 1) return Grid.Split(array, 0, new int[array.Rank]);
      Type item = GenericInterface(collection, typeof(ICollection<>))?.GetGenericArguments()[0] ?? typeof(object);
      var list = (ICollection)collection;
      Array items = Array.CreateInstance(item, list.Count);
      list.CopyTo(items, 0);
      return items;
    }

    /// The collection, or another one when that has a fixed size or is a value.
    static object Set(object collection, object contents) {
      if (contents == null) return collection;
      if (collection is Guid) return Guid.Parse((string)contents);
      if (collection is Array array) return Grid.Join(array, (Array)contents);
      Items.Fill(collection, Items.Of(contents));
      return collection;
    }

    static Type GenericInterface(object collection, Type open) => Array.Find(
        collection.GetType().GetInterfaces(), type => type.IsGenericType && type.GetGenericTypeDefinition() == open);
  }

  /// Arrays with several dimensions, and the arrays of arrays that stand for them.
  static class Grid {
    public static Array Split(Array grid, int dimension, int[] place) {
      int inner = grid.Rank - dimension - 1;
      Type item = grid.GetType().GetElementType();
      for (int i = 0; i < inner; i++) item = item.MakeArrayType();
      Array row = Array.CreateInstance(item, grid.GetLength(dimension));
      for (int i = 0; i < row.Length; i++) {
        place[dimension] = i;
        row.SetValue(inner > 0 ? Split(grid, dimension + 1, place) : grid.GetValue(place), i);
      }
      return row;
    }

    /// A grid of the same type as `alike`. Where rows are shorter than others, it has default values.
    public static Array Join(Array alike, Array rows) {
      var lengths = new int[alike.Rank];
      Measure(rows, 0, lengths);
      Array grid = Array.CreateInstance(alike.GetType().GetElementType(), lengths);
      Fill(grid, rows, 0, new int[alike.Rank]);
      return grid;
    }

    static void Measure(Array row, int dimension, int[] lengths) {
      lengths[dimension] = Math.Max(lengths[dimension], row.Length);
      if (dimension + 1 == lengths.Length) return;
      foreach (Array inner in row) if (inner != null) Measure(inner, dimension + 1, lengths);
    }

    static void Fill(Array grid, Array row, int dimension, int[] place) {
      for (int i = 0; i < row.Length; i++) {
        place[dimension] = i;
        object item = row.GetValue(i);
        if (dimension + 1 == grid.Rank) grid.SetValue(item, place);
        else if (item != null) Fill(grid, (Array)item, dimension + 1, place);
      }
    }
  }

  static class Tables<K, V> {
    static Dictionary<K, V> Of(K[] keys, V[] values) {
      var table = new Dictionary<K, V>(keys.Length);
      for (int i = 0; i < keys.Length; i++) table[keys[i]] = values[i];
      return table;
    }

    static KeyValuePair<K, V>[] Pairs(Dictionary<K, V> table) {
      var pairs = new List<KeyValuePair<K, V>>(table.Count);
      foreach (KeyValuePair<K, V> pair in table) pairs.Add(pair);
      return pairs.ToArray();
    }

    static Dictionary<K, V> Over(HostTable<K, V> host) => host.Owner = new Dictionary<K, V>(host);
    static void Move(Dictionary<K, V> table, HostTable<K, V> host) => (host.Owner = table).MoveTo(host);
    static bool Join(Dictionary<K, V> table, HostTable<K, V> host) => (host.Owner = table).Join(host);
    static void ComeHome(Dictionary<K, V> table) => table.ComeHome();
  }
}
