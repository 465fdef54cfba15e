using System.Globalization;
using System.Text;

namespace System {
  public struct DateTimeOffset : IComparable, IComparable<DateTimeOffset>, IEquatable<DateTimeOffset>, IFormattable {
    public static readonly DateTimeOffset MinValue = new DateTimeOffset(0, default(TimeSpan));
    public static readonly DateTimeOffset MaxValue = new DateTimeOffset(DateTime.MostTicks, default(TimeSpan));
    public static readonly DateTimeOffset UnixEpoch = FromUnixTimeSeconds(0);

    public DateTimeOffset(long ticks, TimeSpan offset) {
      if (offset.Ticks % TimeSpan.TicksPerMinute != 0)
        throw new ArgumentException("Offset must be specified in whole minutes.", nameof(offset));
      if (offset.Duration().TotalHours > 14)
        throw new ArgumentOutOfRangeException(nameof(offset), "Offset must be within plus or minus 14 hours.");
      UtcTicks = (new DateTime(ticks) - offset).Ticks;
      Offset = offset;
    }

    public DateTimeOffset(DateTime dateTime, TimeSpan offset) : this(dateTime.Ticks, offset) {
      if (dateTime.Kind != DateTimeKind.Unspecified && offset != OffsetOf(dateTime))
        throw new ArgumentException("The offset does not match the kind of the time.", nameof(offset));
    }

    public DateTimeOffset(DateTime dateTime) : this(dateTime.Ticks, OffsetOf(dateTime)) {}
    public DateTimeOffset(int year, int month, int day, int hour, int minute, int second, TimeSpan offset)
        : this(year, month, day, hour, minute, second, 0, offset) {}
    public DateTimeOffset(int year, int month, int day, int hour, int minute, int second, int millisecond,
                          TimeSpan offset)
        : this(new DateTime(year, month, day, hour, minute, second, millisecond), offset) {}

    /// Before there were time zones, local times had seconds in their offsets.
    static TimeSpan OffsetOf(DateTime time) => new TimeSpan(0, (int)time.Offset().TotalMinutes, 0);

    public static implicit operator DateTimeOffset(DateTime dateTime) => new DateTimeOffset(dateTime);
    public static DateTimeOffset UtcNow => DateTime.UtcNow;
    public static DateTimeOffset Now => UtcNow.ToLocalTime();

    public long UtcTicks { get; }
    public TimeSpan Offset { get; }
    public DateTime DateTime => new DateTime(UtcTicks + Offset.Ticks);
    public DateTime UtcDateTime => new DateTime(UtcTicks, DateTimeKind.Utc);
    public DateTime LocalDateTime => UtcDateTime.ToLocalTime();
    public long Ticks => DateTime.Ticks;
    public DateTime Date => DateTime.Date;
    public TimeSpan TimeOfDay => DateTime.TimeOfDay;
    public DayOfWeek DayOfWeek => DateTime.DayOfWeek;
    public int Year => DateTime.Year;
    public int Month => DateTime.Month;
    public int Day => DateTime.Day;
    public int DayOfYear => DateTime.DayOfYear;
    public int Hour => DateTime.Hour;
    public int Minute => DateTime.Minute;
    public int Second => DateTime.Second;
    public int Millisecond => DateTime.Millisecond;

    public DateTimeOffset ToOffset(TimeSpan offset) => new DateTimeOffset(UtcTicks + offset.Ticks, offset);
    public DateTimeOffset ToUniversalTime() => UtcDateTime;
    public DateTimeOffset ToLocalTime() =>
        ToOffset(new TimeSpan(0, (int)(LocalDateTime - UtcDateTime).TotalMinutes, 0));

    public long ToUnixTimeSeconds() => SinceEpoch(TimeSpan.TicksPerSecond);
    public long ToUnixTimeMilliseconds() => SinceEpoch(TimeSpan.TicksPerMillisecond);
    long SinceEpoch(long unit) => UtcTicks / unit - DateTime.EpochTicks / unit;
    public static DateTimeOffset FromUnixTimeSeconds(long seconds) => DateTime.UnixEpoch.AddSeconds(seconds);
    public static DateTimeOffset FromUnixTimeMilliseconds(long milliseconds) =>
        DateTime.UnixEpoch.AddMilliseconds(milliseconds);

    public DateTimeOffset Add(TimeSpan value) => new DateTimeOffset(DateTime.Add(value), Offset);
    public DateTimeOffset Subtract(TimeSpan value) => new DateTimeOffset(DateTime.Subtract(value), Offset);
    public DateTimeOffset AddTicks(long value) => new DateTimeOffset(DateTime.AddTicks(value), Offset);
    public DateTimeOffset AddYears(int value) => new DateTimeOffset(DateTime.AddYears(value), Offset);
    public DateTimeOffset AddMonths(int value) => new DateTimeOffset(DateTime.AddMonths(value), Offset);
    public DateTimeOffset AddDays(double value) => new DateTimeOffset(DateTime.AddDays(value), Offset);
    public DateTimeOffset AddHours(double value) => new DateTimeOffset(DateTime.AddHours(value), Offset);
    public DateTimeOffset AddMinutes(double value) => new DateTimeOffset(DateTime.AddMinutes(value), Offset);
    public DateTimeOffset AddSeconds(double value) => new DateTimeOffset(DateTime.AddSeconds(value), Offset);
    public DateTimeOffset AddMilliseconds(double value) => new DateTimeOffset(DateTime.AddMilliseconds(value), Offset);
    public TimeSpan Subtract(DateTimeOffset value) => new TimeSpan(UtcTicks - value.UtcTicks);

    public bool EqualsExact(DateTimeOffset other) => this == other && Offset == other.Offset;
    public static int Compare(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks.CompareTo(t2.UtcTicks);
    public int CompareTo(DateTimeOffset value) => Compare(this, value);
    public int CompareTo(object value) =>
        value == null ? 1
        : value is DateTimeOffset ? Compare(this, (DateTimeOffset)value)
        : throw new ArgumentException("Object must be of type DateTimeOffset.");

    public static bool Equals(DateTimeOffset t1, DateTimeOffset t2) => t1 == t2;
    public bool Equals(DateTimeOffset value) => this == value;
    public override bool Equals(object value) => value is DateTimeOffset && this == (DateTimeOffset)value;
    public override int GetHashCode() => UtcTicks.GetHashCode();

    public static DateTimeOffset operator +(DateTimeOffset d, TimeSpan t) => d.Add(t);
    public static DateTimeOffset operator -(DateTimeOffset d, TimeSpan t) => d.Subtract(t);
    public static TimeSpan operator -(DateTimeOffset d1, DateTimeOffset d2) => d1.Subtract(d2);
    public static bool operator ==(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks == t2.UtcTicks;
    public static bool operator !=(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks != t2.UtcTicks;
    public static bool operator <(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks < t2.UtcTicks;
    public static bool operator <=(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks <= t2.UtcTicks;
    public static bool operator >(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks > t2.UtcTicks;
    public static bool operator >=(DateTimeOffset t1, DateTimeOffset t2) => t1.UtcTicks >= t2.UtcTicks;

    public override string ToString() => ToString(null, null);
    public string ToString(string format) => ToString(format, null);
    public string ToString(IFormatProvider formatProvider) => ToString(null, formatProvider);
    public string ToString(string format, IFormatProvider formatProvider) {
      DateTimeFormatInfo customs = DateTimeFormatInfo.Of(formatProvider);
      if (customs == null) return Plain(format);
      return Plain(string.IsNullOrEmpty(format) ? customs.Spell(DateTime, "G") + " zzz"
                                                : customs.Spell(DateTime, format));
    }

    string Plain(string format) {
      CultureInfo invariant = CultureInfo.InvariantCulture;
      if (format == "r" || format == "R" || format == "u") return UtcDateTime.ToString(format, invariant);
      if (format == "o" || format == "O") format = "yyyy-MM-ddTHH:mm:ss.fffffffK";
      if (string.IsNullOrEmpty(format)) format = "MM/dd/yyyy HH:mm:ss K";
      return DateTime.ToString(format.Length == 1 ? format : WithOffset(format), invariant);
    }

    /// The pattern with this offset in place of the letters that stand for one.
    string WithOffset(string pattern) {
      var filled = new StringBuilder();
      char quote = '\0';
      for (int i = 0; i < pattern.Length; i++) {
        char c = pattern[i];
        if (quote == '\0' && (c == 'z' || c == 'K')) {
          int count = c == 'K' ? 3 : 1;
          for (; i + 1 < pattern.Length && pattern[i + 1] == c; i++) count++;
          filled.Append(Offset.Ticks < 0 ? '-' : '+');
          filled.Append(Offset.ToString(count == 1 ? "%h" : count == 2 ? "hh" : "hh':'mm"));
          continue;
        }
        filled.Append(c);
        if (c == '\\' && i + 1 < pattern.Length) filled.Append(pattern[++i]);
        else if (c == quote) quote = '\0';
        else if (quote == '\0' && (c == '"' || c == '\'')) quote = c;
      }
      return filled.ToString();
    }

    public static DateTimeOffset Parse(string s) => Parse(s, null);
    public static DateTimeOffset Parse(string s, IFormatProvider provider) => Parse(s, provider, DateTimeStyles.None);
    public static DateTimeOffset Parse(string s, IFormatProvider provider, DateTimeStyles styles) =>
        TryParse(Argument.NotNull(s, nameof(s)), provider, styles, out var result)
            ? result
            : throw DateTime.Unrecognized();
    public static bool TryParse(string s, out DateTimeOffset result) =>
        TryParse(s, null, DateTimeStyles.None, out result);

    public static DateTimeOffset ParseExact(string s, string format, IFormatProvider provider) =>
        ParseExact(s, format, provider, DateTimeStyles.None);
    public static DateTimeOffset ParseExact(string s, string format, IFormatProvider provider, DateTimeStyles style) =>
        ParseExact(s, new[] { Argument.NotNull(format, nameof(format)) }, provider, style);
    public static DateTimeOffset ParseExact(string s, string[] formats, IFormatProvider provider,
                                            DateTimeStyles style) =>
        TryParseExact(Argument.NotNull(s, nameof(s)), formats, provider, style, out var result)
            ? result
            : throw DateTime.Unrecognized();
    public static bool TryParseExact(string s, string format, IFormatProvider provider, DateTimeStyles style,
                                     out DateTimeOffset result) =>
        TryParseExact(s, new[] { format }, provider, style, out result);

    public static bool TryParse(string s, IFormatProvider provider, DateTimeStyles styles, out DateTimeOffset result) =>
        DateTime.TryParse(s, provider, DateTimeStyles.RoundtripKind, out DateTime time) &
        TryPlace(time, s, styles, out result);

    public static bool TryParseExact(string s, string[] formats, IFormatProvider provider, DateTimeStyles style,
                                     out DateTimeOffset result) =>
        DateTime.TryParseExact(s, formats, provider,
                               style & DateTimeStyles.AllowWhiteSpaces | DateTimeStyles.RoundtripKind, out DateTime time) &
        TryPlace(time, s, style, out result);

    /// A local `time` was written with an offset, which is read again from the end of the text.
    static bool TryPlace(DateTime time, string text, DateTimeStyles styles, out DateTimeOffset result) {
      try {
        bool isUniversal = time.Kind == DateTimeKind.Unspecified && (styles & DateTimeStyles.AssumeUniversal) != 0;
        result = time.Ticks == 0 || isUniversal ? DateTime.SpecifyKind(time, DateTimeKind.Utc) : time;
        if ((styles & DateTimeStyles.AdjustToUniversal) != 0) result = result.ToUniversalTime();
        else if (time.Kind == DateTimeKind.Local) result = result.ToOffset(WrittenOffset(text));
        return true;
      } catch (ArgumentException) {
        result = default(DateTimeOffset);
        return false;
      }
    }

    static TimeSpan WrittenOffset(string text) {
      int sign = text.LastIndexOfAny(new[] { '+', '-' });
      int.TryParse(text.Substring(sign + 1).Replace(":", ""), out int digits);
      if (text.TrimEnd().Length - sign <= 3) digits *= 100;
      var offset = new TimeSpan(digits / 100, digits % 100, 0);
      return sign >= 0 && text[sign] == '-' ? -offset : offset;
    }
  }
}
