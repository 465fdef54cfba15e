/*
 * Backs `System.DateTime` with the engine's own type: building dates, splitting them, time zones,
 * texts. `Midnight` and `Calendar` trade in plain ticks, while the methods with a `self` pass it
 * through `Checked` before they use it.
 */
#include "engine/core/date_time.h"

#include "engine/hot/natives/natives.h"

/// The library's `DateTime` and `TimeSpan` lie in memory as the engine's do.
namespace Engine::Hot {
namespace {

int64_t Midnight(int32_t year, int32_t month, int32_t day) {
  if (DateTime time; DateTime::TryMake(year, month, day, 0, 0, 0, time)) return time.Ticks();
  throw ArgumentOutOfRangeException(nullptr, "Year, Month, and Day parameters describe an un-representable DateTime.");
}

// Packs the date into one number, so that a single call gives all three parts: 9 March 2024
// becomes 20240309.
int32_t Calendar(int64_t ticks) {
  const DateTime time(ticks);
  return time.Year() * 10000 + time.Month() * 100 + time.Day();
}

// Works on a copy that `WithKind` makes from the kind that `GetKind` reads, not on the guest's
// memory itself.
DateTime Checked(const DateTime* time) { return time->WithKind(time->GetKind()); }

DateTime ToLocalTime(DateTime* self) { return Checked(self).ToLocal(); }

DateTime ToUniversalTime(DateTime* self) { return Checked(self).ToUniversal(); }

TimeSpan Offset(DateTime* self) { return Checked(self).Offset(); }

StringObject* Format(Thread& thread, DateTime* self, StringObject* pattern) {
  return ToString(*thread.runtime.heap, Checked(self).Format(ToText(pattern)));
}

bool Read(StringObject* text, StringObject* pattern, DateTime* result) {
  *result = {};
  // A null pattern means free parsing; otherwise the text must match the pattern.
  if (!pattern) return DateTime::TryParse(ToText(text), *result);
  try {
    *result = DateTime::ParseExact(ToText(text), ToText(pattern));
    return true;
  } catch (const FormatException&) {
    // A text that doesn't fit is an ordinary answer here. Other exceptions pass through.
    return false;
  }
}

const Natives dateTime("System.DateTime",
                       {{"Midnight", Native<Midnight>},
                        {"Calendar", Native<Calendar>},
                        {"get_UtcNow", Native<DateTime::UtcNow>},
                        {"ToLocalTime", Native<ToLocalTime>},
                        {"ToUniversalTime", Native<ToUniversalTime>},
                        {"Offset", Native<Offset>},
                        {"Format", Native<Format>},
                        {"Read", Native<Read>}});

}  // namespace
}  // namespace Engine::Hot
