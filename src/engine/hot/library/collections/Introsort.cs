using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  /// Structs implement it, so that each sort has code of its own with the comparison inside.
  interface IOrder<T> { int Compare(T x, T y); }

  struct NaturalOrder<T> : IOrder<T> {
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int Compare(T x, T y) => Natural.Compare(x, y);
  }

  struct ComparerOrder<T> : IOrder<T> {
    public IComparer<T> Comparer;
    public int Compare(T x, T y) => Comparer.Compare(x, y);
  }

  struct ComparisonOrder<T> : IOrder<T> {
    public Comparison<T> Comparison;
    public int Compare(T x, T y) => Comparison(x, y);
  }

  /// The value of keys that have none.
  struct Nothing {}

  /// Quicksort that turns to a heap when it gets too deep, and to insertion for 16 keys or fewer. With any order,
  /// however inconsistent, it ends in time and leaves the keys that it was given. All bounds are inclusive.
  struct Introsort<K, V, TOrder> where TOrder : struct, IOrder<K> {
    K[] _keys;
    V[] _items;
    TOrder _order;

    /// `items` move with their keys, unless `V` is `Nothing`.
    public static void Sort(K[] keys, V[] items, int index, int count, TOrder order) {
      int depth = 0;
      for (int rest = count; rest > 0; rest >>= 1) depth += 2;
      var sort = new Introsort<K, V, TOrder> { _keys = keys, _items = items, _order = order };
      sort.Sort(index, index + count - 1, depth);
    }

    void Sort(int low, int high, int depth) {
      for (; high - low >= 16; depth--) {
        if (depth == 0) {
          SortByHeap(low, high - low + 1);
          return;
        }
        int pivot = Partition(low, high);
        Sort(pivot + 1, high, depth - 1);
        high = pivot - 1;
      }
      if (high - low == 2) SortThree(low, low + 1, high);
      else if (high - low == 1) SortTwo(low, high);
      else SortByInsertion(low, high);
    }

    int Partition(int low, int high) {
      int middle = low + (high - low) / 2, last = high - 1;
      SortThree(low, middle, high);
      K[] keys = _keys;
      K pivot = keys[middle];
      Swap(middle, last);
      int left = low, right = last;
      while (true) {
        do left++; while (left < last && _order.Compare(keys[left], pivot) < 0);
        do right--; while (right > low && _order.Compare(pivot, keys[right]) < 0);
        if (left >= right) break;
        Swap(left, right);
      }
      Swap(left, last);
      return left;
    }

    void SortByInsertion(int low, int high) {
      K[] keys = _keys;
      for (int next = low + 1; next <= high; next++) {
        K key = keys[next];
        for (int at = next; at > low; at--) {
          K before = keys[at - 1];
          if (_order.Compare(key, before) >= 0) break;
          keys[at] = before;
          keys[at - 1] = key;
          SwapItems(at - 1, at);
        }
      }
    }

    void SortByHeap(int low, int count) {
      for (int parent = count / 2 - 1; parent >= 0; parent--) Sink(low, parent, count);
      while (--count > 0) {
        Swap(low, low + count);
        Sink(low, 0, count);
      }
    }

    void Sink(int low, int parent, int count) {
      while (parent < count / 2) {
        int child = 2 * parent + 1;
        if (child + 1 < count && _order.Compare(_keys[low + child], _keys[low + child + 1]) < 0) child++;
        if (_order.Compare(_keys[low + parent], _keys[low + child]) >= 0) return;
        Swap(low + parent, low + child);
        parent = child;
      }
    }

    void SortThree(int a, int b, int c) {
      SortTwo(a, b);
      SortTwo(a, c);
      SortTwo(b, c);
    }

    void SortTwo(int a, int b) {
      if (_order.Compare(_keys[a], _keys[b]) > 0) Swap(a, b);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    void Swap(int a, int b) {
      Swap(_keys, a, b);
      SwapItems(a, b);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    void SwapItems(int a, int b) {
      if (typeof(V) != typeof(Nothing)) Swap(_items, a, b);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static void Swap<T>(T[] array, int a, int b) {
      T first = array[a];
      array[a] = array[b];
      array[b] = first;
    }
  }
}
