using System.Collections.Generic;

namespace System.Collections.ObjectModel {
  public class ReadOnlyCollection<T> : UntypedList<T>, IList<T>, IReadOnlyList<T> {
    public ReadOnlyCollection(IList<T> list) { Items = Argument.NotNull(list, "list"); }

    protected IList<T> Items { get; }
    public int Count => Items.Count;
    public T this[int index] => Items[index];

    public bool Contains(T value) => Items.Contains(value);
    public int IndexOf(T value) => Items.IndexOf(value);
    public void CopyTo(T[] array, int index) => Items.CopyTo(array, index);
    public IEnumerator<T> GetEnumerator() => Items.GetEnumerator();

    T IList<T>.this[int index] { get => Items[index]; set => throw Misuse.ReadOnly(); }
    void IList<T>.Insert(int index, T item) => throw Misuse.ReadOnly();
    void IList<T>.RemoveAt(int index) => throw Misuse.ReadOnly();
    bool ICollection<T>.IsReadOnly => true;
    void ICollection<T>.Add(T item) => throw Misuse.ReadOnly();
    bool ICollection<T>.Remove(T item) => throw Misuse.ReadOnly();
    void ICollection<T>.Clear() => throw Misuse.ReadOnly();
  }
}
