#pragma once

#include <compare>
#include <cstdint>

#include "engine/core/text.h"

namespace Engine {

/// A length of time in ticks of 100 ns.
struct TimeSpan {
  int64_t ticks = 0;

  static constexpr int64_t kTicksPerMillisecond = 10'000;
  static constexpr int64_t kTicksPerSecond = 10'000'000;
  static constexpr int64_t kTicksPerDay = 864'000'000'000;

  /// Rounds to whole milliseconds, and halves away from zero. Throws `OverflowException` for NaN and for a time that is
  /// too long.
  static TimeSpan FromMilliseconds(double milliseconds);
  static TimeSpan FromSeconds(double seconds) { return FromMilliseconds(seconds * 1000); }
  double TotalMilliseconds() const { return static_cast<double>(ticks) / kTicksPerMillisecond; }
  double TotalSeconds() const { return static_cast<double>(ticks) / kTicksPerSecond; }
  Text ToText() const;  ///< The time in the form "[-][d.]hh:mm:ss[.fffffff]".

  friend auto operator<=>(const TimeSpan&, const TimeSpan&) = default;
  friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
  friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
};

/// A calendar time: the ticks since 0001-01-01 00:00, and whether they are local or universal time. The default, year
/// 1, means "never".
///
///     DateTime::Now().Format("yyyy-MM-dd HH:mm");      // "2024-03-05 14:07"
///
/// Measure durations and time-outs with `Clock`, not with this.
class DateTime {
 public:
  enum class Kind : uint8_t { Unspecified, Universal, Local };

  constexpr DateTime() = default;
  /// Throws `ArgumentOutOfRangeException` for a time that the calendar doesn't have. The calendar ends with year 9999.
  constexpr explicit DateTime(int64_t ticks, Kind kind = Kind::Unspecified) : _ticks(ticks), _kind(kind) {
    if (ticks < 0 || ticks > kMaxTicks) ThrowOutOfRange();
  }
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Kind kind = Kind::Unspecified);
  /// Returns false, in place of an error, for a time that the calendar doesn't have.
  static bool TryMake(int year, int month, int day, int hour, int minute, int second, DateTime& result);

  static DateTime Now();
  static DateTime UtcNow();
  static constexpr DateTime UnixEpoch() { return DateTime(621'355'968'000'000'000, Kind::Universal); }

  constexpr int64_t Ticks() const { return _ticks; }
  constexpr Kind GetKind() const { return _kind; }
  int Year() const { return Parts().year; }
  int Month() const { return Parts().month; }
  int Day() const { return Parts().day; }
  int Hour() const { return static_cast<int>(_ticks / 36'000'000'000 % 24); }
  int Minute() const { return static_cast<int>(_ticks / 600'000'000 % 60); }
  int Second() const { return static_cast<int>(_ticks / TimeSpan::kTicksPerSecond % 60); }
  int Millisecond() const { return static_cast<int>(_ticks / TimeSpan::kTicksPerMillisecond % 1000); }
  int DayOfWeek() const { return static_cast<int>((_ticks / TimeSpan::kTicksPerDay + 1) % 7); }  ///< Sunday is 0.

  /// These two convert by the device's time zone. `ToUniversal` takes an unspecified time for local, `ToLocal` for
  /// universal. Results stay within the years 1 to 9999.
  DateTime ToUniversal() const;
  DateTime ToLocal() const;
  TimeSpan Offset() const;  ///< How far this time is ahead of universal time. An unspecified time counts as local.
  DateTime WithKind(Kind kind) const { return DateTime(_ticks, kind); }

  /// Writes the time by a pattern such as "yyyy-MM-dd HH:mm:ss.fff", in the invariant culture. These standard letters
  /// are patterns, too: "s", "u", "r", "d", "D", "t", "T", "f", "F", "g", "G", "M", "Y" and "o". Throws
  /// `FormatException` for a wrong pattern.
  Text Format(std::string_view pattern) const;
  Text ToText() const { return Format("G"); }
  /// Reads a time by a pattern. Throws `FormatException` when the text doesn't match the pattern exactly.
  static DateTime ParseExact(std::string_view text, std::string_view pattern);
  /// Reads a time in one of the common forms: ISO 8601, RFC 1123, "yyyy-MM-dd HH:mm:ssZ", "MM/dd/yyyy HH:mm:ss" and
  /// parts of them. Text with Z or GMT gives universal time, text with an offset local time, and text without a zone an
  /// unspecified one.
  static bool TryParse(std::string_view text, DateTime& result);

  /// Compares the ticks and ignores the kind.
  friend constexpr auto operator<=>(const DateTime& a, const DateTime& b) { return a._ticks <=> b._ticks; }
  friend constexpr bool operator==(const DateTime& a, const DateTime& b) { return a._ticks == b._ticks; }
  friend TimeSpan operator-(const DateTime& a, const DateTime& b) { return {a._ticks - b._ticks}; }
  friend DateTime operator+(const DateTime& a, TimeSpan b) {
    int64_t ticks;
    if (__builtin_add_overflow(a._ticks, b.ticks, &ticks)) ThrowOutOfRange();
    return DateTime(ticks, a._kind);
  }

  static constexpr int64_t kMaxTicks = 3'652'059 * TimeSpan::kTicksPerDay - 1;

 private:
  [[noreturn]] static void ThrowOutOfRange();
  struct Date {
    int year, month, day;
  };
  Date Parts() const;

  int64_t _ticks = 0;
  Kind _kind = Kind::Unspecified;
};

}  // namespace Engine
