#pragma once

#include <cstdint>

namespace Engine {

/// A number that changes when a transform moves whose place in the world was read since its last move. As long as the
/// number stays the same, code that follows many objects needs to look at none of them.
uint64_t MovesSoFar();

}  // namespace Engine
