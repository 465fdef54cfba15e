#pragma once

#include <vector>

#include "engine/core/array.h"
#include "engine/core/ref.h"
#include "engine/math/color.h"

namespace Engine {

/// A picture: rows of pixels, the top one first.
class Texture : public Object {
  REFLECT()
 public:
  static constexpr int32_t kMostPixels = 1 << 26;  ///< 8192 by 8192; sizes beyond that are refused.

  Texture(int32_t width, int32_t height);  ///< Transparent.

  PROPERTY int32_t Width() const { return _width; }
  PROPERTY int32_t Height() const { return _height; }
  PROPERTY bool IsReadable() const { return _readable; }
  /// `InvalidOperationException` when it isn't readable.
  HIDDEN const std::vector<Color32>& Pixels() const;

  /// Takes size and pixels from a PNG or JPEG file. False, and no change, when `file` is no whole one. With `release`
  /// the pixels can't be read any more, and may go once they are where drawing needs them.
  bool LoadImage(const Bytes& file, bool release = false);
  HIDDEN static std::shared_ptr<Texture> Decode(const Bytes& file, bool release = false);  ///< A new one, or none.

 private:
  int32_t _width;
  int32_t _height;
  bool _readable = true;
  std::vector<Color32> _pixels;
};

}  // namespace Engine
