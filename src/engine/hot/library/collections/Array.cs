using System.Collections;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Runtime.CompilerServices;

namespace System {
  /// Every dimension begins at 0.
  public abstract partial class Array : ICloneable, IList, IStructuralComparable, IStructuralEquatable {
    Array() {}

    public extern int Length { get; }
    public long LongLength => Length;
    public extern int Rank { get; }
    public bool IsFixedSize => true;
    public bool IsReadOnly => false;
    public bool IsSynchronized => false;
    public object SyncRoot => this;

    public extern int GetLength(int dimension);
    public long GetLongLength(int dimension) => GetLength(dimension);
    public int GetUpperBound(int dimension) => GetLength(dimension) - 1;

    public int GetLowerBound(int dimension) {
      GetLength(dimension);
      return 0;
    }

    public static T[] Empty<T>() => None<T>.Items;
    public static ReadOnlyCollection<T> AsReadOnly<T>(T[] array) => new ReadOnlyCollection<T>(Present(array));

    public static Array CreateInstance(Type elementType, int length) => CreateInstance(elementType, new[] { length });
    public static Array CreateInstance(Type elementType, int length1, int length2) =>
        CreateInstance(elementType, new[] { length1, length2 });
    public static Array CreateInstance(Type elementType, int length1, int length2, int length3) =>
        CreateInstance(elementType, new[] { length1, length2, length3 });

    public static Array CreateInstance(Type elementType, params int[] lengths) {
      foreach (int length in Argument.NotNull(lengths, "lengths")) Argument.NotNegative(length, "length");
      if (lengths.Length == 0) throw new ArgumentException("Must provide at least one rank.");
      return Create(Argument.NotNull(elementType, "elementType"), lengths);
    }

    public static Array CreateInstance(Type elementType, params long[] lengths) =>
        CreateInstance(elementType, ConvertAll(lengths, Narrow));

    public static Array CreateInstance(Type elementType, int[] lengths, int[] lowerBounds) {
      if (Exists(lowerBounds, bound => bound != 0)) throw new NotSupportedException("Every dimension begins at 0.");
      return CreateInstance(elementType, lengths);
    }

    public object GetValue(int index) => Plain(this).Load(index);
    public object GetValue(long index) => GetValue(Narrow(index));
    public object GetValue(int index1, int index2) => GetValue(new[] { index1, index2 });
    public object GetValue(int index1, int index2, int index3) => GetValue(new[] { index1, index2, index3 });
    public object GetValue(params int[] indices) => Load(PlaceOf(indices));

    public void SetValue(object value, int index) => Plain(this).Store(index, value);
    public void SetValue(object value, long index) => SetValue(value, Narrow(index));
    public void SetValue(object value, int index1, int index2) => SetValue(value, new[] { index1, index2 });
    public void SetValue(object value, int index1, int index2, int index3) =>
        SetValue(value, new[] { index1, index2, index3 });
    public void SetValue(object value, params int[] indices) => Store(PlaceOf(indices), value);

    public object Clone() => MemberwiseClone();
    public void CopyTo(Array array, int index) => Copy(this, 0, array, index, Length);
    public void CopyTo(Array array, long index) => CopyTo(array, Narrow(index));

    public static void Copy(Array sourceArray, Array destinationArray, int length) =>
        Copy(sourceArray, 0, destinationArray, 0, length);
    public static void Copy(Array sourceArray, Array destinationArray, long length) =>
        Copy(sourceArray, destinationArray, Narrow(length));
    public static void Copy(Array sourceArray, long sourceIndex, Array destinationArray, long destinationIndex,
                            long length) =>
        Copy(sourceArray, Narrow(sourceIndex), destinationArray, Narrow(destinationIndex), Narrow(length));
    public static void ConstrainedCopy(Array sourceArray, int sourceIndex, Array destinationArray, int destinationIndex,
                                       int length) {
      if (TryMove(sourceArray, sourceIndex, destinationArray, destinationIndex, length)) return;
      CheckCopy(sourceArray, sourceIndex, destinationArray, destinationIndex, length);
      throw Mismatch();
    }

    public static void Copy(Array sourceArray, int sourceIndex, Array destinationArray, int destinationIndex,
                            int length) {
      if (!TryMove(sourceArray, sourceIndex, destinationArray, destinationIndex, length)) {
        CopyConverting(sourceArray, sourceIndex, destinationArray, destinationIndex, length);
      }
    }

    public static void Resize<T>(ref T[] array, int newSize) {
      T[] old = array;
      if (old != null && old.Length == newSize) return;
      var resized = new T[Argument.NotNegative(newSize, "newSize")];
      if (old != null) Copy(old, resized, old.Length < newSize ? old.Length : newSize);
      array = resized;
    }

    public static void Clear(Array array, int index, int length) => Zero(Present(array), index, length);
    public static void Fill<T>(T[] array, T value) => Fill(array, value, 0, Present(array).Length);

    public static void Fill<T>(T[] array, T value, int startIndex, int count) {
      Demand.Searchable(startIndex, count, Present(array).Length);
      if (count == 0) return;
      array[startIndex] = value;
      RepeatFirst(array, startIndex, count);
    }

    public static void Reverse<T>(T[] array) => Reverse((Array)array);
    public static void Reverse<T>(T[] array, int index, int length) => Reverse((Array)array, index, length);
    public static void Reverse(Array array) => Reverse(array, 0, Present(array).Length);

    public static void Reverse(Array array, int index, int length) {
      Demand.Range(index, length, Plain(array).Length);
      Mirror(array, index, length);
    }

    public static TOutput[] ConvertAll<TInput, TOutput>(TInput[] array, Converter<TInput, TOutput> converter) {
      Argument.NotNull(converter, "converter");
      var converted = new TOutput[Present(array).Length];
      for (int i = 0; i < array.Length; i++) converted[i] = converter(array[i]);
      return converted;
    }

    public static void ForEach<T>(T[] array, Action<T> action) {
      Argument.NotNull(action, "action");
      foreach (T item in Present(array)) action(item);
    }

    public IEnumerator GetEnumerator() => new Enumerator(this);

    int ICollection.Count => Length;
    object IList.this[int index] { get => GetValue(index); set => SetValue(value, index); }
    int IList.Add(object value) => throw Misuse.FixedSize();
    void IList.Clear() => Clear(this, 0, Length);
    bool IList.Contains(object value) => IndexOf(this, value) >= 0;
    int IList.IndexOf(object value) => IndexOf(this, value);
    void IList.Insert(int index, object value) => throw Misuse.FixedSize();
    void IList.Remove(object value) => throw Misuse.FixedSize();
    void IList.RemoveAt(int index) => throw Misuse.FixedSize();

    int IStructuralComparable.CompareTo(object other, IComparer comparer) {
      if (other == null) return 1;
      var array = other as Array;
      if (array == null || array.Length != Length) {
        throw new ArgumentException("Object is not an array with the same number of elements.", "other");
      }
      int order = 0;
      for (int i = 0; i < Length && order == 0; i++) order = comparer.Compare(Load(i), array.Load(i));
      return order;
    }

    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) {
      var array = other as Array;
      bool isEqual = array != null && array.Length == Length;
      for (int i = 0; isEqual && i < Length; i++) isEqual = comparer.Equals(Load(i), array.Load(i));
      return isEqual;
    }

    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) {
      int hash = 0;
      foreach (object item in this) hash = hash * 31 + comparer.GetHashCode(item);
      return hash;
    }

    static T Present<T>(T array) where T : class => Argument.NotNull(array, "array");

    static Array Plain(Array array) =>
        Present(array).Rank == 1 ? array : throw new RankException("Only single dimension arrays are supported here.");

    static int Narrow(long value) => value == (int)value ? (int)value : throw Misuse.Index();

    static Exception Mismatch() =>
        new ArrayTypeMismatchException("Source array type cannot be assigned to destination array type.");

    int PlaceOf(int[] indices) {
      if (Argument.NotNull(indices, "indices").Length != Rank) {
        throw new ArgumentException("Indices length does not match the array rank.");
      }
      int place = 0;
      for (int dimension = 0; dimension < indices.Length; dimension++) {
        int length = GetLength(dimension);
        if ((uint)indices[dimension] >= (uint)length) throw new IndexOutOfRangeException();
        place = place * length + indices[dimension];
      }
      return place;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void CopyConverting(Array source, int sourceIndex, Array target, int targetIndex, int length) {
      CheckCopy(source, sourceIndex, target, targetIndex, length);
      if (!MayConvert(source, target)) throw Mismatch();
      for (int i = 0; i < length; i++) target.Store(targetIndex + i, source.Load(sourceIndex + i));
    }

    static void CheckCopy(Array source, int sourceIndex, Array target, int targetIndex, int length) {
      if (Argument.NotNull(source, "sourceArray").Rank != Argument.NotNull(target, "destinationArray").Rank) {
        throw new RankException("The specified arrays must have the same number of dimensions.");
      }
      if (Argument.NotNegative(length, "length") > source.Length - Argument.NotNegative(sourceIndex, "sourceIndex")) {
        throw new ArgumentException("Source array was not long enough. Check srcIndex and length, and the array's " +
                                    "lower bounds.");
      }
      if (length > target.Length - Argument.NotNegative(targetIndex, "destinationIndex")) {
        throw new ArgumentException("Destination array was not long enough. Check destIndex and length, and the " +
                                    "array's lower bounds.");
      }
    }

    // These count the elements of all dimensions in one row, and check their indices.
    extern object Load(int index);
    extern void Store(int index, object value);
    static extern void Zero(Array array, int index, int count);
    static extern void RepeatFirst(Array array, int index, int count);
    static extern void Mirror(Array array, int index, int count);

    static extern Array Create(Type elementType, int[] lengths);
    /// Does nothing and says so, unless all arguments are right and the elements fit as they are.
    static extern bool TryMove(Array source, int sourceIndex, Array target, int targetIndex, int count);
    /// Whether elements of the one can become those of the other by a cast, boxing, unboxing or widening.
    static extern bool MayConvert(Array source, Array target);

    static class None<T> {
      public static readonly T[] Items = new T[0];
    }

    sealed class Enumerator : IEnumerator {
      readonly Array _array;
      int _index = -1;

      public Enumerator(Array array) { _array = array; }

      public object Current => (uint)_index < (uint)_array.Length
          ? _array.Load(_index)
          : throw Misuse.Invalid("Enumeration has either not started or has already finished.");
      public bool MoveNext() => _index < _array.Length && ++_index < _array.Length;
      public void Reset() => _index = -1;
    }
  }
}
