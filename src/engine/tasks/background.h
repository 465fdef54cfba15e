#pragma once

#include "engine/core/delegate.h"

/// The time while the app is in the background. No frames run then and games stand still, but the host's own work on the
/// main thread goes on, such as downloads.
///
///     Background::PostToFrame([listener] { listener->Tell(); });    // for code of games, instead of `MainThread::Post`
namespace Engine::Background {

/// Whether the app is in the background. The app sets it, and any thread may ask.
bool IsNow();
void Set(bool isNow);

/// Runs `action` on the main thread in its next turn, as `MainThread::Post` does, but in the background only with the next
/// frame.
void PostToFrame(Action<> action);
/// Runs what was posted before this call, without what waits for a frame.
void RunPosted();

}  // namespace Engine::Background
