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

    public virtual string Name => "";

    public virtual int Compare(string string1, string string2) => Compare(string1, string2, CompareOptions.None);
    public virtual int Compare(string string1, string string2, CompareOptions options) =>
        string.Compare(Significant(string1, options), Significant(string2, options), ComparisonOf(options));

    /// Parts of two texts, each to its end where there is no length, or where that goes beyond it.
    public virtual int Compare(string string1, int offset1, string string2, int offset2) =>
        Compare(string1, offset1, string2, offset2, CompareOptions.None);
    public virtual int Compare(string string1, int offset1, string string2, int offset2, CompareOptions options) =>
        Compare(string1, offset1, int.MaxValue, string2, offset2, int.MaxValue, options);
    public virtual int Compare(string string1, int offset1, int length1, string string2, int offset2, int length2) =>
        Compare(string1, offset1, length1, string2, offset2, length2, CompareOptions.None);
    public virtual int Compare(string string1, int offset1, int length1, string string2, int offset2, int length2,
                               CompareOptions options) =>
        Compare(Part(string1, offset1, length1), Part(string2, offset2, length2), options);

    public virtual bool IsPrefix(string source, string prefix) => source.StartsWith(prefix);
    public virtual bool IsPrefix(string source, string prefix, CompareOptions options) =>
        Significant(source, options).StartsWith(Significant(prefix, options), ComparisonOf(options));
    public virtual bool IsSuffix(string source, string suffix) => source.EndsWith(suffix);
    public virtual bool IsSuffix(string source, string suffix, CompareOptions options) =>
        Significant(source, options).EndsWith(Significant(suffix, options), ComparisonOf(options));

    public virtual int IndexOf(string source, string value) => source.IndexOf(value);
    public virtual int IndexOf(string source, char value) => source.IndexOf(value);
    public virtual int IndexOf(string source, char value, CompareOptions options) =>
        IndexOf(source, value.ToString(), options);

    public virtual int IndexOf(string source, string value, CompareOptions options) {
      var places = new List<int>();
      int found = Significant(source, options, places).IndexOf(Significant(value, options), ComparisonOf(options));
      return (uint)found < places.Count ? places[found] : found;
    }

    public virtual int IndexOf(string source, string value, int startIndex, CompareOptions options) =>
        IndexOf(source, value, startIndex, source.Length - startIndex, options);

    public virtual int IndexOf(string source, string value, int startIndex, int count, CompareOptions options) {
      int found = IndexOf(source.Substring(startIndex, count), value, options);
      return found < 0 ? found : startIndex + found;
    }

    public virtual int LastIndexOf(string source, string value) => source.LastIndexOf(value);

    public virtual int LastIndexOf(string source, string value, CompareOptions options) {
      var places = new List<int>();
      int found = Significant(source, options, places).LastIndexOf(Significant(value, options), ComparisonOf(options));
      return (uint)found < places.Count ? places[found] : found;
    }

    static string Part(string text, int offset, int length) =>
        text == null && offset == 0 ? null : text.Substring(offset, Math.Min(length, text.Length - offset));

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
