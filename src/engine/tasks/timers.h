#pragma once

#include "engine/core/delegate.h"

/// Calls at a point of real time, on a thread of their own: time-outs must fire while every other thread is blocked.
/// Keep the callbacks short.
namespace Engine::Timers {

uint64_t Start(double seconds, Action<> callback);
void Stop(uint64_t timer);  ///< Harmless for one that has fired.

}  // namespace Engine::Timers
