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
        for (var chain = part as Chain<T>; chain != null; chain = part as Chain<T>) {
          due.Push(chain._second);
          part = chain._first;
        }
        foreach (T item in part) yield return item;
      }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
  }
}
