/*
 * Turns cameras, boxes and spotlights into corners, planes, cluster cells and spheres, and draws
 * some of them as wire boxes. A frustum keeps just its near-side size and two depths: ScaleAt
 * widens that side to a given depth, SetupZSplitCorners makes corners from it, and SetupPlane
 * makes planes from the corners. The corner order ties these steps together, since the plane table
 * and the edge table address corners by number. Planes travel as four-component vectors, the
 * normal first and the distance last.
 */
#include "host/render/math/geometry.h"

#include <algorithm>

#include "engine/drawing/gizmos.h"
#include "engine/math/angles.h"
#include "host/render/foundation/pools.h"
#include "host/render/math/math_utils.h"

namespace Vesko {
namespace {

using Engine::Angles::kToRadians;

Vector4 ToVector(const Plane& plane) { return {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance}; }

template <class V>
void WriteCorners(const Bounds& box, std::span<V> corners, V (*make)(const Vector3&)) {
  const Vector3 min = box.Min(), max = min + box.size;
  for (size_t i = 0; i < 8; ++i) {
    // Index 6 gives 6 % 4 = 2, which is right and above, and is at least 4, so it becomes the
    // corner at max on all three axes.
    const bool isRight = i % 4 == 1 || i % 4 == 2, isUp = i % 4 >= 2, isFar = i >= 4;
    corners[i] = make({isRight ? max.x : min.x, isUp ? max.y : min.y, isFar ? max.z : min.z});
  }
}

/// The size of the box along the normal, on one side of its centre.
float ReachOf(const Bounds& box, const Vector3& normal) {
  // Absolute values pick the corner farthest along the normal. A box of size (2, 4, 6) with normal
  // (0.6, 0.8, 0) reaches 0.6 + 1.6 = 2.2.
  return Vector3::Dot(box.size / 2, {std::fabs(normal.x), std::fabs(normal.y), std::fabs(normal.z)});
}

}  // namespace

// The last initializer reads projectionMatrix, so that member has to stay declared before
// noJitterProjectionMatrix.
CameraDescriptor::CameraDescriptor(const Engine::Camera& camera, const Rect& rect, const Rect& pixelRect)
    : position(camera.GetTransform()->Position()),
      rotation(camera.GetTransform()->Rotation()),
      aspect(camera.Aspect()),
      near(camera.nearPlane),
      far(camera.farPlane),
      fov(camera.fieldOfView * kToRadians),
      rect(rect),
      pixelRect(pixelRect),
      orthographicSize(camera.orthographicSize),
      orthographic(camera.orthographic),
      worldToCameraMatrix(camera.ViewMatrix()),
      projectionMatrix(camera.ProjectionMatrix()),
      noJitterProjectionMatrix(projectionMatrix) {
  // Negating the third row makes depth grow forwards: a point at z = -5 in view space gets z = 5
  // here. The inverse is taken after the flip, so both local matrices agree.
  worldToLocalMatrix = worldToCameraMatrix;
  worldToLocalMatrix.SetRow(2, worldToCameraMatrix.GetRow(2) * -1);
  localToWorldMatrix = MathUtils::FastInverse(worldToLocalMatrix);
}

// The sign of the width is the only record of an orthographic camera. Size 5 with aspect 2 gives
// height 10 and width -20, so code that needs the real width takes its absolute value.
CameraFrustum::CameraFrustum(float near, float far, float fovOrSize, float aspect, bool orth) : near(near), far(far) {
  height = orth ? 2 * fovOrSize : 2 * near * std::tan(fovOrSize / 2);
  width = orth ? -(2 * fovOrSize * aspect) : height * aspect;
}
CameraFrustum::CameraFrustum(const Engine::Camera& camera)
    : CameraFrustum(camera.nearPlane, camera.farPlane,
                    camera.orthographic ? camera.orthographicSize : camera.fieldOfView * kToRadians, camera.Aspect(),
                    camera.orthographic) {}

/// How much larger the view is at a depth than at its near side.
float CameraFrustum::ScaleAt(float depth) const {
  // Parallel views don't widen, and equal depths would divide by zero below. Otherwise the result
  // equals depth / near: with near 1, far 11 and depth 6, part is 0.5 and the scale is 1 + 10 *
  // 0.5 = 6.
  if (width < 0 || far == near) return 1;
  const float part = std::clamp((depth - near) / (far - near), 0.f, 1.f);
  return 1 + (far / near - 1) * part;
}

NativeArray<Vector4> CameraFrustum::GetCorners(Engine::Allocator allocator) const {
  // A depth of 0 is raised to a positive near by the clamp in SetupZSplitCorners, which yields the
  // near side.
  const float depths[] = {0, far};
  return GetZSplitCorners(allocator, depths, {0, 0, 1, 1});
}
NativeArray<Vector4> CameraFrustum::GetZSplitCorners(Engine::Allocator allocator, std::span<const float> depths,
                                                     const Rect& rect) const {
  NativeArray<Vector4> corners(
      static_cast<int32_t>(depths.size()) * 4, allocator, Engine::NativeContents::Uninitialized);
  SetupZSplitCorners(corners.Span(), depths, rect);
  return corners;
}
void CameraFrustum::SetupZSplitCorners(std::span<Vector4> corners, std::span<const float> depths,
                                       const Rect& rect) const {
  if (corners.size() < depths.size() * 4) throw Engine::IndexOutOfRangeException();
  for (size_t i = 0; i < depths.size(); ++i) {
    // Unlike std::clamp, this order of min and max is defined even if near exceeds far, and then
    // gives far.
    const float z = std::min(std::max(depths[i], near), far), scale = ScaleAt(z);
    const float sizeX = std::fabs(width) * scale, sizeY = height * scale;
    // The view is centred on the axis, hence the shift by half. With sizeX 8, rect.x 0.25 and
    // rect.width 0.5, x runs from -2 to 2.
    const float x0 = sizeX * (rect.x - 0.5f), y0 = sizeY * (rect.y - 0.5f);
    const float x1 = x0 + sizeX * rect.width, y1 = y0 + sizeY * rect.height;
    const Vector4 slice[] = {{x0, y0, z, 1}, {x1, y0, z, 1}, {x1, y1, z, 1}, {x0, y1, z, 1}};
    std::ranges::copy(slice, &corners[i * 4]);
  }
}

NativeArray<Vector4> CameraFrustum::GetCullingPlanes(Engine::Allocator allocator, const Matrix4x4& transform,
                                                     const Rect& rect) const {
  NativeArray<Vector4> planes(6, allocator, Engine::NativeContents::Uninitialized);
  GetCullingPlanes(planes.Span(), transform, rect);
  return planes;
}
void CameraFrustum::GetCullingPlanes(std::span<Vector4> planes, const Matrix4x4& transform, const Rect& rect) const {
  std::array<Vector4, 8> corners;
  const float depths[] = {near, far};
  // Corners and planes are first built in camera space, and only the finished planes go through
  // the transform. SetupPlane throws if there is room for fewer than six, and entries after the
  // sixth stay untouched.
  SetupZSplitCorners(corners, depths, rect);
  GeometricUtils::SetupPlane(corners, planes);
  for (Vector4& plane : planes.first(6)) {
    plane = ToVector(GeometricUtils::TransformPlane(transform, {plane.XYZ(), plane.w}));
  }
}

Vector3Int CameraFrustum::GetClusterIndex(const Vector3& posCameraSpace, const Vector3Int& clusterDimension) const {
  // The depth is clamped first, so a point in front of the near side or beyond the far one is
  // measured against the view's size at that side.
  const float z = std::min(std::max(posCameraSpace.z, near), far), scale = ScaleAt(z);
  const Vector3 size{std::fabs(width) * scale, height * scale, far - near};
  auto cell = [](float place, float size, int32_t count) {
    const float index = std::floor(place * static_cast<float>(count) / size);
    // The comparison also sends NaN to cell 0, as when near equals far and 0 is divided by 0.
    // Capping the float before the cast keeps it within int32_t. With size 8 and 16 cells, place 3
    // gives cell 6, while place 9 gives 18 and ends in cell 15.
    return index > 0 ? std::min(static_cast<int32_t>(std::min(index, 1e9f)), count - 1) : 0;
  };
  return {cell(posCameraSpace.x + size.x * 0.5f, size.x, clusterDimension.x),
          cell(posCameraSpace.y + size.y * 0.5f, size.y, clusterDimension.y),
          cell(z - near, size.z, clusterDimension.z)};
}

NativeArray<Vector4> GeometricUtils::GetCorners(const Bounds& box, Engine::Allocator allocator) {
  NativeArray<Vector4> corners(8, allocator, Engine::NativeContents::Uninitialized);
  SetupCorners(box, corners.Span());
  return corners;
}
void GeometricUtils::SetupCorners(const Bounds& box, std::span<Vector4> corners) {
  WriteCorners<Vector4>(box, corners, [](const Vector3& corner) { return Vector4{corner.x, corner.y, corner.z, 1}; });
}
void GeometricUtils::SetupCorners(const Bounds& box, std::span<Vector3> corners) {
  WriteCorners<Vector3>(box, corners, [](const Vector3& corner) { return corner; });
}

void GeometricUtils::SetupPlane(std::span<const Vector4> corners, std::span<Vector4> planes) {
  if (corners.size() < 8 || planes.size() < 6) throw Engine::IndexOutOfRangeException();
  struct Side {
    // The last member is a corner on the plane, which fixes its distance.
    size_t a, b, c, d, point;  // the normal is (a - b) x (c - d)
  };
  // The order of the factors decides which way a normal points. For the first entry in a plain
  // box, (2 - 6) runs towards the camera and (1 - 2) downwards, so their cross product points
  // left, inwards from the right side. Swapping a pair would turn the plane round.
  static constexpr Side kSides[] = {
      {2, 6, 1, 2, 2}, {3, 0, 7, 3, 3}, {4, 0, 5, 4, 4}, {2, 3, 7, 3, 3}, {1, 0, 2, 1, 1}, {7, 4, 5, 4, 4}};
  for (size_t i = 0; i < 6; ++i) {
    const Side& side = kSides[i];
    auto edge = [&](size_t to, size_t from) { return corners[to].XYZ() - corners[from].XYZ(); };
    const Vector3 normal = Vector3::Cross(edge(side.a, side.b), edge(side.c, side.d)).Normalized();
    // With this sign, normal · point + distance is 0 on the plane and positive inside. A right
    // side at x = 4 has normal (-1, 0, 0) and distance 4.
    planes[i] = ToVector({normal, -Vector3::Dot(normal, corners[side.point].XYZ())});
  }
}

int32_t GeometricUtils::PlaneTest(const Bounds& box, const Plane& plane) {
  const float distance = plane.DistanceTo(box.center), reach = ReachOf(box, plane.normal);
  // Both comparisons are strict, so a box that just touches the plane gives 0.
  return distance > reach ? 1 : distance < -reach ? -1 : 0;
}
bool GeometricUtils::PlaneOutside(const Bounds& box, const Plane& plane) {
  // True once some of the box gets past the plane on the normal's side, so a box cut by the plane
  // counts as well.
  return plane.DistanceTo(box.center) + ReachOf(box, plane.normal) > 0;
}
Plane GeometricUtils::TransformPlane(const Matrix4x4& trs, const Plane& plane) {
  // For a unit normal this is the plane's point nearest the origin. It moves as a point and the
  // normal as a direction, and the distance is then measured anew. The normal stays square to the
  // plane as long as the matrix scales all axes alike.
  const Vector3 point = trs.TransformPoint(plane.normal * -plane.distance);
  const Vector3 normal = trs.TransformVector(plane.normal).Normalized();
  return {normal, -Vector3::Dot(normal, point)};
}

Bounds GeometricUtils::Transform(const Bounds& box, const Matrix4x4& transform) {
  const Vector3 min = box.Min(), max = box.Max();
  Vector3 low, high;
  const std::pair<float, float> sides[] = {{min.x, max.x}, {min.y, max.y}, {min.z, max.z}};
  for (int32_t axis = 0; axis < 3; ++axis) {
    // Each source axis adds its own extent to the result, so no corners need transforming. If x
    // runs from 1 to 3 and its column is (0, 1, 0), it adds 1 to low.y and 3 to high.y, a size of
    // 2 along y. The box's offset cancels in high - low, and the centre is only moved.
    const Vector3 column = transform.GetColumn(axis).XYZ();
    const Vector3 a = column * sides[axis].first, b = column * sides[axis].second;
    low += Vector3::Min(a, b);
    high += Vector3::Max(a, b);
  }
  return {box.center + transform.GetColumn(3).XYZ(), high - low};
}

Vector3 GeometricUtils::RayCast(const Vector3& o, const Vector3& d, const Vector3& a, const Vector3& b,
                                const Vector3& c) {
  // Solves o + d * distance = c + e1 * u + e2 * v by Cramer's rule. The distance counts in lengths
  // of d. Nothing is rejected here: a negative distance lies behind o, and a negative u or v, or a
  // sum above 1, lies outside the triangle. The divisor is 0 for a ray parallel to the plane,
  // which leaves no usable result.
  const Vector3 e1 = a - c, e2 = b - c, t = o - c;
  const Vector3 p = Vector3::Cross(d, e2), q = Vector3::Cross(t, e1);
  return Vector3{Vector3::Dot(q, e2), Vector3::Dot(p, t), Vector3::Dot(q, d)} / Vector3::Dot(p, e1);
}
Vector3 GeometricUtils::RebuildCoords(const Vector3& a, const Vector3& b, const Vector3& c,
                                      const Engine::Vector2& place) {
  // Here the first corner takes the remaining weight, whereas RayCast leaves it to its last one.
  // To rebuild a point from RayCast's u and v, pass its corners as c, a, b.
  return a * (1 - place.x - place.y) + b * place.x + c * place.y;
}

Spot Spot::Create(const Engine::VisibleLight& light) {
  Spot spot{light.toWorld.GetColumn(3), {}};
  const Vector3 forward = light.toWorld.GetColumn(2).XYZ().Normalized();
  // This assignment clears w, so SetAngle has to come after it. Likewise, SetRange replaces the w
  // that came with the matrix column.
  spot.direction = {forward.x, forward.y, forward.z, 0};
  spot.SetRange(light.range);
  spot.SetAngle(light.spotAngle * kToRadians);
  return spot;
}
Spot Spot::Create(const Engine::Ref<Engine::Light>& light) {
  const Engine::Ref<Engine::Transform> place = light->GetTransform();
  // A scale of one keeps the object's own scale out of the cone.
  return Create({.toWorld = Matrix4x4::Place(place->Position(), place->Rotation(), {1, 1, 1}),
                 .range = light->range,
                 .spotAngle = light->spotAngle});
}
void Spot::SetRange(float range) { pos.w = std::max(0.f, range); }
// The upper limit lies just under pi, so the tangent of half the angle in GetSphere stays finite
// and positive.
void Spot::SetAngle(float angle) { direction.w = std::clamp(angle, 0.f, 3.1241f); }
Vector4 Spot::GetSphere() const {
  const float range = Range();
  if (range <= 0) return {pos.x, pos.y, pos.z, 0};
  const float rim = range * std::tan(Angle() / 2), squared = rim * rim;
  // The centre sits on the axis, equally far from the tip and the rim. Range 4 and rim 2 give
  // along = (16 + 4) / 8 = 2.5, and the radius is 2.5 too. Beyond a right angle the clamp holds
  // the centre at the base, and the radius becomes the rim.
  const float along = std::clamp((range * range + squared) * 0.5f / range, 0.f, range);
  const Vector3 center = pos.XYZ() + direction.XYZ() * along;
  return {center.x, center.y, center.z, std::sqrt(squared + (range - along) * (range - along))};
}

void GizmosUtils::DrawBounds(const Bounds& bounds, const Engine::Color& color) {
  std::array<Vector3, 8> corners;
  GeometricUtils::SetupCorners(bounds, corners);
  DrawSingleCorner(corners, color);
}
void GizmosUtils::DrawSingleCorner(std::span<const Vector4> corners, const Engine::Color& color) {
  std::array<Vector3, 8> points;
  std::ranges::transform(corners.first(8), points.begin(), &Vector4::XYZ);
  DrawSingleCorner(points, color);
}
void GizmosUtils::DrawSingleCorner(std::span<const Vector3> corners, const Engine::Color& color) {
  // Four edges of the near side, four of the far one, then the four that join them.
  static constexpr size_t kEdges[][2] = {
      {0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6}, {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
  Engine::Gizmos::SetColor(color);
  for (const auto& edge : kEdges) Engine::Gizmos::DrawLine(corners[edge[0]], corners[edge[1]]);
}

void GizmosUtils::DrawCameraClusterCorners(std::span<const Vector4> corners, const Vector3Int& clusterDimension) {
  const Vector3Int& size = clusterDimension;
  for (int32_t index = 0; index < size.x * size.y * size.z; ++index) {
    const Vector3Int cell = CodeUtils::IndexMapping(index, size);
    // Adding one keeps the channels above 0: four cells along an axis give 0.25, 0.5, 0.75 and 1.
    auto part = [](int32_t place, int32_t count) { return static_cast<float>(place + 1) / static_cast<float>(count); };
    DrawSingleCameraClusterCorners(
        corners, {part(cell.x, size.x), part(cell.y, size.y), part(cell.z, size.z), 1}, index, size);
  }
}
void GizmosUtils::DrawSingleCameraClusterCorners(std::span<const Vector4> corners, const Engine::Color& color,
                                                 int32_t index, const Vector3Int& clusterDimension) {
  const Vector3Int& size = clusterDimension;
  // Neighbouring cells share corners, so each axis has one more corner than cells: 2 x 2 x 2 cells
  // need 27.
  const Vector3Int grid{size.x + 1, size.y + 1, size.z + 1};
  if (index < 0 || index >= size.x * size.y * size.z) return;
  if (corners.size() != static_cast<size_t>(grid.x) * static_cast<size_t>(grid.y) * static_cast<size_t>(grid.z)) return;
  // The inner call turns the index into a cell, and the outer one turns that cell into the index
  // of its first corner in the larger grid.
  const auto first = static_cast<size_t>(CodeUtils::IndexMapping(CodeUtils::IndexMapping(index, size), grid));
  const auto row = static_cast<size_t>(grid.x), slice = row * static_cast<size_t>(grid.y);
  std::array<Vector4, 8> cell;
  for (size_t i = 0; i < 8; ++i) {
    // Restores the usual corner order, which the edge table relies on. In a 3 x 3 x 3 grid the
    // near corners lie at offsets 0, 1, 4 and 3 from the first, and the far ones 9 further on.
    const size_t place = i % 4 == 0 ? 0 : i % 4 == 1 ? 1 : i % 4 == 2 ? row + 1 : row;
    cell[i] = corners[first + place + (i < 4 ? 0 : slice)];
  }
  DrawSingleCorner(cell, color);
}

}  // namespace Vesko
