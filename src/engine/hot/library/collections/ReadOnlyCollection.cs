using System.Collections.Generic;

namespace System.Collections.ObjectModel {
  public class ReadOnlyCollection<T> : IList<T>, IReadOnlyList<T>, IList {
    public ReadOnlyCollection(IList<T> list) { Items = Demand.Present(list, "list"); }

    protected IList<T> Items { get; }
    public int Count => Items.Count;
    public T this[int index] => Items[index];

    public bool Contains(T value) => Items.Contains(value);
    public int IndexOf(T value) => Items.IndexOf(value);
    public void CopyTo(T[] array, int index) => Items.CopyTo(array, index);
    public IEnumerator<T> GetEnumerator() => Items.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    T IList<T>.this[int index] { get => Items[index]; set => throw Misuse.ReadOnly(); }
    void IList<T>.Insert(int index, T item) => throw Misuse.ReadOnly();
    void IList<T>.RemoveAt(int index) => throw Misuse.ReadOnly();
    bool ICollection<T>.IsReadOnly => true;
    void ICollection<T>.Add(T item) => throw Misuse.ReadOnly();
    bool ICollection<T>.Remove(T item) => throw Misuse.ReadOnly();
    void ICollection<T>.Clear() => throw Misuse.ReadOnly();

    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
    bool IList.IsFixedSize => true;
    bool IList.IsReadOnly => true;
    object IList.this[int index] { get => Items[index]; set => throw Misuse.ReadOnly(); }
    bool IList.Contains(object value) => Untyped.IndexOf(this, value) >= 0;
    int IList.IndexOf(object value) => Untyped.IndexOf(this, value);
    int IList.Add(object value) => throw Misuse.ReadOnly();
    void IList.Insert(int index, object value) => throw Misuse.ReadOnly();
    void IList.Remove(object value) => throw Misuse.ReadOnly();
    void IList.RemoveAt(int index) => throw Misuse.ReadOnly();
    void IList.Clear() => throw Misuse.ReadOnly();
  }
}
