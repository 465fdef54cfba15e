using System.Collections.Generic;

/// What the border does in C#, because that is shorter than in C++. It finds these methods by their names alone.
namespace Border {
  static class Lists<T> {
    static List<T> Of(T[] items) => new List<T>(items);
    static T[] Items(List<T> list) => list.ToArray();
    static List<T> Over(HostList<T> host) => host.Owner = new List<T>(host);
    static void Move(List<T> list, HostList<T> host) => (host.Owner = list).MoveTo(host);
    static bool Join(List<T> list, HostList<T> host) => (host.Owner = list).Join(host);
    static void ComeHome(List<T> list) => list.ComeHome();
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
