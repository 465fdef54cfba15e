#pragma once

#include <chrono>

#include "engine/tasks/main_thread.h"
#include "engine/tasks/manual_clock.h"

namespace Engine {

/// Runs turns of the main thread until `condition` holds. False when it doesn't come true at all.
template <class F>
bool RunUntil(F condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(2);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    MainThread::WaitForPost(0.005);  // other threads may make it true without a post
    MainThread::RunPosted();
  }
  return true;
}

/// The same under a `ManualClock`: each turn takes a fiftieth of a second, so that requests have time on a busy machine, too.
template <class F>
bool Becomes(F condition) {
  return RunUntil([&] {
    ManualClock::Advance(0.02);
    return condition();
  });
}

/// Runs turns for this long: only to show that something doesn't happen.
inline void RunFor(double seconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
  RunUntil([&] { return std::chrono::steady_clock::now() >= end; });
}

}  // namespace Engine
