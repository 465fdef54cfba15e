using System.Collections.Generic;
using System.Threading;

namespace System.Collections.Concurrent {
  public class BlockingCollection<T> : IReadOnlyCollection<T>, IDisposable {
    readonly IProducerConsumerCollection<T> _items;
    readonly Condition _changed = Condition.OfLock();
    // A place is claimed before the collection is touched, which may be the guest's own.
    int _ready, _occupied, _adding;

    public BlockingCollection() : this(new ConcurrentQueue<T>()) {}
    public BlockingCollection(int boundedCapacity) : this(new ConcurrentQueue<T>(), boundedCapacity) {}

    public BlockingCollection(IProducerConsumerCollection<T> collection) {
      _items = Argument.NotNull(collection, nameof(collection));
      _ready = _occupied = collection.Count;
    }

    public BlockingCollection(IProducerConsumerCollection<T> collection, int boundedCapacity) : this(collection) {
      if (boundedCapacity < 1) throw new ArgumentOutOfRangeException(nameof(boundedCapacity));
      BoundedCapacity = boundedCapacity;
    }

    public int BoundedCapacity { get; } = -1;
    public int Count => _ready;
    public bool IsAddingCompleted { get; private set; }
    public bool IsCompleted { [Atomic] get => IsAddingCompleted && _adding == 0 && _ready == 0; }

    public void CompleteAdding() {
      IsAddingCompleted = true;
      _changed.Signal();
    }

    public void Add(T item) => TryAdd(item, Timeout.Infinite);
    public void Add(T item, CancellationToken cancellationToken) => TryAdd(item, Timeout.Infinite, cancellationToken);
    public bool TryAdd(T item) => TryAdd(item, 0);
    public bool TryAdd(T item, TimeSpan timeout) => TryAdd(item, Deadline.Milliseconds(timeout));
    public bool TryAdd(T item, int millisecondsTimeout) => TryAdd(item, millisecondsTimeout, CancellationToken.None);

    public bool TryAdd(T item, int millisecondsTimeout, CancellationToken cancellationToken) {
      bool hasPlace = false;
      if (!_changed.Wait(() => IsAddingCompleted || (hasPlace = ClaimPlace()), millisecondsTimeout, cancellationToken))
        return false;
      if (!hasPlace)
        throw new InvalidOperationException("The collection has been marked as complete with regards to additions.");
      bool isAdded = false;
      try {
        isAdded = _items.TryAdd(item);
      } finally {
        using (Exclusive.Begin()) {
          if (isAdded) _ready++;
          else _occupied--;
          _adding--;
        }
        _changed.Signal();
      }
      return isAdded ? true : throw new InvalidOperationException("The underlying collection didn't accept the item.");
    }

    bool ClaimPlace() {
      if (BoundedCapacity > 0 && _occupied >= BoundedCapacity) return false;
      _occupied++;
      _adding++;
      return true;
    }

    public T Take() => Take(CancellationToken.None);

    public T Take(CancellationToken cancellationToken) =>
        TryTake(out T item, Timeout.Infinite, cancellationToken)
            ? item
            : throw new InvalidOperationException(
                  "The collection argument is empty and has been marked as complete with regards to additions.");

    public bool TryTake(out T item) => TryTake(out item, 0);
    public bool TryTake(out T item, TimeSpan timeout) => TryTake(out item, Deadline.Milliseconds(timeout));
    public bool TryTake(out T item, int millisecondsTimeout) =>
        TryTake(out item, millisecondsTimeout, CancellationToken.None);

    public bool TryTake(out T item, int millisecondsTimeout, CancellationToken cancellationToken) {
      bool hasItem = false;
      Func<bool> attempt = () => IsCompleted || (hasItem = _ready > 0 && _ready-- > 0);
      _changed.Wait(attempt, millisecondsTimeout, cancellationToken);
      item = default(T);
      if (!hasItem) return false;
      try {
        return _items.TryTake(out item);
      } finally {
        _occupied--;
        _changed.Signal();
      }
    }

    public IEnumerable<T> GetConsumingEnumerable() => GetConsumingEnumerable(CancellationToken.None);

    public IEnumerable<T> GetConsumingEnumerable(CancellationToken cancellationToken) {
      while (TryTake(out T item, Timeout.Infinite, cancellationToken)) yield return item;
    }

    public T[] ToArray() => _items.ToArray();
    public void CopyTo(T[] array, int index) => _items.CopyTo(array, index);
    public void Dispose() {}

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => _items.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => _items.GetEnumerator();
  }
}
