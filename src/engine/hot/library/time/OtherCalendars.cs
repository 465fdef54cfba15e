namespace System.Globalization {
  /// A year of twelve or thirteen moons, which never begins on a Sunday, a Wednesday or a Friday.
  public class HebrewCalendar : Calendar {
    public static readonly int HebrewEra = 1;

    public override bool IsLeapYear(int year) => (7 * year + 1) % 19 < 7;
    public override int GetMonthsInYear(int year) => IsLeapYear(year) ? 13 : 12;

    public override int GetDaysInMonth(int year, int month) {
      int lengthOfYear = FirstDayOf(year + 1) - FirstDayOf(year);
      if (month == 2) return lengthOfYear % 10 == 5 ? 30 : 29;
      if (month == 3) return lengthOfYear % 10 == 3 ? 29 : 30;
      // From the sixth month on, a leap year is one month behind.
      if (month > 5 && IsLeapYear(year)) return month == 6 || month % 2 == 0 ? 30 : 29;
      return month % 2 == 0 ? 29 : 30;
    }

    internal override int FirstDayOf(int year) {
      int before = MoonsBefore(year - 1), days = MoonsBefore(year), after = MoonsBefore(year + 1);
      return days - 1373428 + (after - days == 356 ? 2 : days - before == 382 ? 1 : 0);
    }

    /// The count of days from the first new moon to that of the year, which is late when it comes in the afternoon.
    static int MoonsBefore(int year) {
      long months = (235L * year - 234) / 19, parts = 12084 + 13753 * months;
      var days = (int)(29 * months + parts / 25920);
      return 3 * (days + 1) % 7 < 3 ? days + 1 : days;
    }
  }

  /// Six months of 31 days, five of 30, and a last one that is longer in eight of 33 years.
  public class PersianCalendar : Calendar {
    public static readonly int PersianEra = 1;

    public override bool IsLeapYear(int year) => (25 * year + 11) % 33 < 8;
    public override int GetDaysInMonth(int year, int month) =>
        month < 7 ? 31 : month < 12 || IsLeapYear(year) ? 30 : 29;
    internal override int FirstDayOf(int year) => 226894 + 365 * (year - 1) + (8 * year + 21) / 33;
  }

  /// Twelve moons, by the rule that makes eleven of 30 years longer.
  public class HijriCalendar : Calendar {
    public static readonly int HijriEra = 1;

    public override bool IsLeapYear(int year) => (11 * year + 14) % 30 < 11;
    public override int GetDaysInMonth(int year, int month) =>
        month % 2 != 0 || (month == 12 && IsLeapYear(year)) ? 30 : 29;
    internal override int FirstDayOf(int year) => 227013 + 354 * (year - 1) + (11 * year + 3) / 30;
  }
}
