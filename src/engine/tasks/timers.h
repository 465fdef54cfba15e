#pragma once

#include <chrono>

#include "engine/core/delegate.h"

/// Calls at a point of real time, on a thread of their own: time-outs must fire while every other thread is blocked.
/// Keep the callbacks short.
namespace Engine::Timers {

uint64_t Start(double seconds, Action<> callback);
void Stop(uint64_t timer);  ///< Harmless for one that has fired.

/// After the clock was moved by hand: returns when no timer is due any more. Not from a timer's callback.
void CatchUp();

/// In whole microseconds, so that a delay of 0.1f seconds ends with a frame of 0.1 seconds. At most a century.
std::chrono::nanoseconds DurationOf(double seconds);

}  // namespace Engine::Timers
