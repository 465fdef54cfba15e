using System.Collections.Generic;
using System.Threading;

namespace System.Collections.Concurrent {
  public interface IProducerConsumerCollection<T> : IEnumerable<T>, ICollection {
    bool TryAdd(T item);
    bool TryTake(out T item);
    T[] ToArray();
    void CopyTo(T[] array, int index);
  }

  /// What queue, stack and bag share: items that are taken from the front, and added at one of the ends. Whoever walks
  /// them sees the moment when they began.
  [SharedBase]
  public abstract class ConcurrentSequence<T> : IProducerConsumerCollection<T>, IReadOnlyCollection<T> {
    sealed class Node {
      public T Item;
      public Node Next;
    }

    readonly bool _addsInFront;
    Node _first, _last;
    int _count;

    internal ConcurrentSequence(bool addsInFront, IEnumerable<T> collection) {
      _addsInFront = addsInFront;
      foreach (T item in Argument.NotNull(collection, nameof(collection))) Put(item);
    }

    public int Count => _count;
    public bool IsEmpty => _count == 0;

    public void Clear() {
      _first = _last = null;
      _count = 0;
    }

    [Atomic]
    internal bool Put(T item) {
      var node = new Node { Item = item };
      if (_count++ == 0) {
        _first = _last = node;
      } else if (_addsInFront) {
        node.Next = _first;
        _first = node;
      } else {
        _last = _last.Next = node;
      }
      return true;
    }

    [Atomic]
    public bool TryPeek(out T result) {
      result = _first == null ? default(T) : _first.Item;
      return _first != null;
    }

    [Atomic]
    public bool TryTake(out T result) {
      Node taken = _first;
      result = taken == null ? default(T) : taken.Item;
      if (taken == null) return false;
      _first = taken.Next;
      if (--_count == 0) _last = null;
      return true;
    }

    public T[] ToArray() {
      using (Exclusive.Begin()) {
        var items = new T[_count];
        int index = 0;
        for (Node node = _first; node != null; node = node.Next) items[index++] = node.Item;
        return items;
      }
    }

    public void CopyTo(T[] array, int index) => ToArray().CopyTo(array, index);
    public IEnumerator<T> GetEnumerator() => ((IEnumerable<T>)ToArray()).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool IProducerConsumerCollection<T>.TryAdd(T item) => Put(item);
    void ICollection.CopyTo(Array array, int index) => ToArray().CopyTo(array, index);
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => throw new NotSupportedException();
  }

  public class ConcurrentQueue<T> : ConcurrentSequence<T> {
    public ConcurrentQueue() : this(new T[0]) {}
    public ConcurrentQueue(IEnumerable<T> collection) : base(false, collection) {}

    public void Enqueue(T item) => Put(item);
    public bool TryDequeue(out T result) => TryTake(out result);
  }

  public class ConcurrentBag<T> : ConcurrentSequence<T> {
    public ConcurrentBag() : this(new T[0]) {}
    public ConcurrentBag(IEnumerable<T> collection) : base(true, collection) {}

    public void Add(T item) => Put(item);
  }

  public class ConcurrentStack<T> : ConcurrentSequence<T> {
    public ConcurrentStack() : this(new T[0]) {}
    public ConcurrentStack(IEnumerable<T> collection) : base(true, collection) {}

    public void Push(T item) => Put(item);
    public bool TryPop(out T result) => TryTake(out result);

    public void PushRange(T[] items) {
      using (Exclusive.Begin()) {
        foreach (T item in Argument.NotNull(items, nameof(items))) Put(item);
      }
    }

    public int TryPopRange(T[] items) {
      int count = 0;
      using (Exclusive.Begin()) {
        while (count < Argument.NotNull(items, nameof(items)).Length && TryTake(out T item)) items[count++] = item;
      }
      return count;
    }
  }
}
