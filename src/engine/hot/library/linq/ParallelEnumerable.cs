using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  public class ParallelQuery<T> : IEnumerable<T> {
    internal ParallelQuery(IEnumerable<T> items) { Items = items; }

    internal IEnumerable<T> Items { get; }

    public virtual IEnumerator<T> GetEnumerator() => Items.GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
  }

  public class OrderedParallelQuery<T> : ParallelQuery<T> {
    internal OrderedParallelQuery(IOrderedEnumerable<T> items) : base(items) {}
  }

  /// A domain's threads take turns, so nothing is won by sharing out a query: each runs in order on its caller.
  public static partial class ParallelEnumerable {
    public static ParallelQuery<T> AsParallel<T>(this IEnumerable<T> source) =>
        new ParallelQuery<T>(Argument.NotNull(source, "source"));
    public static ParallelQuery<int> Range(int start, int count) => Enumerable.Range(start, count).AsParallel();
    public static IEnumerable<T> AsSequential<T>(this ParallelQuery<T> source) => source.Items;
    public static ParallelQuery<T> AsOrdered<T>(this ParallelQuery<T> source) => source;
    public static ParallelQuery<T> WithDegreeOfParallelism<T>(this ParallelQuery<T> source, int degree) => source;

    public static ParallelQuery<T> Where<T>(this ParallelQuery<T> source, Func<T, bool> predicate) =>
        source.Items.Where(predicate).AsParallel();
    public static ParallelQuery<R> Select<T, R>(this ParallelQuery<T> source, Func<T, R> selector) =>
        source.Items.Select(selector).AsParallel();
    public static ParallelQuery<R> SelectMany<T, R>(this ParallelQuery<T> source, Func<T, IEnumerable<R>> selector) =>
        source.Items.SelectMany(selector).AsParallel();
    public static ParallelQuery<IGrouping<K, T>> GroupBy<T, K>(this ParallelQuery<T> source, Func<T, K> keySelector) =>
        source.Items.GroupBy(keySelector).AsParallel();
    public static ParallelQuery<T> Distinct<T>(this ParallelQuery<T> source) => source.Items.Distinct().AsParallel();
    public static ParallelQuery<T> Take<T>(this ParallelQuery<T> source, int count) =>
        source.Items.Take(count).AsParallel();
    public static OrderedParallelQuery<T> OrderBy<T, K>(this ParallelQuery<T> source, Func<T, K> keySelector) =>
        new OrderedParallelQuery<T>(source.Items.OrderBy(keySelector));
    public static OrderedParallelQuery<T> OrderByDescending<T, K>(
        this ParallelQuery<T> source, Func<T, K> keySelector) =>
        new OrderedParallelQuery<T>(source.Items.OrderByDescending(keySelector));
    public static OrderedParallelQuery<T> ThenBy<T, K>(this OrderedParallelQuery<T> source, Func<T, K> keySelector) =>
        new OrderedParallelQuery<T>(((IOrderedEnumerable<T>)source.Items).ThenBy(keySelector));

    public static T[] ToArray<T>(this ParallelQuery<T> source) => source.Items.ToArray();
    public static List<T> ToList<T>(this ParallelQuery<T> source) => source.Items.ToList();
    public static int Count<T>(this ParallelQuery<T> source) => source.Items.Count();
    public static int Count<T>(this ParallelQuery<T> source, Func<T, bool> predicate) => source.Items.Count(predicate);
    public static bool Any<T>(this ParallelQuery<T> source, Func<T, bool> predicate) => source.Items.Any(predicate);
    public static bool All<T>(this ParallelQuery<T> source, Func<T, bool> predicate) => source.Items.All(predicate);
    public static T Aggregate<T>(this ParallelQuery<T> source, Func<T, T, T> func) => source.Items.Aggregate(func);
    public static A Aggregate<T, A>(this ParallelQuery<T> source, A seed, Func<A, T, A> func) =>
        source.Items.Aggregate(seed, func);

    public static void ForAll<T>(this ParallelQuery<T> source, Action<T> action) {
      foreach (T item in source) action(item);
    }
  }
}
