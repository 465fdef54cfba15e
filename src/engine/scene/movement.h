#pragma once

#include <cstdint>

namespace Engine {

/// Differs whenever any transform has moved since somebody read its place in the world. Who follows many objects needs to
/// look at none of them while this stays the same.
uint64_t MovesSoFar();

}  // namespace Engine
