/*
 * Changes the vertices of a graphic so that its picture fills a part of the rectangle and mirrored
 * copies fill the rest. Modify picks the way by the kind of image: simple and sliced ones are
 * first squeezed towards the left or lower edge and then copied by MirrorVerts, while tiled ones
 * keep their vertices and only get other texture coordinates. The vertices are taken as triangles
 * of three in a row. Whatever changes the result calls MarkDirty, so that the geometry is built
 * again.
 */
#include "host/components/ui/mirror.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/scene_object.h"

namespace App::Common {

using namespace Engine;

namespace {

using Vertices = std::vector<UiVertex>;

struct Axes {
  bool x, y;  ///< Whether the picture is mirrored to the right, and upwards.
};

/// Adds the mirrored copies of all vertices.
void MirrorVerts(Vertices& vertices, const Rect& rect, const Axes& axes) {
  auto add = [&](float Vector3::* axis, float center) {
    // Taken before the loop, so that the copies aren't copied in turn. With both axes, the second
    // pass also copies what the first one added, which makes four times the vertices.
    const size_t count = vertices.size();
    vertices.reserve(count * 2);
    for (size_t i = 0; i < count; ++i) {
      vertices.push_back(vertices[i]);
      float& place = vertices.back().position.*axis;
      // With the centre at 50, a vertex at 10 gets its copy at 90.
      place = center * 2 - place;
    }
  };
  if (axes.x) add(&Vector3::x, rect.Center().x);
  if (axes.y) add(&Vector3::y, rect.Center().y);
}

void DrawSimple(Vertices& vertices, const Rect& rect, const Axes& axes) {
  for (UiVertex& vertex : vertices) {
    // Halves the distance to the left edge: with the edge at 0 and a width of 100, 80 goes to 40
    // and 100 to the centre at 50.
    if (axes.x) vertex.position.x = (vertex.position.x + rect.x) / 2;
    if (axes.y) vertex.position.y = (vertex.position.y + rect.y) / 2;
  }
  MirrorVerts(vertices, rect, axes);
}

/// How wide the left and the lower border are. They shrink where both of an axis have no room.
Vector2 GetAdjustedBorders(const Image& image, const Rect& rect) {
  const Vector4 border = image.GetSprite()->Border() / image.PixelsPerUnit();
  auto adjusted = [](float first, float last, float size) {
    const float sum = first + last;
    // Both borders shrink by the same factor: 30 and 50 in a size of 40 make the first one 30 * 40
    // / 80 = 15. The test for zero avoids a division by it.
    return sum != 0 && size < sum ? first * size / sum : first;
  };
  return {adjusted(border.x, border.z, rect.width), adjusted(border.y, border.w, rect.height)};
}

/// Where a frame's vertex goes: its border keeps its width, and the middle part shrinks.
float SlicedScale(float place, float begin, float size, float border) {
  // A border wider than half the rectangle is cut off at the centre. With begin 0, size 30 and
  // border 20, the places 20 and 30 both become 15, which leaves triangles without width for
  // SliceExcludeVerts.
  if (size / 2 < border && place >= begin + size / 2) return begin + size / 2;
  return place >= border ? (place + begin) / 2 : place;
}

/// Removes triangles that have no area left.
void SliceExcludeVerts(Vertices& vertices) {
  auto isSame = [](const UiVertex& a, const UiVertex& b) {
    const Vector3 way = a.position - b.position;
    // Compares the squared distance, so corners closer than 0.00001 count as the same.
    return Vector3::Dot(way, way) < 1e-10f;
  };
  // Rounds down to whole triangles: of 8 vertices, 6 are looked at and the last 2 are dropped by
  // the resize.
  size_t count = vertices.size() / 3 * 3;
  for (size_t i = 0; i < count;) {
    if (isSame(vertices[i], vertices[i + 1]) || isSame(vertices[i + 1], vertices[i + 2]) ||
        isSame(vertices[i + 2], vertices[i])) {
      count -= 3;
      // The last triangle takes the place of the removed one, and i stays so that it is tested
      // too. The order of the triangles isn't kept.
      std::copy_n(&vertices[count], 3, &vertices[i]);
    } else {
      i += 3;
    }
  }
  vertices.resize(count);
}

void DrawSliced(Vertices& vertices, const Image& image, const Rect& rect, const Axes& axes) {
  if (!image.GetSprite() || image.GetSprite()->Border() == Vector4{}) return DrawSimple(vertices, rect, axes);
  const Vector2 border = GetAdjustedBorders(image, rect);
  for (UiVertex& vertex : vertices) {
    if (axes.x) vertex.position.x = SlicedScale(vertex.position.x, rect.x, rect.width, border.x);
    if (axes.y) vertex.position.y = SlicedScale(vertex.position.y, rect.y, rect.height, border.y);
  }
  // Has to come after the scaling, which is what makes corners meet, and before the mirroring, so
  // that no removed triangle gets copies.
  SliceExcludeVerts(vertices);
  MirrorVerts(vertices, rect, axes);
}

void DrawTiled(Vertices& vertices, const Image& image, const Rect& rect, const Axes& axes) {
  if (!image.GetSprite()) return;
  const Vector2 tile = image.GetSprite()->GetRect().Size() / image.PixelsPerUnit();
  const Rect uv = image.GetSprite()->UvRect();
  auto isOdd = [](float low, float high, float begin, float size) {
    // Takes the middle of the triangle, since its edges may lie on the border of two tiles. With
    // tiles of 10 from 0, a triangle from 10 to 20 has its middle at 15, in tile 1, and is turned;
    // one from 20 to 30 is in tile 2 and isn't.
    return std::fmod(std::floor(((low + high) / 2 - begin) / size), 2.f) == 1;
  };
  for (size_t i = 0; i + 2 < vertices.size(); i += 3) {
    const std::span corners(&vertices[i], 3);
    const auto [left, right] =
        std::ranges::minmax({corners[0].position.x, corners[1].position.x, corners[2].position.x});
    const auto [low, high] = std::ranges::minmax({corners[0].position.y, corners[1].position.y, corners[2].position.y});
    const bool turnsX = axes.x && isOdd(left, right, rect.x, tile.x),
               turnsY = axes.y && isOdd(low, high, rect.y, tile.y);
    for (UiVertex& corner : corners) {
      // Mirrors within the sprite's own part of the texture: with uv.x 0.25 and width 0.5, 0.25
      // becomes 0.75 and the other way round.
      if (turnsX) corner.uv.x = uv.x * 2 + uv.width - corner.uv.x;
      if (turnsY) corner.uv.y = uv.y * 2 + uv.height - corner.uv.y;
    }
  }
}

}  // namespace

void Mirror::Modify(const std::shared_ptr<UiGeometry>& geometry) {
  // Quarter is neither of the two and so mirrors on both axes.
  const Axes axes{m_MirrorType != MirrorType::Vertical, m_MirrorType != MirrorType::Horizontal};
  const Rect rect = GetTransform().As<UiTransform>()->GetRect();
  const Ref<Image> image = Owner()->GetComponent<Image>();
  // A graphic that isn't an image is treated like a simple one.
  switch (image ? image->Kind() : ImageKind::Simple) {
    case ImageKind::Simple: return DrawSimple(geometry->vertices, rect, axes);
    case ImageKind::Sliced: return DrawSliced(geometry->vertices, *image, rect, axes);
    case ImageKind::Tiled: return DrawTiled(geometry->vertices, *image, rect, axes);
    case ImageKind::Filled: return;
  }
}

void Mirror::SetmirrorType(MirrorType type) {
  if (std::exchange(m_MirrorType, type) != type) MarkDirty();
}

void Mirror::SetNativeSize() {
  const Ref<Image> image = Owner()->GetComponent<Image>();
  if (!image || !image->GetSprite()) return;
  Vector2 size = image->GetSprite()->GetRect().Size() / image->PixelsPerUnit();
  // A sprite of 64 by 32 units gets 128 by 32 as Horizontal, 64 by 64 as Vertical and 128 by 64 as
  // Quarter.
  if (m_MirrorType != MirrorType::Vertical) size.x *= 2;
  if (m_MirrorType != MirrorType::Horizontal) size.y *= 2;
  const Ref<UiTransform> rectangle = image->GetRectangle();
  // With both anchors at one point, the size delta is the size itself and doesn't depend on the
  // parent.
  rectangle->SetAnchorMax(rectangle->AnchorMin());
  rectangle->SetSizeDelta(size);
  MarkDirty();
}

void Mirror::MarkDirty() const {
  const Ref<SceneObject> owner = Owner();
  if (const Ref<Graphic> graphic = owner ? owner->GetComponent<Graphic>() : nullptr) graphic->MarkGeometryDirty();
}

}  // namespace App::Common
