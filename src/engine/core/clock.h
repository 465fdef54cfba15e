#pragma once

#include <chrono>

namespace Engine {

/// The clock for durations, budgets and time-outs: never set, never stepping back.
class Clock {
 public:
  static double Seconds() { return std::chrono::duration<double>(Elapsed()).count(); }  ///< Since the program started.
  static double Milliseconds() { return Seconds() * 1000; }
  static std::chrono::nanoseconds Elapsed();  ///< The same, exactly.

  /// What the calendar's clock shows; `DateTime::Now` reads it.
  static std::chrono::system_clock::time_point TimeOfDay();

  static bool IsHeld();  ///< By a `ManualClock`.

 private:
  friend class ManualClock;
  static void Hold(std::chrono::system_clock::time_point timeOfDay);
  static void Move(std::chrono::nanoseconds by);
  static void Release();
};

}  // namespace Engine
