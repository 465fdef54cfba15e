namespace System.Collections.Generic {
  /// Gives an `IList<T>` the interface that deals in objects.
  [SharedBase]
  public abstract class UntypedList<T> : IList {
    internal UntypedList() {}

    IList<T> Typed => (IList<T>)this;

    int ICollection.Count => Typed.Count;
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    bool IList.IsFixedSize => Typed.IsReadOnly;
    bool IList.IsReadOnly => Typed.IsReadOnly;
    object IList.this[int index] { get => Typed[index]; set => Typed[index] = Untyped.As<T>(value); }

    int IList.Add(object value) {
      Typed.Add(Untyped.As<T>(value));
      return Typed.Count - 1;
    }

    void IList.Remove(object value) {
      if (Untyped.Is<T>(value)) Typed.Remove((T)value);
    }

    bool IList.Contains(object value) => Untyped.Is<T>(value) && Typed.Contains((T)value);
    int IList.IndexOf(object value) => Untyped.Is<T>(value) ? Typed.IndexOf((T)value) : -1;
    void IList.Insert(int index, object value) => Typed.Insert(index, Untyped.As<T>(value));
    void IList.RemoveAt(int index) => Typed.RemoveAt(index);
    void IList.Clear() => Typed.Clear();
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);
    IEnumerator IEnumerable.GetEnumerator() => Typed.GetEnumerator();
  }
}
