namespace System.Collections.Generic {
  public partial class List<T> {
    public bool Contains(T item) => IndexOf(item) >= 0;
    public int IndexOf(T item) => Array.Search(Items, item, 0, Count);
    public int IndexOf(T item, int index) => IndexOf(item, index, Count - index);

    public int IndexOf(T item, int index, int count) {
      Demand.Searchable(index, count, Count);
      return Array.Search(Items, item, index, count);
    }

    public int LastIndexOf(T item) => LastIndexOf(item, Count - 1);
    public int LastIndexOf(T item, int index) => LastIndexOf(item, index, index + 1);
    public int LastIndexOf(T item, int index, int count) =>
        FindLastIndex(index, count, other => Natural.Equal(other, item));

    public bool Exists(Predicate<T> match) => FindIndex(match) >= 0;
    public T Find(Predicate<T> match) => Array.OrDefault(Items, FindIndex(match));
    public T FindLast(Predicate<T> match) => Array.OrDefault(Items, FindLastIndex(match));

    public bool TrueForAll(Predicate<T> match) {
      Argument.NotNull(match, "match");
      return !Exists(item => !match(item));
    }

    public List<T> FindAll(Predicate<T> match) {
      Argument.NotNull(match, "match");
      var found = new List<T>();
      for (int i = 0; i < Count; i++) {
        T item = this[i];
        if (match(item)) found.Add(item);
      }
      return found;
    }

    public int FindIndex(Predicate<T> match) => FindIndex(0, match);
    public int FindIndex(int startIndex, Predicate<T> match) => FindIndex(startIndex, Count - startIndex, match);

    public int FindIndex(int startIndex, int count, Predicate<T> match) {
      Demand.Searchable(startIndex, count, Count);
      return Array.FindIndex(Items, startIndex, count, match);
    }

    public int FindLastIndex(Predicate<T> match) => FindLastIndex(Count - 1, match);
    public int FindLastIndex(int startIndex, Predicate<T> match) => FindLastIndex(startIndex, startIndex + 1, match);

    public int FindLastIndex(int startIndex, int count, Predicate<T> match) {
      Demand.SearchableBackwards(startIndex, count, Count);
      return Count == 0 ? -1 : Array.FindLastIndex(Items, startIndex, count, match);
    }

    public int BinarySearch(T item) => BinarySearch(item, null);
    public int BinarySearch(T item, IComparer<T> comparer) => BinarySearch(0, Count, item, comparer);
    public int BinarySearch(int index, int count, T item, IComparer<T> comparer) =>
        Array.BinarySearch(ItemsWith(index, count), index, count, item, comparer);
  }
}
