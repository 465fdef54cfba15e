/*
 * Checks how DateTime is written, read, moved between zones and kept within the calendar, and how
 * TimeSpan counts and is written. The DateTime tests share a fixture that sets the TZ variable of
 * the whole process and puts it back afterwards, so local results don't depend on the machine.
 * Values are often compared as text, since equality passes over the kind of a DateTime.
 */
#include "engine/core/date_time.h"

#include <cmath>
#include <cstdlib>
#include <optional>
#include <string>

#include <gtest/gtest.h>
#include <time.h>

#include "engine/core/clock.h"
#include "engine/core/exception.h"

namespace Engine {
namespace {

using Kind = DateTime::Kind;

/// A zone of Berlin's rules, whatever the machine has: one hour ahead, two from the last Sunday of March to that of
/// October.
class DateTimeTest : public testing::Test {
 protected:
  // A TZ rule counts its offset westward, so -1 means one hour ahead. M3.5.0 is the last Sunday of
  // March, at 02:00 by default, and /3 sets October's change to 03:00.
  DateTimeTest() { SetZone("CET-1CEST,M3.5.0,M10.5.0/3"); }
  // A machine that had no TZ gets none again, which isn't the same as an empty one.
  ~DateTimeTest() override { SetZone(_before ? _before->c_str() : nullptr); }

 private:
  static void SetZone(const char* zone) {
    zone ? setenv("TZ", zone, 1) : unsetenv("TZ");
    // Makes the C library take up the changed variable.
    tzset();
  }

  // Initialised before the constructor's body runs, so it holds the zone from before SetZone. It
  // has to be a copy, as setenv may spoil the text that getenv pointed to.
  const std::optional<std::string> _before =
      std::getenv("TZ") ? std::optional<std::string>(std::getenv("TZ")) : std::nullopt;
};

// A tick is 100 nanoseconds, so 1'230'000 of them are the .123 seconds seen below.
const DateTime kMoment = DateTime(2024, 3, 5, 14, 7, 9, Kind::Universal) + TimeSpan{1'230'000};

TEST_F(DateTimeTest, FormatsByPattern) {
  // A letter alone names a whole pattern, and % makes it a custom one: "d" is the date, "%d" just
  // the 5. F drops trailing zeros, so FFFFF gives .123 where "o" gives .1230000.
  const std::pair<const char*, const char*> cases[] = {
      {"s", "2024-03-05T14:07:09"},
      {"u", "2024-03-05 14:07:09Z"},
      {"r", "Tue, 05 Mar 2024 14:07:09 GMT"},
      {"d", "03/05/2024"},
      {"D", "Tuesday, 05 March 2024"},
      {"g", "03/05/2024 14:07"},
      {"G", "03/05/2024 14:07:09"},
      {"", "03/05/2024 14:07:09"},
      {"Y", "2024 March"},
      {"o", "2024-03-05T14:07:09.1230000Z"},
      {"yyyy-MM-dd HH:mm:ss.fff", "2024-03-05 14:07:09.123"},
      {"yy/M/d h:m:s.FFFFF tt", "24/3/5 2:7:9.123 PM"},
      {"%d", "5"},
      {"HH'h' mm\\m \"day\"", "14h 07m day"},
      {"yyyy年M月", "2024年3月"},
      {"zzz", "+00:00"},
  };
  for (const auto& [pattern, text] : cases) EXPECT_EQ(kMoment.Format(pattern), text) << pattern;
  // With no fraction to show, FFF takes the point before it away as well, and K is empty for an
  // unspecified kind.
  EXPECT_EQ(DateTime(2024, 1, 1).Format("HH:mm:ss.FFF|K"), "00:00:00|");
  EXPECT_EQ(DateTime(2024, 7, 1, 0, 0, 0, Kind::Local).Format("hh K"), "12 +02:00");
  // Eight f's are one more than the seven digits a tick can fill.
  for (const char* pattern : {"x", "'open", "yyyy%", "ffffffff", "a\\"}) {
    EXPECT_THROW(kMoment.Format(pattern), FormatException) << pattern;
  }
}

TEST_F(DateTimeTest, ParsesExactlyWhatItFormats) {
  for (const char* pattern : {"s", "u", "r", "D", "F", "G", "o", "yyyyMMddHHmmss", "HH:mm tt dd MMM yyyy"}) {
    const DateTime read = DateTime::ParseExact(kMoment.Format(pattern), pattern);
    // A pattern may leave out part of the moment, so texts are compared and not values. Where the
    // value read is local, the moment is made local too, or the two would be an hour apart.
    EXPECT_EQ(read.Format(pattern), (read.GetKind() == Kind::Local ? kMoment.ToLocal() : kMoment).Format(pattern));
  }
  const DateTime zoned = DateTime::ParseExact("2024-03-05 10:00 -05:30", "yyyy-MM-dd HH:mm zzz");
  // 10:00 at -05:30 is 15:30 universal, which in March is 16:30 in the fixture's zone.
  EXPECT_EQ(zoned, DateTime(2024, 3, 5, 16, 30));
  EXPECT_EQ(zoned.GetKind(), Kind::Local);

  // Among these are an hour of 13 on the twelve-hour clock, a Monday that was a Tuesday and a Z
  // that the pattern doesn't have.
  const std::pair<const char*, const char*> wrong[] = {
      {"2024-3-05", "yyyy-MM-dd"},   {"2024-03-05 ", "yyyy-MM-dd"},
      {"2024-02-30", "yyyy-MM-dd"},  {"24:00", "HH:mm"},
      {"13:00 PM", "hh:mm tt"},      {"Mon, 05 Mar 2024 10:00:00 GMT", "r"},
      {"2024-03-05T10:00:00Z", "s"}, {"", ""},
  };
  for (const auto& [text, pattern] : wrong) EXPECT_THROW(DateTime::ParseExact(text, pattern), FormatException) << text;
}

TEST_F(DateTimeTest, ReadsTheCommonForms) {
  // An offset gives local time: 10:00 at +08:00 is 02:00 universal and so 03:00 in March, while
  // 10:00 at +0000 in July is 12:00. Digits past the seventh are cut and not rounded, so
  // .123456789 gives 1'234'567 ticks.
  const std::tuple<const char*, DateTime, Kind> cases[] = {
      {"2024-03-05T10:00:00", DateTime(2024, 3, 5, 10), Kind::Unspecified},
      {" 2024-03-05 ", DateTime(2024, 3, 5), Kind::Unspecified},
      {"2024-03", DateTime(2024, 3, 1), Kind::Unspecified},
      {"2024-03-05 10:00:00Z", DateTime(2024, 3, 5, 10), Kind::Universal},
      {"Tue, 05 Mar 2024 10:00:00 GMT", DateTime(2024, 3, 5, 10), Kind::Universal},
      {"2024-03-05T10:00:00.5Z", DateTime(2024, 3, 5, 10) + TimeSpan{5'000'000}, Kind::Universal},
      {"2024-03-05T10:00:00.123456789", DateTime(2024, 3, 5, 10) + TimeSpan{1'234'567}, Kind::Unspecified},
      {"2024-03-05T10:00:00+08:00", DateTime(2024, 3, 5, 3), Kind::Local},
      {"2024-07-05T10:00+0000", DateTime(2024, 7, 5, 12), Kind::Local},
      {"03/05/2024 10:00:09", DateTime(2024, 3, 5, 10, 0, 9), Kind::Unspecified},
      {"3/5/2024 1:30 PM", DateTime(2024, 3, 5, 13, 30), Kind::Unspecified},
      {"5 March 2024", DateTime(2024, 3, 5), Kind::Unspecified},
  };
  for (const auto& [text, value, kind] : cases) {
    DateTime read;
    EXPECT_TRUE(DateTime::TryParse(text, read)) << text;
    // The "o" form shows the kind, which a comparison of the values would miss.
    EXPECT_EQ(read.Format("o"), value.WithKind(kind).Format("o")) << text;
  }
  // One value goes through all the failing reads, to show that none of them writes to it. The last
  // text is eight hours before the calendar's start once its offset is taken off.
  DateTime untouched(2000, 1, 1);
  for (const char* text : {"", "soon", "2024", "2024-13-01", "2023-02-29", "2024-03-05T", "2024-03-0510:00", "10:005",
                           "2024-03-05 25:00", "2024-03-05 10:00 o'clock", "0001-01-01T00:00:00+08:00"}) {
    EXPECT_FALSE(DateTime::TryParse(text, untouched)) << text;
  }
  EXPECT_EQ(untouched, DateTime(2000, 1, 1));
}

TEST_F(DateTimeTest, FollowsTheZoneThroughItsChanges) {
  // Each pair has to hold both ways. On 27 October 02:30 could be 00:30 or 01:30 universal, and
  // the later one, in standard time, is chosen.
  const std::tuple<DateTime, DateTime> localAndUniversal[] = {
      {DateTime(2024, 1, 15, 12), DateTime(2024, 1, 15, 11)},
      {DateTime(2024, 7, 15, 12), DateTime(2024, 7, 15, 10)},
      {DateTime(2024, 3, 31, 1, 59), DateTime(2024, 3, 31, 0, 59)},
      {DateTime(2024, 3, 31, 3), DateTime(2024, 3, 31, 1)},
      {DateTime(2024, 10, 27, 1, 59), DateTime(2024, 10, 26, 23, 59)},
      {DateTime(2024, 10, 27, 2, 30), DateTime(2024, 10, 27, 1, 30)},  // happens twice
      {DateTime(2024, 10, 27, 3), DateTime(2024, 10, 27, 2)},
  };
  for (const auto& [local, universal] : localAndUniversal) {
    EXPECT_EQ(local.ToUniversal(), universal) << local.Format("s").View();
    EXPECT_EQ(universal.ToLocal(), local) << universal.Format("s").View();
  }
  // The skipped hour is read with the standard offset, 02:30 less one hour.
  EXPECT_EQ(DateTime(2024, 3, 31, 2, 30).ToUniversal(), DateTime(2024, 3, 31, 1, 30));  // never happens
  // At the ends of the calendar the zone's hour would lead out of the years 1 to 9999, so the
  // result has to stay within them.
  EXPECT_EQ(DateTime().ToUniversal(), DateTime());
  EXPECT_EQ(DateTime(9999, 12, 31, 23, 59, 59).ToLocal().Year(), 9999);
}

TEST_F(DateTimeTest, KnowsTheCalendar) {
  EXPECT_EQ(DateTime::UnixEpoch(), DateTime(1970, 1, 1));
  EXPECT_EQ(DateTime().Format("yyyy-MM-dd dddd"), "0001-01-01 Monday");
  EXPECT_EQ((DateTime(2000, 2, 28) + TimeSpan{2 * TimeSpan::kTicksPerDay}).Format("d"), "03/01/2000");
  EXPECT_EQ(DateTime(2024, 2, 29).Day(), 29);
  EXPECT_THROW(DateTime(2023, 2, 29), ArgumentOutOfRangeException);
  // Cut to eight bits, 257 would pass for January, so the month must be checked at its full width.
  EXPECT_THROW(DateTime(2023, 257, 1), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(2023, 1, 1, -1), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(10000, 1, 1), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(-1), ArgumentOutOfRangeException);
  EXPECT_THROW(DateTime(9999, 12, 31) + TimeSpan{TimeSpan::kTicksPerDay}, ArgumentOutOfRangeException);
  // The sum doesn't even fit 64 bits, so this has to be noticed before the ticks wrap around.
  EXPECT_THROW(DateTime(2023, 1, 1) + TimeSpan{INT64_MAX}, ArgumentOutOfRangeException);
}

TEST(TimeSpan, CountsWholeMilliseconds) {
  // Half a millisecond becomes a whole one, or 10'000 ticks, and -1.5 becomes -2: halves go away
  // from zero.
  EXPECT_EQ(TimeSpan::FromMilliseconds(0.5).ticks, 10'000);
  EXPECT_EQ(TimeSpan::FromMilliseconds(-1.5).ticks, -20'000);
  EXPECT_EQ(TimeSpan::FromSeconds(1.5).TotalMilliseconds(), 1500);
  // 1e15 milliseconds are 1e19 ticks, more than the 9.2e18 that 64 bits hold.
  EXPECT_THROW(TimeSpan::FromMilliseconds(1e15), OverflowException);
  EXPECT_THROW(TimeSpan::FromMilliseconds(NAN), OverflowException);
}

TEST(TimeSpan, WritesDaysAndFractionsOnlyWhereThereAreAny) {
  // The third is a day and 3661 seconds below zero. INT64_MIN has no positive counterpart in 64
  // bits, so it can't be written by simply turning its sign.
  const std::pair<int64_t, const char*> cases[] = {
      {0, "00:00:00"},
      {15'000'000, "00:00:01.5000000"},
      {-TimeSpan::kTicksPerDay - 36'610'000'000, "-1.01:01:01"},
      {INT64_MIN, "-10675199.02:48:05.4775808"},
  };
  for (const auto& [ticks, text] : cases) EXPECT_EQ(TimeSpan{ticks}.ToText(), text);
}

TEST(Clock, NeverGoesBack) {
  const double first = Clock::Seconds();
  EXPECT_GE(first, 0);
  // Two calls may well read the same time, so equal is allowed.
  EXPECT_GE(Clock::Seconds(), first);
}

}  // namespace
}  // namespace Engine
