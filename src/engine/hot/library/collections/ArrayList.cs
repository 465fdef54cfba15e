using System.Collections.Generic;
using System.Linq;

namespace System.Collections {
  public class ArrayList : IList, ICloneable {
    readonly List<object> _list;

    public ArrayList() : this(0) {}
    public ArrayList(int capacity) { _list = new List<object>(capacity); }
    public ArrayList(ICollection c) : this() { AddRange(c); }

    public static ArrayList Repeat(object value, int count) => new ArrayList(Enumerable.Repeat(value, count).ToArray());

    public virtual int Count => _list.Count;
    public virtual int Capacity { get => _list.Capacity; set => _list.Capacity = value; }
    public virtual bool IsFixedSize => false;
    public virtual bool IsReadOnly => false;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;
    public virtual object this[int index] { get => _list[index]; set => _list[index] = value; }

    public virtual int Add(object value) {
      _list.Add(value);
      return _list.Count - 1;
    }

    public virtual void AddRange(ICollection c) => InsertRange(Count, c);
    public virtual void Insert(int index, object value) => _list.Insert(index, value);
    public virtual void InsertRange(int index, ICollection c) =>
        _list.InsertRange(index, Argument.NotNull(c, "c").Cast<object>());
    public virtual void Remove(object obj) => _list.Remove(obj);
    public virtual void RemoveAt(int index) => _list.RemoveAt(index);
    public virtual void RemoveRange(int index, int count) => _list.RemoveRange(index, count);
    public virtual void Clear() => _list.Clear();
    public virtual void TrimToSize() => _list.TrimExcess();

    public virtual bool Contains(object item) => _list.Contains(item);
    public virtual int IndexOf(object value) => _list.IndexOf(value);
    public virtual int IndexOf(object value, int startIndex) => _list.IndexOf(value, startIndex);
    public virtual int IndexOf(object value, int startIndex, int count) => _list.IndexOf(value, startIndex, count);
    public virtual int LastIndexOf(object value) => _list.LastIndexOf(value);
    public virtual int LastIndexOf(object value, int startIndex) => _list.LastIndexOf(value, startIndex);
    public virtual int BinarySearch(object value) => _list.BinarySearch(value);
    public virtual int BinarySearch(object value, IComparer comparer) =>
        _list.BinarySearch(value, Comparer.Typed(comparer));

    public virtual void Reverse() => _list.Reverse();
    public virtual void Reverse(int index, int count) => _list.Reverse(index, count);
    public virtual void Sort() => _list.Sort();
    public virtual void Sort(IComparer comparer) => Sort(0, Count, comparer);
    public virtual void Sort(int index, int count, IComparer comparer) =>
        _list.Sort(index, count, Comparer.Typed(comparer));

    public virtual object Clone() => new ArrayList(_list);
    public virtual void CopyTo(Array array) => CopyTo(array, 0);
    public virtual void CopyTo(Array array, int arrayIndex) => ToArray().CopyTo(array, arrayIndex);
    public virtual object[] ToArray() => _list.ToArray();

    public virtual Array ToArray(Type type) {
      Array array = Array.CreateInstance(type, Count);
      CopyTo(array);
      return array;
    }

    public virtual IEnumerator GetEnumerator() => _list.GetEnumerator();
  }
}
