#pragma once

#include "engine/gpu/render_texture.h"
#include "engine/gpu/sprite.h"

namespace Engine {

inline constexpr Color32 kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlue{0, 0, 255, 255}, kBlack{0, 0, 0, 255};

/// The pixel of a target, or of the screen, counted from its lower left corner.
inline Color32 PixelOf(const std::shared_ptr<RenderTexture>& target, int32_t x = 0, int32_t y = 0) {
  RenderTexture::SetActive(target);
  Texture copy(1, 1);
  copy.ReadTarget({static_cast<float>(x), static_cast<float>(y), 1, 1}, 0, 0);
  return copy.Pixels().front();
}

/// A picture of one colour.
inline std::shared_ptr<Texture> PictureOf(const Color& color, int32_t width = 4, int32_t height = 4) {
  auto picture = std::make_shared<Texture>(width, height);
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) picture->SetPixel(x, y, color);
  }
  return picture;
}

/// A sprite of 16 by 16 pixels, a quarter of them white and the others black: one column of four. Seen from afar it is grey.
inline std::shared_ptr<Sprite> Stripes() {
  constexpr int32_t kSide = 16;
  auto picture = std::make_shared<Texture>(kSide, kSide, PixelFormat::RGBA8, true);
  for (int32_t i = 0; i < kSide * kSide; ++i)
    picture->SetPixel(i % kSide, i / kSide, i % 4 == 0 ? Color::White() : Color::Black());
  picture->SetFilter(FilterMode::Trilinear);
  return Sprite::Create(picture, {0, 0, kSide, kSide}, {}, 1);
}

inline void PrintTo(const Color32& color, std::ostream* out) {
  *out << int{color.r} << " " << int{color.g} << " " << int{color.b} << " " << int{color.a};
}

}  // namespace Engine
