using System.Collections.Concurrent;

namespace System.Buffers {
  public abstract class ArrayPool<T> {
    public static ArrayPool<T> Shared { get; } = Create();
    public static ArrayPool<T> Create() => new BySize();

    public abstract T[] Rent(int minimumLength);
    public abstract void Return(T[] array, bool clearArray = false);

    /// Keeps a few arrays of each power of two from 16 to a million.
    sealed class BySize : ArrayPool<T> {
      const int Smallest = 16, Sizes = 17, KeptOfEach = 8;

      readonly ConcurrentStack<T[]>[] _shelves = new ConcurrentStack<T[]>[Sizes];

      public override T[] Rent(int minimumLength) {
        int size = SizeFor(Argument.NotNegative(minimumLength, nameof(minimumLength)));
        if (minimumLength == 0 || size == Sizes) return new T[minimumLength];
        return Shelf(size).TryPop(out T[] array) ? array : new T[Smallest << size];
      }

      public override void Return(T[] array, bool clearArray = false) {
        int size = SizeFor(Argument.NotNull(array, nameof(array)).Length);
        if (clearArray) Array.Clear(array, 0, array.Length);
        if (size < Sizes && array.Length == Smallest << size && Shelf(size).Count < KeptOfEach) Shelf(size).Push(array);
      }

      ConcurrentStack<T[]> Shelf(int size) => _shelves[size] ?? (_shelves[size] = new ConcurrentStack<T[]>());

      static int SizeFor(int length) {
        int size = 0;
        while (size < Sizes && Smallest << size < length) size++;
        return size;
      }
    }
  }
}
