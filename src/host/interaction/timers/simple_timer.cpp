#include "host/interaction/timers/simple_timer.h"

#include <cmath>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

/// A period far below the length of a frame must not hold that up.
constexpr int kMostInOneUpdate = 1000;

}  // namespace

void SimpleTimer::Start(float time) {
  if (IsRunning) throw InvalidOperationException("SimpleTimer is already running");
  currentTime = 0;
  IsRunning = true;
  Time = std::fabs(time);
}

void SimpleTimer::Stop(bool resetData) {
  IsRunning = false;
  if (!resetData) return;
  Time = currentTime = 0;
  TriggerTimes = 0;
}

void SimpleTimer::Reset() { Stop(true); }

bool SimpleTimer::Completed() const {
  return Mode == SimpleTimerMode::Timeout && !IsRunning && Time != 0 && Progress() == 1;
}

float SimpleTimer::Progress() const { return Time == 0 ? 0 : currentTime / Time; }

void SimpleTimer::Update() { Update(Engine::Time::Delta()); }

void SimpleTimer::Update(float time) {
  if (!IsRunning || Mode == SimpleTimerMode::FixedFrameLoop) return;
  if (Mode == SimpleTimerMode::FrameLoop) return Fire();
  currentTime += time;
  if (!(currentTime >= Time)) return;
  if (Mode == SimpleTimerMode::Timeout) {
    // It stops first, so that a listener can start it again.
    currentTime = Time;
    IsRunning = false;
    return Fire();
  }
  // Listeners may stop the timer or change its period.
  for (int fired = 0; fired < kMostInOneUpdate; ++fired) {
    Fire();
    if (!IsRunning || Time == 0) return;
    currentTime = std::fmax(currentTime - Time, 0.f);
    if (currentTime < Time) return;
  }
  currentTime = std::fmod(currentTime, Time);
}

void SimpleTimer::FixedUpdate() {
  if (Mode == SimpleTimerMode::FixedFrameLoop) Fire();
}

void SimpleTimer::Trigger() {
  Guarded([&] { OnTrigger(TriggerTimes); });
}

void SimpleTimer::Fire() {
  ++TriggerTimes;
  Trigger();
}

}  // namespace Lumora::Nimbra::Interaction
