using System.Globalization;

namespace System {
  public partial struct DateTime : IFormattable {
    extern string Format(string pattern);
    /// In any common form without a pattern. A time with an offset comes as a local one.
    static extern bool Read(string text, string pattern, out DateTime result);

    public override string ToString() => ToString(null, null);
    public string ToString(IFormatProvider provider) => ToString(null, provider);
    public string ToString(string format) => ToString(format, null);
    public string ToString(string format, IFormatProvider provider) {
      DateTimeFormatInfo customs = DateTimeFormatInfo.Of(provider);
      if (format == "U") return ToUniversalTime().ToString("F", provider);
      return Format(customs == null ? format ?? "G" : customs.Spell(this, format ?? "G"));
    }
    public string ToShortDateString() => ToString("d");
    public string ToLongDateString() => ToString("D");
    public string ToShortTimeString() => ToString("t");
    public string ToLongTimeString() => ToString("T");

    public static DateTime Parse(string s) => Parse(s, null);
    public static DateTime Parse(string s, IFormatProvider provider) => Parse(s, provider, DateTimeStyles.None);
    public static DateTime Parse(string s, IFormatProvider provider, DateTimeStyles styles) =>
        TryParse(Argument.NotNull(s, nameof(s)), provider, styles, out var result) ? result : throw Unrecognized();
    public static bool TryParse(string s, out DateTime result) => TryParse(s, null, DateTimeStyles.None, out result);

    public static DateTime ParseExact(string s, string format, IFormatProvider provider) =>
        ParseExact(s, format, provider, DateTimeStyles.None);
    public static DateTime ParseExact(string s, string format, IFormatProvider provider, DateTimeStyles style) =>
        ParseExact(s, new[] { Argument.NotNull(format, nameof(format)) }, provider, style);
    public static DateTime ParseExact(string s, string[] formats, IFormatProvider provider, DateTimeStyles style) =>
        TryParseExact(Argument.NotNull(s, nameof(s)), formats, provider, style, out var result)
            ? result
            : throw Unrecognized();
    public static bool TryParseExact(string s, string format, IFormatProvider provider, DateTimeStyles style,
                                     out DateTime result) =>
        TryParseExact(s, new[] { format }, provider, style, out result);

    public static bool TryParse(string s, IFormatProvider provider, DateTimeStyles styles, out DateTime result) {
      DateTimeFormatInfo customs = s == null ? null : DateTimeFormatInfo.Of(provider);
      if (customs != null) {
        if (TryParseExact(s, customs.Patterns, provider, styles, out result)) return true;
        s = customs.Translate(s);
      }
      bool isRead = Read(s, null, out result) || (s != null && Read(SpokenDate.ForHost(s), null, out result));
      if (!isRead) return false;
      result = result.Styled(styles);
      return true;
    }

    public static bool TryParseExact(string s, string[] formats, IFormatProvider provider, DateTimeStyles style,
                                     out DateTime result) {
      result = default(DateTime);
      if (s == null || formats == null) return false;
      if ((style & DateTimeStyles.AllowWhiteSpaces) != 0) s = s.Trim();
      DateTimeFormatInfo customs = DateTimeFormatInfo.Of(provider);
      string translated = customs?.Translate(s, false);
      foreach (string format in formats) {
        string pattern = customs == null ? format ?? "" : customs.ForReading(format ?? "");
        // Some words of a pattern are those of a day elsewhere, so the text is first taken as it stands.
        if (!Read(s, pattern, out result) && (customs == null || !Read(translated, pattern, out result))) continue;
        bool isUniversal = result.Kind == DateTimeKind.Local && s.EndsWith("Z");
        result = (isUniversal ? result.ToUniversalTime() : result).Styled(style);
        return true;
      }
      return false;
    }

    DateTime Styled(DateTimeStyles styles) {
      DateTime time = this;
      if (Kind == DateTimeKind.Unspecified) {
        if ((styles & (DateTimeStyles.AssumeLocal | DateTimeStyles.AssumeUniversal)) == 0) return this;
        time = SpecifyKind(this, (styles & DateTimeStyles.AssumeLocal) != 0 ? DateTimeKind.Local : DateTimeKind.Utc);
      }
      if ((styles & DateTimeStyles.AdjustToUniversal) != 0) return time.ToUniversalTime();
      return (styles & DateTimeStyles.RoundtripKind) != 0 ? time : time.ToLocalTime();
    }

    internal static Exception Unrecognized() => new FormatException("String was not recognized as a valid DateTime.");
  }
}
