#pragma once

#include <span>

#include "engine/pictures/texture.h"

/// The formats of picture files. False, and an unspecified picture, for anything that isn't a whole file of the format.
namespace Engine {

struct Picture {
  int32_t width = 0;
  int32_t height = 0;
  std::vector<Color32> pixels;

  /// False when that is more than a texture may hold.
  bool Resize(uint32_t newWidth, uint32_t newHeight) {
    if (uint64_t{newWidth} * newHeight > Texture::kMostPixels) return false;
    width = static_cast<int32_t>(newWidth);
    height = static_cast<int32_t>(newHeight);
    pixels.resize(size_t{newWidth} * newHeight);
    return true;
  }
};

bool DecodePng(std::span<const uint8_t> file, Picture& picture);
bool DecodeJpeg(std::span<const uint8_t> file, Picture& picture);

}  // namespace Engine
