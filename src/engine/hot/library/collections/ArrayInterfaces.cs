using System.Collections;
using System.Collections.Generic;

namespace System {
  /// What a `T[]` does for the generic interfaces that it has: the interpreter calls the method of the same name.
  static class ArrayInterfaces<T> {
    public static IEnumerator<T> GetEnumerator(T[] array) => new Enumerator(array, 0, array.Length);
    public static int get_Count(T[] array) => array.Length;
    public static bool get_IsReadOnly(T[] array) => true;
    public static T get_Item(T[] array, int index) =>
        (uint)index < (uint)array.Length ? array[index] : throw Misuse.Index();

    public static void set_Item(T[] array, int index, T value) {
      Demand.Index(index, array.Length);
      array[index] = value;
    }

    public static int IndexOf(T[] array, T item) => Array.IndexOf(array, item);
    public static bool Contains(T[] array, T item) => Array.IndexOf(array, item) >= 0;
    public static void CopyTo(T[] array, T[] target, int index) => array.CopyTo(target, index);
    public static void Add(T[] array, T item) => throw Misuse.FixedSize();
    public static void Insert(T[] array, int index, T item) => throw Misuse.FixedSize();
    public static bool Remove(T[] array, T item) => throw Misuse.FixedSize();
    public static void RemoveAt(T[] array, int index) => throw Misuse.FixedSize();
    public static void Clear(T[] array) => throw Misuse.ReadOnly();

    public sealed class Enumerator : IEnumerator<T> {
      readonly T[] _array;
      readonly int _start, _end;
      int _next;
      T _current;

      public Enumerator(T[] array, int start, int end) {
        _array = array;
        _next = _start = start;
        _end = end;
      }

      public T Current => _current;
      object IEnumerator.Current => _current;

      public bool MoveNext() {
        int next = _next;
        if (next >= _end) return false;
        _current = _array[next];
        _next = next + 1;
        return true;
      }

      public void Reset() => _next = _start;
      public void Dispose() {}
    }
  }
}
