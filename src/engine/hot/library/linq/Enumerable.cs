using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  /// Operators check their arguments at once, and leave the rest to `Lazily`.
  public static partial class Enumerable {
    public static IEnumerable<T> Empty<T>() => Array.Empty<T>();
    public static IEnumerable<T> AsEnumerable<T>(this IEnumerable<T> source) => source;

    public static IEnumerable<int> Range(int start, int count) {
      if (count < 0 || (long)start + count - 1 > int.MaxValue) throw new ArgumentOutOfRangeException("count");
      return Lazily.Range(start, count);
    }

    public static IEnumerable<T> Repeat<T>(T element, int count) =>
        count >= 0 ? Lazily.Repeat(element, count) : throw new ArgumentOutOfRangeException("count");

    public static IEnumerable<T> Where<T>(this IEnumerable<T> source, Func<T, bool> predicate) {
      Present(source);
      Predicate(predicate);
      if (source is T[]) return Lazily.Where((T[])source, predicate);
      return source is List<T> ? Lazily.Where((List<T>)source, predicate) : Lazily.Where(source, predicate);
    }

    public static IEnumerable<T> Where<T>(this IEnumerable<T> source, Func<T, int, bool> predicate) =>
        Lazily.Where(Present(source), Predicate(predicate));

    public static IEnumerable<R> Select<T, R>(this IEnumerable<T> source, Func<T, R> selector) {
      Present(source);
      Selector(selector);
      if (source is T[]) return Lazily.Select((T[])source, selector);
      return source is List<T> ? Lazily.Select((List<T>)source, selector) : Lazily.Select(source, selector);
    }

    public static IEnumerable<R> Select<T, R>(this IEnumerable<T> source, Func<T, int, R> selector) =>
        Lazily.Select(Present(source), Selector(selector));

    public static IEnumerable<R> SelectMany<T, R>(this IEnumerable<T> source, Func<T, IEnumerable<R>> selector) =>
        Lazily.Flatten(source.Select(selector));
    public static IEnumerable<R> SelectMany<T, R>(this IEnumerable<T> source, Func<T, int, IEnumerable<R>> selector) =>
        Lazily.Flatten(source.Select(selector));
    public static IEnumerable<R> SelectMany<T, C, R>(
        this IEnumerable<T> source, Func<T, IEnumerable<C>> collectionSelector, Func<T, C, R> resultSelector) =>
        source.SelectMany(IgnoringIndex(Selector(collectionSelector)), resultSelector);
    public static IEnumerable<R> SelectMany<T, C, R>(
        this IEnumerable<T> source, Func<T, int, IEnumerable<C>> collectionSelector, Func<T, C, R> resultSelector) =>
        Lazily.SelectMany(Present(source), Selector(collectionSelector), ResultSelector(resultSelector));

    public static IEnumerable<R> Cast<R>(this IEnumerable source) =>
        Present(source) as IEnumerable<R> ?? Lazily.Cast<R>(source);
    public static IEnumerable<R> OfType<R>(this IEnumerable source) => Lazily.OfType<R>(Present(source));

    public static IEnumerable<T> Take<T>(this IEnumerable<T> source, int count) => Lazily.Take(Present(source), count);
    public static IEnumerable<T> Skip<T>(this IEnumerable<T> source, int count) =>
        source is IList<T> ? Lazily.Skip((IList<T>)source, count) : Lazily.Skip(Present(source), count);
    public static IEnumerable<T> TakeLast<T>(this IEnumerable<T> source, int count) =>
        Lazily.TakeLast(Present(source), count);
    public static IEnumerable<T> SkipLast<T>(this IEnumerable<T> source, int count) =>
        Lazily.SkipLast(Present(source), count);
    public static IEnumerable<T> TakeWhile<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        source.TakeWhile(IgnoringIndex(Predicate(predicate)));
    public static IEnumerable<T> TakeWhile<T>(this IEnumerable<T> source, Func<T, int, bool> predicate) =>
        Lazily.TakeWhile(Present(source), Predicate(predicate));
    public static IEnumerable<T> SkipWhile<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        source.SkipWhile(IgnoringIndex(Predicate(predicate)));
    public static IEnumerable<T> SkipWhile<T>(this IEnumerable<T> source, Func<T, int, bool> predicate) =>
        Lazily.SkipWhile(Present(source), Predicate(predicate));

    public static IEnumerable<T> Concat<T>(this IEnumerable<T> first, IEnumerable<T> second) =>
        new Chain<T>(Argument.NotNull(first, "first"), Second(second));
    public static IEnumerable<T> Append<T>(this IEnumerable<T> source, T element) =>
        Present(source).Concat(new[] { element });
    public static IEnumerable<T> Prepend<T>(this IEnumerable<T> source, T element) =>
        new[] { element }.Concat(Present(source));
    public static IEnumerable<T> Reverse<T>(this IEnumerable<T> source) => Lazily.Reverse(Present(source));
    public static IEnumerable<T> DefaultIfEmpty<T>(this IEnumerable<T> source) => source.DefaultIfEmpty(default(T));
    public static IEnumerable<T> DefaultIfEmpty<T>(this IEnumerable<T> source, T defaultValue) =>
        Lazily.DefaultIfEmpty(Present(source), defaultValue);
    public static IEnumerable<R> Zip<A, B, R>(this IEnumerable<A> first, IEnumerable<B> second,
                                              Func<A, B, R> resultSelector) =>
        Lazily.Zip(Argument.NotNull(first, "first"), Second(second), ResultSelector(resultSelector));

    public static IEnumerable<T> Distinct<T>(this IEnumerable<T> source) => source.Distinct(null);
    public static IEnumerable<T> Distinct<T>(this IEnumerable<T> source, IEqualityComparer<T> comparer) =>
        Lazily.Except(Present(source), Empty<T>(), comparer);
    public static IEnumerable<T> Union<T>(this IEnumerable<T> first, IEnumerable<T> second) =>
        first.Union(second, null);
    public static IEnumerable<T> Union<T>(this IEnumerable<T> first, IEnumerable<T> second,
                                          IEqualityComparer<T> comparer) => first.Concat(second).Distinct(comparer);
    public static IEnumerable<T> Except<T>(this IEnumerable<T> first, IEnumerable<T> second) =>
        first.Except(second, null);
    public static IEnumerable<T> Except<T>(this IEnumerable<T> first, IEnumerable<T> second,
                                           IEqualityComparer<T> comparer) =>
        Lazily.Except(Argument.NotNull(first, "first"), Second(second), comparer);
    public static IEnumerable<T> Intersect<T>(this IEnumerable<T> first, IEnumerable<T> second) =>
        first.Intersect(second, null);
    public static IEnumerable<T> Intersect<T>(this IEnumerable<T> first, IEnumerable<T> second,
                                              IEqualityComparer<T> comparer) =>
        Lazily.Intersect(Argument.NotNull(first, "first"), Second(second), comparer);

    public static T[] ToArray<T>(this IEnumerable<T> source) => Sequences.ToArray(Present(source));
    public static List<T> ToList<T>(this IEnumerable<T> source) => new List<T>(Present(source));
    public static HashSet<T> ToHashSet<T>(this IEnumerable<T> source) => source.ToHashSet(null);
    public static HashSet<T> ToHashSet<T>(this IEnumerable<T> source, IEqualityComparer<T> comparer) =>
        new HashSet<T>(Present(source), comparer);

    static T Present<T>(T source) where T : class => Argument.NotNull(source, "source");
    static T Second<T>(T second) where T : class => Argument.NotNull(second, "second");
    static T Predicate<T>(T predicate) where T : class => Argument.NotNull(predicate, "predicate");
    static T Selector<T>(T selector) where T : class => Argument.NotNull(selector, "selector");
    static T KeySelector<T>(T selector) where T : class => Argument.NotNull(selector, "keySelector");
    static T ElementSelector<T>(T selector) where T : class => Argument.NotNull(selector, "elementSelector");
    static T ResultSelector<T>(T selector) where T : class => Argument.NotNull(selector, "resultSelector");

    static Func<T, int, R> IgnoringIndex<T, R>(Func<T, R> function) => (item, index) => function(item);
    static Exception NoElements() => Misuse.Invalid("Sequence contains no elements");
  }
}
