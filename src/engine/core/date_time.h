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

  /// Rounded to whole milliseconds, halves away from zero; `OverflowException` beyond the range and for NaN.
  static TimeSpan FromMilliseconds(double milliseconds);
  static TimeSpan FromSeconds(double seconds) { return FromMilliseconds(seconds * 1000); }
  double TotalMilliseconds() const { return static_cast<double>(ticks) / kTicksPerMillisecond; }
  double TotalSeconds() const { return static_cast<double>(ticks) / kTicksPerSecond; }
  Text ToText() const;  ///< "[-][d.]hh:mm:ss[.fffffff]"

  friend auto operator<=>(const TimeSpan&, const TimeSpan&) = default;
  friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
  friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
};

/// A calendar time: ticks since 0001-01-01 00:00 and what clock they are on. The default, year 1, means "never".
///
///     DateTime::Now().Format("yyyy-MM-dd HH:mm");      // "2024-03-05 14:07"
///
/// Not for durations and time-outs: those use `Clock`.
class DateTime {
 public:
  enum class Kind : uint8_t { Unspecified, Universal, Local };

  constexpr DateTime() = default;
  /// `ArgumentOutOfRangeException` for what the calendar doesn't have: it ends with year 9999.
  constexpr explicit DateTime(int64_t ticks, Kind kind = Kind::Unspecified) : _ticks(ticks), _kind(kind) {
    if (ticks < 0 || ticks > kMaxTicks) ThrowOutOfRange();
  }
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Kind kind = Kind::Unspecified);
  /// The same without an error; false then.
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

  /// By the device's time zone; an unspecified time counts as local for the first, as universal for the second. Results
  /// stay inside years 1 to 9999.
  DateTime ToUniversal() const;
  DateTime ToLocal() const;
  TimeSpan Offset() const;  ///< What its clock is ahead of universal time; an unspecified time counts as local.
  DateTime WithKind(Kind kind) const { return DateTime(_ticks, kind); }

  /// Invariant culture; patterns such as "yyyy-MM-dd HH:mm:ss.fff", with the standard single letters "s", "u", "r",
  /// "d", "D", "t", "T", "f", "F", "g", "G", "M", "Y" and "o". `FormatException` for a pattern that isn't one.
  Text Format(std::string_view pattern) const;
  Text ToText() const { return Format("G"); }
  /// `FormatException` when the text doesn't match the pattern exactly.
  static DateTime ParseExact(std::string_view text, std::string_view pattern);
  /// The common forms: ISO 8601, RFC 1123, "yyyy-MM-dd HH:mm:ssZ", "MM/dd/yyyy HH:mm:ss" and parts of them. Z or GMT
  /// gives universal time, an offset gives local time, no zone an unspecified one.
  static bool TryParse(std::string_view text, DateTime& result);

  /// On the clock face: the kind doesn't count.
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
