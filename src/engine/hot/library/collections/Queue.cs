using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  /// A ring whose length is a power of two.
  public class Queue<T> : IReadOnlyCollection<T>, ICollection {
    T[] _ring = Array.Empty<T>();
    int _head;
    int _size;
    int _version;

    public Queue() {}
    public Queue(int capacity) { Resize(Argument.NotNegative(capacity, "capacity")); }

    public Queue(IEnumerable<T> collection) {
      foreach (T item in Argument.NotNull(collection, "collection")) Enqueue(item);
    }

    public int Count => _size;
    public T[] Items {
      get => Sequences.ToArray(this);
      set {
        Clear();
        foreach (T item in value ?? Array.Empty<T>()) Enqueue(item);
      }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Enqueue(T item) {
      if (_size == _ring.Length) Resize(_size + 1);
      _ring[PlaceOf(_size)] = item;
      _size++;
      _version++;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public T Dequeue() {
      T item = Peek();
      _ring[_head] = default(T);
      _head = PlaceOf(1);
      _size--;
      _version++;
      return item;
    }

    public T Peek() => _size != 0 ? _ring[_head] : throw Misuse.Invalid("Queue empty.");

    public bool TryDequeue(out T result) {
      bool hasItem = _size != 0;
      result = hasItem ? Dequeue() : default(T);
      return hasItem;
    }

    public bool TryPeek(out T result) {
      result = _size != 0 ? Peek() : default(T);
      return _size != 0;
    }

    public void Clear() {
      Array.Clear(_ring, _head, FirstRun);
      Array.Clear(_ring, 0, _size - FirstRun);
      _head = _size = 0;
      _version++;
    }

    public bool Contains(T item) =>
        Array.Search(_ring, item, _head, FirstRun) >= 0 || Array.Search(_ring, item, 0, _size - FirstRun) >= 0;

    public void CopyTo(T[] array, int arrayIndex) {
      Demand.Room(array, arrayIndex, _size);
      Array.Copy(_ring, _head, array, arrayIndex, FirstRun);
      Array.Copy(_ring, 0, array, arrayIndex + FirstRun, _size - FirstRun);
    }

    public T[] ToArray() {
      var array = new T[_size];
      CopyTo(array, 0);
      return array;
    }

    public void TrimExcess() => Resize(_size);

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);

    /// How many items lie before the ring wraps.
    int FirstRun => _size < _ring.Length - _head ? _size : _ring.Length - _head;

    int PlaceOf(int position) => (_head + position) & (_ring.Length - 1);

    [MethodImpl(MethodImplOptions.NoInlining)]
    void Resize(int capacity) {
      int length = 4;
      while (length < capacity) length = checked(length * 2);
      var ring = new T[length];
      CopyTo(ring, 0);
      _ring = ring;
      _head = 0;
    }

    public struct Enumerator : IEnumerator<T> {
      readonly Queue<T> _queue;
      readonly int _version;
      int _next;
      T _current;

      internal Enumerator(Queue<T> queue) : this() {
        _queue = queue;
        _version = queue._version;
      }

      public T Current => _current;
      object IEnumerator.Current => _current;

      public bool MoveNext() {
        if (_version != _queue._version) throw Misuse.Modified();
        if (_next >= _queue._size) return false;
        _current = _queue._ring[_queue.PlaceOf(_next++)];
        return true;
      }

      void IEnumerator.Reset() => _next = 0;
      public void Dispose() {}
    }
  }
}
