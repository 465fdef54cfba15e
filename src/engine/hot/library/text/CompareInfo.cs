using System.Collections.Generic;
using System.Text;

namespace System.Globalization {
  [Flags]
  public enum CompareOptions {
    None = 0, IgnoreCase = 1, IgnoreNonSpace = 2, IgnoreSymbols = 4, IgnoreKanaType = 8, IgnoreWidth = 16,
    OrdinalIgnoreCase = 0x10000000, StringSort = 0x20000000, Ordinal = 0x40000000,
  }

  /// All cultures share one order. It can overlook case, accents and symbols; the other options change nothing.
  public class CompareInfo {
    internal static readonly CompareInfo Invariant = new CompareInfo();

    CompareInfo() {}

    public static CompareInfo GetCompareInfo(string name) => Invariant;

    public virtual int Compare(string string1, string string2) => Compare(string1, string2, CompareOptions.None);
    public virtual int Compare(string string1, string string2, CompareOptions options) =>
        string.Compare(Significant(string1, options), Significant(string2, options), ComparisonOf(options));

    public virtual bool IsPrefix(string source, string prefix) => source.StartsWith(prefix);
    public virtual bool IsPrefix(string source, string prefix, CompareOptions options) =>
        Significant(source, options).StartsWith(Significant(prefix, options), ComparisonOf(options));
    public virtual bool IsSuffix(string source, string suffix) => source.EndsWith(suffix);
    public virtual bool IsSuffix(string source, string suffix, CompareOptions options) =>
        Significant(source, options).EndsWith(Significant(suffix, options), ComparisonOf(options));

    public virtual int IndexOf(string source, string value) => source.IndexOf(value);

    public virtual int IndexOf(string source, string value, CompareOptions options) {
      var places = new List<int>();
      int found = Significant(source, options, places).IndexOf(Significant(value, options), ComparisonOf(options));
      return (uint)found < places.Count ? places[found] : found;
    }

    static StringComparison ComparisonOf(CompareOptions options) {
      if (options == CompareOptions.Ordinal) return StringComparison.Ordinal;
      if (options == CompareOptions.OrdinalIgnoreCase) return StringComparison.OrdinalIgnoreCase;
      bool ignoresCase = (options & CompareOptions.IgnoreCase) != 0;
      return ignoresCase ? StringComparison.InvariantCultureIgnoreCase : StringComparison.InvariantCulture;
    }

    /// Without what `options` overlook. If anything can be left out, `places` learns where each character came from.
    static string Significant(string text, CompareOptions options, List<int> places = null) {
      bool dropsAccents = (options & CompareOptions.IgnoreNonSpace) != 0;
      bool dropsSymbols = (options & CompareOptions.IgnoreSymbols) != 0;
      if (text == null || !(dropsAccents || dropsSymbols)) return text;
      var kept = new StringBuilder();
      for (int at = 0; at < text.Length; at++) {
        foreach (char part in text.Substring(at, 1).Normalize(NormalizationForm.FormD)) {
          bool isAccent = char.GetUnicodeCategory(part) == UnicodeCategory.NonSpacingMark;
          if (isAccent ? dropsAccents : dropsSymbols && !char.IsLetterOrDigit(part)) continue;
          kept.Append(part);
          places?.Add(at);
        }
      }
      return kept.ToString();
    }
  }
}
