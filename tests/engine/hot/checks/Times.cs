using System;
using System.Diagnostics;
using System.Globalization;
using System.Threading;

static class Times {
  public static void SpansPrintAndParse() {
    var span = new TimeSpan(1, 2, 3, 4, 50);
    foreach (var each in new[] {
      ("c", "1.02:03:04.0500000"), ("g", "1:2:03:04.05"), ("G", "1:02:03:04.0500000"),
      (@"d'd 'hh\:mm\:ss\.ff", "1d 02:03:04.05"),
    }) {
      Check.Equal(each.Item2, span.ToString(each.Item1));
      Check.Equal(span, TimeSpan.ParseExact(each.Item2, each.Item1, null));
    }
    Check.Equal("-00:01:30", TimeSpan.FromMinutes(-1.5).ToString());
    Check.Equal("-10675199.02:48:05.4775808", TimeSpan.MinValue.ToString());
    Check.Equal(TimeSpan.MinValue, TimeSpan.Parse("-10675199.02:48:05.4775808"));
    Check.Equal(6.0, TimeSpan.Parse(" 6 ").TotalDays);
    Check.Equal(372.0, TimeSpan.Parse("6:12").TotalMinutes);
    Check.Throws<OverflowException>(() => TimeSpan.Parse("6:60"));
    Check.Throws<FormatException>(() => TimeSpan.Parse("6:"));
    Check.Throws<FormatException>(() => span.ToString("hh:mm"));
    Check.Throws<OverflowException>(() => TimeSpan.MaxValue.Add(span));
  }

  public static void DatesFollowTheCalendar() {
    var leap = new DateTime(2024, 2, 29, 13, 5, 9, 70);
    Check.Equal("Thursday 60 13:05:09.0700000", $"{leap.DayOfWeek} {leap.DayOfYear} {leap.TimeOfDay}");
    Check.Equal("02/28/2025 13:05:09", leap.AddYears(1).ToString());
    Check.Equal("2023-11-29", $"{leap.AddMonths(-3):yyyy-MM-dd}");
    Check.Equal("Sat 2 Mar, 1:05 AM", leap.AddDays(1.5).ToString("ddd d MMM, h:mm tt"));
    Check.Equal(19782, (leap - new DateTime(1970, 1, 1)).Days);
    Check.Items("31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31",
                Array.ConvertAll(new[] { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12 }, m => DateTime.DaysInMonth(1900, m)));
    Check.Throws<ArgumentOutOfRangeException>(() => new DateTime(2023, 2, 29));
    Check.Throws<ArgumentOutOfRangeException>(() => DateTime.MaxValue.AddTicks(1));
  }

  public static void WeeksAreCountedByEachRule() {
    Calendar calendar = CultureInfo.InvariantCulture.Calendar;
    // 2021 began on a Friday, 2020 on a Wednesday.
    var days = new[] { new DateTime(2021, 1, 3), new DateTime(2021, 1, 4), new DateTime(2019, 12, 31) };
    Func<CalendarWeekRule, int[]> weeks =
        rule => Array.ConvertAll(days, day => calendar.GetWeekOfYear(day, rule, DayOfWeek.Monday));
    Check.Items("1, 2, 53", weeks(CalendarWeekRule.FirstDay));
    Check.Items("52, 1, 52", weeks(CalendarWeekRule.FirstFullWeek));
    Check.Items("53, 1, 53", weeks(CalendarWeekRule.FirstFourDayWeek));
  }

  public static void OtherCalendarsCountFromTheirOwnYears() {
    foreach (var each in new (Calendar, DateTime, string)[] {
      (new HebrewCalendar(), new DateTime(2024, 10, 3), "5785-1-1"),
      (new HebrewCalendar(), new DateTime(2024, 4, 23), "5784-8-15"),
      (new PersianCalendar(), new DateTime(2021, 3, 20), "1399-12-30"),
      (new HijriCalendar(), new DateTime(2002, 4, 3), "1423-1-21"),
    }) {
      Calendar calendar = each.Item1;
      DateTime date = each.Item2;
      int year = calendar.GetYear(date), month = calendar.GetMonth(date), day = calendar.GetDayOfMonth(date);
      Check.Equal(each.Item3, $"{year}-{month}-{day}");
      Check.Equal(date, calendar.ToDateTime(year, month, day, 0, 0, 0, 0));
      Check.Equal(year + 1, calendar.GetYear(calendar.AddYears(date, 1)));
    }
  }

  public static void DatesParse() {
    foreach (string text in new[] { "2024-03-05", "3/5/2024", "March 5, 2024", "5 Mar 2024" })
      Check.Equal(new DateTime(2024, 3, 5), DateTime.Parse(text, CultureInfo.InvariantCulture));
    foreach (string text in new[] {
      "7/16/04 13:00", "16 Jul 04, 1 pm", "Jul 16, 2004, 1:00 PM", "Fri Jul 16 2004 13:00:00", "16-July-2004 1pm",
      "2004.07.16 13:00", "Fri Jul 16 13:00:00 2004",
    }) Check.Equal(new DateTime(2004, 7, 16, 13, 0, 0), DateTime.Parse(text));
    Check.Equal(new DateTime(DateTime.Now.Year, 7, 16), DateTime.Parse("Jul 16"));
    foreach (string text in new[] { "1.5", "5", "Jul", "16 16 16", "Mon Jul 16 2004", "Jul x 2004", "" })
      Check.True(!DateTime.TryParse(text, out _));
    Check.Equal(new DateTime(2024, 3, 5), DateTime.ParseExact("05.03.24", "dd.MM.yy", null));
    Check.True(!DateTime.TryParse("2024-13-01", out _) && !DateTime.TryParse(null, out _));
    Check.Throws<FormatException>(() => DateTime.ParseExact("2024", "dd.MM.yy", null));

    const string Universal = "2024-03-05T14:07:00.0000000Z";
    Check.Equal(DateTimeKind.Local, DateTime.Parse(Universal).Kind);
    Check.Equal(Universal, DateTime.ParseExact(Universal, "o", null, DateTimeStyles.RoundtripKind).ToString("o"));
    Check.Equal(Universal,
                DateTime.Parse("2024-03-05 16:07+02:00", null, DateTimeStyles.AdjustToUniversal).ToString("o"));
  }

  public static void DatesFollowTheirCulture() {
    var time = new DateTime(2021, 3, 7, 15, 4, 5);
    foreach (var each in new[] {
      ("en-US", "3/7/2021 3:04 PM", "Sunday, March 7, 2021", "7 Mar"),
      ("de-DE", "07.03.2021 15:04", "Sonntag, 7. März 2021", "7 Mär"),
      ("fr", "07/03/2021 15:04", "dimanche 7 mars 2021", "7 mars"),
      ("ru-RU", "07.03.2021 15:04", "7 марта 2021 г.", "7 март"),
      ("zh-CN", "2021/3/7 15:04", "2021年3月7日", "7 3月"),
    }) {
      var culture = new CultureInfo(each.Item1);
      Check.Equal(each.Item2, time.ToString("g", culture));
      Check.Equal(each.Item3, string.Format(culture, "{0:D}", time));
      Check.Equal(each.Item4, time.ToString("d MMM", culture));
      Check.Equal(time.AddSeconds(-5), DateTime.Parse(each.Item2, culture));
      Check.Equal(time.Date, DateTime.Parse(each.Item3, culture));
      Check.Equal(time.Date, DateTime.ParseExact(each.Item4 + " 2021", "d MMM yyyy", culture));
    }
    Check.Equal("март", time.ToString("MMMM", new CultureInfo("ru")));
    CultureInfo.CurrentCulture = new CultureInfo("de");
    Check.Equal("07.03.2021 15:04:05 1,5 2,50 -3,5", $"{time} {1.5} {2.5m:F2} " + -double.Parse("3,5"));
    Check.Equal("1.5", 1.5.ToString(CultureInfo.InvariantCulture));
    CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
    Check.Equal("03/07/2021 15:04:05 1.5", time + " " + 1.5);
    var own = (DateTimeFormatInfo)CultureInfo.InvariantCulture.DateTimeFormat.Clone();
    own.ShortDatePattern = "yyyy~'d'";
    Check.Equal("2021~d", time.ToString("d", own));
    Check.Throws<InvalidOperationException>(() => DateTimeFormatInfo.InvariantInfo.DateSeparator = ".");
  }

  public static void OffsetsNameTheSameMoment() {
    DateTimeOffset moment = DateTimeOffset.FromUnixTimeSeconds(1000000000);
    DateTimeOffset west = DateTimeOffset.Parse("2001-09-08T22:16:40-03:30");
    Check.True(moment == west && !moment.EqualsExact(west));
    Check.Equal("09/09/2001 01:46:40 +00:00", moment.ToString());
    Check.Equal("2001-09-08T22:16:40.0000000-03:30", west.ToString("o"));
    Check.Equal("z 3 +02", moment.ToOffset(TimeSpan.FromHours(2)).ToString("'z' H zz"));
    Check.Equal(1000000060000, west.AddMinutes(1).ToUnixTimeMilliseconds());
  }

  public static void ZonesConvertBothWays() {
    TimeZoneInfo east = TimeZoneInfo.CreateCustomTimeZone("East", TimeSpan.FromHours(5.5), "East", "East");
    var evening = new DateTime(2024, 2, 29, 20, 0, 0, DateTimeKind.Utc);
    Check.Equal("2024-03-01T01:30:00.0000000", TimeZoneInfo.ConvertTimeFromUtc(evening, east).ToString("o"));
    foreach (TimeZoneInfo zone in new[] { east, TimeZoneInfo.Local, TimeZoneInfo.Utc })
      Check.Equal(evening, TimeZoneInfo.ConvertTimeToUtc(TimeZoneInfo.ConvertTime(evening, zone), zone));
    Check.Throws<ArgumentException>(() => TimeZoneInfo.ConvertTimeToUtc(evening, east));
  }

  public static void StopwatchCountsOnlyWhileItRuns() {
    var watch = Stopwatch.StartNew();
    Thread.Sleep(15);
    watch.Stop();
    TimeSpan counted = watch.Elapsed;
    Thread.Sleep(2);
    Check.True(counted.TotalMilliseconds >= 15 && watch.Elapsed == counted);
  }
}
