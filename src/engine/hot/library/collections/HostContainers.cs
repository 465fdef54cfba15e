namespace System.Collections.Generic {
  /// A list that lies in the host, which may change it between any two calls. A `List<T>` that both sides have to see
  /// keeps its items here and none of its own. Indices are checked.
  sealed class HostList<T> {
    public extern int Count { get; }
    public extern T Get(int index);
    public extern void Set(int index, T item);
    public extern void Resize(int count);
  }

  /// The same for `Dictionary<K, V>`. Keys compare as the host has it.
  sealed class HostTable<K, V> {
    public extern int Count { get; }
    public extern bool TryGet(K key, out V value);
    public extern void Set(K key, V value);
    public extern bool Remove(K key);
    /// Walks the entries in their order: start with cursor 0.
    public extern bool Next(ref long cursor, out K key, out V value);
  }
}
