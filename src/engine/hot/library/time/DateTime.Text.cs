using System.Globalization;

namespace System {
  public partial struct DateTime : IFormattable {
    /// The host knows the forms that machines write. These are some that people do.
    const string Spoken = "MMMM d, yyyy|MMM d, yyyy|MMMM d yyyy|MMM d yyyy|dddd, MMMM d, yyyy|MMMM yyyy|d-MMM-yyyy|" +
                          "MMMM d, yyyy H:m|MMMM d, yyyy H:m:s|MMMM d, yyyy h:m tt|MMM d, yyyy h:m tt|M-d-yyyy";

    extern string Format(string pattern);
    /// In any common form without a pattern. A time with an offset comes as a local one.
    static extern bool Read(string text, string pattern, out DateTime result);

    public override string ToString() => Format("G");
    public string ToString(IFormatProvider provider) => ToString();
    public string ToString(string format) => format == "U" ? ToUniversalTime().Format("F") : Format(format ?? "G");
    public string ToString(string format, IFormatProvider provider) => ToString(format);
    public string ToShortDateString() => Format("d");
    public string ToLongDateString() => Format("D");
    public string ToShortTimeString() => Format("t");
    public string ToLongTimeString() => Format("T");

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
      if (!Read(s, null, out result))
        return TryParseExact(s, Spoken.Split('|'), provider, styles | DateTimeStyles.AllowWhiteSpaces, out result);
      result = result.Styled(styles);
      return true;
    }

    public static bool TryParseExact(string s, string[] formats, IFormatProvider provider, DateTimeStyles style,
                                     out DateTime result) {
      result = default(DateTime);
      if (s == null || formats == null) return false;
      if ((style & DateTimeStyles.AllowWhiteSpaces) != 0) s = s.Trim();
      foreach (string format in formats) {
        if (!Read(s, format ?? "", out result)) continue;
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

namespace System.Globalization {
  [Flags]
  public enum DateTimeStyles {
    None = 0, AllowLeadingWhite = 1, AllowTrailingWhite = 2, AllowInnerWhite = 4, AllowWhiteSpaces = 7,
    NoCurrentDateDefault = 8, AdjustToUniversal = 16, AssumeLocal = 32, AssumeUniversal = 64, RoundtripKind = 128,
  }

  public sealed class DateTimeFormatInfo : IFormatProvider {
    public static DateTimeFormatInfo InvariantInfo { get; } = new DateTimeFormatInfo();
    public static DateTimeFormatInfo CurrentInfo => InvariantInfo;

    public Calendar Calendar { get; } = new GregorianCalendar();
    public CalendarWeekRule CalendarWeekRule => CalendarWeekRule.FirstDay;
    public DayOfWeek FirstDayOfWeek => DayOfWeek.Sunday;
    public string[] DayNames => Names(7, day => GetDayName((DayOfWeek)day));
    public string[] AbbreviatedDayNames => Names(7, day => GetAbbreviatedDayName((DayOfWeek)day));
    public string[] MonthNames => Names(13, index => GetMonthName(index + 1));
    public string[] AbbreviatedMonthNames => Names(13, index => GetAbbreviatedMonthName(index + 1));

    public string GetDayName(DayOfWeek dayofweek) => Day(dayofweek, "dddd");
    public string GetAbbreviatedDayName(DayOfWeek dayofweek) => Day(dayofweek, "ddd");
    public string GetMonthName(int month) => Month(month, "MMMM");
    public string GetAbbreviatedMonthName(int month) => Month(month, "MMM");
    public object GetFormat(Type formatType) => formatType == typeof(DateTimeFormatInfo) ? this : null;

    static string Day(DayOfWeek day, string pattern) => new DateTime(1, 1, 7 + (int)day).ToString(pattern);
    static string Month(int month, string pattern) => month == 13 ? "" : new DateTime(1, month, 1).ToString(pattern);

    static string[] Names(int count, Func<int, string> name) {
      var names = new string[count];
      for (int i = 0; i < count; i++) names[i] = name(i);
      return names;
    }
  }

  public partial class CultureInfo {
    public virtual DateTimeFormatInfo DateTimeFormat => DateTimeFormatInfo.InvariantInfo;
    public virtual Calendar Calendar => DateTimeFormat.Calendar;
  }
}
