using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  /// The equality and the order that a type has by itself. For any one `T` a single line is left of each method.
  static class Natural {
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool Equal<T>(T x, T y) {
      if (typeof(T) == typeof(string)) return (string)(object)x == (string)(object)y;
      if (default(T) == null) {
        if (x == null) return y == null;
        if (y == null) return false;
      } else if (x is Enum) {
        return CompareEnums(x, y) == 0;
      }
      if (x is IEquatable<T>) return ((IEquatable<T>)x).Equals(y);
      return x.Equals(y);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Hash<T>(T x) => x == null ? 0 : x.GetHashCode();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Compare<T>(T x, T y) {
      if (default(T) == null) {
        if (x == null) return y == null ? 0 : -1;
        if (y == null) return 1;
      } else if (x is Enum) {
        return CompareEnums(x, y);
      }
      if (x is IComparable<T>) return ((IComparable<T>)x).CompareTo(y);
      return CompareObjects(x, y);
    }

    // A collection keeps null for the natural comparer, and so never calls it through its interface.
    public static IComparer<T> OrNull<T>(IComparer<T> comparer) => comparer is Order<T> ? null : comparer;
    public static IEqualityComparer<T> OrNull<T>(IEqualityComparer<T> comparer) =>
        comparer is Equality<T> ? null : comparer;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static int Compare<T>(T x, T y, IComparer<T> comparer) =>
        comparer == null ? Compare(x, y) : comparer.Compare(x, y);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static bool Equal<T>(T x, T y, IEqualityComparer<T> comparer) =>
        comparer == null ? Equal(x, y) : comparer.Equals(x, y);

    [MethodImpl(MethodImplOptions.NoInlining)]
    static int CompareObjects(object x, object y) {
      if (x == y) return 0;
      if (x is IComparable) return ((IComparable)x).CompareTo(y);
      if (y is IComparable) return -((IComparable)y).CompareTo(x);
      throw new ArgumentException("At least one object must implement IComparable.");
    }

    static int CompareEnums<T>(T x, T y) => CompareIntegers(ref x, ref y);
    static extern int CompareIntegers<T>(ref T x, ref T y);

    public sealed class Equality<T> : EqualityComparer<T> {
      public override bool Equals(T x, T y) => Equal(x, y);
      public override int GetHashCode(T obj) => Hash(obj);
    }

    public sealed class Order<T> : Comparer<T> {
      public override int Compare(T x, T y) => Natural.Compare(x, y);
    }
  }

  public abstract class EqualityComparer<T> : IEqualityComparer<T>, IEqualityComparer {
    public static EqualityComparer<T> Default { get; } = new Natural.Equality<T>();

    public abstract bool Equals(T x, T y);
    public abstract int GetHashCode(T obj);

    bool IEqualityComparer.Equals(object x, object y) =>
        x == y || (x != null && y != null && Equals(Untyped.As<T>(x), Untyped.As<T>(y)));
    int IEqualityComparer.GetHashCode(object obj) => obj == null ? 0 : GetHashCode(Untyped.As<T>(obj));
  }

  public abstract class Comparer<T> : IComparer<T>, IComparer {
    public static Comparer<T> Default { get; } = new Natural.Order<T>();
    public static Comparer<T> Create(Comparison<T> comparison) => new Given(Argument.NotNull(comparison, "comparison"));

    public abstract int Compare(T x, T y);

    int IComparer.Compare(object x, object y) =>
        x == null || y == null ? Natural.Compare(x, y) : Compare(Untyped.As<T>(x), Untyped.As<T>(y));

    sealed class Given : Comparer<T> {
      readonly Comparison<T> _comparison;

      public Given(Comparison<T> comparison) { _comparison = comparison; }

      public override int Compare(T x, T y) => _comparison(x, y);
    }
  }
}

namespace System.Collections {
  public sealed class Comparer : IComparer {
    public static readonly Comparer Default = new Comparer(null);
    public static readonly Comparer DefaultInvariant = Default;

    public Comparer(Globalization.CultureInfo culture) {}

    public int Compare(object a, object b) => Natural.Compare(a, b);

    internal static IComparer<object> Typed(IComparer comparer) =>
        comparer == null ? null : Comparer<object>.Create(comparer.Compare);
  }

  public class CaseInsensitiveComparer : IComparer {
    public static CaseInsensitiveComparer Default { get; } = new CaseInsensitiveComparer();
    public static CaseInsensitiveComparer DefaultInvariant => Default;

    public int Compare(object a, object b) => StringComparer.InvariantCultureIgnoreCase.Compare(a, b);
  }

  /// Arrays and tuples by what they hold, however deep.
  public static class StructuralComparisons {
    public static IComparer StructuralComparer { get; } = new Deep();
    public static IEqualityComparer StructuralEqualityComparer { get; } = new Deep();

    sealed class Deep : IComparer, IEqualityComparer {
      public int Compare(object x, object y) =>
          (x as IStructuralComparable)?.CompareTo(y, this) ?? Natural.Compare(x, y);
      public new bool Equals(object x, object y) => (x as IStructuralEquatable)?.Equals(y, this) ?? Natural.Equal(x, y);
      public int GetHashCode(object obj) => (obj as IStructuralEquatable)?.GetHashCode(this) ?? Natural.Hash(obj);
    }
  }
}
