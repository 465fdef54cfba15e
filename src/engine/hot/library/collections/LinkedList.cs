namespace System.Collections.Generic {
  public sealed class LinkedListNode<T> {
    public LinkedListNode(T value) { Value = value; }

    public LinkedList<T> List { get; internal set; }
    public LinkedListNode<T> Next { get; internal set; }
    public LinkedListNode<T> Previous { get; internal set; }
    public T Value { get; set; }
  }

  public class LinkedList<T> : ICollection<T>, IReadOnlyCollection<T>, ICollection {
    int _version;

    public LinkedList() {}

    public LinkedList(IEnumerable<T> collection) {
      foreach (T item in Argument.NotNull(collection, "collection")) AddLast(item);
    }

    public int Count { get; private set; }
    public T[] Items {
      get => Sequences.ToArray(this);
      set {
        Clear();
        foreach (T item in value ?? Array.Empty<T>()) AddLast(item);
      }
    }
    public LinkedListNode<T> First { get; private set; }
    public LinkedListNode<T> Last { get; private set; }

    public LinkedListNode<T> AddFirst(T value) => Link(null, new LinkedListNode<T>(value), First);
    public LinkedListNode<T> AddLast(T value) => Link(Last, new LinkedListNode<T>(value), null);
    public LinkedListNode<T> AddAfter(LinkedListNode<T> node, T value) =>
        Link(Own(node), new LinkedListNode<T>(value), node.Next);
    public LinkedListNode<T> AddBefore(LinkedListNode<T> node, T value) =>
        Link(Own(node).Previous, new LinkedListNode<T>(value), node);

    public void AddFirst(LinkedListNode<T> node) => Link(null, Free(node), First);
    public void AddLast(LinkedListNode<T> node) => Link(Last, Free(node), null);
    public void AddAfter(LinkedListNode<T> node, LinkedListNode<T> newNode) =>
        Link(Own(node), Free(newNode), node.Next);
    public void AddBefore(LinkedListNode<T> node, LinkedListNode<T> newNode) =>
        Link(Own(node).Previous, Free(newNode), node);

    public bool Contains(T value) => Find(value) != null;

    public LinkedListNode<T> Find(T value) {
      LinkedListNode<T> node = First;
      while (node != null && !Natural.Equal(node.Value, value)) node = node.Next;
      return node;
    }

    public LinkedListNode<T> FindLast(T value) {
      LinkedListNode<T> node = Last;
      while (node != null && !Natural.Equal(node.Value, value)) node = node.Previous;
      return node;
    }

    public bool Remove(T value) {
      LinkedListNode<T> node = Find(value);
      if (node != null) Remove(node);
      return node != null;
    }

    public void Remove(LinkedListNode<T> node) {
      Join(Own(node).Previous, node.Next);
      node.List = null;
      node.Previous = node.Next = null;
      Count--;
      _version++;
    }

    public void RemoveFirst() => Remove(First ?? throw Misuse.Invalid("The LinkedList is empty."));
    public void RemoveLast() => Remove(Last ?? throw Misuse.Invalid("The LinkedList is empty."));

    public void Clear() {
      while (First != null) Remove(First);
    }

    public void CopyTo(T[] array, int index) => Sequences.CopyTo(this, Count, array, index);

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool ICollection<T>.IsReadOnly => false;
    void ICollection<T>.Add(T item) => AddLast(item);
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);

    LinkedListNode<T> Own(LinkedListNode<T> node) => Argument.NotNull(node, "node").List == this
        ? node
        : throw Misuse.Invalid("The LinkedList node does not belong to current LinkedList.");

    static LinkedListNode<T> Free(LinkedListNode<T> node) => Argument.NotNull(node, "node").List == null
        ? node
        : throw Misuse.Invalid("The LinkedList node already belongs to a LinkedList.");

    LinkedListNode<T> Link(LinkedListNode<T> previous, LinkedListNode<T> node, LinkedListNode<T> next) {
      Join(previous, node);
      Join(node, next);
      node.List = this;
      Count++;
      _version++;
      return node;
    }

    /// Null stands for the list's end.
    void Join(LinkedListNode<T> left, LinkedListNode<T> right) {
      if (left == null) First = right;
      else left.Next = right;
      if (right == null) Last = left;
      else right.Previous = left;
    }

    public struct Enumerator : IEnumerator<T> {
      readonly LinkedList<T> _list;
      readonly int _version;
      LinkedListNode<T> _next;
      T _current;

      internal Enumerator(LinkedList<T> list) : this() {
        _list = list;
        _version = list._version;
        _next = list.First;
      }

      public T Current => _current;
      object IEnumerator.Current => _current;

      public bool MoveNext() {
        if (_version != _list._version) throw Misuse.Modified();
        if (_next == null) return false;
        _current = _next.Value;
        _next = _next.Next;
        return true;
      }

      void IEnumerator.Reset() => _next = _list.First;
      public void Dispose() {}
    }
  }
}
