/*
 * Finds the texture coordinate of the model under a screen point, works out how large a stamp is,
 * and reads canvases back into ordinary textures. `HitUVPosition` takes `_screenPosition`, asks
 * the virtual `ScreenPosToUV` and leaves the answer in `_textureCoord` for painters to draw at.
 * `SaveTexture` can pass what it read to `CountPixels`, which reports through the two progress
 * actions.
 */
#include "host/gameplay/painting/paint_base.h"

#include "engine/files/files.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "host/gameplay/painting/canvas_steps.h"

namespace Lumora::Nimbra::Paint {

using namespace Engine;

void PaintBase::UseSHV(bool isShv, float brightness) {
  _isShv = isShv;
  _brightness = brightness;
}

RenderTexturePtr PaintBase::CreateRenderTexture(int32_t size) const {
  return std::make_shared<RenderTexture>(size, size, 24);
}
TexturePtr PaintBase::GetMiniTexture(const Color& color, int32_t size) const {
  auto texture = std::make_shared<Texture>(size, size, PixelFormat::RGBA8, true);
  Array<Color> pixels(static_cast<size_t>(texture->Width()) * static_cast<size_t>(texture->Height()));
  std::ranges::fill(pixels, color);
  texture->SetPixels(0, 0, texture->Width(), texture->Height(), pixels);
  texture->Apply();
  return texture;
}

void PaintBase::SetCamera(const Ref<Camera>& camera) { _camera = camera ? camera : Camera::Main(); }

// Matches part of a name, with case: `Wall` also accepts `BigWall2`.
bool PaintBase::IsModel(const Ref<SceneObject>& object) const {
  return object && std::string_view(object->Name()).find(std::string_view(_modelName)) != std::string_view::npos;
}

// In texture coordinates, not pixels: a brush 256 wide at scale 0.1 on a canvas of 512 gives 0.1 *
// 256 * 0.5 / 512 = 0.025.
float PaintBase::StampRadius() const {
  return _brushScale * static_cast<float>(_brushSize) * 0.5f / static_cast<float>(_renderTextureSize);
}

// `places` must not be empty, as `minmax` requires. The result isn't clipped to 0..1, so near a
// border it reaches beyond the canvas.
Rect PaintBase::AreaOf(std::span<const Vector2> places) const {
  const float radius = StampRadius();
  const auto x = std::ranges::minmax(places, {}, &Vector2::x), y = std::ranges::minmax(places, {}, &Vector2::y);
  return Rect::FromCorners({x.min.x - radius, y.min.y - radius}, {x.max.x + radius, y.max.y + radius});
}

Vector2 PaintBase::ScreenPosToUV(const Vector2& screenPos) {
  if (!_camera) return kNowhere;
  for (const RayHit& hit : Physics::RaycastAll(_camera->ScreenRay({screenPos.x, screenPos.y, 0}), 1000)) {
    // Other objects are skipped, so they don't shield the model. The first hit that matches
    // settles the result, even when it has no mesh to take coordinates from.
    if (!IsModel(hit.collider->Owner())) continue;
    const auto surface = hit.collider.As<MeshCollider>();
    if (!surface || !surface->SharedMesh()) return kNowhere;
    return _uvIndex == 2 ? hit.uv2 : hit.uv;
  }
  return kNowhere;
}

bool PaintBase::HitUVPosition() {
  // A miss is stored too, so `TextureCoord` is then (-1, -1).
  _textureCoord = ScreenPosToUV(_screenPosition);
  if (_textureCoord == kNowhere) return false;
  if (_paintSuccessAction) _paintSuccessAction();
  return true;
}

TexturePtr PaintBase::SaveTexture(const RenderTexturePtr& renderTexture, const MaterialPtr& material, bool isProgress,
                                  bool isSave, const Text& path) {
  TexturePtr picture;
  ReadBack(renderTexture, picture);
  if (material) material->SetMainTexture(picture);
  if (isProgress && (_whiteProgressAction || _blackProgressAction)) CountPixels(*picture);
  if (isSave) Files::WriteAll(path, picture->ToPng().Span());
  return picture;
}

void PaintBase::CountPixels(const Texture& picture) const {
  int32_t white = 0, black = 0;
  for (const Color32& pixel : picture.Pixels()) {
    const Color color = ToColor(pixel);
    if (_isShv) {
      float hue, saturation, value;
      color.ToHsv(hue, saturation, value);
      // With a brightness of 0.95, values below 0.05 are black and those above 0.95 white; the
      // rest count as neither. Below 0.5 the ranges overlap: at 0.4, a value of 0.5 counts as
      // both.
      black += value < 1 - _brightness;
      white += value > _brightness;
    } else {
      black += pixel.r == 0;
      white += pixel.r == 255;
    }
  }
  const auto count = static_cast<float>(picture.Pixels().size());
  if (_blackProgressAction) _blackProgressAction(static_cast<float>(black) / count);
  if (_whiteProgressAction) _whiteProgressAction(static_cast<float>(white) / count);
}

}  // namespace Lumora::Nimbra::Paint
