#pragma once

#include "engine/scene/world.h"
#include "support/built_in_package.h"
#include "support/pixels.h"

namespace Lumora::Nimbra {

using namespace Engine;

/// A scene with the shaders of the app, and pictures to paint with.
class Easel : public World {
 protected:
  static constexpr Color32 kRed = {255, 0, 0, 255}, kGreen = {0, 255, 0, 255}, kBlue = {0, 0, 255, 255},
                           kBlack = {0, 0, 0, 255}, kWhite = {255, 255, 255, 255};

  Easel() { static const BuiltInPackage package; }

  /// Red on the left, green on the right.
  static std::shared_ptr<Texture> TwoColors() {
    const auto picture = PictureOf({1, 0, 0, 1}, 100, 100);
    for (int32_t y = 0; y < 100; ++y) {
      for (int32_t x = 50; x < 100; ++x) picture->SetPixel(x, y, {0, 1, 0, 1});
    }
    return picture;
  }
  /// An opaque square, so many pixels wide.
  static std::shared_ptr<Texture> Brush(int32_t size) { return PictureOf({1, 1, 1, 1}, size, size); }
};

}  // namespace Lumora::Nimbra
