#pragma once

#include <chrono>

namespace Engine {

/// The clock for durations, budgets and time-outs. Nobody can set it, so it never goes back.
class Clock {
 public:
  /// The seconds since the program started.
  static double Seconds() { return std::chrono::duration<double>(Elapsed()).count(); }
  static double Milliseconds() { return Seconds() * 1000; }
  static std::chrono::nanoseconds Elapsed();  ///< The time since the program started.

  /// The calendar time, which `DateTime::Now` reads.
  static std::chrono::system_clock::time_point TimeOfDay();

  static bool IsHeld();  ///< Whether a `ManualClock` holds the time.

 private:
  friend class ManualClock;
  static void Hold(std::chrono::system_clock::time_point timeOfDay);
  static void Move(std::chrono::nanoseconds by);
  static void Release();
};

}  // namespace Engine
