#pragma once

#include <chrono>

#include "engine/tasks/main_thread.h"

namespace Engine {

/// Runs turns of the main thread until `condition` holds. False when it doesn't come true at all.
template <class F>
bool RunUntil(F condition) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) return false;
    MainThread::WaitForPost(1);
    MainThread::RunPosted();
  }
  return true;
}

}  // namespace Engine
