#pragma once

#include "engine/core/console.h"

/// Functions that make a call and report its error, so that the caller can go on.
namespace Engine {

/// Calls one of several callbacks. An error is written to the console, so the others can still be called.
template <class F>
void Guarded(F&& callback) {
  try {
    callback();
  } catch (...) {
    Console::Exception();
  }
}

/// Errors that nobody was left to catch: of forgotten tasks, posted calls and threads. Raised on their own thread.
Event<ErrorPtr>& UnhandledError();
void ReportUnhandled(const ErrorPtr& error);  ///< Writes the console line and raises `UnhandledError`.

/// Runs work that nobody waits for. An error is reported as unhandled.
template <class F>
void GuardedWork(F&& work) {
  try {
    work();
  } catch (...) {
    ReportUnhandled(CurrentError());
  }
}

}  // namespace Engine
