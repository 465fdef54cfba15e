using System.Collections.Generic;

namespace System.Collections.Concurrent {
  /// A parallel loop hands its items out one by one, so all that a partitioner decides is what the items are.
  public abstract class Partitioner<TSource> {
    internal readonly IEnumerable<TSource> Items;

    internal Partitioner(IEnumerable<TSource> items) { Items = items; }
  }

  public class OrderablePartitioner<TSource> : Partitioner<TSource> {
    internal OrderablePartitioner(IEnumerable<TSource> items) : base(items) {}
  }

  public static class Partitioner {
    const int RangesPerProcessor = 3;

    public static OrderablePartitioner<T> Create<T>(IEnumerable<T> source) =>
        new OrderablePartitioner<T>(Argument.NotNull(source, nameof(source)));
    public static OrderablePartitioner<T> Create<T>(IList<T> list, bool loadBalance) => Create(list);
    public static OrderablePartitioner<T> Create<T>(T[] array, bool loadBalance) => Create(array);

    public static OrderablePartitioner<Tuple<int, int>> Create(int from, int to) =>
        Create(from, to, (int)UsualSize(from, to));
    public static OrderablePartitioner<Tuple<long, long>> Create(long from, long to) =>
        Create(from, to, UsualSize(from, to));
    public static OrderablePartitioner<Tuple<int, int>> Create(int from, int to, int rangeSize) =>
        Create(Ranges(from, to, rangeSize).ConvertAll(range => Tuple.Create((int)range.Item1, (int)range.Item2)));
    public static OrderablePartitioner<Tuple<long, long>> Create(long from, long to, long rangeSize) =>
        Create(Ranges(from, to, rangeSize));

    static long UsualSize(long from, long to) =>
        Math.Max(1, (long)((ulong)(to - from) / (ulong)(Environment.ProcessorCount * RangesPerProcessor)));

    static List<Tuple<long, long>> Ranges(long from, long toExclusive, long rangeSize) {
      if (toExclusive <= from) throw new ArgumentOutOfRangeException(nameof(toExclusive));
      if (rangeSize <= 0) throw new ArgumentOutOfRangeException(nameof(rangeSize));
      var ranges = new List<Tuple<long, long>>();
      while (from < toExclusive) {
        long end = from + (long)Math.Min((ulong)rangeSize, (ulong)(toExclusive - from));
        ranges.Add(Tuple.Create(from, end));
        from = end;
      }
      return ranges;
    }
  }
}
