#pragma once

namespace Engine {

/// The clock for durations, budgets and time-outs: never set, never stepping back.
class Clock {
 public:
  static double Seconds();  ///< Since the program started.
  static double Milliseconds() { return Seconds() * 1000; }
};

}  // namespace Engine
