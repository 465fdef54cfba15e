#pragma once

#include <cstdint>

namespace Engine {

/// Whether any component is told of what a collider touches. `look` is the number that `Touches` had when it found that
/// out.
struct Hearing {
  int32_t look = 0;
  bool isHeard = false;
};

}  // namespace Engine
