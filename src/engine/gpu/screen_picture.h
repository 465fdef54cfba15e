#pragma once

#include "engine/core/array.h"

/// What the screen shows since the last drawing, for the window and for picture files.
namespace Engine::ScreenPicture {

/// The rows from the top down, each pixel as blue, green, red and a byte that says nothing: as window systems take them.
/// False when nothing was drawn at the screen's present size yet.
bool Read(std::vector<uint32_t>& pixels);

Bytes ToPng();  ///< Black when nothing was drawn yet.

}  // namespace Engine::ScreenPicture
