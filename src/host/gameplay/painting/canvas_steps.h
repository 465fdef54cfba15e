#pragma once

#include "engine/gpu/graphics.h"

/// Steps that all painters share. The texture that they draw into stays the active target.
namespace Lumora::Nimbra::Paint {

using TexturePtr = std::shared_ptr<Engine::Texture>;
using RenderTexturePtr = std::shared_ptr<Engine::RenderTexture>;
using MaterialPtr = std::shared_ptr<Engine::Material>;

/// Throws without a target, because none would stand for the screen.
inline void DrawInto(const RenderTexturePtr& target) {
  if (!target) throw Engine::NullReferenceException("There is no texture to paint on.");
  Engine::RenderTexture::SetActive(target);
}

inline void Fill(const RenderTexturePtr& target, const Engine::Color& color) {
  DrawInto(target);
  Engine::DrawNow::Clear(true, true, color);
}

/// While it lives, `DrawNow` draws into a texture whose sides go from 0 to 1.
class UnitCanvas {
 public:
  explicit UnitCanvas(const RenderTexturePtr& target) {
    DrawInto(target);
    Engine::DrawNow::Push();
    Engine::DrawNow::LoadOrtho();
  }
  UnitCanvas(const UnitCanvas&) = delete;
  ~UnitCanvas() { Engine::DrawNow::Pop(); }
};

/// Lets `draw` paint on an area of a canvas. Where the canvas is transparent, edges keep the colour of their paint.
template <class F>
void PaintOver(RenderTexturePtr canvas, const Engine::Rect& area, F draw) {
  using namespace Engine;
  const RenderTexturePtr sheet = RenderTexture::Borrow(canvas->Width(), canvas->Height(), 0, PixelFormat::RGBA16Float);
  const auto copy = std::make_shared<Material>(Shader::Find("Lumora/Paint/Sheet"));
  const auto copyArea = [&](int pass, float pixelsAround) {
    const Vector2 edge =
        Vector2{1 / static_cast<float>(canvas->Width()), 1 / static_cast<float>(canvas->Height())} * pixelsAround;
    const Rect all = Rect::FromCorners(area.Min() - edge, area.Max() + edge);
    if (DrawNow::SetPass(copy, pass)) DrawNow::Quad(all, all);
  };
  {
    const UnitCanvas drawing(sheet);
    copy->SetMainTexture(canvas);
    copyArea(0, 2);
    draw();
  }
  const UnitCanvas drawing(canvas);
  copy->SetMainTexture(sheet);
  copyArea(1, 1);  // with the pixels beside the paint, which get its colour
  RenderTexture::Return(sheet);
}

/// Draws a whole picture as a square, whose sides are twice as long as `half`.
inline void DrawSquare(const Engine::Vector2& center, float half) {
  Engine::DrawNow::Quad({0, 0, 1, 1}, {center.x - half, center.y - half, half * 2, half * 2});
}

/// Copies a texture into main memory. `copy` is made anew when it has another size. No texture is active afterwards.
inline void ReadBack(const RenderTexturePtr& source, TexturePtr& copy) {
  const int32_t width = source->Width(), height = source->Height();
  if (!copy || copy->Width() != width || copy->Height() != height) {
    copy = std::make_shared<Engine::Texture>(width, height);
  }
  Engine::RenderTexture::SetActive(source);
  copy->ReadTarget({0, 0, static_cast<float>(width), static_cast<float>(height)}, 0, 0);
  Engine::RenderTexture::SetActive(nullptr);
}

}  // namespace Lumora::Nimbra::Paint
