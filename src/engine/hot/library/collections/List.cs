using System.Collections.ObjectModel;
using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  /// One that is shared with the host has no items and no room of its own, which sends the quick members down their
  /// slow paths. The others read `Items` and end with `Commit`, and so work on either.
  public partial class List<T> : UntypedList<T>, IList<T>, IReadOnlyList<T> {
    T[] _items;
    int _size;
    int _version;
    internal HostList<T> _host;

    public List() { _items = Array.Empty<T>(); }
    public List(int capacity) { _items = new T[Argument.NotNegative(capacity, "capacity")]; }
    internal List(HostList<T> host) : this() { _host = host; }

    public List(IEnumerable<T> collection) : this() {
      if (Argument.NotNull(collection, "collection") is ICollection<T>) {
        _items = Sequences.ToArray(collection);
        _size = _items.Length;
      } else {
        foreach (T item in collection) Add(item);
      }
    }

    public int Count {
      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      get {
        int size = _size;
        if (size == 0 && _host != null) size = CountInHost();
        return size;
      }
    }

    public int Capacity {
      get => _host == null ? _items.Length : Count;
      set {
        if (value < Count) throw new ArgumentOutOfRangeException("value", "capacity was less than the current size.");
        if (_host == null) Array.Resize(ref _items, value);
      }
    }

    /// Overwriting an item ends no enumeration: counting it as a change would make the store a fifth slower.
    public T this[int index] {
      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      get => (uint)index >= (uint)_size ? GetSlowly(index) : _items[index];
      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      set {
        if ((uint)index >= (uint)_size) SetSlowly(index, value);
        else _items[index] = value;
      }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public void Add(T item) {
      T[] items = _items;
      int size = _size;
      if (size >= items.Length) {
        AddSlowly(item);
      } else {
        items[size] = item;
        _size = size + 1;
        _version++;
      }
    }

    public void AddRange(IEnumerable<T> collection) => InsertRange(Count, collection);

    public void Insert(int index, T item) {
      T[] items = WithGap(index, 1);
      items[index] = item;
      Commit(items, Count + 1);
    }

    public void InsertRange(int index, IEnumerable<T> collection) {
      T[] added = collection as T[] ?? Sequences.ToArray(collection);
      T[] items = WithGap(index, added.Length);
      added.CopyTo(items, index);
      Commit(items, Count + added.Length);
    }

    public bool Remove(T item) {
      int index = IndexOf(item);
      if (index >= 0) RemoveAt(index);
      return index >= 0;
    }

    public void RemoveAt(int index) {
      int last = _size - 1;
      if ((uint)index >= (uint)_size) {
        Demand.Index(index, Count);
        RemoveRange(index, 1);
        return;
      }
      if (index < last) Array.Copy(_items, index + 1, _items, index, last - index);
      _items[last] = default(T);
      _size = last;
      _version++;
    }

    public void RemoveRange(int index, int count) {
      T[] items = ItemsWith(index, count);
      int size = Count - count;
      Array.Copy(items, index + count, items, index, size - index);
      Array.Clear(items, size, count);
      Commit(items, size);
    }

    public int RemoveAll(Predicate<T> match) {
      Argument.NotNull(match, "match");
      T[] items = Items;
      int size = Count, kept = 0;
      for (int i = 0; i < size; i++) {
        T item = items[i];
        if (!match(item)) items[kept++] = item;
      }
      if (kept == size) return 0;
      Array.Clear(items, kept, size - kept);
      Commit(items, kept);
      return size - kept;
    }

    public void Clear() {
      Array.Clear(_items, 0, _size);
      Commit(_items, 0);
    }

    public void TrimExcess() => Capacity = Count;

    public void Reverse() => Reverse(0, Count);

    public void Reverse(int index, int count) {
      T[] items = ItemsWith(index, count);
      Array.Reverse(items, index, count);
      Commit(items, Count);
    }

    public void Sort() => Sort(0, Count, null);
    public void Sort(IComparer<T> comparer) => Sort(0, Count, comparer);

    public void Sort(int index, int count, IComparer<T> comparer) {
      T[] items = ItemsWith(index, count);
      int size = Count;
      Array.Sort(items, index, count, comparer);
      Commit(items, size);
    }

    public void Sort(Comparison<T> comparison) {
      T[] items = Items;
      int size = Count;
      Array.SortBy(items, size, comparison);
      Commit(items, size);
    }

    public void CopyTo(T[] array) => CopyTo(array, 0);
    public void CopyTo(T[] array, int arrayIndex) => Array.Copy(Items, 0, array, arrayIndex, Count);
    public void CopyTo(int index, T[] array, int arrayIndex, int count) =>
        Array.Copy(ItemsWith(index, count), index, array, arrayIndex, count);

    public T[] ToArray() {
      var array = new T[Count];
      CopyTo(array);
      return array;
    }

    public List<T> GetRange(int index, int count) {
      T[] items = ItemsWith(index, count);
      var range = new List<T>(count) { _size = count };
      Array.Copy(items, index, range._items, 0, count);
      return range;
    }

    public ReadOnlyCollection<T> AsReadOnly() => new ReadOnlyCollection<T>(this);

    public List<TOutput> ConvertAll<TOutput>(Converter<T, TOutput> converter) {
      Argument.NotNull(converter, "converter");
      var converted = new List<TOutput>(Count);
      for (int i = 0; i < Count; i++) converted.Add(converter(this[i]));
      return converted;
    }

    public void ForEach(Action<T> action) {
      Argument.NotNull(action, "action");
      for (Enumerator items = GetEnumerator(); items.MoveNext();) action(items.Current);
    }

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    bool ICollection<T>.IsReadOnly => false;

    /// From now on the items lie in `host`.
    internal void MoveTo(HostList<T> host) {
      Push(host, Items, Count);
      Join(host);
    }

    /// The same when `host` has the items already.
    internal bool Join(HostList<T> host) {
      _host = host;
      _items = Array.Empty<T>();
      _size = 0;
      return true;
    }

    internal void ComeHome() {
      _items = Pull();
      _size = _items.Length;
      _host = null;
    }

    /// The first `Count` of them. Of a shared list they are a copy.
    T[] Items => _host == null ? _items : Pull();

    T[] ItemsWith(int index, int count) {
      Demand.Range(index, count, Count);
      return Items;
    }

    T[] WithGap(int index, int gap) {
      int size = Count;
      if ((uint)index > (uint)size) {
        throw new ArgumentOutOfRangeException("index", "Index must be within the bounds of the List.");
      }
      T[] items = Items;
      if (gap > items.Length - size) Array.Resize(ref items, Sequences.Grown(items.Length, checked(size + gap)));
      Array.Copy(items, index, items, index + gap, size - index);
      return items;
    }

    void Commit(T[] items, int size) {
      _version++;
      if (_host != null) {
        Push(_host, items, size);
      } else {
        _items = items;
        _size = size;
      }
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    T[] Pull() {
      var items = new T[_host.Count];
      for (int i = 0; i < items.Length; i++) items[i] = _host.Get(i);
      return items;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    static void Push(HostList<T> host, T[] items, int size) {
      host.Resize(size);
      for (int i = 0; i < size; i++) host.Set(i, items[i]);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    int CountInHost() => _host.Count;

    [MethodImpl(MethodImplOptions.NoInlining)]
    T GetSlowly(int index) {
      Demand.Index(index, Count);
      return _host == null ? _items[index] : _host.Get(index);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    void SetSlowly(int index, T item) {
      Demand.Index(index, Count);
      if (_host == null) _items[index] = item;
      else _host.Set(index, item);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    void AddSlowly(T item) {
      int size = Count;
      _version++;
      if (_host != null) {
        _host.Resize(size + 1);
        _host.Set(size, item);
        return;
      }
      var items = new T[Sequences.Grown(size, size + 1)];
      Array.Copy(_items, items, size);
      items[size] = item;
      _items = items;
      _size = size + 1;
    }

    public struct Enumerator : IEnumerator<T> {
      readonly List<T> _list;
      readonly int _version;
      int _next;
      T _current;

      internal Enumerator(List<T> list) {
        _list = list;
        _version = list._version;
        _next = 0;
        _current = default(T);
      }

      public T Current => _current;
      object IEnumerator.Current => _current;

      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      public bool MoveNext() {
        if (_version != _list._version) throw Misuse.Modified();
        if (_next >= _list._size) {
          if (_next >= _list.Count) {
            _current = default(T);
            return false;
          }
          _current = _list.GetSlowly(_next);
        } else {
          _current = _list._items[_next];
        }
        _next++;
        return true;
      }

      void IEnumerator.Reset() => _next = 0;
      public void Dispose() {}
    }
  }
}
