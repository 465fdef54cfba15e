using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  /// The iterators of `Enumerable`. The overloads for arrays and lists spare two interface calls an item.
  static class Lazily {
    public static IEnumerable<int> Range(int start, int count) {
      for (int i = 0; i < count; i++) yield return start + i;
    }

    public static IEnumerable<T> Repeat<T>(T element, int count) {
      for (int i = 0; i < count; i++) yield return element;
    }

    public static IEnumerable<T> Where<T>(IEnumerable<T> source, Func<T, bool> predicate) {
      foreach (T item in source) {
        if (predicate(item)) yield return item;
      }
    }

    public static IEnumerable<T> Where<T>(T[] source, Func<T, bool> predicate) {
      foreach (T item in source) {
        if (predicate(item)) yield return item;
      }
    }

    public static IEnumerable<T> Where<T>(List<T> source, Func<T, bool> predicate) {
      for (List<T>.Enumerator items = source.GetEnumerator(); items.MoveNext();) {
        if (predicate(items.Current)) yield return items.Current;
      }
    }

    public static IEnumerable<T> Where<T>(IEnumerable<T> source, Func<T, int, bool> predicate) {
      int index = 0;
      foreach (T item in source) {
        if (predicate(item, index++)) yield return item;
      }
    }

    public static IEnumerable<R> Select<T, R>(IEnumerable<T> source, Func<T, R> selector) {
      foreach (T item in source) yield return selector(item);
    }

    public static IEnumerable<R> Select<T, R>(T[] source, Func<T, R> selector) {
      foreach (T item in source) yield return selector(item);
    }

    public static IEnumerable<R> Select<T, R>(List<T> source, Func<T, R> selector) {
      for (List<T>.Enumerator items = source.GetEnumerator(); items.MoveNext();) yield return selector(items.Current);
    }

    public static IEnumerable<R> Select<T, R>(IEnumerable<T> source, Func<T, int, R> selector) {
      int index = 0;
      foreach (T item in source) yield return selector(item, index++);
    }

    public static IEnumerable<T> Flatten<T>(IEnumerable<IEnumerable<T>> parts) {
      foreach (IEnumerable<T> part in parts) {
        foreach (T item in part) yield return item;
      }
    }

    public static IEnumerable<R> SelectMany<T, C, R>(IEnumerable<T> source, Func<T, int, IEnumerable<C>> partOf,
                                                     Func<T, C, R> resultOf) {
      int index = 0;
      foreach (T item in source) {
        foreach (C inner in partOf(item, index++)) yield return resultOf(item, inner);
      }
    }

    public static IEnumerable<R> Cast<R>(IEnumerable source) {
      foreach (object item in source) yield return (R)item;
    }

    public static IEnumerable<R> OfType<R>(IEnumerable source) {
      foreach (object item in source) {
        if (item is R) yield return (R)item;
      }
    }

    public static IEnumerable<T> Take<T>(IEnumerable<T> source, int count) {
      if (count <= 0) yield break;
      foreach (T item in source) {
        yield return item;
        if (--count == 0) break;
      }
    }

    public static IEnumerable<T> Skip<T>(IEnumerable<T> source, int count) {
      foreach (T item in source) {
        if (count > 0) count--;
        else yield return item;
      }
    }

    public static IEnumerable<T> Skip<T>(IList<T> source, int count) {
      for (int i = Math.Max(count, 0); i < source.Count; i++) yield return source[i];
    }

    public static IEnumerable<T> TakeLast<T>(IEnumerable<T> source, int count) {
      var last = new Queue<T>();
      foreach (T item in source) {
        last.Enqueue(item);
        if (last.Count > count) last.Dequeue();
      }
      while (last.Count > 0) yield return last.Dequeue();
    }

    public static IEnumerable<T> SkipLast<T>(IEnumerable<T> source, int count) {
      var last = new Queue<T>();
      foreach (T item in source) {
        last.Enqueue(item);
        if (last.Count > count) yield return last.Dequeue();
      }
    }

    public static IEnumerable<T> TakeWhile<T>(IEnumerable<T> source, Func<T, int, bool> predicate) {
      int index = 0;
      foreach (T item in source) {
        if (!predicate(item, index++)) break;
        yield return item;
      }
    }

    public static IEnumerable<T> SkipWhile<T>(IEnumerable<T> source, Func<T, int, bool> predicate) {
      int index = 0;
      bool isSkipping = true;
      foreach (T item in source) {
        isSkipping = isSkipping && predicate(item, index++);
        if (!isSkipping) yield return item;
      }
    }

    public static IEnumerable<T> Reverse<T>(IEnumerable<T> source) {
      T[] items = Sequences.ToArray(source);
      for (int i = items.Length - 1; i >= 0; i--) yield return items[i];
    }

    public static IEnumerable<T> DefaultIfEmpty<T>(IEnumerable<T> source, T defaultValue) {
      bool isEmpty = true;
      foreach (T item in source) {
        isEmpty = false;
        yield return item;
      }
      if (isEmpty) yield return defaultValue;
    }

    public static IEnumerable<R> Zip<A, B, R>(IEnumerable<A> first, IEnumerable<B> second, Func<A, B, R> resultOf) {
      using (IEnumerator<A> a = first.GetEnumerator())
      using (IEnumerator<B> b = second.GetEnumerator()) {
        while (a.MoveNext() && b.MoveNext()) yield return resultOf(a.Current, b.Current);
      }
    }

    public static IEnumerable<T> Except<T>(IEnumerable<T> first, IEnumerable<T> second, IEqualityComparer<T> comparer) {
      var seen = new HashSet<T>(second, comparer);
      foreach (T item in first) {
        if (seen.Add(item)) yield return item;
      }
    }

    public static IEnumerable<T> Intersect<T>(IEnumerable<T> first, IEnumerable<T> second,
                                              IEqualityComparer<T> comparer) {
      var wanted = new HashSet<T>(second, comparer);
      foreach (T item in first) {
        if (wanted.Remove(item)) yield return item;
      }
    }

    public static IEnumerable<IGrouping<K, E>> GroupBy<T, K, E>(
        IEnumerable<T> source, Func<T, K> keyOf, Func<T, E> elementOf, IEqualityComparer<K> comparer) {
      foreach (IGrouping<K, E> group in source.ToLookup(keyOf, elementOf, comparer)) yield return group;
    }

    /// Null keys match nothing.
    public static IEnumerable<R> GroupJoin<O, I, K, R>(
        IEnumerable<O> outer, IEnumerable<I> inner, Func<O, K> outerKeyOf, Func<I, K> innerKeyOf,
        Func<O, IEnumerable<I>, R> resultOf, IEqualityComparer<K> comparer) {
      ILookup<K, I> lookup = inner.ToLookup(innerKeyOf, comparer);
      foreach (O item in outer) {
        K key = outerKeyOf(item);
        yield return resultOf(item, key == null ? Array.Empty<I>() : lookup[key]);
      }
    }
  }
}
