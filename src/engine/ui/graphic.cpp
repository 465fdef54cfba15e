/*
 * Turns the settings of widgets into triangles, which stand in the widget's own space. A setter
 * stores its value and calls MarkGeometryDirty, which drops the finished triangles and tells
 * CanvasPainter; a new sprite or kind marks the layout as well. BuildGeometry later starts from
 * the widget's rectangle and the product of colour and tint. An image then chooses, by its kind
 * and sprite, between one quad, nine parts, tiles and a partial filling. The helpers append to the
 * geometry and clear nothing.
 */
#include "engine/ui/graphic.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/camera.h"
#include "engine/math/angles.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/layout.h"

namespace Engine {

void UiGeometry::AddQuad(const Rect& place, const Rect& uv, const Color32& color) {
  const Vector2 a = place.Min(), b = place.Max(), c = uv.Min(), d = uv.Max();
  const UiVertex corners[] = {
      {{a.x, a.y, 0}, color, {c.x, c.y}},
      {{a.x, b.y, 0}, color, {c.x, d.y}},
      {{b.x, b.y, 0}, color, {d.x, d.y}},
      {{b.x, a.y, 0}, color, {d.x, c.y}}};
  // Both triangles run clockwise from the lower left corner and share the diagonal. There is no
  // index list, so a quad takes six vertices.
  for (size_t corner : {0, 1, 2, 0, 2, 3}) vertices.push_back(corners[corner]);
}

// A graphic asks for room only while it is enabled.
void Graphic::OnEnable() {
  MarkGeometryDirty();
  MarkLayoutDirty();
}
void Graphic::OnDisable() {
  // MarkGeometryDirty copes without an owner, but MarkLayoutDirty goes straight to the transform,
  // so the check stands before both.
  if (!Owner()) return;
  MarkGeometryDirty();
  MarkLayoutDirty();
}
void Graphic::OnParentChange() { MarkGeometryDirty(); }

void Graphic::SetColor(const Color& color) {
  if (color == _color) return;
  _color = color;
  MarkGeometryDirty();
}
void Graphic::SetTint(const Color& tint) {
  if (tint == _tint) return;
  _tint = tint;
  MarkGeometryDirty();
}
void Graphic::SetMaterial(std::shared_ptr<Material> material) {
  _material = std::move(material);
  MarkGeometryDirty();
}
// Clipping leaves the triangles as they are, so the finished ones are kept and only the painter is
// told.
void Graphic::SetMaskable(bool maskable) {
  if (maskable == _maskable) return;
  _maskable = maskable;
  CanvasPainter::MarkChanged(Owner().Get());
}

Ref<Canvas> Graphic::GetCanvas() const { return Owner()->GetComponentInParents<Canvas>(); }
Ref<UiTransform> Graphic::GetRectangle() const { return GetTransform().As<UiTransform>(); }

void Graphic::MarkGeometryDirty() {
  _geometry = nullptr;
  if (const Ref<SceneObject> owner = Owner()) CanvasPainter::MarkChanged(owner.Get());
}
void Graphic::MarkLayoutDirty() {
  if (const Ref<UiTransform> rectangle = GetRectangle()) Layout::MarkForRebuild(rectangle);
}

// The whole rectangle counts, even where a sprite is transparent or a filling hasn't reached.
bool Graphic::IsHit(const Vector2& screen, Ref<Camera> camera) const {
  return GetRectangle()->ContainsScreenPoint(screen, camera);
}
std::shared_ptr<Texture> Graphic::MainTexture() const { return nullptr; }

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
  _sprite = std::move(sprite);
  MarkGeometryDirty();
  MarkLayoutDirty();
}
void Image::SetKind(ImageKind kind) {
  _kind = kind;
  MarkGeometryDirty();
  MarkLayoutDirty();
}
void Image::SetFillMethod(FillMethod method) {
  _fillMethod = method;
  MarkGeometryDirty();
}
void Image::SetFillOrigin(int32_t origin) {
  // Any number may be stored: straight fillings look only at its lowest bit and radial ones at the
  // lowest two, so 5 acts like 1.
  _fillOrigin = origin;
  MarkGeometryDirty();
}
void Image::SetFillAmount(float amount) {
  _fillAmount = std::clamp(amount, 0.f, 1.f);
  MarkGeometryDirty();
}
void Image::SetPreserveAspect(bool preserve) {
  _preserveAspect = preserve;
  MarkGeometryDirty();
}
std::shared_ptr<Texture> Image::MainTexture() const { return _sprite ? _sprite->GetTexture() : nullptr; }
// A sprite with 200 pixels to the unit gives 2; without a sprite it is 1.
float Image::PixelsPerUnit() const { return (_sprite ? _sprite->PixelsPerUnit() : 100) / 100; }
void Image::SetNativeSize() {
  if (!_sprite) return;
  GetRectangle()->SetAnchorMax(GetRectangle()->AnchorMin());
  GetRectangle()->SetSizeDelta(_sprite->GetRect().Size() / PixelsPerUnit());
}

namespace {

// The bounds are fractions from the lower left: 0.25 to 0.75 across {10, 0, 200, 50} is {60, 0,
// 100, 50}. Places and texture coordinates are both cut with this, which keeps them in step.
Rect Part(const Rect& whole, float left, float bottom, float right, float top) {
  return {whole.x + whole.width * left, whole.y + whole.height * bottom, whole.width * (right - left),
          whole.height * (top - bottom)};
}

/// The nine parts of a frame: the corners keep their size, and the rest is stretched.
void AddSliced(UiGeometry& geometry, const Sprite& sprite, const Rect& place, const Color32& color,
               float pixelsPerUnit) {
  const Vector4 border = sprite.Border();
  const Rect uv = sprite.UvRect();
  const Vector2 size = sprite.GetRect().Size();
  // Too small a rectangle squeezes the borders.
  const float squeezeX = std::min(1.f, place.width / std::max((border.x + border.z) / pixelsPerUnit, 1e-6f));
  // Borders of 20 units each in a height of 20 give 0.5, so both shrink to 10 and the middle row
  // vanishes. The tiny minimum avoids a division by zero where there are no borders.
  const float squeezeY = std::min(1.f, place.height / std::max((border.y + border.w) / pixelsPerUnit, 1e-6f));
  const float xs[] = {
      0, border.x / pixelsPerUnit * squeezeX, place.width - border.z / pixelsPerUnit * squeezeX, place.width};
  const float ys[] = {
      0, border.y / pixelsPerUnit * squeezeY, place.height - border.w / pixelsPerUnit * squeezeY, place.height};
  // The cuts in the texture aren't squeezed, so a small frame shows its whole borders, only
  // smaller.
  const float us[] = {0, border.x / size.x, 1 - border.z / size.x, 1};
  const float vs[] = {0, border.y / size.y, 1 - border.w / size.y, 1};
  for (size_t x = 0; x < 3; ++x) {
    for (size_t y = 0; y < 3; ++y) {
      if (xs[x + 1] <= xs[x] || ys[y + 1] <= ys[y]) continue;
      geometry.AddQuad({place.x + xs[x], place.y + ys[y], xs[x + 1] - xs[x], ys[y + 1] - ys[y]},
                       Part(uv, us[x], vs[y], us[x + 1], vs[y + 1]), color);
    }
  }
}

void AddTiled(UiGeometry& geometry, const Sprite& sprite, const Rect& place, const Color32& color,
              float pixelsPerUnit) {
  constexpr float kMostTiles = 4096;
  Vector2 tile = sprite.GetRect().Size() / pixelsPerUnit;
  // The count is reckoned by area. Tiles of 1 unit in 1000 by 1000 would be a million quads;
  // instead, 64 by 64 tiles of 15.625 units fill the rectangle.
  if (place.width / tile.x * (place.height / tile.y) > kMostTiles) tile = place.Size() / 64;
  const Rect uv = sprite.UvRect();
  for (float y = 0; y < place.height; y += tile.y) {
    for (float x = 0; x < place.width; x += tile.x) {
      // The last tile is cut together with its texture, which keeps the scale: a width of 250 with
      // tiles of 100 ends in 50 units that show half the sprite.
      const float width = std::min(tile.x, place.width - x), height = std::min(tile.y, place.height - y);
      geometry.AddQuad(
          {place.x + x, place.y + y, width, height}, Part(uv, 0, 0, width / tile.x, height / tile.y), color);
    }
  }
}

/// A fan about a corner, the middle of a side, or the centre, that opens clockwise.
void AddRadial(UiGeometry& geometry, const Rect& place, const Rect& uv, const Color32& color, FillMethod method,
               int32_t origin, float amount) {
  const float whole = method == FillMethod::Radial90 ? 90.f : method == FillMethod::Radial180 ? 180.f : 360.f;
  static constexpr Vector2 kCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  static constexpr Vector2 kSides[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
  const auto index = static_cast<size_t>(origin & 3);
  const Vector2 pivot = method == FillMethod::Radial90    ? kCorners[index]
                        : method == FillMethod::Radial180 ? kSides[index]
                                                          : Vector2{0.5f, 0.5f};
  // Clockwise from here, in degrees from the right.
  const float begin = method == FillMethod::Radial90    ? 90.f - 90.f * static_cast<float>(index)
                      : method == FillMethod::Radial180 ? 180.f - 90.f * static_cast<float>(index)
                                                        : 270.f - 90.f * static_cast<float>(index);
  auto edge = [&](float degrees) {  // where a ray from the pivot leaves the unit square
    const Vector2 way{Angles::Cos(degrees * Angles::kToRadians), Angles::Sin(degrees * Angles::kToRadians)};
    // The distance to the side ahead on one axis. A ray nearly parallel to that side gets a huge
    // one, so that the other axis decides. From {0, 0} at 90 degrees, a cosine rounded to just
    // below 0 would otherwise give 0 and a triangle without area.
    auto reach = [](float from, float by) { return std::fabs(by) < 1e-5f ? 1e6f : ((by > 0 ? 1 : 0) - from) / by; };
    return pivot + way * std::min(reach(pivot.x, way.x), reach(pivot.y, way.y));
  };
  auto vertex = [&](const Vector2& part) {
    return UiVertex{{place.x + place.width * part.x, place.y + place.height * part.y, 0},
                    color,
                    {uv.x + uv.width * part.x, uv.y + uv.height * part.y}};
  };
  // Steps end at the square's corners, so that these are filled, too.
  std::vector<float> angles{0, whole * amount};
  for (const Vector2& corner : kCorners) {
    const Vector2 way = corner - pivot;
    if (way == Vector2{}) continue;
    // The clockwise turn from the beginning to the corner. For Radial360 with origin 0, the lower
    // left corner lies at -135 degrees: 270 + 135 = 405, wrapped to 45.
    const float angle = Angles::Wrap(begin - Angles::Atan2(way.y, way.x) * Angles::kToDegrees);
    if (angle > 0 && angle < whole * amount) angles.push_back(angle);
  }
  // Neighbouring angles have to bound one triangle, but the corners came in a fixed order. A full
  // Radial360 has 0, 45, 135, 225, 315 and 360, hence five triangles.
  std::ranges::sort(angles);
  for (size_t i = 0; i + 1 < angles.size(); ++i) {
    for (const Vector2& corner : {pivot, edge(begin - angles[i]), edge(begin - angles[i + 1])}) {
      geometry.vertices.push_back(vertex(corner));
    }
  }
}

}  // namespace

void Image::BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) {
  const Color32 color = ToColor32(GetColor() * Tint());
  Rect place = GetRectangle()->GetRect();
  if (_sprite && _preserveAspect && place.height > 0) {
    const Vector2 size = _sprite->GetRect().Size();
    // A square sprite in 200 by 100 has 1 wanted and 2 actual, so the width becomes 100. The pivot
    // shares out the rest: at 0.5, 50 units stay free on each side.
    const float wanted = size.x / size.y, actual = place.width / place.height;
    const Vector2 pivot = GetRectangle()->Pivot();
    const float width = actual > wanted ? place.height * wanted : place.width;
    const float height = actual > wanted ? place.height : place.width / wanted;
    place = {place.x + (place.width - width) * pivot.x, place.y + (place.height - height) * pivot.y, width, height};
  }
  // A sliced image without borders, or a tiled one without a sprite, ends up as one plain quad
  // below.
  const bool hasBorder = _sprite && !(_sprite->Border() == Vector4{});
  if (_kind == ImageKind::Sliced && hasBorder) return AddSliced(*geometry, *_sprite, place, color, PixelsPerUnit());
  if (_kind == ImageKind::Tiled && _sprite) return AddTiled(*geometry, *_sprite, place, color, PixelsPerUnit());
  const Rect uv = _sprite ? _sprite->UvRect() : Rect{0, 0, 1, 1};
  if (_kind != ImageKind::Filled) return geometry->AddQuad(place, uv, color);
  if (_fillAmount <= 0) return;
  // Odd origins fill from the right or the top: an amount of 0.3 covers 0.7 to 1. The texture is
  // cut alike, so the picture is uncovered, not squeezed.
  const bool isReversed = (_fillOrigin & 1) != 0;
  const float from = isReversed ? 1 - _fillAmount : 0, to = isReversed ? 1 : _fillAmount;
  if (_fillMethod == FillMethod::Horizontal)
    geometry->AddQuad(Part(place, from, 0, to, 1), Part(uv, from, 0, to, 1), color);
  else if (_fillMethod == FillMethod::Vertical)
    geometry->AddQuad(Part(place, 0, from, 1, to), Part(uv, 0, from, 1, to), color);
  else AddRadial(*geometry, place, uv, color, _fillMethod, _fillOrigin, _fillAmount);
}

void RawImage::SetTexture(std::shared_ptr<Texture> texture) {
  _texture = std::move(texture);
  MarkGeometryDirty();
}
void RawImage::SetUvRect(const Rect& rect) {
  _uvRect = rect;
  MarkGeometryDirty();
}
void RawImage::SetNativeSize() {
  if (_texture)
    GetRectangle()->SetSize({static_cast<float>(_texture->Width()), static_cast<float>(_texture->Height())});
}
std::shared_ptr<Texture> RawImage::MainTexture() const { return _texture; }
void RawImage::BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) {
  geometry->AddQuad(GetRectangle()->GetRect(), _uvRect, ToColor32(GetColor() * Tint()));
}

}  // namespace Engine
