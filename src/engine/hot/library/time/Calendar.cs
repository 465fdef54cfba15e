namespace System.Globalization {
  public enum CalendarWeekRule { FirstDay, FirstFullWeek, FirstFourDayWeek }

  /// The Gregorian one is the only one.
  public abstract class Calendar {
    internal Calendar() {}

    public int GetYear(DateTime time) => time.Year;
    public int GetMonth(DateTime time) => time.Month;
    public int GetDayOfMonth(DateTime time) => time.Day;
    public int GetDayOfYear(DateTime time) => time.DayOfYear;
    public DayOfWeek GetDayOfWeek(DateTime time) => time.DayOfWeek;
    public bool IsLeapYear(int year) => DateTime.IsLeapYear(year);
    public int GetDaysInYear(int year) => IsLeapYear(year) ? 366 : 365;
    public int GetDaysInMonth(int year, int month) => DateTime.DaysInMonth(year, month);
    public DateTime AddDays(DateTime time, int days) => time.AddDays(days);
    public DateTime AddWeeks(DateTime time, int weeks) => time.AddDays(7.0 * weeks);
    public DateTime AddMonths(DateTime time, int months) => time.AddMonths(months);
    public DateTime AddYears(DateTime time, int years) => time.AddYears(years);

    /// The days before a year's first week belong to the last of the year before; never the other way round.
    public int GetWeekOfYear(DateTime time, CalendarWeekRule rule, DayOfWeek firstDayOfWeek) {
      if ((uint)rule > (uint)CalendarWeekRule.FirstFourDayWeek) throw new ArgumentOutOfRangeException(nameof(rule));
      if ((uint)firstDayOfWeek > (uint)DayOfWeek.Saturday)
        throw new ArgumentOutOfRangeException(nameof(firstDayOfWeek));
      int leastDays = rule == CalendarWeekRule.FirstDay ? 1 : rule == CalendarWeekRule.FirstFullWeek ? 7 : 4;
      int lastDayOfWeek = time.DayOfYear + (firstDayOfWeek - time.DayOfWeek + 6) % 7;
      if (lastDayOfWeek < leastDays) lastDayOfWeek += time.Year == 1 ? 366 : GetDaysInYear(time.Year - 1);
      return (lastDayOfWeek - leastDays) / 7 + 1;
    }
  }

  public class GregorianCalendar : Calendar {}
}
