#pragma once

#include <chrono>

#include "engine/core/delegate.h"

/// The thread that owns scenes and components: the one on which the program started.
///
///     MainThread::Post([label] { label->SetText("Done"); });
namespace Engine::MainThread {

bool IsCurrent();

/// Runs `action` on the main thread in its next turn, after all that was posted before. Any thread may call this. If
/// `action` throws, the error is reported as unhandled.
void Post(Action<> action);
/// The same, but it may run earlier, between two frames, and so before ordinary posts. Use it for the short steps of a
/// chain in which each waits for the one before, because otherwise only one of them would run in each frame.
void PostPromptly(Action<> action);
/// Runs `action` inside this call when that is on the main thread, and posts it from any other thread.
void RunOrPost(Action<> action);

/// Runs everything that was posted before this call, and returns the number of actions. The frame loop calls this, and
/// so do tools and tests without frames.
size_t RunPosted();

/// Sleeps until the next frame is due, and meanwhile runs what is posted with `PostPromptly`. No action begins after
/// `until`. Returns the seconds that the longest action took.
double Idle(std::chrono::steady_clock::time_point until);

/// Waits until something is posted, at most this long. For loops that have nothing else to do.
void WaitForPost(double seconds);

}  // namespace Engine::MainThread
