/*
 * Runs the cleanup once; a Dispose from inside it returns at once, with Destroyed still false.
 */
#include "host/base/callbacks/destroyable.h"

#include "engine/core/guarded.h"

namespace Lumora::Corla {

void Destroyable::Dispose() {
  if (_diposing) return;
  _diposing = true;
  Engine::Guarded([this] { OnDispose(); });
  _destroyed = true;
}

}  // namespace Lumora::Corla
