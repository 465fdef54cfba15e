using System.Collections.Generic;

namespace System.Collections.ObjectModel {
  public class Collection<T> : UntypedList<T>, IList<T>, IReadOnlyList<T> {
    public Collection() : this(new List<T>()) {}
    public Collection(IList<T> list) { Items = Argument.NotNull(list, "list"); }

    protected IList<T> Items { get; }
    public int Count => Items.Count;
    public T this[int index] { get => Items[index]; set => SetItem(Changeable(index, Count), value); }

    public void Add(T item) => Insert(Count, item);
    public void Insert(int index, T item) => InsertItem(Changeable(index, Count + 1), item);
    public void RemoveAt(int index) => RemoveItem(Changeable(index, Count));

    public bool Remove(T item) {
      int index = IndexOf(item);
      if (index >= 0) RemoveAt(index);
      return index >= 0;
    }

    public void Clear() {
      if (Items.IsReadOnly) throw Misuse.ReadOnly();
      ClearItems();
    }

    public bool Contains(T item) => Items.Contains(item);
    public int IndexOf(T item) => Items.IndexOf(item);
    public void CopyTo(T[] array, int index) => Items.CopyTo(array, index);
    public IEnumerator<T> GetEnumerator() => Items.GetEnumerator();
    bool ICollection<T>.IsReadOnly => Items.IsReadOnly;

    protected virtual void InsertItem(int index, T item) => Items.Insert(index, item);
    protected virtual void SetItem(int index, T item) => Items[index] = item;
    protected virtual void RemoveItem(int index) => Items.RemoveAt(index);
    protected virtual void ClearItems() => Items.Clear();

    int Changeable(int index, int limit) {
      if (Items.IsReadOnly) throw Misuse.ReadOnly();
      Demand.Index(index, limit);
      return index;
    }
  }

  /// It always has its dictionary, whatever the threshold. Items whose key is null stand only in the list.
  public abstract class KeyedCollection<K, T> : Collection<T> {
    readonly Dictionary<K, T> _byKey;

    protected KeyedCollection() : this(null) {}
    protected KeyedCollection(IEqualityComparer<K> comparer) { _byKey = new Dictionary<K, T>(comparer); }
    protected KeyedCollection(IEqualityComparer<K> comparer, int dictionaryCreationThreshold) : this(comparer) {}

    public IEqualityComparer<K> Comparer => _byKey.Comparer;
    protected IDictionary<K, T> Dictionary => _byKey;
    public T this[K key] => _byKey[key];

    public bool Contains(K key) => _byKey.ContainsKey(key);
    public bool TryGetValue(K key, out T item) => _byKey.TryGetValue(key, out item);
    public bool Remove(K key) => TryGetValue(key, out T item) && base.Remove(item);

    protected abstract K GetKeyForItem(T item);

    protected void ChangeItemKey(T item, K newKey) {
      if (!base.Contains(item)) throw new ArgumentException("The item does not exist in this KeyedCollection.");
      Rekey(GetKeyForItem(item), newKey, item);
    }

    protected override void InsertItem(int index, T item) {
      K key = GetKeyForItem(item);
      if (key != null) _byKey.Add(key, item);
      base.InsertItem(index, item);
    }

    protected override void SetItem(int index, T item) {
      Rekey(GetKeyForItem(Items[index]), GetKeyForItem(item), item);
      base.SetItem(index, item);
    }

    protected override void RemoveItem(int index) {
      K key = GetKeyForItem(Items[index]);
      if (key != null) _byKey.Remove(key);
      base.RemoveItem(index);
    }

    protected override void ClearItems() {
      _byKey.Clear();
      base.ClearItems();
    }

    void Rekey(K old, K key, T item) {
      if (old != null && key != null && Comparer.Equals(old, key)) {
        _byKey[key] = item;
        return;
      }
      if (key != null) _byKey.Add(key, item);
      if (old != null) _byKey.Remove(old);
    }
  }
}
