/*
 * Runs OnDispose once, and marks the object as destroyed even when that throws.
 */
#include "host/base/destroyable.h"

#include "engine/core/console.h"

namespace Lumora::Corla {

void Destroyable::Dispose() {
  if (_diposing) return;
  // Set before OnDispose, so a nested Dispose call returns at once.
  _diposing = true;
  try {
    OnDispose();
  } catch (...) {
    Engine::Console::Exception();
  }
  _destroyed = true;
}

}  // namespace Lumora::Corla
