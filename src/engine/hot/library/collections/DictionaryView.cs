namespace System.Collections.Generic {
  /// What the keys and the values of every dictionary have in common.
  [SharedBase]
  public abstract class DictionaryView<T> : ICollection<T>, IReadOnlyCollection<T>, ICollection {
    readonly ICollection _dictionary;

    internal DictionaryView(ICollection dictionary) { _dictionary = Argument.NotNull(dictionary, "dictionary"); }

    public int Count => _dictionary.Count;
    public void CopyTo(T[] array, int index) => Sequences.CopyTo(this, Count, array, index);

    internal abstract IEnumerator<T> Enumerate();
    internal virtual bool Has(T item) => Sequences.Contains(this, item);

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => Enumerate();
    IEnumerator IEnumerable.GetEnumerator() => Enumerate();
    bool ICollection<T>.IsReadOnly => true;
    bool ICollection<T>.Contains(T item) => Has(item);
    void ICollection<T>.Add(T item) => throw Misuse.ReadOnly();
    bool ICollection<T>.Remove(T item) => throw Misuse.ReadOnly();
    void ICollection<T>.Clear() => throw Misuse.ReadOnly();
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => _dictionary;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
  }
}
