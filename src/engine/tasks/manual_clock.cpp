/*
 * Holds the program's clock at a chosen time and moves it on request, letting the timers catch up
 * after each change.
 */
#include "engine/tasks/manual_clock.h"

#include "engine/core/clock.h"
#include "engine/tasks/timers.h"

namespace Engine {

using std::chrono::system_clock;

ManualClock::ManualClock(DateTime now) {
  // The held clock is global, so a second one would overwrite the first and release it too early.
  if (Clock::IsHeld()) throw InvalidOperationException("There is a manual clock already.");
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TimeSpan::kTicksPerSecond>>;
  const Ticks sinceEpoch((now.ToUniversal() - DateTime::UnixEpoch()).ticks);
  Clock::Hold(system_clock::time_point(std::chrono::duration_cast<system_clock::duration>(sinceEpoch)));
  Timers::CatchUp();
}

ManualClock::~ManualClock() {
  Clock::Release();
  Timers::CatchUp();
}

void ManualClock::Advance(double seconds) {
  if (!Clock::IsHeld()) return;
  Clock::Move(Timers::DurationOf(seconds));
  Timers::CatchUp();
}

}  // namespace Engine
