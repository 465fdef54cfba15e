#pragma once

#include "engine/hot/domain.h"

namespace Brannock {

/// Lets the domain's code destroy no object that survives loads and was there before it. Otherwise a game that destroys
/// whatever it finds would also take away what hears the device's back key, and no child would get out of it.
void ProtectObjectsOfTheHost(Engine::Hot::Domain& domain);

}  // namespace Brannock
