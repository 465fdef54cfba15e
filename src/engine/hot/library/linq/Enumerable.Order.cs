using System.Collections.Generic;

namespace System.Linq {
  public static partial class Enumerable {
    public static IOrderedEnumerable<T> OrderBy<T, K>(this IEnumerable<T> source, Func<T, K> keySelector) =>
        source.OrderBy(keySelector, null);
    public static IOrderedEnumerable<T> OrderBy<T, K>(
        this IEnumerable<T> source, Func<T, K> keySelector, IComparer<K> comparer) =>
        new Ordered<T>(source, null).CreateOrderedEnumerable(keySelector, comparer, false);

    public static IOrderedEnumerable<T> OrderByDescending<T, K>(this IEnumerable<T> source, Func<T, K> keySelector) =>
        source.OrderByDescending(keySelector, null);
    public static IOrderedEnumerable<T> OrderByDescending<T, K>(
        this IEnumerable<T> source, Func<T, K> keySelector, IComparer<K> comparer) =>
        new Ordered<T>(source, null).CreateOrderedEnumerable(keySelector, comparer, true);

    public static IOrderedEnumerable<T> ThenBy<T, K>(this IOrderedEnumerable<T> source, Func<T, K> keySelector) =>
        source.ThenBy(keySelector, null);
    public static IOrderedEnumerable<T> ThenBy<T, K>(
        this IOrderedEnumerable<T> source, Func<T, K> keySelector, IComparer<K> comparer) =>
        Present(source).CreateOrderedEnumerable(keySelector, comparer, false);

    public static IOrderedEnumerable<T> ThenByDescending<T, K>(
        this IOrderedEnumerable<T> source, Func<T, K> keySelector) => source.ThenByDescending(keySelector, null);
    public static IOrderedEnumerable<T> ThenByDescending<T, K>(
        this IOrderedEnumerable<T> source, Func<T, K> keySelector, IComparer<K> comparer) =>
        Present(source).CreateOrderedEnumerable(keySelector, comparer, true);
  }
}
