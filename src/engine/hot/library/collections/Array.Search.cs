using System.Collections;
using System.Collections.Generic;

namespace System {
  public abstract partial class Array {
    public static int IndexOf<T>(T[] array, T value) => Search(array, value, 0, Present(array).Length);
    public static int IndexOf<T>(T[] array, T value, int startIndex) =>
        IndexOf(array, value, startIndex, Present(array).Length - startIndex);

    public static int IndexOf<T>(T[] array, T value, int startIndex, int count) {
      Demand.Searchable(startIndex, count, Present(array).Length);
      return Search(array, value, startIndex, count);
    }

    public static int LastIndexOf<T>(T[] array, T value) => LastIndexOf(array, value, Present(array).Length - 1);
    public static int LastIndexOf<T>(T[] array, T value, int startIndex) =>
        LastIndexOf(array, value, startIndex, startIndex + 1);
    public static int LastIndexOf<T>(T[] array, T value, int startIndex, int count) =>
        Present(array).Length == 0 ? -1 : FindLastIndex(array, startIndex, count, item => Natural.Equal(item, value));

    public static int IndexOf(Array array, object value) => IndexOf(Boxed(array), value);
    public static int IndexOf(Array array, object value, int startIndex) => IndexOf(Boxed(array), value, startIndex);
    public static int IndexOf(Array array, object value, int startIndex, int count) =>
        IndexOf(Boxed(array), value, startIndex, count);
    public static int LastIndexOf(Array array, object value) => LastIndexOf(Boxed(array), value);
    public static int LastIndexOf(Array array, object value, int startIndex) =>
        LastIndexOf(Boxed(array), value, startIndex);
    public static int LastIndexOf(Array array, object value, int startIndex, int count) =>
        LastIndexOf(Boxed(array), value, startIndex, count);

    public static bool Exists<T>(T[] array, Predicate<T> match) => FindIndex(array, match) >= 0;
    public static T Find<T>(T[] array, Predicate<T> match) => OrDefault(array, FindIndex(array, match));
    public static T FindLast<T>(T[] array, Predicate<T> match) => OrDefault(array, FindLastIndex(array, match));
    public static T[] FindAll<T>(T[] array, Predicate<T> match) => new List<T>(Present(array)).FindAll(match).ToArray();

    public static bool TrueForAll<T>(T[] array, Predicate<T> match) {
      Argument.NotNull(match, "match");
      return !Exists(array, item => !match(item));
    }

    public static int FindIndex<T>(T[] array, Predicate<T> match) => FindIndex(array, 0, match);
    public static int FindIndex<T>(T[] array, int startIndex, Predicate<T> match) =>
        FindIndex(array, startIndex, Present(array).Length - startIndex, match);

    public static int FindIndex<T>(T[] array, int startIndex, int count, Predicate<T> match) {
      Demand.Searchable(startIndex, count, Present(array).Length);
      Argument.NotNull(match, "match");
      for (int i = startIndex, end = startIndex + count; i < end; i++) {
        if (match(array[i])) return i;
      }
      return -1;
    }

    public static int FindLastIndex<T>(T[] array, Predicate<T> match) =>
        FindLastIndex(array, Present(array).Length - 1, match);
    public static int FindLastIndex<T>(T[] array, int startIndex, Predicate<T> match) =>
        FindLastIndex(array, startIndex, startIndex + 1, match);

    public static int FindLastIndex<T>(T[] array, int startIndex, int count, Predicate<T> match) {
      Demand.SearchableBackwards(startIndex, count, Present(array).Length);
      Argument.NotNull(match, "match");
      for (int i = startIndex, end = startIndex - count; i > end; i--) {
        if (match(array[i])) return i;
      }
      return -1;
    }

    public static int BinarySearch<T>(T[] array, T value) => BinarySearch(array, value, null);
    public static int BinarySearch<T>(T[] array, T value, IComparer<T> comparer) =>
        BinarySearch(array, 0, Present(array).Length, value, comparer);
    public static int BinarySearch<T>(T[] array, int index, int length, T value) =>
        BinarySearch(array, index, length, value, null);

    public static int BinarySearch<T>(T[] array, int index, int length, T value, IComparer<T> comparer) {
      Demand.Range(index, length, Present(array).Length);
      int low = index, high = index + length - 1;
      while (low <= high) {
        int middle = low + ((high - low) >> 1);
        int order = Natural.Compare(array[middle], value, comparer);
        if (order == 0) return middle;
        if (order < 0) low = middle + 1;
        else high = middle - 1;
      }
      return ~low;
    }

    public static int BinarySearch(Array array, object value) => BinarySearch(Boxed(array), value);
    public static int BinarySearch(Array array, object value, IComparer comparer) =>
        BinarySearch(Boxed(array), value, Comparer.Typed(comparer));
    public static int BinarySearch(Array array, int index, int length, object value) =>
        BinarySearch(Boxed(array), index, length, value);
    public static int BinarySearch(Array array, int index, int length, object value, IComparer comparer) =>
        BinarySearch(Boxed(array), index, length, value, Comparer.Typed(comparer));

    internal static T OrDefault<T>(T[] array, int index) => index < 0 ? default(T) : array[index];

    /// The array itself where it holds references, else a copy.
    static object[] Boxed(Array array) {
      if (Plain(array) is object[]) return (object[])array;
      var boxes = new object[array.Length];
      array.CopyTo(boxes, 0);
      return boxes;
    }

    internal static int Search<T>(T[] array, T value, int index, int count) {
      int found = SearchPlain(array, value, index, count);
      if (found >= -1) return found;
      for (int end = index + count; index < end; index++) {
        if (Natural.Equal(array[index], value)) return index;
      }
      return -1;
    }

    /// Less than -1 when it would take hot code to compare the elements.
    static extern int SearchPlain<T>(T[] array, T value, int index, int count);
  }
}
