using System.Collections;
using System.Collections.Generic;

namespace System {
  public struct ArraySegment<T> : IList<T>, IReadOnlyList<T> {
    public ArraySegment(T[] array) : this(array, 0, Argument.NotNull(array, "array").Length) {}

    public ArraySegment(T[] array, int offset, int count) {
      Demand.Range(offset, count, Argument.NotNull(array, "array").Length);
      Array = array;
      Offset = offset;
      Count = count;
    }

    public static ArraySegment<T> Empty => new ArraySegment<T>(System.Array.Empty<T>());
    public static implicit operator ArraySegment<T>(T[] array) =>
        array == null ? default(ArraySegment<T>) : new ArraySegment<T>(array);

    public T[] Array { get; }
    public int Offset { get; }
    public int Count { get; }
    public T this[int index] { get => Array[PlaceOf(index)]; set => Array[PlaceOf(index)] = value; }

    public ArraySegment<T> Slice(int index) => Slice(index, Count - index);

    public ArraySegment<T> Slice(int index, int count) {
      Demand.Searchable(index, count, Count);
      return new ArraySegment<T>(Array, Offset + index, count);
    }

    public void CopyTo(T[] destination) => CopyTo(destination, 0);
    public void CopyTo(T[] destination, int destinationIndex) =>
        System.Array.Copy(Array, Offset, destination, destinationIndex, Count);
    public T[] ToArray() => Sequences.ToArray(this);

    public bool Equals(ArraySegment<T> obj) => Array == obj.Array && Offset == obj.Offset && Count == obj.Count;
    public override bool Equals(object obj) => obj is ArraySegment<T> && Equals((ArraySegment<T>)obj);
    public override int GetHashCode() => Natural.Hash(Array).And(Offset).And(Count);
    public static bool operator ==(ArraySegment<T> a, ArraySegment<T> b) => a.Equals(b);
    public static bool operator !=(ArraySegment<T> a, ArraySegment<T> b) => !a.Equals(b);

    public Enumerator GetEnumerator() => new Enumerator { _segment = this };
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    int IList<T>.IndexOf(T item) => Math.Max(System.Array.IndexOf(Array, item, Offset, Count) - Offset, -1);
    void IList<T>.Insert(int index, T item) => throw Misuse.FixedSize();
    void IList<T>.RemoveAt(int index) => throw Misuse.FixedSize();
    bool ICollection<T>.IsReadOnly => true;
    bool ICollection<T>.Contains(T item) => System.Array.IndexOf(Array, item, Offset, Count) >= 0;
    void ICollection<T>.Add(T item) => throw Misuse.FixedSize();
    bool ICollection<T>.Remove(T item) => throw Misuse.FixedSize();
    void ICollection<T>.Clear() => throw Misuse.FixedSize();

    int PlaceOf(int index) {
      Demand.Index(index, Count);
      return Offset + index;
    }

    public struct Enumerator : IEnumerator<T> {
      internal ArraySegment<T> _segment;
      int _next;

      public T Current => _segment[_next - 1];
      object IEnumerator.Current => Current;
      public bool MoveNext() => _next <= _segment.Count && _next++ < _segment.Count;
      void IEnumerator.Reset() => _next = 0;
      public void Dispose() {}
    }
  }
}
