using System.Runtime.CompilerServices;
using System.Runtime.Serialization;

namespace System.Collections.Generic {
  public class HashSet<T> : ISet<T>, IReadOnlyCollection<T>, ICompared, ISerializable, IDeserializationCallback {
    Table<T, Nothing> _table;

    public HashSet() : this(0, null) {}
    public HashSet(int capacity) : this(capacity, null) {}
    public HashSet(IEqualityComparer<T> comparer) : this(0, comparer) {}
    public HashSet(int capacity, IEqualityComparer<T> comparer) { _table.Initialize(capacity, comparer); }
    public HashSet(IEnumerable<T> collection) : this(collection, null) {}

    public HashSet(IEnumerable<T> collection, IEqualityComparer<T> comparer) : this(comparer) {
      foreach (T item in Argument.NotNull(collection, "collection")) _table.Place(item);
    }

    protected HashSet(SerializationInfo info, StreamingContext context)
        : this((T[])Argument.NotNull(info, "info").GetValue("Items", typeof(T[])),
               (IEqualityComparer<T>)info.GetValue("Comparer", typeof(IEqualityComparer<T>))) {}

    public virtual void GetObjectData(SerializationInfo info, StreamingContext context) {
      Argument.NotNull(info, "info").AddValue("Items", Items);
      info.AddValue("Comparer", _table.Comparer);
    }

    /// It has been filled before.
    public virtual void OnDeserialization(object sender) {}

    public static IEqualityComparer<HashSet<T>> CreateSetComparer() => new SetEquality();

    public int Count => _table.Count;
    /// This and its like in the other collections aren't part of the standard library. JSON keeps an object by its public
    /// data, so it reads and writes the content here.
    public T[] Items {
      get => Sequences.ToArray(this);
      set {
        Clear();
        if (value != null) UnionWith(value);
      }
    }
    public IEqualityComparer<T> Comparer => _table.Comparer ?? EqualityComparer<T>.Default;
    object ICompared.GivenComparer => _table.Comparer;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Add(T item) => _table.Add(item) >= 0;
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Contains(T item) => _table.Find(item) >= 0;
    public bool Remove(T item) => _table.Remove(item);
    public void Clear() => _table.Clear();

    public bool TryGetValue(T equalValue, out T actualValue) {
      int slot = _table.Find(equalValue);
      actualValue = slot >= 0 ? _table.Entries[slot].Pair._key : default(T);
      return slot >= 0;
    }

    public int RemoveWhere(Predicate<T> match) {
      Argument.NotNull(match, "match");
      int before = Count;
      var pair = new KeyValuePair<T, Nothing>();
      for (int next = 0; _table.Next(ref next, ref pair);) {
        if (match(pair.Key)) _table.RemoveAt(next - 1);
      }
      return before - Count;
    }

    public void IntersectWith(IEnumerable<T> other) {
      HashSet<T> kept = Alike(other);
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

    public void CopyTo(T[] array) => CopyTo(array, 0, Count);
    public void CopyTo(T[] array, int arrayIndex) => CopyTo(array, arrayIndex, Count);

    public void CopyTo(T[] array, int arrayIndex, int count) {
      Demand.Room(array, arrayIndex, Argument.NotNegative(count, "count"));
      for (Enumerator items = GetEnumerator(); count-- > 0 && items.MoveNext();) array[arrayIndex++] = items.Current;
    }

    public int EnsureCapacity(int capacity) => _table.Reserve(capacity);
    public void TrimExcess() => _table = new HashSet<T>(this, _table.Comparer)._table;

    public Enumerator GetEnumerator() => new Enumerator(this);
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();
    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    bool ICollection<T>.IsReadOnly => false;
    void ICollection<T>.Add(T item) => Add(item);

    HashSet<T> Alike(IEnumerable<T> other) {
      var set = Argument.NotNull(other, "other") as HashSet<T>;
      return set != null && set._table.Comparer == _table.Comparer ? set : new HashSet<T>(other, _table.Comparer);
    }

    public struct Enumerator : IEnumerator<T> {
      readonly HashSet<T> _set;
      readonly int _version;
      int _next;
      KeyValuePair<T, Nothing> _current;

      internal Enumerator(HashSet<T> set) : this() {
        _set = set;
        _version = set._table.Version;
      }

      public T Current => _current._key;
      object IEnumerator.Current => Current;

      [MethodImpl(MethodImplOptions.AggressiveInlining)]
      public bool MoveNext() {
        if (_version != _set._table.Version) throw Misuse.Modified();
        return _set._table.Next(ref _next, ref _current);
      }

      void IEnumerator.Reset() => _next = 0;
      public void Dispose() {}
    }

    sealed class SetEquality : IEqualityComparer<HashSet<T>> {
      public bool Equals(HashSet<T> x, HashSet<T> y) => x == y || (x != null && y != null && x.SetEquals(y));

      public int GetHashCode(HashSet<T> set) {
        int hash = 0;
        if (set == null) return hash;
        foreach (T item in set) hash += Natural.Hash(item);
        return hash;
      }
    }
  }
}
