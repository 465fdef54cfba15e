#pragma once

#include "engine/core/delegate.h"

/// The thread that owns scenes and components: the one on which the program started.
///
///     MainThread::Post([label] { label->SetText("Done"); });
namespace Engine::MainThread {

bool IsCurrent();

/// Runs `action` on the main thread in its next turn, in the order of posting. From any thread. An escaping error is
/// reported as unhandled.
void Post(Action<> action);
/// Inside this call on the main thread; posted from any other.
void RunOrPost(Action<> action);

/// One turn: everything posted before it began. The frame loop calls this; so do tools and tests without frames.
/// Returns how many actions ran.
size_t RunPosted();

/// Waits until something is posted, at most this long. For loops that have nothing else to do.
void WaitForPost(double seconds);

}  // namespace Engine::MainThread
