#include "engine/core/clock.h"

#include <atomic>

namespace Engine {
namespace {

using std::chrono::nanoseconds;
using std::chrono::steady_clock;
using std::chrono::system_clock;

steady_clock::time_point StartOfProgram() {
  static const auto start = steady_clock::now();
  return start;
}

// Other files' initialisers may ask for the time before this one runs, so they go by the function.
[[maybe_unused]] const auto kStartedWithProgram = StartOfProgram();

nanoseconds SystemElapsed() { return steady_clock::now() - StartOfProgram(); }

constexpr nanoseconds kNotHeld{-1};
std::atomic<nanoseconds> heldAt = kNotHeld;          // the time elapsed, while a `ManualClock` holds it
std::atomic<nanoseconds> lead = nanoseconds(0);      // what was moved by hand stays elapsed afterwards
std::atomic<nanoseconds> dayBegan = nanoseconds(0);  // while held: the time of day less the time elapsed

}  // namespace

nanoseconds Clock::Elapsed() {
  const nanoseconds held = heldAt;
  return held != kNotHeld ? held : SystemElapsed() + lead.load();
}

system_clock::time_point Clock::TimeOfDay() {
  const nanoseconds held = heldAt;
  if (held == kNotHeld) return system_clock::now();
  return system_clock::time_point(std::chrono::duration_cast<system_clock::duration>(dayBegan.load() + held));
}

void Clock::Hold(system_clock::time_point timeOfDay) {
  const nanoseconds now = Elapsed();
  dayBegan = timeOfDay.time_since_epoch() - now;
  heldAt = now;
}

bool Clock::IsHeld() { return heldAt.load() != kNotHeld; }

void Clock::Move(nanoseconds by) { heldAt = heldAt.load() + by; }

void Clock::Release() {
  lead = heldAt.load() - SystemElapsed();
  heldAt = kNotHeld;
}

}  // namespace Engine
