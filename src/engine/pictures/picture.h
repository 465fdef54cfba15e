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

  /// Reads a PNG or JPEG file, and turns photos as the camera was held. For any other or a damaged file it returns false,
  /// and the picture is unspecified.
  ///
  /// A picture with more than `mostPixels` gets smaller. When it can only be read as a whole, as a PNG, it may have four
  /// times as many.
  bool Decode(std::span<const uint8_t> file, int32_t mostPixels = kMostPixels);
  Bytes ToPng() const;
  Bytes ToJpeg(int32_t quality) const;  ///< From 1 to 100. Without its transparency.

  bool Resize(uint32_t newWidth, uint32_t newHeight) {  ///< False when that is too large.
    if (uint64_t{newWidth} * newHeight > kMostPixels) return false;
    width = static_cast<int32_t>(newWidth);
    height = static_cast<int32_t>(newHeight);
    pixels.resize(size_t{newWidth} * newHeight);
    return true;
  }
  void TurnOver();                       ///< The lowest row comes first afterwards, or the top row again.
  void Halve();                          ///< Makes it half as wide and high.
  void SetUpright(int32_t orientation);  ///< Turns and mirrors it. The numbers are those of EXIF.
};

bool DecodePng(std::span<const uint8_t> file, Picture& picture, int32_t mostPixels);
bool DecodeJpeg(std::span<const uint8_t> file, Picture& picture, int32_t mostPixels);
/// Whether a picture that can only be read as a whole may be so large.
inline bool FitsAsWhole(uint32_t width, uint32_t height, int32_t mostPixels) {
  return uint64_t{width} * height <=
         std::min(uint64_t{4} * static_cast<uint32_t>(mostPixels), uint64_t{Picture::kMostPixels});
}

}  // namespace Engine
