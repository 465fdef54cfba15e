using System.Collections.Generic;

namespace System.Linq {
  public static partial class Enumerable {
    public static Dictionary<K, T> ToDictionary<T, K>(this IEnumerable<T> source, Func<T, K> keySelector) =>
        source.ToDictionary(keySelector, item => item, null);
    public static Dictionary<K, T> ToDictionary<T, K>(
        this IEnumerable<T> source, Func<T, K> keySelector, IEqualityComparer<K> comparer) =>
        source.ToDictionary(keySelector, item => item, comparer);
    public static Dictionary<K, E> ToDictionary<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector) =>
        source.ToDictionary(keySelector, elementSelector, null);

    public static Dictionary<K, E> ToDictionary<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector, IEqualityComparer<K> comparer) {
      KeySelector(keySelector);
      ElementSelector(elementSelector);
      var dictionary = new Dictionary<K, E>(comparer);
      foreach (T item in Present(source)) dictionary.Add(keySelector(item), elementSelector(item));
      return dictionary;
    }

    public static ILookup<K, T> ToLookup<T, K>(this IEnumerable<T> source, Func<T, K> keySelector) =>
        source.ToLookup(keySelector, item => item, null);
    public static ILookup<K, T> ToLookup<T, K>(
        this IEnumerable<T> source, Func<T, K> keySelector, IEqualityComparer<K> comparer) =>
        source.ToLookup(keySelector, item => item, comparer);
    public static ILookup<K, E> ToLookup<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector) =>
        source.ToLookup(keySelector, elementSelector, null);

    public static ILookup<K, E> ToLookup<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector, IEqualityComparer<K> comparer) {
      KeySelector(keySelector);
      ElementSelector(elementSelector);
      var lookup = new Lookup<K, E>(comparer);
      foreach (T item in Present(source)) lookup.Add(keySelector(item), elementSelector(item));
      return lookup;
    }

    public static IEnumerable<IGrouping<K, T>> GroupBy<T, K>(this IEnumerable<T> source, Func<T, K> keySelector) =>
        source.GroupBy(keySelector, (IEqualityComparer<K>)null);
    public static IEnumerable<IGrouping<K, T>> GroupBy<T, K>(
        this IEnumerable<T> source, Func<T, K> keySelector, IEqualityComparer<K> comparer) =>
        source.GroupBy(keySelector, item => item, comparer);
    public static IEnumerable<IGrouping<K, E>> GroupBy<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector) =>
        source.GroupBy(keySelector, elementSelector, (IEqualityComparer<K>)null);
    public static IEnumerable<IGrouping<K, E>> GroupBy<T, K, E>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector,
        IEqualityComparer<K> comparer) =>
        Lazily.GroupBy(Present(source), KeySelector(keySelector), ElementSelector(elementSelector), comparer);

    public static IEnumerable<R> GroupBy<T, K, R>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<K, IEnumerable<T>, R> resultSelector) =>
        Results(source.GroupBy(keySelector), resultSelector);
    public static IEnumerable<R> GroupBy<T, K, R>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<K, IEnumerable<T>, R> resultSelector,
        IEqualityComparer<K> comparer) => Results(source.GroupBy(keySelector, comparer), resultSelector);
    public static IEnumerable<R> GroupBy<T, K, E, R>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector,
        Func<K, IEnumerable<E>, R> resultSelector) =>
        Results(source.GroupBy(keySelector, elementSelector), resultSelector);
    public static IEnumerable<R> GroupBy<T, K, E, R>(
        this IEnumerable<T> source, Func<T, K> keySelector, Func<T, E> elementSelector,
        Func<K, IEnumerable<E>, R> resultSelector, IEqualityComparer<K> comparer) =>
        Results(source.GroupBy(keySelector, elementSelector, comparer), resultSelector);

    public static IEnumerable<R> Join<O, I, K, R>(
        this IEnumerable<O> outer, IEnumerable<I> inner, Func<O, K> outerKeySelector, Func<I, K> innerKeySelector,
        Func<O, I, R> resultSelector) => outer.Join(inner, outerKeySelector, innerKeySelector, resultSelector, null);

    public static IEnumerable<R> Join<O, I, K, R>(
        this IEnumerable<O> outer, IEnumerable<I> inner, Func<O, K> outerKeySelector, Func<I, K> innerKeySelector,
        Func<O, I, R> resultSelector, IEqualityComparer<K> comparer) {
      ResultSelector(resultSelector);
      Func<O, IEnumerable<I>, IEnumerable<R>> pairs = (item, all) => all.Select(match => resultSelector(item, match));
      return Lazily.Flatten(outer.GroupJoin(inner, outerKeySelector, innerKeySelector, pairs, comparer));
    }

    public static IEnumerable<R> GroupJoin<O, I, K, R>(
        this IEnumerable<O> outer, IEnumerable<I> inner, Func<O, K> outerKeySelector, Func<I, K> innerKeySelector,
        Func<O, IEnumerable<I>, R> resultSelector) =>
        outer.GroupJoin(inner, outerKeySelector, innerKeySelector, resultSelector, null);

    public static IEnumerable<R> GroupJoin<O, I, K, R>(
        this IEnumerable<O> outer, IEnumerable<I> inner, Func<O, K> outerKeySelector, Func<I, K> innerKeySelector,
        Func<O, IEnumerable<I>, R> resultSelector, IEqualityComparer<K> comparer) =>
        Lazily.GroupJoin(Argument.NotNull(outer, "outer"), Argument.NotNull(inner, "inner"),
                         Argument.NotNull(outerKeySelector, "outerKeySelector"),
                         Argument.NotNull(innerKeySelector, "innerKeySelector"), ResultSelector(resultSelector),
                         comparer);

    internal static IEnumerable<R> Results<K, E, R>(IEnumerable<IGrouping<K, E>> groups,
                                                    Func<K, IEnumerable<E>, R> resultSelector) {
      ResultSelector(resultSelector);
      return groups.Select(group => resultSelector(group.Key, group));
    }
  }
}
