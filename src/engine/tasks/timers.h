#pragma once

#include <chrono>

#include "engine/core/delegate.h"

/// Calls functions after a real time, on a thread of their own, so that time-outs fire even while all other threads are
/// blocked. Keep the callbacks short.
namespace Engine::Timers {

uint64_t Start(double seconds, Action<> callback);
void Stop(uint64_t timer);  ///< Stops a timer. Does nothing when it has fired already.

/// Call this after the clock was moved by hand: it returns when no timer is due any more. A timer's callback must not
/// call it.
void CatchUp();

/// Converts seconds into a duration of whole microseconds, so that a delay of 0.1f seconds ends with a frame of 0.1
/// seconds. The longest duration is a century.
std::chrono::nanoseconds DurationOf(double seconds);

}  // namespace Engine::Timers
