#pragma once

#include "engine/core/date_time.h"

namespace Engine {

/// While one lives, the program's time stands still until it is moved: `Clock`, `DateTime::Now`, `Delay`, timed
/// cancellation and every other timer, those of hot code too. `Frame::Step` moves it by the length of the frame.
///
///     ManualClock clock(DateTime(2024, 3, 5));
///     Task<> nap = Delay(5);
///     Frame::Step(5);                    // the nap is over, and it is five seconds past midnight
///     clock.Advance(60 * 24 * 3600.0);   // sixty days pass without a frame
///
/// Threads that sleep, and what the system itself dates or times (files, sockets), keep to the system's time.
class ManualClock {
 public:
  explicit ManualClock(DateTime now = DateTime::UtcNow());
  ManualClock(const ManualClock&) = delete;
  ~ManualClock();

  /// Returns when the timers that are now due have fired. Does nothing while no manual clock lives.
  static void Advance(double seconds);
};

}  // namespace Engine
