using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace System.Runtime.CompilerServices {
  public interface ITuple {
    int Length { get; }
    object this[int index] { get; }
  }

  public sealed class TupleElementNamesAttribute : Attribute {
    public TupleElementNamesAttribute(string[] transformNames) { TransformNames = transformNames; }

    public IList<string> TransformNames { get; }
  }
}

namespace System {
  interface IAnyTuple : ITuple, IComparable, IStructuralComparable, IStructuralEquatable {}

  /// What tuples of all lengths share. The items of the eighth, `Rest`, count as the tuple's own.
  static class Tuples {
    public static int And<T>(this int hash, T item) => hash * -1521134295 + Natural.Hash(item);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Then<T>(this int order, T x, T y) => order != 0 ? order : Natural.Compare(x, y);

    public static int LengthOf(object rest) => (rest as ITuple)?.Length ?? 1;
    public static object ItemOf(object rest, int index) => (rest as ITuple ?? ValueTuple.Create(rest))[index];

    public static IStructuralEquatable ItemsOf(ITuple tuple) {
      var items = new object[tuple.Length];
      for (int i = 0; i < items.Length; i++) items[i] = tuple[i];
      return items;
    }

    public static bool Equal(ITuple tuple, object other, IEqualityComparer comparer) =>
        other?.GetType() == tuple.GetType() && ItemsOf(tuple).Equals(ItemsOf((ITuple)other), comparer);

    public static int Compare(ITuple tuple, object other, IComparer comparer) {
      if (other == null) return 1;
      if (other.GetType() != tuple.GetType()) {
        throw new ArgumentException("Argument must be of type " + tuple.GetType() + ".", "other");
      }
      return ((IStructuralComparable)ItemsOf(tuple)).CompareTo(ItemsOf((ITuple)other), comparer ?? Comparer.Default);
    }

    public static string ToText(ITuple tuple) {
      string text = "(" + tuple[0];
      for (int i = 1; i < tuple.Length; i++) text = text + ", " + tuple[i];
      return text + ")";
    }
  }
}
