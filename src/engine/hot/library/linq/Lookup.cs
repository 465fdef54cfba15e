using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  public interface IGrouping<out K, out T> : IEnumerable<T> { K Key { get; } }

  public interface ILookup<K, T> : IEnumerable<IGrouping<K, T>> {
    int Count { get; }
    IEnumerable<T> this[K key] { get; }
    bool Contains(K key);
  }

  public class Lookup<K, T> : ILookup<K, T> {
    Table<K, Grouping> _table;

    internal Lookup(IEqualityComparer<K> comparer) { _table.Initialize(0, comparer); }

    public int Count => _table.Count;

    public IEnumerable<T> this[K key] {
      get {
        int slot = _table.Find(key);
        return slot < 0 ? Enumerable.Empty<T>() : _table.Entries[slot].Pair.Value;
      }
    }

    public bool Contains(K key) => _table.Find(key) >= 0;
    public IEnumerable<R> ApplyResultSelector<R>(Func<K, IEnumerable<T>, R> resultSelector) =>
        Enumerable.Results(this, resultSelector);

    public IEnumerator<IGrouping<K, T>> GetEnumerator() {
      for (int slot = 0; slot < _table.Used; slot++) yield return _table.Entries[slot].Pair.Value;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    internal void Add(K key, T element) {
      int slot = _table.Place(key);
      Grouping group = _table.Entries[slot].Pair._value;
      if (group == null) _table.Entries[slot].Pair._value = group = new Grouping { Key = key };
      group.Add(element);
    }

    sealed class Grouping : List<T>, IGrouping<K, T> {
      public K Key { get; set; }
    }
  }
}
