/*
 * Converts between ticks, calendar parts and local or universal time, and writes durations as
 * text. Calendar work goes through the day count of `std::chrono`, shifted from 1970 to year 1.
 * The C library gives the zone's offset for a universal time, so the way from local to universal
 * time has to try out the offsets nearby.
 */
#include "engine/core/date_time.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include <fmt/format.h>
#include <time.h>

#include "engine/core/clock.h"
#include "engine/core/exception.h"

namespace Engine {
namespace {

// 621'355'968'000'000'000 / 864'000'000'000 = 719162 days.
constexpr int64_t kDaysToUnixEpoch = DateTime::UnixEpoch().Ticks() / TimeSpan::kTicksPerDay;

/// What the local clock is ahead of universal time. The C library reads the time-zone database once and may be asked
/// from any thread.
int64_t LocalOffset(int64_t universalTicks) {
  static const bool ready = (tzset(), true);
  static_cast<void>(ready);
  constexpr int64_t kEpoch = DateTime::UnixEpoch().Ticks();
  // Both sides are cut to whole seconds before the subtraction, so that times before 1970 round
  // down, too: half a second before the epoch gives -1, not 0.
  const time_t seconds = universalTicks / TimeSpan::kTicksPerSecond - kEpoch / TimeSpan::kTicksPerSecond;
  tm parts{};
  return localtime_r(&seconds, &parts) ? parts.tm_gmtoff * TimeSpan::kTicksPerSecond : 0;
}

// Near either end of the calendar an offset can lead outside it, where the constructor of
// `DateTime` would throw.
int64_t Bounded(int64_t ticks) { return std::clamp<int64_t>(ticks, 0, DateTime::kMaxTicks); }

int64_t LocalToUniversal(int64_t ticks) {
  // The offsets on both sides of a change that may be near. A clock time that happens twice means the later one,
  // without daylight saving; one that is skipped goes by the clock before the change.
  const int64_t before = LocalOffset(ticks - TimeSpan::kTicksPerDay);
  const int64_t after = LocalOffset(ticks + TimeSpan::kTicksPerDay);
  // Say the clock goes from +1 h to +2 h at 01:00 universal time. The skipped 02:30 less 2 h is
  // 00:30, where +1 h still holds, so `before` gives 01:30. On the way back at 01:00, 02:30 less 1
  // h is 01:30, where +1 h holds already, so `after` is right.
  return ticks - (LocalOffset(ticks - after) == after ? after : before);
}

}  // namespace

TimeSpan TimeSpan::FromMilliseconds(double milliseconds) {
  const double whole = std::round(milliseconds);
  constexpr double kLimit = static_cast<double>(INT64_MAX / kTicksPerMillisecond);
  // Negated because a less-than with NaN is false, so NaN throws as well. Below the limit the
  // multiplication can't overflow.
  if (!(std::abs(whole) < kLimit)) {
    throw OverflowException("TimeSpan overflowed because the duration is too long.");
  }
  return {static_cast<int64_t>(whole) * kTicksPerMillisecond};
}

Text TimeSpan::ToText() const {
  // Negating as unsigned gives even the lowest `int64_t` its true magnitude.
  const uint64_t magnitude = ticks < 0 ? 0 - static_cast<uint64_t>(ticks) : static_cast<uint64_t>(ticks);
  const uint64_t seconds = magnitude / kTicksPerSecond;
  std::string text = ticks < 0 ? "-" : "";
  auto out = std::back_inserter(text);
  if (const uint64_t days = magnitude / kTicksPerDay) fmt::format_to(out, "{}.", days);
  // 937'845'000'000 ticks are 93784 whole seconds and become "1.02:03:04.5000000".
  fmt::format_to(out, "{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
  if (const uint64_t fraction = magnitude % kTicksPerSecond) fmt::format_to(out, ".{:07}", fraction);
  return text;
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Kind kind) {
  if (!TryMake(year, month, day, hour, minute, second, *this)) ThrowOutOfRange();
  // This has to come after `TryMake`, which assigns the whole object and leaves its kind
  // unspecified.
  _kind = kind;
}

bool DateTime::TryMake(int year, int month, int day, int hour, int minute, int second, DateTime& result) {
  // The calendar's own check comes after it has cut its parts to bytes.
  const auto within = [](int value, int least, int most) { return value >= least && value <= most; };
  if (!within(year, 1, 9999) || !within(month, 1, 12) || !within(day, 1, 31)) return false;
  if (!within(hour, 0, 23) || !within(minute, 0, 59) || !within(second, 0, 59)) return false;
  namespace chrono = std::chrono;
  const chrono::year_month_day date(
      chrono::year(year), chrono::month(static_cast<unsigned>(month)), chrono::day(static_cast<unsigned>(day)));
  if (!date.ok()) return false;
  const int64_t days = chrono::sys_days(date).time_since_epoch().count() + kDaysToUnixEpoch;
  result = DateTime(days * TimeSpan::kTicksPerDay + ((hour * 60 + minute) * 60 + second) * TimeSpan::kTicksPerSecond);
  return true;
}

void DateTime::ThrowOutOfRange() {
  throw ArgumentOutOfRangeException(nullptr, "The parameters describe an un-representable DateTime.");
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::UtcNow() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TimeSpan::kTicksPerSecond>>;
  const auto sinceEpoch = Clock::TimeOfDay().time_since_epoch();
  return UnixEpoch() + TimeSpan{std::chrono::duration_cast<Ticks>(sinceEpoch).count()};
}

DateTime DateTime::ToUniversal() const {
  if (_kind == Kind::Universal) return *this;
  return DateTime(Bounded(LocalToUniversal(_ticks)), Kind::Universal);
}

DateTime DateTime::ToLocal() const {
  if (_kind == Kind::Local) return *this;
  return DateTime(Bounded(_ticks + LocalOffset(_ticks)), Kind::Local);
}

// Uses the result before it is bounded, so the offset isn't cut short at the ends of the calendar.
TimeSpan DateTime::Offset() const { return {_kind == Kind::Universal ? 0 : _ticks - LocalToUniversal(_ticks)}; }

DateTime::Date DateTime::Parts() const {
  using namespace std::chrono;
  const year_month_day date(sys_days(days(_ticks / TimeSpan::kTicksPerDay - kDaysToUnixEpoch)));
  return {static_cast<int>(date.year()), static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day()))};
}

}  // namespace Engine
