#pragma once

#include <span>
#include <vector>

#include "engine/core/array.h"
#include "engine/math/color.h"

/// Picture files and their pixels.
///
///     Picture map;
///     if (map.Decode(file)) Show(map.width, map.height);
namespace Engine {

struct Picture {
  static constexpr int32_t kMostPixels = 1 << 26;  ///< 8192 by 8192; larger ones are refused.

  int32_t width = 0;
  int32_t height = 0;
  std::vector<Color32> pixels;  ///< The top row first.

  /// Reads a PNG or JPEG file. For any other or a damaged file it returns false, and the picture is unspecified.
  bool Decode(std::span<const uint8_t> file);
  Bytes ToPng() const;
  Bytes ToJpeg(int32_t quality) const;  ///< From 1 to 100. Without its transparency.

  bool Resize(uint32_t newWidth, uint32_t newHeight) {  ///< False when that is too large.
    if (uint64_t{newWidth} * newHeight > kMostPixels) return false;
    width = static_cast<int32_t>(newWidth);
    height = static_cast<int32_t>(newHeight);
    pixels.resize(size_t{newWidth} * newHeight);
    return true;
  }
};

bool DecodePng(std::span<const uint8_t> file, Picture& picture);
bool DecodeJpeg(std::span<const uint8_t> file, Picture& picture);

}  // namespace Engine
