namespace System.Collections.Generic {
  /// A list that lies in the host, which may change it between any two calls. A `List<T>` that both sides have to see
  /// keeps its items here and none of its own. Indices are checked.
  sealed class HostList<T> {
    public List<T> Owner;

    public extern int Count { get; }
    public extern void Resize(int count);
    public void Set(int index, T item) => Store(index, ref item);

    public T Get(int index) {
      Load(index, out T item);
      return item;
    }

    extern void Load(int index, out T item);
    extern void Store(int index, ref T item);
  }

  /// The same for `Dictionary<K, V>`. Keys compare as the host has it.
  sealed class HostTable<K, V> {
    public Dictionary<K, V> Owner;

    public extern int Count { get; }
    public void Set(K key, V value) => Store(ref key, ref value);
    public bool Remove(K key) => Erase(ref key);
    /// Walks the entries in their order: start with cursor 0.
    public extern bool Next(ref long cursor, out K key, out V value);

    public bool TryGet(K key, out V value) {
      value = default(V);
      return Find(ref key, ref value);
    }

    extern bool Find(ref K key, ref V value);
    extern void Store(ref K key, ref V value);
    extern bool Erase(ref K key);
  }
}
