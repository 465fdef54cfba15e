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
/// The same, but it may run earlier, between two frames, and so before ordinary posts. For short steps that others
/// wait for in a chain, which would else get on by one link a frame.
void PostPromptly(Action<> action);
/// Runs `action` inside this call when that is on the main thread, and posts it from any other thread.
void RunOrPost(Action<> action);

/// One turn: everything posted before it began. The frame loop calls this; so do tools and tests without frames.
/// Returns how many actions ran.
size_t RunPosted();

/// The time between two frames: sleeps, but for the prompt posts. It begins none after `until`. Returns the seconds
/// that the longest of them took.
double Idle(std::chrono::steady_clock::time_point until);

/// Waits until something is posted, at most this long. For loops that have nothing else to do.
void WaitForPost(double seconds);

}  // namespace Engine::MainThread
