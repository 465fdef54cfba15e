#pragma once

#include <cstdint>

#include "engine/core/reflect.h"

namespace Engine {

struct Color {  ///< Each part from 0 to 1.
  REFLECT(struct)
  float r = 0, g = 0, b = 0, a = 0;
  friend bool operator==(const Color&, const Color&) = default;
};
struct Color32 {
  REFLECT(struct)
  uint8_t r = 0, g = 0, b = 0, a = 0;
  friend bool operator==(const Color32&, const Color32&) = default;
};

}  // namespace Engine
