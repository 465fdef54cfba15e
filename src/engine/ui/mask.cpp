/*
 * Limits what widgets show to the shapes of the enabled masks above them, going from the innermost
 * mask outwards through Mask::Above. ClipTo hands the shapes to a shader, which multiplies their
 * alpha for each pixel, while CutTo trims the triangles themselves to the masks' bounds. Both get
 * the shape from GetShape, which uses a plain quad's texture directly and draws other geometry
 * into a picture first.
 */
#include "engine/ui/mask.h"

#include <algorithm>
#include <cmath>

#include "engine/gpu/command_buffer.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/quad_stream.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"

namespace Engine {
namespace {

// The shader below has its arrays and textures for just this many masks, so the numbers must
// change together.
constexpr size_t kMasks = 4;

// The world position is mapped so that a mask's shape covers 0 to 1 on both axes. Outside of that
// nothing is shown, and inside the alphas are multiplied: two masks of 0.5 leave 0.25.
constexpr std::string_view kMaskFunction = R"(
    uniform sampler2D _ClipTexture0, _ClipTexture1, _ClipTexture2, _ClipTexture3;
    uniform mat4 _ClipSpace[4]; uniform vec4 _ClipUv[4]; uniform int _Clips;
    float Through(sampler2D shape, int mask, vec3 worldPosition) {
      vec2 place = (_ClipSpace[mask] * vec4(worldPosition, 1.0)).xy;
      float alpha = texture(shape, _ClipUv[mask].xy + place * _ClipUv[mask].zw).a;
      return any(lessThan(place, vec2(0.0))) || any(greaterThan(place, vec2(1.0))) ? 0.0 : alpha;
    }
    float Shown(vec3 worldPosition) {
      float shown = 1.0;
      if (_Clips > 0) shown *= Through(_ClipTexture0, 0, worldPosition);
    #ifndef ONE_MASK
      if (_Clips > 1) shown *= Through(_ClipTexture1, 1, worldPosition);
      if (_Clips > 2) shown *= Through(_ClipTexture2, 2, worldPosition);
      if (_Clips > 3) shown *= Through(_ClipTexture3, 3, worldPosition);
    #endif
      return shown;
    }
)";

// Only the texture's alpha is used. It goes into all four channels, and parts that overlap add up.
constexpr std::string_view kShapeShader = R"(
shader "UI/MaskShape"
property _MainTex texture white
pass shape cull=off depth-test=always depth-write=off blend=one,one
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(texture(_MainTex, uv).a); }
)";

/// Whether these are the triangles of a single quad, as `UiGeometry::AddQuad` makes it.
bool IsQuad(const std::vector<UiVertex>& corners) {
  if (corners.size() != 6) return false;
  const Vector3 &min = corners[0].position, &max = corners[2].position;
  return corners[1].position == Vector3{min.x, max.y, 0} && corners[5].position == Vector3{max.x, min.y, 0};
}

Rect PlaceOf(const UiGeometry& geometry) {
  if (geometry.vertices.empty()) return {};
  Vector3 min = geometry.vertices.front().position, max = min;
  for (const UiVertex& vertex : geometry.vertices) {
    min = Vector3::Min(min, vertex.position);
    max = Vector3::Max(max, vertex.position);
  }
  return Rect::FromCorners(min.XY(), max.XY());
}

/// Takes away the part of the triangles where `depth` is negative.
void Cut(std::vector<UiVertex>& triangles, const auto& depth) {
  std::vector<UiVertex> left;
  for (size_t first = 0; first < triangles.size(); first += 3) {
    std::vector<UiVertex> corners;  // of what is left of one triangle
    for (size_t i = 0; i < 3; ++i) {
      const UiVertex &from = triangles[first + i], &to = triangles[first + (i + 1) % 3];
      const float start = depth(from.position), end = depth(to.position);
      if (start >= 0) corners.push_back(from);
      if ((start >= 0) == (end >= 0)) continue;
      // Depths of 3 and -1 put the crossing at 3 / 4 of the edge. One end is negative and the
      // other isn't, so the divisor is never 0.
      const float part = start / (start - end);
      corners.push_back(
          {from.position + (to.position - from.position) * part,
           ToColor32(Color::Lerp(ToColor(from.color), ToColor(to.color), part)), from.uv + (to.uv - from.uv) * part});
    }
    // What is left of a triangle has up to four corners. The fan turns four into two triangles,
    // and fewer than three into none.
    for (size_t i = 2; i < corners.size(); ++i) left.insert(left.end(), {corners[0], corners[i - 1], corners[i]});
  }
  triangles = std::move(left);
}

}  // namespace

void Mask::OnEnable() { CanvasPainter::MarkChanged(Owner().Get()); }
void Mask::OnDisable() { CanvasPainter::MarkChanged(Owner().Get()); }
void Mask::SetShowsGraphic(bool shows) {
  if (shows == _showsGraphic) return;
  _showsGraphic = shows;
  CanvasPainter::MarkChanged(Owner().Get());
}

Ref<Mask> Mask::Above(const SceneObject& object) {
  // The search begins at the parent, so a mask doesn't clip the object that it sits on.
  for (Ref<SceneObject> above = object.Parent(); above; above = above->Parent()) {
    const Ref<Mask> mask = above->GetComponent<Mask>();
    if (mask && mask->Enabled()) return mask;
  }
  return nullptr;
}

bool Mask::Hides(const SceneObject& object, const Vector2& screen, const Ref<Camera>& camera) {
  for (Ref<Mask> mask = Above(object); mask; mask = Above(*mask->Owner())) {
    Vector2 place;
    const bool isThere = mask->GetTransform().As<UiTransform>()->ScreenToLocal(screen, camera, place);
    // One mask that misses the point is enough. Only the shape's bounds count here, so a
    // transparent spot within them still lets the point through.
    if (!isThere || !mask->GetShape().place.Contains(place)) return true;
  }
  return false;
}

Mask::Shape Mask::GetShape() {
  const Ref<Graphic> graphic = Owner()->GetComponent<Graphic>();
  if (!graphic) return {GetTransform().As<UiTransform>()->GetRect()};
  const auto geometry = CanvasPainter::GeometryOf(*graphic);
  const std::vector<UiVertex>& corners = geometry->vertices;
  if (IsQuad(corners)) {
    return {Rect::FromCorners(corners[0].position.XY(), corners[2].position.XY()),
            Rect::FromCorners(corners[0].uv, corners[2].uv), graphic->MainTexture()};
  }
  const Rect place = PlaceOf(*geometry);
  // The size is checked first because Draw divides by the longer side. After that, the picture is
  // drawn again only when GeometryOf returns another object than last time.
  if (place.width > 0 && place.height > 0 && std::exchange(_drawn, geometry) != geometry)
    Draw(*geometry, graphic->MainTexture());
  return {place, {0, 0, 1, 1}, _picture};
}

/// Draws a shape of several parts, such as a frame with round corners, as large as it is on the screen.
void Mask::Draw(const UiGeometry& geometry, const std::shared_ptr<Texture>& texture) {
  static const auto& material = *new auto(std::make_shared<Material>(Shader::Parse(kShapeShader)));
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex");
  const Rect place = PlaceOf(geometry);
  const Ref<Canvas> canvas = Owner()->GetComponentInParents<Canvas>();
  const float length = std::max(place.width, place.height),
              pixels = canvas ? length * canvas->Root()->ScaleFactor() : 0;
  // The longer side gets between 256 and 2048 pixels. A place of 100 by 50 at a scale factor of 2
  // would need 200, so this is raised to 256 and the picture becomes 256 by 128.
  const Vector2 size = place.Size() * (std::clamp(pixels, 256.f, 2048.f) / length);
  _picture =
      std::make_shared<RenderTexture>(static_cast<int32_t>(std::ceil(size.x)), static_cast<int32_t>(std::ceil(size.y)));

  Gpu::QuadStream triangles;
  for (const UiVertex& vertex : geometry.vertices) triangles.Add({{vertex.position, vertex.uv, vertex.color}});
  // The commands set a target and a view of their own, so the present ones are remembered here and
  // put back after the run.
  const auto target = RenderTexture::Active();
  const Gpu::View view = Gpu::CurrentView();
  CommandBuffer commands("Mask");
  commands.SetTarget(_picture);
  commands.ClearTarget(false, true);
  commands.SetViewProjection(
      Matrix4x4::Scale({1, 1, -1}),
      Matrix4x4::Orthographic(place.x, place.x + place.width, place.y, place.y + place.height, -1, 1));
  commands.Draw([&] {
    Gpu::PropertyBlock own;
    own.SetTexture(kMainTexture, texture);
    if (!Gpu::UsePass(*material, 0, {Matrix4x4::Identity(), &own})) return;
    triangles.SendTriangles();
    triangles.DrawTrianglesAgain(0, static_cast<int32_t>(geometry.vertices.size()));
  });
  commands.Run();
  RenderTexture::SetActive(target);
  Gpu::SetView(view.view, view.projection);
}

std::string ClippedToMasks(std::string_view shader) {
  std::string text(shader);
  const std::string_view begin = "  fragment\n";
  // The mask functions must stand before the code that calls them, so they go right behind the
  // first line that reads "fragment" after two spaces. The shader must have such a line.
  return text.insert(text.find(begin) + begin.size(), kMaskFunction);
}

size_t ClipTo(Ref<Mask> innermost, Gpu::PropertyBlock& own) {
  static const int32_t kClips = Shader::PropertyId("_Clips"), kSpace = Shader::PropertyId("_ClipSpace"),
                       kUv = Shader::PropertyId("_ClipUv");
  static const int32_t kTextures[kMasks] = {Shader::PropertyId("_ClipTexture0"), Shader::PropertyId("_ClipTexture1"),
                                            Shader::PropertyId("_ClipTexture2"), Shader::PropertyId("_ClipTexture3")};
  std::vector<float> spaces, uvs;
  size_t count = 0;
  for (Ref<Mask> mask = innermost; mask && count < kMasks; mask = Mask::Above(*mask->Owner())) {
    const Mask::Shape shape = mask->GetShape();
    const Rect& place = shape.place;
    // All of the world lies outside of an empty shape.
    const Matrix4x4 toUnit =
        place.width > 0 && place.height > 0
            ? Matrix4x4::Scale({1 / place.width, 1 / place.height, 1}) * Matrix4x4::Translate({-place.x, -place.y, 0}) *
                  mask->GetTransform()->ToLocal()
            : Matrix4x4::Translate({-1, -1, 0}) * Matrix4x4::Scale({0, 0, 0});
    // The matrix leads from the world to the mask's own space and then to the unit square: with a
    // left edge at 10 and a width of 20, a local x of 15 becomes 0.25.
    spaces.insert(spaces.end(), toUnit.Data(), toUnit.Data() + 16);
    uvs.insert(uvs.end(), {shape.uv.x, shape.uv.y, shape.uv.width, shape.uv.height});
    own.SetTexture(kTextures[count++], shape.texture);
  }
  const auto clips = static_cast<float>(count);
  own.SetRaw(kClips, {&clips, 1});
  own.SetRaw(kSpace, spaces);
  own.SetRaw(kUv, uvs);
  return count;
}

std::shared_ptr<UiGeometry> CutTo(Ref<Mask> innermost, const UiGeometry& geometry, const Transform& widget) {
  // The cuts work on a copy, so the geometry that was passed in stays whole and can be cut anew
  // when a mask moves.
  auto cut = std::make_shared<UiGeometry>(geometry);
  for (Ref<Mask> mask = innermost; mask; mask = Mask::Above(*mask->Owner())) {
    // The triangles are in the widget's space and the shape is in the mask's, so each corner is
    // carried over before it is compared.
    const Matrix4x4 toMask = mask->GetTransform()->ToLocal() * widget.ToWorld();
    const Rect place = mask->GetShape().place;
    const Vector2 min = place.Min(), max = place.Max();
    Cut(cut->vertices, [&](const Vector3& point) { return toMask.TransformPoint(point).x - min.x; });
    // With a right edge at 100, a corner at 130 has a depth of -30 and is cut off, while one at
    // exactly 100 stays.
    Cut(cut->vertices, [&](const Vector3& point) { return max.x - toMask.TransformPoint(point).x; });
    Cut(cut->vertices, [&](const Vector3& point) { return toMask.TransformPoint(point).y - min.y; });
    Cut(cut->vertices, [&](const Vector3& point) { return max.y - toMask.TransformPoint(point).y; });
  }
  return cut;
}

}  // namespace Engine
