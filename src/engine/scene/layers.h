#pragma once

#include <cstdint>

namespace Engine {

/// Whether a mask, such as that of a camera, has the bit of an object's layer. Of a number above 31, the lowest five bits
/// count.
constexpr bool HasLayer(int32_t layers, int32_t layer) { return layers >> (layer & 31) & 1; }

}  // namespace Engine
