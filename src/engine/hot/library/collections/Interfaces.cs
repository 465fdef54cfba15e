namespace System.Collections {
  public interface IEnumerable { IEnumerator GetEnumerator(); }

  public interface IEnumerator {
    bool MoveNext();
    object Current { get; }
    void Reset();
  }

  public interface ICollection : IEnumerable {
    int Count { get; }
    bool IsSynchronized { get; }
    object SyncRoot { get; }
    void CopyTo(Array array, int index);
  }

  public interface IList : ICollection {
    object this[int index] { get; set; }
    bool IsFixedSize { get; }
    bool IsReadOnly { get; }
    int Add(object value);
    void Clear();
    bool Contains(object value);
    int IndexOf(object value);
    void Insert(int index, object value);
    void Remove(object value);
    void RemoveAt(int index);
  }

  public interface IDictionary : ICollection {
    object this[object key] { get; set; }
    ICollection Keys { get; }
    ICollection Values { get; }
    bool IsFixedSize { get; }
    bool IsReadOnly { get; }
    void Add(object key, object value);
    void Clear();
    bool Contains(object key);
    new IDictionaryEnumerator GetEnumerator();
    void Remove(object key);
  }

  public interface IDictionaryEnumerator : IEnumerator {
    DictionaryEntry Entry { get; }
    object Key { get; }
    object Value { get; }
  }

  public interface IComparer { int Compare(object x, object y); }

  public interface IEqualityComparer {
    bool Equals(object x, object y);
    int GetHashCode(object obj);
  }

  public interface IStructuralComparable { int CompareTo(object other, IComparer comparer); }

  public interface IStructuralEquatable {
    bool Equals(object other, IEqualityComparer comparer);
    int GetHashCode(IEqualityComparer comparer);
  }
}

namespace System.Collections.Generic {
  public interface IEnumerable<out T> : IEnumerable { new IEnumerator<T> GetEnumerator(); }
  public interface IEnumerator<out T> : IDisposable, IEnumerator { new T Current { get; } }
  public interface IReadOnlyCollection<out T> : IEnumerable<T> { int Count { get; } }
  public interface IReadOnlyList<out T> : IReadOnlyCollection<T> { T this[int index] { get; } }

  public interface IReadOnlyDictionary<K, V> : IReadOnlyCollection<KeyValuePair<K, V>> {
    V this[K key] { get; }
    IEnumerable<K> Keys { get; }
    IEnumerable<V> Values { get; }
    bool ContainsKey(K key);
    bool TryGetValue(K key, out V value);
  }

  public interface ICollection<T> : IEnumerable<T> {
    int Count { get; }
    bool IsReadOnly { get; }
    void Add(T item);
    void Clear();
    bool Contains(T item);
    void CopyTo(T[] array, int arrayIndex);
    bool Remove(T item);
  }

  public interface IList<T> : ICollection<T> {
    T this[int index] { get; set; }
    int IndexOf(T item);
    void Insert(int index, T item);
    void RemoveAt(int index);
  }

  public interface IDictionary<K, V> : ICollection<KeyValuePair<K, V>> {
    V this[K key] { get; set; }
    ICollection<K> Keys { get; }
    ICollection<V> Values { get; }
    void Add(K key, V value);
    bool ContainsKey(K key);
    bool Remove(K key);
    bool TryGetValue(K key, out V value);
  }

  public interface ISet<T> : ICollection<T> {
    new bool Add(T item);
    void UnionWith(IEnumerable<T> other);
    void IntersectWith(IEnumerable<T> other);
    void ExceptWith(IEnumerable<T> other);
    void SymmetricExceptWith(IEnumerable<T> other);
    bool IsSubsetOf(IEnumerable<T> other);
    bool IsSupersetOf(IEnumerable<T> other);
    bool IsProperSubsetOf(IEnumerable<T> other);
    bool IsProperSupersetOf(IEnumerable<T> other);
    bool Overlaps(IEnumerable<T> other);
    bool SetEquals(IEnumerable<T> other);
  }

  public interface IComparer<in T> { int Compare(T x, T y); }

  public interface IEqualityComparer<in T> {
    bool Equals(T x, T y);
    int GetHashCode(T obj);
  }
}
