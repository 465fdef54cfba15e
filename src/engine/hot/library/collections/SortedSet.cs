namespace System.Collections.Generic {
  /// A view is a set that shares the tree of another, and has bounds.
  public class SortedSet<T> : ISet<T>, IReadOnlyCollection<T>, ICollection, ICompared {
    readonly Tree<T, Nothing> _tree;
    readonly bool _isView;
    readonly T _lower, _upper;

    public SortedSet() : this((IComparer<T>)null) {}
    public SortedSet(IComparer<T> comparer) { _tree = new Tree<T, Nothing>(comparer); }
    public SortedSet(IEnumerable<T> collection) : this(collection, null) {}

    public SortedSet(IEnumerable<T> collection, IComparer<T> comparer) : this(comparer) {
      UnionWith(Argument.NotNull(collection, "collection"));
    }

    SortedSet(Tree<T, Nothing> tree, T lower, T upper) {
      _tree = tree;
      _isView = true;
      _lower = lower;
      _upper = upper;
    }

    public IComparer<T> Comparer => _tree.Comparer;
    object ICompared.GivenComparer => Natural.OrNull(Comparer);
    public T[] Items {
      get => Sequences.ToArray(this);
      set {
        Clear();
        if (value != null) UnionWith(value);
      }
    }
    public T Min => ItemOf(First);
    public T Max => ItemOf(Last);

    public int Count {
      get {
        if (!_isView) return _tree.Count;
        int count = 0;
        foreach (T item in this) count++;
        return count;
      }
    }

    public bool Add(T item) {
      if (!Covers(item)) throw new ArgumentOutOfRangeException("item");
      _tree.Place(item, out bool isNew);
      return isNew;
    }

    public bool Contains(T item) => Find(item) != null;
    public bool Remove(T item) => _tree.Remove(Find(item));

    public bool TryGetValue(T equalValue, out T actualValue) {
      Tree<T, Nothing>.Node node = Find(equalValue);
      actualValue = ItemOf(node);
      return node != null;
    }

    public void Clear() {
      if (_isView) RemoveWhere(item => true);
      else _tree.Clear();
    }

    public int RemoveWhere(Predicate<T> match) {
      List<T> found = new List<T>(this).FindAll(match);
      ExceptWith(found);
      return found.Count;
    }

    public SortedSet<T> GetViewBetween(T lowerValue, T upperValue) {
      if (_tree.Compare(lowerValue, upperValue) > 0) {
        throw new ArgumentException("Must be less than or equal to upperValue.", "lowerValue");
      }
      if (!Covers(lowerValue)) throw new ArgumentOutOfRangeException("lowerValue");
      if (!Covers(upperValue)) throw new ArgumentOutOfRangeException("upperValue");
      return new SortedSet<T>(_tree, lowerValue, upperValue);
    }

    public IEnumerable<T> Reverse() {
      for (var walk = new Tree<T, Nothing>.Walk(_tree, Last, First, true); walk.MoveNext();) {
        yield return walk.Current.Key;
      }
    }

    public void IntersectWith(IEnumerable<T> other) {
      SortedSet<T> kept = Alike(other);
      RemoveWhere(item => !kept.Contains(item));
    }

    public void UnionWith(IEnumerable<T> other) => SetAlgebra.Union(this, other);
    public void ExceptWith(IEnumerable<T> other) => SetAlgebra.Except(this, other);
    public void SymmetricExceptWith(IEnumerable<T> other) => SetAlgebra.SymmetricExcept(this, Alike(other));
    public bool IsSubsetOf(IEnumerable<T> other) => SetAlgebra.ContainsAll(Alike(other), this);
    public bool IsSupersetOf(IEnumerable<T> other) => SetAlgebra.ContainsAll(this, other);
    public bool IsProperSubsetOf(IEnumerable<T> other) => SetAlgebra.ContainsMore(Alike(other), this);
    public bool IsProperSupersetOf(IEnumerable<T> other) => SetAlgebra.ContainsMore(this, Alike(other));
    public bool Overlaps(IEnumerable<T> other) => SetAlgebra.ContainsAny(this, other);
    public bool SetEquals(IEnumerable<T> other) => SetAlgebra.AreEqual(this, Alike(other));

    public void CopyTo(T[] array) => CopyTo(array, 0);
    public void CopyTo(T[] array, int index) => Sequences.CopyTo(this, Count, array, index);
    public void CopyTo(T[] array, int index, int count) =>
        Array.Copy(Sequences.ToArray(this), 0, array, index, Math.Min(count, Count));

    public Enumerator GetEnumerator() => new Enumerator { _walk = new Tree<T, Nothing>.Walk(_tree, First, Last) };
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool ICollection<T>.IsReadOnly => false;
    void ICollection<T>.Add(T item) => Add(item);
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    void ICollection.CopyTo(Array array, int index) => Untyped.CopyTo(this, array, index);

    Tree<T, Nothing>.Node First => _isView ? Within(_tree.FirstFrom(_lower)) : _tree.First;
    Tree<T, Nothing>.Node Last => _isView ? Within(_tree.LastUpTo(_upper)) : _tree.Last;
    Tree<T, Nothing>.Node Find(T item) => Covers(item) ? _tree.Find(item) : null;
    Tree<T, Nothing>.Node Within(Tree<T, Nothing>.Node node) => node != null && Covers(node.Pair.Key) ? node : null;
    bool Covers(T item) => !_isView || (_tree.Compare(_lower, item) <= 0 && _tree.Compare(item, _upper) <= 0);
    static T ItemOf(Tree<T, Nothing>.Node node) => node == null ? default(T) : node.Pair.Key;
    SortedSet<T> Alike(IEnumerable<T> other) => new SortedSet<T>(Argument.NotNull(other, "other"), Comparer);

    public struct Enumerator : IEnumerator<T> {
      internal Tree<T, Nothing>.Walk _walk;

      public T Current => _walk.Current._key;
      object IEnumerator.Current => Current;
      public bool MoveNext() => _walk.MoveNext();
      void IEnumerator.Reset() => _walk.Restart();
      public void Dispose() {}
    }
  }
}
