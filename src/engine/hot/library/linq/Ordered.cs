using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  public interface IOrderedEnumerable<T> : IEnumerable<T> {
    IOrderedEnumerable<T> CreateOrderedEnumerable<K>(Func<T, K> keySelector, IComparer<K> comparer, bool descending);
  }

  /// Each key is asked for once an item. It sorts the items' indices, and they break the ties: so it is stable.
  sealed class Ordered<T> : IOrderedEnumerable<T> {
    readonly IEnumerable<T> _source;
    readonly Func<T[], Ranking> _rank;  // null before the first key

    public Ordered(IEnumerable<T> source, Func<T[], Ranking> rank) {
      _source = Argument.NotNull(source, "source");
      _rank = rank;
    }

    public IOrderedEnumerable<T> CreateOrderedEnumerable<K>(Func<T, K> keySelector, IComparer<K> comparer,
                                                            bool descending) {
      Argument.NotNull(keySelector, "keySelector");
      Func<T[], Ranking> earlier = _rank;
      return new Ordered<T>(_source, items => {
        Ranking first = earlier?.Invoke(items);
        var keys = new K[items.Length];
        for (int i = 0; i < keys.Length; i++) keys[i] = keySelector(items[i]);
        var last = new Ranking<K>(keys, comparer, descending);
        first?.Append(last);
        return first ?? last;
      });
    }

    public IEnumerator<T> GetEnumerator() {
      T[] items = Sequences.ToArray(_source);
      if (items.Length == 0) yield break;
      Ranking ranking = _rank(items);
      // Often only the first is wanted, and that needs no sorting.
      int first = ranking.First();
      yield return items[first];
      var others = new int[items.Length - 1];
      for (int i = 0; i < others.Length; i++) others[i] = i < first ? i : i + 1;
      ranking.Sort(others, 0, others.Length);
      foreach (int index in others) yield return items[index];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
  }

  /// One key of all items, and the key that decides among equals.
  abstract class Ranking {
    protected Ranking _next;

    public void Append(Ranking last) {
      if (_next == null) _next = last;
      else _next.Append(last);
    }

    public abstract int Compare(int x, int y);
    public abstract int First();
    public abstract void Sort(int[] indices, int start, int count);
  }

  sealed class Ranking<K> : Ranking {
    readonly K[] _keys;
    readonly IComparer<K> _comparer;
    readonly bool _isDescending;

    public Ranking(K[] keys, IComparer<K> comparer, bool isDescending) {
      _keys = keys;
      _comparer = Natural.OrNull(comparer);
      _isDescending = isDescending;
    }

    public override int Compare(int x, int y) {
      int order = Natural.Compare(_keys[x], _keys[y], _comparer);
      if (order == 0) return _next == null ? x - y : _next.Compare(x, y);
      return !_isDescending ? order : order > 0 ? -1 : 1;
    }

    public override int First() {
      int first = 0;
      for (int i = 1; i < _keys.Length; i++) {
        if (Compare(i, first) < 0) first = i;
      }
      return first;
    }

    public override void Sort(int[] indices, int start, int count) {
      if (_comparer != null || !Array.TrySortIndices(_keys, indices, start, count, _isDescending)) {
        Introsort<int, Nothing, Order>.Sort(indices, null, start, count, new Order { Ranking = this });
        return;
      }
      if (_next == null) return;
      for (int end = start + count; start < end;) {
        K key = _keys[indices[start]];
        int equals = 1;
        while (start + equals < end && Natural.Equal(_keys[indices[start + equals]], key)) equals++;
        if (equals > 1) _next.Sort(indices, start, equals);
        start += equals;
      }
    }

    struct Order : IOrder<int> {
      public Ranking<K> Ranking;
      public int Compare(int x, int y) => Ranking.Compare(x, y);
    }
  }
}
