/*
 * Stamps a brush onto a canvas, `_renderTexture`, and into `_progressTexture`, which records what
 * is covered. Screen positions are first turned into texture coordinates, and then both kinds of
 * input end in `Stroke`, which can fill the gap since the last point. `_lastUVPos` links one call
 * to the next until `EndPaint` cuts the line. Progress is measured by reading the texture back
 * into main memory and counting pixels. `Init` makes the textures, and after `Destroy` strokes do
 * nothing and progress is 0.
 */
#include "host/gameplay/painting/cover_paint_base.h"

#include "host/gameplay/painting/canvas_steps.h"

namespace Lumora::Nimbra::Paint {

using namespace Engine;

namespace {

bool IsOnCanvas(const Vector2& uv) { return uv.x >= 0 && uv.x <= 1 && uv.y >= 0 && uv.y <= 1; }

/// Converts a part from 0 to 1 into a number of pixels, at most `count`.
int32_t PartOf(int32_t count, float share) {
  // For 512 pixels a share of 0.3 gives 153.6, cut to 153. Negative shares and NaN give 0. The
  // limit is applied before the cast, because a float too big for the integer would be undefined
  // there.
  const float pixels = static_cast<float>(count) * share;
  return pixels > 0 ? static_cast<int32_t>(std::min(pixels, static_cast<float>(count))) : 0;
}

const Color32& PixelAt(const Texture& picture, int32_t x, int32_t y) {
  return picture.Pixels()[static_cast<size_t>(y) * static_cast<size_t>(picture.Width()) + static_cast<size_t>(x)];
}

}  // namespace

void CoverPaintBase::Init(const Text& modelName, const TexturePtr& brushTexture, const TexturePtr& pictureTexture,
                          const TexturePtr& originTexture, float brushScale, const Ref<Camera>& camera,
                          int32_t renderTextureSize) {
  // Must be cleared before the steps below: `ResetProgressTexture` does nothing while it is set.
  _destroyed = false;
  _lastUVPos = kNowhere;
  _pictureTextureScale = {1, 1};
  _modelName = modelName;
  _renderTextureSize = std::max(renderTextureSize, 1);
  SetCamera(camera);
  if (!_whiteBrushTexture) _whiteBrushTexture = CreateRenderTexture(8);
  // Filled at each `Init`, even if the texture is kept, because the colour depends on
  // `progressAntiColor`: there, dark means painted.
  Fill(_whiteBrushTexture, progressAntiColor ? Color::Black() : Color::White());
  MakeCanvas(originTexture, _renderTextureSize);
  _progressTexture = CreateRenderTexture(_renderTextureSize);
  ResetProgressTexture();
  CreateMaterials();
  _brushScale = brushScale;
  SetBrushTexture(brushTexture, pictureTexture, true);
}

void CoverPaintBase::MakeCanvas(const TexturePtr& originTexture, int32_t size) {
  _renderTexture = CreateRenderTexture(size);
  Fill(_renderTexture, Color::Black());
  if (originTexture) Graphics::Blit(originTexture, _renderTexture);
}

// Only the canvas is made anew. The recorded progress stays until `ResetProgressTexture`.
void CoverPaintBase::ChangePaintTarget(const Text& modelName, const TexturePtr& originTexture,
                                       int32_t renderTextureSize) {
  _modelName = modelName;
  MakeCanvas(originTexture, renderTextureSize);
}

// Without this, the next stroke with `lerp` would be joined to the end of this one.
void CoverPaintBase::EndPaint() { _textureCoord = _lastUVPos = kNowhere; }

void CoverPaintBase::Painting(const Vector2& screenPosition, bool recordProgress, bool lerp) {
  PaintAtScreen(screenPosition, true, recordProgress, lerp);
}
void CoverPaintBase::PaintingProgress(const Vector2& screenPosition, bool lerp) {
  PaintAtScreen(screenPosition, false, true, lerp);
}
void CoverPaintBase::PaintingByUV(const Vector2& UV, bool recordProgress, bool lerp) {
  PaintAt(UV, true, recordProgress, lerp);
}
void CoverPaintBase::PaintingProgressByUV(const Vector2& UV, bool lerp) { PaintAt(UV, false, true, lerp); }

void CoverPaintBase::PaintAtScreen(const Vector2& screenPosition, bool canvas, bool progress, bool lerp) {
  if (_destroyed) return;
  _screenPosition = screenPosition;
  if (HitUVPosition()) Stroke(canvas, progress, lerp);
  // Set after the stroke, which still needs the previous point to fill the gap.
  _lastUVPos = _textureCoord;
}

// A point off the canvas paints nothing but is still remembered, which breaks the line: after x =
// 0.9, 1.1 and 0.95 only the first and the last are stamped, with nothing between them.
void CoverPaintBase::PaintAt(const Vector2& uv, bool canvas, bool progress, bool lerp) {
  if (_destroyed) return;
  _textureCoord = uv;
  if (IsOnCanvas(uv)) {
    if (_paintSuccessAction) _paintSuccessAction();
    Stroke(canvas, progress, lerp);
  }
  _lastUVPos = uv;
}

void CoverPaintBase::Stroke(bool canvas, bool progress, bool lerp) {
  if (_destroyed) return;  // by the callback just now
  std::vector<Vector2> places = {_textureCoord};
  if (lerp) {
    const std::vector<Vector2> between = PlacesBetween();
    places.insert(places.end(), between.begin(), between.end());
  }
  const auto stamp = [&](const MaterialPtr& material) {
    for (const Vector2& place : places) {
      // Goes before `SetPass`, so that the pass is set up with the part of the picture for this
      // place.
      UpdateBrushData(place);
      if (DrawNow::SetPass(material, 0)) OnDrawEachCoord(place.x, place.y);
    }
  };
  if (canvas) PaintOver(_renderTexture, AreaOf(places), [&] { stamp(_material); });
  if (progress) {
    const UnitCanvas drawing(_progressTexture);
    stamp(_progressMat);
  }
}

// Gives the points strictly between the last point and the present one, as the ends get stamps of
// their own. For a distance of 0.1 and a `PaintMaxDistance` of 0.03 the count is 3, at 1/4, 2/4
// and 3/4 of the way, so the steps are 0.025 long.
std::vector<Vector2> CoverPaintBase::PlacesBetween() const {
  if (!IsOnCanvas(_lastUVPos)) return {};
  const Vector2 way = _textureCoord - _lastUVPos;
  const float distance = way.Length();
  if (!(distance > PaintMaxDistance)) return {};
  // More than some for each pixel would only cost time.
  const float most = static_cast<float>(_renderTextureSize) * 2;
  // Zero or less can't be a divisor and means the full number, for example 1024 for a size of 512.
  const auto count = static_cast<int32_t>(PaintMaxDistance > 0 ? std::min(distance / PaintMaxDistance, most) : most);
  std::vector<Vector2> places;
  for (int32_t i = 1; i <= count; ++i) {
    places.push_back(_lastUVPos + way * (static_cast<float>(i) / static_cast<float>(count + 1)));
  }
  return places;
}

// Makes a stamp show the part of the picture that lies under it, so that neighbouring stamps
// continue one picture. At 0.5 with radius 0.1 and scale 1, the tiling is 0.2 and the offset 0.4,
// so the stamp covers 0.4 to 0.6 of the picture.
void CoverPaintBase::UpdateBrushData(const Vector2& uv) {
  const float radius = StampRadius();
  const Vector2& scale = _pictureTextureScale;
  static const int32_t kPicture = Shader::PropertyId("_MainTex");
  _material->SetTextureScale(kPicture, {radius * 2 * scale.x, radius * 2 * scale.y});
  _material->SetTextureOffset(kPicture, {(uv.x - radius) * scale.x, (uv.y - radius) * scale.y});
}

void CoverPaintBase::AreaPaint(const Vector2& uvStartPos, const Vector2& uvEndPos, bool recordProgress) {
  if (_destroyed) return;
  // The corners may come in any order: x from 0.8 to 0.3 becomes 0.3 to 0.8. `minmax` returns
  // references, which is why it gets the parameters themselves and no temporary values.
  const auto [left, right] = std::minmax(uvStartPos.x, uvEndPos.x);
  const auto [low, high] = std::minmax(uvStartPos.y, uvEndPos.y);
  const Rect area = Rect::FromCorners({left, low}, {right, high});
  const auto paint = [&](const MaterialPtr& material) {
    if (DrawNow::SetPass(material, 0)) DrawNow::Quad(area, area);
  };
  PaintOver(_renderTexture, area, [&] { paint(_areaPaintMat); });
  if (recordProgress) {
    const UnitCanvas drawing(_progressTexture);
    paint(_areaPaintProgressMat);
  }
}

void CoverPaintBase::SetPaintColor(const TexturePtr& brushTexture, const Color& color, bool changeBrushSize) {
  if (_destroyed) return;
  if (!_colorTexture) _colorTexture = CreateRenderTexture(8);
  // The colour becomes a small picture, so that it takes the same way as any other picture.
  Fill(_colorTexture, color);
  SetBrushTexture(brushTexture, _colorTexture, changeBrushSize);
}

void CoverPaintBase::SetProgressTexture(const TexturePtr& texture) {
  if (_destroyed) return;
  Fill(_progressTexture, Color::Black());
  Graphics::Blit(texture, _progressTexture);
}
void CoverPaintBase::ResetProgressTexture() {
  if (!_destroyed) Fill(_progressTexture, Unpainted());
}

// Cuts the block off at the edge of the texture: with 512 pixels, a start of 0.75 and a width of
// 0.5 give 384 and 128, not 256. `PixelAt` doesn't check, so it relies on this.
CoverPaintBase::Block CoverPaintBase::BlockOf(float x, float y, float width, float height) const {
  const int32_t wide = _progressTexture->Width(), high = _progressTexture->Height();
  const int32_t left = PartOf(wide, x), bottom = PartOf(high, y);
  return {left, bottom, std::min(PartOf(wide, width), wide - left), std::min(PartOf(high, height), high - bottom)};
}
// Both comparisons are strict. With a limit of 0.8, values above 0.8 count, or with
// `progressAntiColor` those below 0.2.
bool CoverPaintBase::IsPainted(const Color32& progress, float minWhiteValue) const {
  const float value = ToColor(progress).r;
  return progressAntiColor ? value < 1 - minWhiteValue : value > minWhiteValue;
}

float CoverPaintBase::GetProgress(float minWhiteValue) { return GetProgress(0, 0, 1, 1, minWhiteValue); }

float CoverPaintBase::GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                                  float minWhiteValue) {
  if (_destroyed) return 0;
  ReadBack(_progressTexture, _progressReaderTex);
  const Block block = BlockOf(xPercent, yPercent, blockWidthPercent, blockHeightPercent);
  int32_t painted = 0, counted = 0;
  // Looks at one pixel in ten each way, which is an estimate: 52 by 52 samples for a block of 512
  // by 512.
  for (int32_t x = 0; x < block.width; x += 10) {
    for (int32_t y = 0; y < block.height; y += 10, ++counted) {
      painted += IsPainted(PixelAt(*_progressReaderTex, block.x + x, block.y + y), minWhiteValue);
    }
  }
  return static_cast<float>(painted) / static_cast<float>(counted);
}

float CoverPaintBase::GetProgress(float xPercent, float yPercent, float blockWidthPercent, float blockHeightPercent,
                                  const TexturePtr& limitTexture, float minWhiteValue) {
  if (_destroyed) return 0;
  ReadBack(_progressTexture, _progressReaderTex);
  const RenderTexturePtr limit = RenderTexture::Borrow(_progressTexture->Width(), _progressTexture->Height(), 24);
  Fill(limit, Color::Clear());
  // Stretched to the size of the progress texture, so that the same x and y mean the same place in
  // both.
  Graphics::Blit(limitTexture, limit);
  ReadBack(limit, _limitProgressReaderTex);
  RenderTexture::Return(limit);
  const Block block = BlockOf(xPercent, yPercent, blockWidthPercent, blockHeightPercent);
  int32_t painted = 0;
  for (int32_t y = block.y; y < block.y + block.height; ++y) {
    for (int32_t x = block.x; x < block.x + block.width; ++x) {
      painted += IsPainted(PixelAt(*_progressReaderTex, x, y), minWhiteValue) &&
                 ToColor(PixelAt(*_limitProgressReaderTex, x, y)).a > minWhiteValue;
    }
  }
  // The divisor is the whole block, not just the part that the limit allows. If the limit is
  // opaque on a quarter of the block, the result can't exceed 0.25.
  return static_cast<float>(painted) / static_cast<float>(block.width * block.height);
}

float CoverPaintBase::GetProgressTextureRValue(const Vector2& uv) {
  if (_destroyed) return 0;
  // Copies the whole texture for a single pixel.
  ReadBack(_progressTexture, _progressReaderTex);
  const int32_t width = _progressTexture->Width();
  return _progressReaderTex->GetPixel(PartOf(width, uv.x), PartOf(width, uv.y)).r;
}

void CoverPaintBase::Destroy() {
  // The other methods check this flag because the textures are gone from here on. A new `Init`
  // clears it and makes them again.
  _destroyed = true;
  _progressReaderTex = _limitProgressReaderTex = nullptr;
  _progressTexture = _whiteBrushTexture = _colorTexture = _renderTexture = nullptr;
  _material = _progressMat = _areaPaintMat = _areaPaintProgressMat = nullptr;
}

}  // namespace Lumora::Nimbra::Paint
