#pragma once

#include "engine/hot/domain.h"

namespace Brannock {

/// Adds to each text that the domain's code logs where in that code this was, and lets it have loggers of its own.
void RegisterLogBindings(Engine::Hot::Domain& domain);

}  // namespace Brannock
