#include "host/hotcode/domains/s_object.h"

#include "engine/core/guarded.h"

namespace Brannock {

void SObjectInternal::Dispose() {
  _destroyed = true;
  Engine::Guarded([this] { OnDispose(); });
}

}  // namespace Brannock
