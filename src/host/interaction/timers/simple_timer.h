#pragma once

#include "engine/core/event.h"

namespace Lumora::Nimbra::Interaction {

enum class SimpleTimerMode {
  Timeout,        ///< Fires once, after its time.
  Interval,       ///< Fires every time its period is over.
  FrameLoop,      ///< Fires once a frame.
  FixedFrameLoop  ///< Fires once for each step of the physics.
};

/// Counts time and calls its listeners when it is due. `TimerSystem` drives its timers; a timer of your own is driven by
/// whoever calls `Update`.
///
///     SimpleTimer timer(SimpleTimerMode::Interval);
///     timer.OnTrigger += [](int32_t count) { ... };
///     timer.Start(0.5f);
///     timer.Update(Time::Delta());               // every frame
///
/// An error in a listener is logged, and the timer goes on.
class SimpleTimer {
  REFLECT()
 public:
  explicit SimpleTimer(SimpleTimerMode mode = SimpleTimerMode::Timeout) : Mode(mode) {}

  Engine::Event<int32_t> OnTrigger;  ///< Raised with the number of times that the timer has fired.

  PROPERTY bool IsRunning = false;
  PROPERTY float Time = 0;  ///< The time-out or the period in seconds.
  PROPERTY int32_t TriggerTimes = 0;
  PROPERTY SimpleTimerMode Mode;

  /// Starts from the beginning; the sign of `time` doesn't matter. Throws when the timer is running.
  void Start(float time);
  void Stop(bool resetData = false);
  void Reset();  ///< Stops the timer and sets its time and its counts to 0.

  PROPERTY bool Completed() const;  ///< Whether this is a time-out that has fired. One of 0 seconds never says so.
  PROPERTY float Progress() const;  ///< The part of the present period that is over.

  void Update();  ///< Counts the time since the last frame, on the game clock.
  /// Counts this much time. An interval fires as often as its period fits in, at most a thousand times.
  void Update(float time);
  void FixedUpdate();  ///< Fires if this is a `FixedFrameLoop`, even when it was stopped.
  void Trigger();      ///< Calls the listeners.

 private:
  void Fire();
  float currentTime = 0;
};
using SimpleTimerPtr = std::shared_ptr<SimpleTimer>;

}  // namespace Lumora::Nimbra::Interaction
