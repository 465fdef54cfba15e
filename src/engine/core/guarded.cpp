/*
 * Prints an error first, then raises it through an event that is never destroyed.
 */
#include "engine/core/guarded.h"

namespace Engine {

Event<ErrorPtr>& UnhandledError() {
  static Event<ErrorPtr>& event = *new Event<ErrorPtr>();
  return event;
}

void ReportUnhandled(const ErrorPtr& error) {
  Console::Exception(error);
  Guarded([&] { UnhandledError()(error); });
}

}  // namespace Engine
