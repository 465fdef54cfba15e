#pragma once

#include "engine/core/console.h"

/// Calls that may fail without harm to the caller: the error is told, and the caller goes on.
namespace Engine {

/// For one of many callbacks: its error goes to the console, and the others have their turn.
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

/// For work that nobody waits for: its error is reported as unhandled.
template <class F>
void GuardedWork(F&& work) {
  try {
    work();
  } catch (...) {
    ReportUnhandled(CurrentError());
  }
}

}  // namespace Engine
