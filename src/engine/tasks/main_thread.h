#pragma once

#include "engine/core/delegate.h"
#include "engine/core/event.h"

/// The thread that owns scenes and components: the one on which the program started.
namespace Engine::MainThread {

bool IsCurrent();

/// Runs `action` on the main thread in its next turn, in the order of posting. From any thread.
void Post(Action<> action);

/// One turn: everything posted before it began. The frame loop calls this; so do tools and tests without frames.
/// Returns how many actions ran.
size_t RunPosted();

/// Waits until something is posted, at most this long. For loops that have nothing else to do.
void WaitForPost(double seconds);

}  // namespace Engine::MainThread

namespace Engine {

/// For errors that nobody is left to catch: of forgotten tasks and of threads. Writes the console line and raises
/// `UnhandledError`, on the calling thread.
void ReportUnhandled(const ErrorPtr& error);
Event<ErrorPtr>& UnhandledError();

}  // namespace Engine
