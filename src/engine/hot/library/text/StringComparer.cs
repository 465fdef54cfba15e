using System.Collections;
using System.Collections.Generic;

namespace System {
  public abstract class StringComparer : IComparer, IEqualityComparer, IComparer<string>, IEqualityComparer<string> {
    public static StringComparer Ordinal { get; } = new By(StringComparison.Ordinal);
    public static StringComparer OrdinalIgnoreCase { get; } = new By(StringComparison.OrdinalIgnoreCase);
    public static StringComparer InvariantCulture { get; } = new By(StringComparison.InvariantCulture);
    public static StringComparer InvariantCultureIgnoreCase { get; } =
        new By(StringComparison.InvariantCultureIgnoreCase);
    public static StringComparer CurrentCulture => InvariantCulture;
    public static StringComparer CurrentCultureIgnoreCase => InvariantCultureIgnoreCase;

    public static StringComparer FromComparison(StringComparison comparisonType) => new By(comparisonType);
    public static StringComparer Create(Globalization.CultureInfo culture, bool ignoreCase) =>
        ignoreCase ? InvariantCultureIgnoreCase : InvariantCulture;

    public abstract int Compare(string x, string y);
    public abstract bool Equals(string x, string y);
    public abstract int GetHashCode(string obj);

    public int Compare(object x, object y) =>
        x is string a && y is string b ? Compare(a, b) : Comparer<object>.Default.Compare(x, y);
    public new bool Equals(object x, object y) => x is string a && y is string b ? Equals(a, b) : object.Equals(x, y);
    public int GetHashCode(object obj) =>
        obj is string text ? GetHashCode(text) : Argument.NotNull(obj, nameof(obj)).GetHashCode();

    sealed class By : StringComparer {
      readonly StringComparison _comparison;

      public By(StringComparison comparison) { _comparison = comparison; }

      public override int Compare(string x, string y) => string.Compare(x, y, _comparison);
      public override bool Equals(string x, string y) => string.Equals(x, y, _comparison);
      public override int GetHashCode(string obj) => Argument.NotNull(obj, nameof(obj)).GetHashCode(_comparison);
    }
  }
}
