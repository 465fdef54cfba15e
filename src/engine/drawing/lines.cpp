/*
 * Turns rows of points into ribbons that face the camera, and draws them as meshes. `LookFor`
 * gathers all that the shape depends on, `DrawPart` compares it with that of the last ribbon, and
 * `Fill` builds a new one when they differ. `Fill` walks along the points and hands pairs of left
 * and right edges to `Ribbon`, which joins them with triangles. Lines and trails differ in where
 * `WorldPoints` comes from: a line has the points it was given, a trail records its own path in
 * `OnLateUpdate`.
 */
#include "engine/drawing/lines.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/camera.h"
#include "engine/drawing/stock.h"
#include "engine/gpu/drawing.h"
#include "engine/math/angles.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

// Cosines of half the turn at a corner. A pointed corner reaches as far as four times the ribbon's half width.
constexpr float kNoTurn = 0.9999f, kSharpest = 0.25f;

/// A ribbon about a line, made point by point.
class Ribbon {
 public:
  // Each pair of edges forms two triangles with the pair before it. When the second pair makes
  // four vertices, the indices are 0, 1, 3 and 0, 3, 2; even numbers lie on the left. The first
  // pair has nothing to join.
  void Add(const Vector3& left, const Vector3& right, float along, const Color& color) {
    _positions.push_back(left);
    _positions.push_back(right);
    for (float across : {0.f, 1.f}) _uv.push_back({along, across});
    _colors.insert(_colors.end(), 2, color);
    const auto next = static_cast<int32_t>(_positions.size());
    if (next < 4) return;
    for (int32_t corner : {4, 3, 1, 4, 1, 2}) _triangles.push_back(next - corner);
  }
  void Fill(Mesh& mesh) const {
    mesh.Clear();
    mesh.SetVertices(Array<Vector3>(std::span<const Vector3>(_positions)));
    mesh.SetUv(Array<Vector2>(std::span<const Vector2>(_uv)));
    mesh.SetColors(Array<Color>(std::span<const Color>(_colors)));
    mesh.SetTriangles(Array<int32_t>(std::span<const int32_t>(_triangles)));
  }

 private:
  std::vector<Vector3> _positions;
  std::vector<Vector2> _uv;
  std::vector<Color> _colors;
  std::vector<int32_t> _triangles;
};

}  // namespace

/// All that a ribbon depends on.
struct StrokeRenderer::Look {
  std::vector<Vector3> points;
  // `Fill` reads the curve, the gradient and the counts from the renderer itself. The copies here
  // serve to notice a change, so whatever else the shape comes to depend on needs a member here as
  // well.
  std::vector<Keyframe> widths;
  std::vector<GradientColorKey> colors;
  std::vector<GradientAlphaKey> alphas;
  float width = 1;
  int32_t capVertices = 0, cornerVertices = 0;
  bool isFlat = true;  // whether the camera sees everything from the same side
  Vector3 eye;         // the camera's place, or the way to it when the picture is flat

  bool operator==(const Look&) const = default;
};

const std::shared_ptr<Material>& StrokeRenderer::DefaultMaterial() const { return Stock::Sprites(); }

Bounds StrokeRenderer::Bounds() const {
  const auto points = WorldPoints();
  if (points.empty()) return {GetTransform()->Position(), {}};
  Engine::Bounds bounds{points.front(), {}};
  for (const Vector3& point : points) bounds.Include(point);
  // Leaves room for pointed corners: with a width of 1, an edge may lie 0.5 / 0.25 = 2 away from
  // its point.
  bounds.Expand(widthMultiplier / kSharpest);
  return bounds;
}

StrokeRenderer::Look StrokeRenderer::LookFor(Ref<Camera> camera) const {
  if (!camera) camera = Camera::Current() ? Camera::Current() : Camera::Main();
  Look look{
      .points = WorldPoints(), .width = widthMultiplier, .capVertices = capVertices, .cornerVertices = cornerVertices};
  // Equal neighbours have no direction between them, which `Fill` needs. The repeated first point
  // of a loop stays, since it isn't next to its twin.
  look.points.erase(std::unique(look.points.begin(), look.points.end()), look.points.end());
  look.widths = widthCurve ? widthCurve->Keys() : std::vector<Keyframe>{{0, 1}};
  if (colors) {
    look.colors = colors->ColorKeys();
    look.alphas = colors->AlphaKeys();
  }
  // For a flat picture `eye` is a direction, so moving an orthographic camera without turning it
  // doesn't rebuild the ribbon. Without any camera, the view is taken to lead along +z.
  look.isFlat = !camera || camera->orthographic;
  if (!look.isFlat) look.eye = camera->GetTransform()->Position();
  else look.eye = camera ? -camera->GetTransform()->Forward() : Vector3{0, 0, -1};
  return look;
}

// The points are in world space. With `useTransform` they are moved into the object's own space,
// so that drawing the mesh with the object's matrix puts them back in place.
void StrokeRenderer::Bake(const std::shared_ptr<Mesh>& into, Ref<Camera> camera, bool useTransform) const {
  if (!into) throw ArgumentNullException("into");
  Fill(*into, LookFor(camera), useTransform ? GetTransform()->ToLocal() : Matrix4x4::Identity());
}

void StrokeRenderer::Fill(Mesh& mesh, const Look& look, const Matrix4x4& toLocal) const {
  const std::vector<Vector3>& points = look.points;
  if (points.size() < 2) return mesh.Clear();
  // The distance along the line from its start to each point. Divided by the last one, it runs
  // from 0 to 1 for the curve and the colours.
  std::vector<float> lengths{0};
  for (size_t i = 1; i < points.size(); ++i) {
    lengths.push_back(lengths.back() + Vector3::Distance(points[i - 1], points[i]));
  }
  Ribbon ribbon;
  auto widthAt = [&](float along) { return widthMultiplier * (widthCurve ? widthCurve->Evaluate(along) : 1) / 2; };
  // At right angles to both the line and the way to the camera, so that the ribbon shows its full
  // width. In `add`, `right` lies on this side and `left` opposite.
  auto sideOf = [&](const Vector3& point, const Vector3& direction) {
    return Vector3::Cross(direction, look.isFlat ? look.eye : look.eye - point).Normalized();
  };
  // `left` and `right` lead from the point to the edges, in widths.
  auto add = [&](const Vector3& point, const Vector3& left, const Vector3& right, float along) {
    const float width = widthAt(along);
    ribbon.Add(toLocal.TransformPoint(point + left * width), toLocal.TransformPoint(point + right * width), along,
               colors ? colors->Evaluate(along) : Color{1, 1, 1, 1});
  };
  // Lays pairs on a half circle around an end: two cap vertices give angles of 30 and 60 degrees.
  // Pairs have to follow the ribbon's direction, so the first cap counts from the tip inwards and
  // the last one outwards. The first also turns `outwards` round for `sideOf`, or left and right
  // would be swapped.
  auto addCap = [&](const Vector3& point, const Vector3& outwards, float along, bool isFirst) {
    const Vector3 side = sideOf(point, isFirst ? -outwards : outwards);
    for (int32_t i = 1; i <= capVertices; ++i) {
      const int32_t step = isFirst ? capVertices + 1 - i : i;
      const float angle = static_cast<float>(step) / static_cast<float>(capVertices + 1) * 90 * Angles::kToRadians;
      const Vector3 shift = outwards * Angles::Sin(angle), across = side * Angles::Cos(angle);
      add(point, shift - across, shift + across, along);
    }
  };

  const size_t last = points.size() - 1;
  // Takes at least three different corners and the first one again. A closed ribbon gets no caps,
  // and its first and last point use each other's pieces for their corner.
  const bool isClosed = last > 2 && points[0] == points[last];
  const Vector3 first = (points[1] - points[0]).Normalized(), end = (points[last] - points[last - 1]).Normalized();
  if (!isClosed) addCap(points[0], -first, 0, true);
  for (size_t i = 0; i <= last; ++i) {
    const float along = lengths[i] / lengths.back();
    const Vector3 before = i > 0 ? (points[i] - points[i - 1]).Normalized() : isClosed ? end : first;
    const Vector3 after = i < last ? (points[i + 1] - points[i]).Normalized() : isClosed ? first : end;
    const Vector3 sideBefore = sideOf(points[i], before), sideAfter = sideOf(points[i], after);
    const float lengthBefore = i > 0 ? lengths[i] - lengths[i - 1] : lengths[last] - lengths[last - 1];
    const float lengthAfter = i < last ? lengths[i + 1] - lengths[i] : lengths[1];
    // The edges of both pieces meet further away from the point than the edges are, unless a piece is too short for that.
    const Vector3 middle = (sideBefore + sideAfter).Normalized();
    // Cosine and sine of half the turn; for a turn of 90 degrees both are about 0.71. Rounding may
    // lift the square above 1, hence the limit under the root.
    const float cosine = Vector3::Dot(middle, sideBefore), sine = std::sqrt(std::max(1 - cosine * cosine, 0.f));
    // The inner edges meet at half the width times sine / cosine along the pieces, which must be
    // shorter than both. Multiplied out, this needs no division when the line turns straight back
    // and the cosine is 0. An open end has no turn, so it passes with a sine of 0.
    const bool meets = widthAt(along) * sine < cosine * std::min(lengthBefore, lengthAfter);
    // One pair is enough where the line is nearly straight, or for a pointed corner, which is
    // allowed up to a turn of about 151 degrees.
    if (meets && (cosine > kNoTurn || (cornerVertices <= 0 && cosine > kSharpest))) {
      add(points[i], -middle / cosine, middle / cosine, along);
      continue;
    }
    // The outer side of the corner is cut off or round.
    const bool isRightInside = Vector3::Dot(sideBefore, after) > 0;
    const int32_t steps = std::max(cornerVertices, 1);
    // Without corner vertices there is one step, and two pairs cut the corner off. The first point
    // lays just its final pair, because a closed ribbon makes that corner at its last point.
    for (int32_t step = i == 0 ? steps : 0; step <= steps; ++step) {
      const Vector3 side = Vector3::Slerp(sideBefore, sideAfter, static_cast<float>(step) / static_cast<float>(steps));
      // Where the inner edges meet, the pairs share that one point and the outer side fans out
      // around it. Otherwise the inner edge turns along with the outer one.
      const Vector3 inner = meets ? middle / cosine : side;
      add(points[i], isRightInside ? -side : -inner, isRightInside ? inner : side, along);
    }
  }
  if (!isClosed) addCap(points[last], end, 1, false);
  ribbon.Fill(mesh);
}

void StrokeRenderer::DrawPart(int32_t, const Material& material, int32_t pass) {
  if (!_ribbon) _ribbon = std::make_shared<Mesh>();
  // Further passes of the same camera find an equal look and reuse the mesh. A perspective camera
  // in another place has a different `eye` and makes a new one.
  if (Look look = LookFor(nullptr); !_ribbonLook || look != *_ribbonLook) {
    Fill(*_ribbon, look, Matrix4x4::Identity());
    _ribbonLook = std::make_shared<Look>(std::move(look));
  }
  if (_ribbon->VertexCount() > 0) Gpu::DrawMesh(*_ribbon, Matrix4x4::Identity(), material, 0, pass);
}

void LineRenderer::SetPointCount(int32_t count) {
  constexpr int32_t kMost = 1 << 20;
  // Checked before the conversion to `size_t`, which would turn a negative count into a huge one.
  if (count < 0 || count > kMost) throw ArgumentOutOfRangeException("count");
  _points.resize(static_cast<size_t>(count));
}
Vector3 LineRenderer::GetPoint(int32_t index) const {
  if (index < 0 || index >= PointCount()) throw ArgumentOutOfRangeException("index");
  return _points[static_cast<size_t>(index)];
}
void LineRenderer::SetPoint(int32_t index, const Vector3& point) {
  if (index < 0 || index >= PointCount()) throw ArgumentOutOfRangeException("index");
  _points[static_cast<size_t>(index)] = point;
}
Array<Vector3> LineRenderer::Points() const { return Array<Vector3>(std::span<const Vector3>(_points)); }
void LineRenderer::SetPoints(const Array<Vector3>& points) { _points.assign(points.begin(), points.end()); }

std::vector<Vector3> LineRenderer::WorldPoints() const {
  std::vector<Vector3> points = _points;
  if (!useWorldSpace) {
    const Matrix4x4& toWorld = GetTransform()->ToWorld();
    for (Vector3& point : points) point = toWorld.TransformPoint(point);
  }
  // `Fill` recognises a loop by this repeated point. Two points would only lead back over
  // themselves, so they stay open.
  if (loop && points.size() > 2) points.push_back(points.front());
  return points;
}

void TrailRenderer::Clear() { _points.clear(); }

void TrailRenderer::OnLateUpdate() {
  const Vector3 position = GetTransform()->Position();
  // Points expire even while nothing is emitted, so a trail that has stopped fades from its oldest
  // end.
  std::erase_if(_points, [this](const Point& point) { return Time::Now() - point.time > time; });
  if (emitting && (_points.empty() || Vector3::Distance(_points.back().position, position) >= minVertexDistance)) {
    _points.push_back({position, Time::Now()});
  }
  // The newest end comes first, as the curve and the colours count.
  widthCurve = std::make_shared<AnimationCurve>(AnimationCurve::Linear(0, startWidth, 1, endWidth));
  // Curve and gradient are made anew in each update from the start and end values, so anything set
  // on them directly is lost.
  colors = std::make_shared<Gradient>();
  colors->SetColorKeys({{startColor, 0}, {endColor, 1}});
  colors->SetAlphaKeys({{startColor.a, 0}, {endColor.a, 1}});
}

std::vector<Vector3> TrailRenderer::WorldPoints() const {
  std::vector<Vector3> points;
  // The trail reaches up to the object between two recorded points. If the object still stands on
  // the newest one, `LookFor` removes the duplicate.
  if (emitting && !_points.empty()) points.push_back(GetTransform()->Position());
  for (size_t i = _points.size(); i-- > 0;) points.push_back(_points[i].position);
  return points;
}

}  // namespace Engine
