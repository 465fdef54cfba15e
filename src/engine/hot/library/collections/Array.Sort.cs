using System.Collections;
using System.Collections.Generic;

namespace System {
  public abstract partial class Array {
    public static void Sort<T>(T[] array) => Sort(array, (IComparer<T>)null);
    public static void Sort<T>(T[] array, IComparer<T> comparer) => Sort(array, 0, Present(array).Length, comparer);
    public static void Sort<T>(T[] array, int index, int length) => Sort(array, index, length, (IComparer<T>)null);
    public static void Sort<T>(T[] array, Comparison<T> comparison) => SortBy(array, Present(array).Length, comparison);

    public static void Sort<T>(T[] array, int index, int length, IComparer<T> comparer) {
      Demand.Range(index, length, Present(array).Length);
      if (Natural.OrNull(comparer) == null && TrySortNumbers(array, index, length)) return;
      SortWith(array, (Nothing[])null, index, length, comparer);
    }

    public static void Sort<K, V>(K[] keys, V[] items) => Sort(keys, items, (IComparer<K>)null);
    public static void Sort<K, V>(K[] keys, V[] items, IComparer<K> comparer) =>
        Sort(keys, items, 0, Argument.NotNull(keys, "keys").Length, comparer);
    public static void Sort<K, V>(K[] keys, V[] items, int index, int length) =>
        Sort(keys, items, index, length, (IComparer<K>)null);

    public static void Sort<K, V>(K[] keys, V[] items, int index, int length, IComparer<K> comparer) {
      if (items == null || (object)items == keys) {
        Sort(keys, index, length, comparer);
        return;
      }
      Demand.Range(index, length, Argument.NotNull(keys, "keys").Length);
      Demand.Range(index, length, items.Length);
      SortWith(keys, items, index, length, comparer);
    }

    public static void Sort(Array array) => Sort(array, null, null);
    public static void Sort(Array array, IComparer comparer) => Sort(array, null, comparer);
    public static void Sort(Array array, int index, int length) => Sort(array, null, index, length, null);
    public static void Sort(Array array, int index, int length, IComparer comparer) =>
        Sort(array, null, index, length, comparer);
    public static void Sort(Array keys, Array items) => Sort(keys, items, null);
    public static void Sort(Array keys, Array items, IComparer comparer) =>
        Sort(keys, items, 0, Present(keys).Length, comparer);
    public static void Sort(Array keys, Array items, int index, int length) => Sort(keys, items, index, length, null);

    public static void Sort(Array keys, Array items, int index, int length, IComparer comparer) {
      object[] boxedKeys = Boxed(keys), boxedItems = items == null ? null : Boxed(items);
      Sort(boxedKeys, boxedItems, index, length, Comparer.Typed(comparer));
      boxedKeys.CopyTo(keys, 0);
      boxedItems?.CopyTo(items, 0);
    }

    internal static void SortBy<T>(T[] array, int count, Comparison<T> comparison) {
      var order = new ComparisonOrder<T> { Comparison = Argument.NotNull(comparison, "comparison") };
      SortIn(array, (Nothing[])null, 0, count, order);
    }

    static void SortWith<K, V>(K[] keys, V[] items, int index, int count, IComparer<K> comparer) {
      if (Natural.OrNull(comparer) == null) SortIn(keys, items, index, count, new NaturalOrder<K>());
      else SortIn(keys, items, index, count, new ComparerOrder<K> { Comparer = comparer });
    }

    static void SortIn<K, V, TOrder>(K[] keys, V[] items, int index, int count, TOrder order)
        where TOrder : struct, IOrder<K> {
      try {
        Introsort<K, V, TOrder>.Sort(keys, items, index, count, order);
      } catch (Exception error) {
        throw new InvalidOperationException("Failed to compare two elements in the array.", error);
      }
    }

    // These two give false for keys that aren't primitives or enumerations. Indices of equal keys keep their order.
    internal static extern bool TrySortIndices(Array keys, int[] indices, int index, int count, bool isDescending);
    static extern bool TrySortNumbers(Array keys, int index, int count);
  }
}
