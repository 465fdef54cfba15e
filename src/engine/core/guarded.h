#pragma once

#include "engine/core/console.h"

/// For callers that go on whatever the called code does: an error ends there, and is told.
namespace Engine {

/// Calls `callback`, one of many. Its error stands on the console.
template <class F>
void Guarded(F&& callback) {
  try {
    callback();
  } catch (...) {
    Console::Exception();
  }
}

/// Errors that nobody was left to catch: of forgotten tasks, posted calls and threads. Raised on the thread of the error.
Event<ErrorPtr>& UnhandledError();
void ReportUnhandled(const ErrorPtr& error);  ///< Writes the console line and raises `UnhandledError`.

/// Calls `work` that stands for itself. Its error is reported as unhandled.
template <class F>
void GuardedWork(F&& work) {
  try {
    work();
  } catch (...) {
    ReportUnhandled(CurrentError());
  }
}

}  // namespace Engine
