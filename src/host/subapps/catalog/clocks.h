#pragma once

#include "engine/core/clock.h"
#include "engine/core/date_time.h"
#include "engine/math/random.h"

namespace App::Main {

/// What the catalog tells time by. Tests put their own clocks here.
struct Clocks {
  static inline Engine::DateTime (*now)() = &Engine::DateTime::Now;
  static inline double (*seconds)() = &Engine::Clock::Seconds;
};

/// How long an answer is remembered: about a minute, each a little differently, so that those given together aren't all
/// looked up again in one frame.
class Lifetime {
 public:
  explicit Lifetime(double seconds)
      : _end(Clocks::now() + Engine::TimeSpan::FromSeconds(seconds * Engine::Random::Range(0.8f, 1.2f))) {}
  bool IsOver() const { return Clocks::now() > _end; }

 private:
  Engine::DateTime _end;
};

}  // namespace App::Main
