#pragma once

#include "engine/core/event.h"

namespace Engine {

/// Raised by a single load of a scene when all others have gone, before the new one's first object is made. Whoever keeps
/// what belongs to a scene drops it then.
Event<>& SceneChanges();

}  // namespace Engine
