#pragma once

#include "engine/core/array.h"

namespace Packer {

/// Gives the invisible pixels of a PNG file the colour of the nearest visible one. When a picture is scaled, its edges mix
/// with those pixels, which would otherwise be black.
Engine::Bytes SpreadColors(const Engine::Bytes& png);

}  // namespace Packer
