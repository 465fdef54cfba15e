namespace System.Globalization {
  public enum CalendarWeekRule { FirstDay, FirstFullWeek, FirstFourDayWeek }

  /// All follows from where the years of a calendar begin and how long their months are. Dates are written and read by
  /// the Gregorian one only.
  public abstract class Calendar : ICloneable {
    public const int CurrentEra = 0;

    internal Calendar() {}

    /// The count of days from the first of January of the year 1.
    internal abstract int FirstDayOf(int year);
    public abstract int GetDaysInMonth(int year, int month);
    public virtual int GetMonthsInYear(int year) => 12;
    public abstract bool IsLeapYear(int year);

    internal virtual void Split(DateTime time, out int year, out int month, out int day) {
      var left = (int)(time.Ticks / TimeSpan.TicksPerDay);
      int first = FirstDayOf(1);
      if (left < first) throw new ArgumentOutOfRangeException(nameof(time));
      // A guess by the length of thirty years is one off at most.
      year = (int)((left - first) * 30L / (FirstDayOf(31) - first)) + 1;
      while (year > 1 && FirstDayOf(year) > left) year--;
      while (FirstDayOf(year + 1) <= left) year++;
      left -= FirstDayOf(year);
      for (month = 1; left >= GetDaysInMonth(year, month); month++) left -= GetDaysInMonth(year, month);
      day = left + 1;
    }

    public int[] Eras => new[] { 1 };
    public int GetEra(DateTime time) => 1;
    public DateTime MinSupportedDateTime => new DateTime(FirstDayOf(1) * TimeSpan.TicksPerDay);
    public DateTime MaxSupportedDateTime => DateTime.MaxValue;

    public int GetYear(DateTime time) {
      Split(time, out int year, out _, out _);
      return year;
    }

    public int GetMonth(DateTime time) {
      Split(time, out _, out int month, out _);
      return month;
    }

    public int GetDayOfMonth(DateTime time) {
      Split(time, out _, out _, out int day);
      return day;
    }

    public int GetDayOfYear(DateTime time) => (int)(time.Ticks / TimeSpan.TicksPerDay) - FirstDayOf(GetYear(time)) + 1;
    public DayOfWeek GetDayOfWeek(DateTime time) => time.DayOfWeek;
    public int GetHour(DateTime time) => time.Hour;
    public int GetMinute(DateTime time) => time.Minute;
    public int GetSecond(DateTime time) => time.Second;
    public double GetMilliseconds(DateTime time) => time.Millisecond;

    public int GetDaysInYear(int year) {
      int days = 0;
      for (int month = GetMonthsInYear(year); month > 0; month--) days += GetDaysInMonth(year, month);
      return days;
    }

    public int GetDaysInMonth(int year, int month, int era) => GetDaysInMonth(year, month);
    public int GetDaysInYear(int year, int era) => GetDaysInYear(year);
    public int GetMonthsInYear(int year, int era) => GetMonthsInYear(year);
    public bool IsLeapYear(int year, int era) => IsLeapYear(year);

    public DateTime ToDateTime(int year, int month, int day, int hour, int minute, int second, int millisecond,
                               int era) =>
        ToDateTime(year, month, day, hour, minute, second, millisecond);

    public DateTime ToDateTime(int year, int month, int day, int hour, int minute, int second, int millisecond) {
      if (year < 1 || month < 1 || month > GetMonthsInYear(year) || day < 1 || day > GetDaysInMonth(year, month))
        throw new ArgumentOutOfRangeException(null, "There is no such day in this calendar.");
      long days = FirstDayOf(year) + day - 1;
      while (--month > 0) days += GetDaysInMonth(year, month);
      return new DateTime(days * TimeSpan.TicksPerDay + new TimeSpan(0, hour, minute, second, millisecond).Ticks);
    }

    public DateTime AddDays(DateTime time, int days) => time.AddDays(days);
    public DateTime AddWeeks(DateTime time, int weeks) => time.AddDays(7.0 * weeks);
    public DateTime AddHours(DateTime time, int hours) => time.AddHours(hours);
    public DateTime AddMinutes(DateTime time, int minutes) => time.AddMinutes(minutes);
    public DateTime AddSeconds(DateTime time, int seconds) => time.AddSeconds(seconds);

    /// The same day of another month, or its last one.
    public DateTime AddMonths(DateTime time, int months) {
      Split(time, out int year, out int month, out int day);
      for (month += months; month < 1; month += GetMonthsInYear(year)) year--;
      for (; month > GetMonthsInYear(year); year++) month -= GetMonthsInYear(year);
      return Moved(time, year, month, day);
    }

    public DateTime AddYears(DateTime time, int years) {
      Split(time, out int year, out int month, out int day);
      return Moved(time, year + years, Math.Min(month, GetMonthsInYear(year + years)), day);
    }

    DateTime Moved(DateTime time, int year, int month, int day) => DateTime.SpecifyKind(
        ToDateTime(year, month, Math.Min(day, GetDaysInMonth(year, month)), 0, 0, 0, 0) + time.TimeOfDay, time.Kind);

    /// The days before a year's first week belong to the last of the year before; never the other way round.
    public int GetWeekOfYear(DateTime time, CalendarWeekRule rule, DayOfWeek firstDayOfWeek) {
      if ((uint)rule > (uint)CalendarWeekRule.FirstFourDayWeek) throw new ArgumentOutOfRangeException(nameof(rule));
      if ((uint)firstDayOfWeek > (uint)DayOfWeek.Saturday)
        throw new ArgumentOutOfRangeException(nameof(firstDayOfWeek));
      int leastDays = rule == CalendarWeekRule.FirstDay ? 1 : rule == CalendarWeekRule.FirstFullWeek ? 7 : 4;
      int lastDayOfWeek = GetDayOfYear(time) + (firstDayOfWeek - time.DayOfWeek + 6) % 7;
      if (lastDayOfWeek < leastDays) lastDayOfWeek += GetYear(time) == 1 ? 366 : GetDaysInYear(GetYear(time) - 1);
      return (lastDayOfWeek - leastDays) / 7 + 1;
    }

    public object Clone() => MemberwiseClone();
  }

  public class GregorianCalendar : Calendar {
    public override int GetDaysInMonth(int year, int month) => DateTime.DaysInMonth(year, month);
    public override bool IsLeapYear(int year) => DateTime.IsLeapYear(year);
    internal override int FirstDayOf(int year) => (int)(new DateTime(year, 1, 1).Ticks / TimeSpan.TicksPerDay);
    internal override void Split(DateTime time, out int year, out int month, out int day) {
      year = time.Year;
      month = time.Month;
      day = time.Day;
    }
  }
}
