namespace System {
  public enum DateTimeKind { Unspecified, Utc, Local }
  public enum DayOfWeek { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday }

  public partial struct DateTime : IComparable, IComparable<DateTime>, IEquatable<DateTime> {
    internal const long MostTicks = 3652059 * TimeSpan.TicksPerDay - 1;
    internal const long EpochTicks = 719162 * TimeSpan.TicksPerDay;
    const long FileEpoch = 584388 * TimeSpan.TicksPerDay;
    const string Beyond = "The added or subtracted value results in an un-representable DateTime.";

    public static readonly DateTime MinValue = new DateTime(0);
    public static readonly DateTime MaxValue = new DateTime(MostTicks);
    public static readonly DateTime UnixEpoch = new DateTime(EpochTicks, DateTimeKind.Utc);

    // As the host has them.
    readonly long _ticks;
    readonly byte _kind;

    public DateTime(long ticks) : this(ticks, DateTimeKind.Unspecified) {}

    public DateTime(long ticks, DateTimeKind kind) {
      if (ticks < 0 || ticks > MostTicks)
        throw new ArgumentOutOfRangeException(
            nameof(ticks), "Ticks must be between DateTime.MinValue.Ticks and DateTime.MaxValue.Ticks.");
      if ((uint)kind > (uint)DateTimeKind.Local)
        throw new ArgumentException("Invalid DateTimeKind value.", nameof(kind));
      _ticks = ticks;
      _kind = (byte)kind;
    }

    public DateTime(int year, int month, int day) : this(Midnight(year, month, day)) {}
    public DateTime(int year, int month, int day, int hour, int minute, int second)
        : this(year, month, day, hour, minute, second, 0, DateTimeKind.Unspecified) {}
    public DateTime(int year, int month, int day, int hour, int minute, int second, DateTimeKind kind)
        : this(year, month, day, hour, minute, second, 0, kind) {}
    public DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond)
        : this(year, month, day, hour, minute, second, millisecond, DateTimeKind.Unspecified) {}

    public DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond, DateTimeKind kind)
        : this(Midnight(year, month, day) + new TimeSpan(0, hour, minute, second, millisecond).Ticks, kind) {
      if ((uint)hour > 23 || (uint)minute > 59 || (uint)second > 59 || (uint)millisecond > 999)
        throw new ArgumentOutOfRangeException(
            null, "Hour, Minute, and Second parameters describe an un-representable DateTime.");
    }

    static extern long Midnight(int year, int month, int day);
    static extern int Calendar(long ticks);  // as the digits yyyyMMdd

    public static extern DateTime UtcNow { get; }
    public static DateTime Now => UtcNow.ToLocalTime();
    public static DateTime Today => Now.Date;
    public extern DateTime ToLocalTime();
    public extern DateTime ToUniversalTime();
    internal extern TimeSpan Offset();  // what its clock is ahead of universal time

    public long Ticks => _ticks;
    public DateTimeKind Kind => (DateTimeKind)_kind;
    public DateTime Date => new DateTime(_ticks - _ticks % TimeSpan.TicksPerDay, Kind);
    public TimeSpan TimeOfDay => new TimeSpan(_ticks % TimeSpan.TicksPerDay);
    public int Year => Calendar(_ticks) / 10000;
    public int Month => Calendar(_ticks) / 100 % 100;
    public int Day => Calendar(_ticks) % 100;
    public int DayOfYear => (int)((_ticks - Midnight(Year, 1, 1)) / TimeSpan.TicksPerDay) + 1;
    public DayOfWeek DayOfWeek => (DayOfWeek)((_ticks / TimeSpan.TicksPerDay + 1) % 7);
    public int Hour => TimeOfDay.Hours;
    public int Minute => TimeOfDay.Minutes;
    public int Second => TimeOfDay.Seconds;
    public int Millisecond => TimeOfDay.Milliseconds;

    public bool IsDaylightSavingTime() => Kind != DateTimeKind.Utc && TimeZoneInfo.Local.IsDaylightSavingTime(this);

    public static DateTime SpecifyKind(DateTime value, DateTimeKind kind) => new DateTime(value._ticks, kind);

    public static bool IsLeapYear(int year) =>
        year < 1 || year > 9999
            ? throw new ArgumentOutOfRangeException(nameof(year), "Year must be between 1 and 9999.")
            : year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);

    public static int DaysInMonth(int year, int month) {
      if (month < 1 || month > 12)
        throw new ArgumentOutOfRangeException(nameof(month), "Month must be between one and twelve.");
      return month == 2 ? IsLeapYear(year) ? 29 : 28 : 30 + (month + month / 8) % 2;
    }

    /// The kind lies in the two highest bits.
    public long ToBinary() => _ticks | (long)_kind << 62;
    public static DateTime FromBinary(long dateData) =>
        new DateTime(dateData & ~(3L << 62), (DateTimeKind)((ulong)dateData >> 62));

    /// Counted from the year 1601.
    public long ToFileTimeUtc() {
      long ticks = (Kind == DateTimeKind.Local ? ToUniversalTime() : this)._ticks - FileEpoch;
      return ticks >= 0 ? ticks : throw new ArgumentOutOfRangeException(null, "Not a valid Win32 FileTime.");
    }

    public long ToFileTime() => ToUniversalTime().ToFileTimeUtc();
    public static DateTime FromFileTimeUtc(long fileTime) =>
        fileTime >= 0 && fileTime <= MostTicks - FileEpoch
            ? new DateTime(fileTime + FileEpoch, DateTimeKind.Utc)
            : throw new ArgumentOutOfRangeException(nameof(fileTime), "Not a valid Win32 FileTime.");
    public static DateTime FromFileTime(long fileTime) => FromFileTimeUtc(fileTime).ToLocalTime();

    public DateTime AddTicks(long value) =>
        value > MostTicks - _ticks || value < -_ticks ? throw new ArgumentOutOfRangeException(nameof(value), Beyond)
                                                      : new DateTime(_ticks + value, Kind);

    public DateTime Add(TimeSpan value) => AddTicks(value.Ticks);
    public DateTime Subtract(TimeSpan value) => AddTicks(-value.Ticks);
    public TimeSpan Subtract(DateTime value) => new TimeSpan(_ticks - value._ticks);
    public DateTime AddDays(double value) => AddMilliseconds(value * 86400000);
    public DateTime AddHours(double value) => AddMilliseconds(value * 3600000);
    public DateTime AddMinutes(double value) => AddMilliseconds(value * 60000);
    public DateTime AddSeconds(double value) => AddMilliseconds(value * 1000);

    public DateTime AddMilliseconds(double value) =>
        Math.Abs(value) <= MostTicks / TimeSpan.TicksPerMillisecond ? Add(TimeSpan.FromMilliseconds(value))
                                                                    : AddTicks(long.MaxValue);

    public DateTime AddYears(int value) => AddMonths(Math.Max(-10000, Math.Min(value, 10000)) * 12);

    /// A day that the month doesn't have becomes its last.
    public DateTime AddMonths(int months) {
      long count = Year * 12L + Month - 1 + months;
      if (count < 12 || count >= 10000 * 12) throw new ArgumentOutOfRangeException(nameof(months), Beyond);
      int year = (int)count / 12, month = (int)count % 12 + 1;
      return new DateTime(Midnight(year, month, Math.Min(Day, DaysInMonth(year, month))) + TimeOfDay.Ticks, Kind);
    }

    public static int Compare(DateTime t1, DateTime t2) => t1._ticks.CompareTo(t2._ticks);
    public int CompareTo(DateTime value) => Compare(this, value);
    public int CompareTo(object value) =>
        value == null ? 1
        : value is DateTime ? Compare(this, (DateTime)value)
        : throw new ArgumentException("Object must be of type DateTime.");

    public static bool Equals(DateTime t1, DateTime t2) => t1 == t2;
    public bool Equals(DateTime value) => this == value;
    public override bool Equals(object value) => value is DateTime && this == (DateTime)value;
    public override int GetHashCode() => _ticks.GetHashCode();

    public static DateTime operator +(DateTime d, TimeSpan t) => d.Add(t);
    public static DateTime operator -(DateTime d, TimeSpan t) => d.Subtract(t);
    public static TimeSpan operator -(DateTime d1, DateTime d2) => d1.Subtract(d2);
    public static bool operator ==(DateTime t1, DateTime t2) => t1._ticks == t2._ticks;
    public static bool operator !=(DateTime t1, DateTime t2) => t1._ticks != t2._ticks;
    public static bool operator <(DateTime t1, DateTime t2) => t1._ticks < t2._ticks;
    public static bool operator <=(DateTime t1, DateTime t2) => t1._ticks <= t2._ticks;
    public static bool operator >(DateTime t1, DateTime t2) => t1._ticks > t2._ticks;
    public static bool operator >=(DateTime t1, DateTime t2) => t1._ticks >= t2._ticks;
  }
}
