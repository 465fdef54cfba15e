using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  public static partial class Enumerable {
    public static T First<T>(this IEnumerable<T> source) => TryAt(source, 0, out T item) ? item : throw NoElements();
    public static T First<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TryFirst(source, predicate, out T item) ? item : throw NoMatch();
    public static T FirstOrDefault<T>(this IEnumerable<T> source) => source.ElementAtOrDefault(0);
    public static T FirstOrDefault<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TryFirst(source, predicate, out T item) ? item : default(T);

    public static T Last<T>(this IEnumerable<T> source) => TryLast(source, out T item) ? item : throw NoElements();
    public static T Last<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TryLast(source.Where(predicate), out T item) ? item : throw NoMatch();
    public static T LastOrDefault<T>(this IEnumerable<T> source) => TryLast(source, out T item) ? item : default(T);
    public static T LastOrDefault<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        source.Where(predicate).LastOrDefault();

    public static T Single<T>(this IEnumerable<T> source) =>
        TrySingle(source, "element", out T item) ? item : throw NoElements();
    public static T Single<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TrySingle(source.Where(predicate), "matching element", out T item) ? item : throw NoMatch();
    public static T SingleOrDefault<T>(this IEnumerable<T> source) =>
        TrySingle(source, "element", out T item) ? item : default(T);
    public static T SingleOrDefault<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TrySingle(source.Where(predicate), "matching element", out T item) ? item : default(T);

    public static T ElementAt<T>(this IEnumerable<T> source, int index) =>
        TryAt(source, index, out T item) ? item : throw Misuse.Index();
    public static T ElementAtOrDefault<T>(this IEnumerable<T> source, int index) =>
        TryAt(source, index, out T item) ? item : default(T);

    public static bool Any<T>(this IEnumerable<T> source) => TryAt(source, 0, out T item);
    public static bool Any<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        TryFirst(source, predicate, out T item);

    public static bool All<T>(this IEnumerable<T> source, Func<T, bool> predicate) {
      Predicate(predicate);
      foreach (T item in Present(source)) {
        if (!predicate(item)) return false;
      }
      return true;
    }

    public static bool Contains<T>(this IEnumerable<T> source, T value) =>
        (source as ICollection<T>)?.Contains(value) ?? Sequences.Contains(Present(source), value);
    public static bool Contains<T>(this IEnumerable<T> source, T value, IEqualityComparer<T> comparer) =>
        source.Any(item => Natural.Equal(item, value, comparer));

    public static int Count<T>(this IEnumerable<T> source) =>
        (source as ICollection<T>)?.Count ?? (source as ICollection)?.Count ?? checked((int)source.LongCount());
    public static int Count<T>(this IEnumerable<T> source, Func<T, bool> predicate) => source.Where(predicate).Count();
    public static long LongCount<T>(this IEnumerable<T> source, Func<T, bool> predicate) =>
        source.Where(predicate).LongCount();

    public static long LongCount<T>(this IEnumerable<T> source) {
      long count = 0;
      using (IEnumerator<T> items = Present(source).GetEnumerator()) {
        while (items.MoveNext()) count++;
      }
      return count;
    }

    public static bool SequenceEqual<T>(this IEnumerable<T> first, IEnumerable<T> second) =>
        first.SequenceEqual(second, null);

    public static bool SequenceEqual<T>(this IEnumerable<T> first, IEnumerable<T> second,
                                        IEqualityComparer<T> comparer) {
      using (IEnumerator<T> a = Argument.NotNull(first, "first").GetEnumerator(), b = Second(second).GetEnumerator()) {
        while (a.MoveNext()) {
          if (!b.MoveNext() || !Natural.Equal(a.Current, b.Current, comparer)) return false;
        }
        return !b.MoveNext();
      }
    }

    public static T Aggregate<T>(this IEnumerable<T> source, Func<T, T, T> func) {
      Argument.NotNull(func, "func");
      using (IEnumerator<T> items = Present(source).GetEnumerator()) {
        T result = items.MoveNext() ? items.Current : throw NoElements();
        while (items.MoveNext()) result = func(result, items.Current);
        return result;
      }
    }

    public static A Aggregate<T, A>(this IEnumerable<T> source, A seed, Func<A, T, A> func) {
      Argument.NotNull(func, "func");
      foreach (T item in Present(source)) seed = func(seed, item);
      return seed;
    }

    public static R Aggregate<T, A, R>(this IEnumerable<T> source, A seed, Func<A, T, A> func,
                                       Func<A, R> resultSelector) =>
        ResultSelector(resultSelector)(source.Aggregate(seed, func));

    public static T Min<T>(this IEnumerable<T> source) => Extreme(source, false);
    public static T Max<T>(this IEnumerable<T> source) => Extreme(source, true);
    public static R Min<T, R>(this IEnumerable<T> source, Func<T, R> selector) =>
        Extreme(source.Select(selector), false);
    public static R Max<T, R>(this IEnumerable<T> source, Func<T, R> selector) =>
        Extreme(source.Select(selector), true);

    /// Nulls are passed over, and null is the answer for no items where `T` has it.
    static T Extreme<T>(IEnumerable<T> source, bool isMax) {
      T best = default(T);
      bool isFirst = true;
      foreach (T item in Present(source)) {
        if (item == null) continue;
        int order = isFirst ? 0 : Natural.Compare(item, best);
        if (isFirst || (isMax ? order > 0 : order < 0)) best = item;
        isFirst = false;
      }
      return !isFirst || best == null ? best : throw NoElements();
    }

    static bool TryAt<T>(IEnumerable<T> source, int index, out T found) {
      found = default(T);
      var list = Present(source) as IList<T>;
      if (index < 0 || index >= list?.Count) return false;
      if (list != null) {
        found = list[index];
        return true;
      }
      foreach (T item in source) {
        found = item;
        if (index-- == 0) return true;
      }
      return false;
    }

    static bool TryFirst<T>(IEnumerable<T> source, Func<T, bool> predicate, out T found) {
      Predicate(predicate);
      found = default(T);
      foreach (T item in Present(source)) {
        if (!predicate(item)) continue;
        found = item;
        return true;
      }
      return false;
    }

    static bool TryLast<T>(IEnumerable<T> source, out T found) {
      if (source is IList<T>) return TryAt(source, ((IList<T>)source).Count - 1, out found);
      bool isFound = false;
      found = default(T);
      foreach (T item in Present(source)) {
        found = item;
        isFound = true;
      }
      return isFound;
    }

    static bool TrySingle<T>(IEnumerable<T> source, string what, out T found) {
      using (IEnumerator<T> items = Present(source).GetEnumerator()) {
        bool isFound = items.MoveNext();
        found = isFound ? items.Current : default(T);
        if (isFound && items.MoveNext()) throw Misuse.Invalid("Sequence contains more than one " + what);
        return isFound;
      }
    }

    static Exception NoMatch() => Misuse.Invalid("Sequence contains no matching element");
  }
}
