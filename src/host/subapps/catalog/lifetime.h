#pragma once

#include "engine/core/date_time.h"
#include "engine/math/random.h"

namespace App::Main {

/// How long an answer is remembered, by the device's calendar: about so many seconds, each a little differently, so that
/// those given together aren't all looked up again in one frame.
class Lifetime {
 public:
  explicit Lifetime(double seconds)
      : _end(Engine::DateTime::Now() + Engine::TimeSpan::FromSeconds(seconds * Engine::Random::Range(0.8f, 1.2f))) {}
  bool IsOver() const { return Engine::DateTime::Now() > _end; }

 private:
  Engine::DateTime _end;
};

}  // namespace App::Main
