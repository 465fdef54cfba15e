using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  public class Stack<T> : IReadOnlyCollection<T>, ICollection {
    T[] _items;
    int _size;
    int _version;

    public Stack() { _items = Array.Empty<T>(); }
    public Stack(int capacity) { _items = new T[Argument.NotNegative(capacity, "capacity")]; }

    public Stack(IEnumerable<T> collection) {
      _items = Sequences.ToArray(collection);
      _size = _items.Length;
    }

    public int Count => _size;
    /// From the bottom.
    public T[] Items {
      get {
        var items = new T[_size];
        Array.Copy(_items, items, _size);
        return items;
      }
      set {
        Clear();
        foreach (T item in value ?? Array.Empty<T>()) Push(item);
      }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Push(T item) {
      int size = _size;
      if (size == _items.Length) Grow();
      _items[size] = item;
      _size = size + 1;
      _version++;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T Pop() {
      T item = Peek();
      _items[--_size] = default(T);
      _version++;
      return item;
    }

    public T Peek() => _size != 0 ? _items[_size - 1] : throw Misuse.Invalid("Stack empty.");

    public bool TryPop(out T result) {
      bool hasItem = _size != 0;
      result = hasItem ? Pop() : default(T);
      return hasItem;
    }

    public bool TryPeek(out T result) {
      result = _size != 0 ? Peek() : default(T);
      return _size != 0;
    }

    public void Clear() {
      Array.Clear(_items, 0, _size);
      _size = 0;
      _version++;
    }

    public bool Contains(T item) => Array.Search(_items, item, 0, _size) >= 0;

    public void CopyTo(T[] array, int arrayIndex) {
      Array.Copy(_items, 0, array, arrayIndex, _size);
      Array.Reverse(array, arrayIndex, _size);
    }

    public T[] ToArray() {
      var array = new T[_size];
      CopyTo(array, 0);
      return array;
    }

    public void TrimExcess() => Array.Resize(ref _items, _size);

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);

    [MethodImpl(MethodImplOptions.NoInlining)]
    void Grow() => Array.Resize(ref _items, Sequences.Grown(_size, _size + 1));

    public struct Enumerator : IEnumerator<T> {
      readonly Stack<T> _stack;
      readonly int _version;
      int _left;
      T _current;

      internal Enumerator(Stack<T> stack) : this() {
        _stack = stack;
        _version = stack._version;
        _left = stack._size;
      }

      public T Current => _current;
      object IEnumerator.Current => _current;

      public bool MoveNext() {
        if (_version != _stack._version) throw Misuse.Modified();
        if (_left == 0) return false;
        _current = _stack._items[--_left];
        return true;
      }

      void IEnumerator.Reset() => _left = _stack._size;
      public void Dispose() {}
    }
  }
}
