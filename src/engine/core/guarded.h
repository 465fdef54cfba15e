#pragma once

#include "engine/core/console.h"

namespace Engine {

/// Calls `callback`. An error stands on the console, and the caller goes on with everybody else.
template <class F>
void Guarded(F&& callback) {
  try {
    callback();
  } catch (...) {
    Console::Exception();
  }
}

}  // namespace Engine
