#pragma once

#include <cstdint>

namespace Engine {

/// Whether any component hears what a collider touches, as of some step.
struct Hearing {
  int32_t look = 0;
  bool isHeard = false;
};

}  // namespace Engine
