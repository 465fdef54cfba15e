/*
 * Builds a picture from paint layers. `_cacheRenderTexture` holds the finished layers, the
 * progress texture of the cover painter is the mask of the present one, and `ShowPaint` blends
 * both with the present picture into `_resultRenderTexture`. Strokes go into the mask and are then
 * shown; a new brush or colour first bakes the result into the cache and wipes the mask. `Init`
 * has to come first, because it makes the textures and the material.
 */
#include "host/gameplay/painting/blend_paint_manager.h"

#include "host/gameplay/painting/canvas_steps.h"
#include "host/gameplay/painting/kept_objects.h"
#include "host/gameplay/painting/paint_managers.h"

namespace Lumora::Nimbra::Paint {

using namespace Engine;

namespace {

void CopyOver(const TexturePtr& source, const RenderTexturePtr& target) {
  // Without a source the target ends up transparent instead of keeping its old pixels.
  Fill(target, Color::Clear());
  if (source) Graphics::Blit(source, target);
}

}  // namespace

const std::shared_ptr<WithAlphaBlendPaintManager>& WithAlphaBlendPaintManager::Instance() {
  return KeptOrNew<WithAlphaBlendPaintManager>();
}
std::shared_ptr<CoverPaintBase> WithAlphaBlendPaintManager::CoverPaintManager() const {
  if (_paintType == PaintType::UI) return UIPaintManager::Instance();
  return NoAlphaCoverPaintManager::Instance();
}

void WithAlphaBlendPaintManager::Init(const Text& modelName, const TexturePtr& brushTexture,
                                      const TexturePtr& pictureTexture, const TexturePtr& originTexture,
                                      const Color& backgroundColor, PaintType paintType, float brushScale,
                                      const Ref<Camera>& camera, int32_t renderTextureSize) {
  // Set first, since the next `Init` picks the painter by this type.
  _paintType = paintType;
  Init(modelName, brushTexture, pictureTexture, originTexture, backgroundColor, brushScale, camera, renderTextureSize);
}
void WithAlphaBlendPaintManager::Init(const Text& modelName, const TexturePtr& brushTexture,
                                      const TexturePtr& pictureTexture, const TexturePtr& originTexture,
                                      PaintType paintType, float brushScale, const Ref<Camera>& camera,
                                      int32_t renderTextureSize) {
  Init(modelName, brushTexture, pictureTexture, originTexture, Color::White(), paintType, brushScale, camera,
       renderTextureSize);
}
void WithAlphaBlendPaintManager::Init(const Text& modelName, const TexturePtr& brushTexture,
                                      const TexturePtr& pictureTexture, const TexturePtr& originTexture,
                                      const Color& backgroundColor, float brushScale, const Ref<Camera>& camera,
                                      int32_t renderTextureSize) {
  const auto painter = CoverPaintManager();
  // The painter goes first: its `Init` makes a new progress texture, which the blend material
  // takes below.
  painter->Init(modelName, brushTexture, pictureTexture, originTexture, brushScale, camera, renderTextureSize);
  // The caller's alpha is dropped: opaque white (1, 1, 1, 1) is kept as (1, 1, 1, 0).
  _backgroundColor = {backgroundColor.r, backgroundColor.g, backgroundColor.b, 0};
  _resultRenderTexture = painter->CreateRenderTexture(renderTextureSize);
  _cacheRenderTexture = painter->CreateRenderTexture(renderTextureSize);
  _blendMaterial = std::make_shared<Material>(Shader::Find("Lumora/BlendColor"));
  _blendMaterial->SetTexture("_ColorTex", painter->GetProgressTexture());
  _blendMaterial->SetMainTexture(_cacheRenderTexture);
  _blendMaterial->SetTexture("_MainTex2", pictureTexture);
  SetPaintTextureScale({1, 1});
  ResetPaint(originTexture);
}

// Writes only the result. Cache and mask stay as they are, so the present layer can still grow.
// Before `Init` there is no material, and nothing happens.
void WithAlphaBlendPaintManager::ShowPaint(bool clearColor) {
  if (!_blendMaterial) return;
  if (clearColor) Fill(_resultRenderTexture, _backgroundColor);
  Graphics::Blit(_cacheRenderTexture, _resultRenderTexture, _blendMaterial);
}
// Makes the present layer part of the cache and begins an empty one. The mask may only be reset
// after the copy, or its strokes would be lost. Progress then counts from nothing again.
void WithAlphaBlendPaintManager::SaveToCache() {
  ShowPaint(false);
  CopyOver(_resultRenderTexture, _cacheRenderTexture);
  CoverPaintManager()->ResetProgressTexture();
}
void WithAlphaBlendPaintManager::ResetPaint(const TexturePtr& originTexture) {
  // With the old strokes still in the mask, `ShowPaint` would blend them over the new origin.
  CoverPaintManager()->ResetProgressTexture();
  CopyOver(originTexture, _cacheRenderTexture);
  ShowPaint(true);
  SaveToCache();  // with the background, into which soft strokes fade
}

// The stroke goes only into the mask, not onto the painter's own canvas; its colour comes in when
// `ShowPaint` blends.
void WithAlphaBlendPaintManager::Painting(const Vector2& screenPosition, bool lerp) {
  CoverPaintManager()->PaintingProgress(screenPosition, lerp);
  ShowPaint(false);
}
void WithAlphaBlendPaintManager::PaintingByUV(const Vector2& UV, bool lerp) {
  CoverPaintManager()->PaintingProgressByUV(UV, lerp);
  ShowPaint(false);
}
void WithAlphaBlendPaintManager::AreaPaint(const Vector2& uvStartPos, const Vector2& uvEndPos) {
  // Unlike a stroke, this also paints the painter's own canvas. `true` records the area in the
  // mask, which `ShowPaint` needs.
  CoverPaintManager()->AreaPaint(uvStartPos, uvEndPos, true);
  ShowPaint(false);
}

void WithAlphaBlendPaintManager::SetPaintColor(const TexturePtr& brushTexture, const Color& color,
                                               bool changeBrushSize) {
  // Has to come before the change. The painter fills one and the same texture with each colour, so
  // red strokes still in the mask would turn blue with the next colour.
  SaveToCache();
  CoverPaintManager()->SetPaintColor(brushTexture, color, changeBrushSize);
  _blendMaterial->SetTexture("_MainTex2", CoverPaintManager()->ColorTexture());
}
void WithAlphaBlendPaintManager::SetBrushTexture(const TexturePtr& brushTexture, const TexturePtr& pictureTexture,
                                                 bool changeBrushSize) {
  SaveToCache();
  CoverPaintManager()->SetBrushTexture(brushTexture, pictureTexture, changeBrushSize);
  _blendMaterial->SetTexture("_MainTex2", pictureTexture);
}
void WithAlphaBlendPaintManager::SetPaintTextureScale(const Vector2& scale) {
  _blendMaterial->SetTextureScale("_MainTex2", scale);
}

// The argument is ignored. With 0.999, a channel of 254 out of 255, about 0.996, doesn't count
// yet. The overloads below pass their own limit on.
float WithAlphaBlendPaintManager::GetProgress(float) { return CoverPaintManager()->GetProgress(0, 0, 1, 1, 0.999f); }
float WithAlphaBlendPaintManager::GetProgress(float xPercent, float yPercent, float blockWidthPercent,
                                              float blockHeightPercent, float minWhiteValue) {
  return CoverPaintManager()->GetProgress(xPercent, yPercent, blockWidthPercent, blockHeightPercent, minWhiteValue);
}
float WithAlphaBlendPaintManager::GetProgress(float xPercent, float yPercent, float blockWidthPercent,
                                              float blockHeightPercent, const TexturePtr& limitTexture,
                                              float minWhiteValue) {
  return CoverPaintManager()->GetProgress(
      xPercent, yPercent, blockWidthPercent, blockHeightPercent, limitTexture, minWhiteValue);
}

void WithAlphaBlendPaintManager::Destroy() {
  // Takes over the kept pointer, so that this object lives until the end of the method even if
  // that was the last one.
  const auto self = std::move(Kept<WithAlphaBlendPaintManager>());
  _blendMaterial = nullptr;
  _resultRenderTexture = _cacheRenderTexture = nullptr;
  UIPaintManager::Instance()->Destroy();
  NoAlphaCoverPaintManager::Instance()->Destroy();
}

}  // namespace Lumora::Nimbra::Paint
