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

/// Raised for errors that have no caller left to catch them: those of forgotten tasks, posted calls and threads.
/// Listeners are called on the thread of the error.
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
