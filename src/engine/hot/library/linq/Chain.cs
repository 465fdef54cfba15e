using System.Collections;
using System.Collections.Generic;

namespace System.Linq {
  /// Two sequences in a row. Chains of chains, as a loop of `Append` makes them, are walked without recursion.
  sealed class Chain<T> : IEnumerable<T> {
    readonly IEnumerable<T> _first, _second;

    public Chain(IEnumerable<T> first, IEnumerable<T> second) {
      _first = first;
      _second = second;
    }

    public IEnumerator<T> GetEnumerator() {
      var due = new Stack<IEnumerable<T>>();
      due.Push(this);
      while (due.Count > 0) {
        IEnumerable<T> part = due.Pop();
        for (; part is Chain<T>; part = ((Chain<T>)part)._first) due.Push(((Chain<T>)part)._second);
        foreach (T item in part) yield return item;
      }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
  }
}
