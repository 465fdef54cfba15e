/*
 * Derives a rectangle's place and size from its anchors, pivot, anchored position and size delta.
 * These stored values are the source: `GetRect` computes the size from them whenever it is asked,
 * and `PlaceInParent` the local position. Setters therefore change the stored values and then mark
 * what depends on them, through `MarkMoved` for a place alone and through `Resized` where the size
 * or the shape around the pivot may change. Screen and bounds queries build on the same rectangle.
 */
#include "engine/ui/ui_transform.h"

#include "engine/drawing/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/layout.h"

namespace Engine {

UiTransform::UiTransform() { _followsParent = true; }

// Empty without a parent or below a plain transform. The anchors then all fall on the parent's
// origin.
Rect UiTransform::ParentRect() const {
  const Ref<Transform> parent = Parent();
  const Ref<UiTransform> rectangle = parent ? parent.As<UiTransform>() : nullptr;
  return rectangle ? rectangle->GetRect() : Rect();
}

Vector2 UiTransform::Reference() const {
  const Rect parent = ParentRect();
  // In a parent 200 wide with its pivot in the middle, x starts at -100. Anchors at 0 and 0.5 with
  // a pivot of 0.5 give -100 + 200 * 0.25 = -50.
  auto between = [](float from, float length, float min, float max, float pivot) {
    return from + length * (min + (max - min) * pivot);
  };
  return {between(parent.x, parent.width, _anchorMin.x, _anchorMax.x, _pivot.x),
          between(parent.y, parent.height, _anchorMin.y, _anchorMax.y, _pivot.y)};
}

void UiTransform::PlaceInParent() const {
  const Vector2 place = Reference() + _anchoredPosition;
  _localPosition.x = place.x;
  _localPosition.y = place.y;
}
// The reverse of `PlaceInParent`: takes the anchored position from the local one, so that placing
// it again leads to the same point.
void UiTransform::KeepPlace() { _anchoredPosition = _localPosition.XY() - Reference(); }

void UiTransform::OnChildrenChange() {
  const Ref<SceneObject> owner = Owner();
  if (!owner) return;
  Layout::MarkForRebuild(this);
  CanvasPainter::MarkChanged(owner.Get());
}

void UiTransform::Resized() {
  MarkMoved();
  const Ref<SceneObject> owner = Owner();
  if (!owner) return;
  CanvasPainter::MarkChanged(owner.Get());
  MarkResized();
}
// Needs an owner, which `Resized` checks. Children whose anchors coincide keep their size, so the
// walk stops at them.
void UiTransform::MarkResized() {
  for (const Ref<Graphic>& graphic : Owner()->GetComponents<Graphic>()) graphic->MarkGeometryDirty();
  Layout::MarkResized(*this);
  for (const auto& child : Owner()->Children()) {
    const Ref<UiTransform> below = child->GetTransform().As<UiTransform>();
    if (below && below->_anchorMin != below->_anchorMax) below->MarkResized();
  }
}

void UiTransform::SetAnchorMin(const Vector2& anchor) { SetAnchors(anchor, _anchorMax); }
void UiTransform::SetAnchorMax(const Vector2& anchor) { SetAnchors(_anchorMin, anchor); }
void UiTransform::SetAnchors(const Vector2& min, const Vector2& max) {
  if (min == _anchorMin && max == _anchorMax) return;
  _anchorMin = min;
  _anchorMax = max;
  Resized();
}
// The anchored position stays, so the rectangle shifts: at a width of 100, going from 0.5 to 0
// moves its left edge from -50 to 0, as seen from the pivot.
void UiTransform::SetPivot(const Vector2& pivot) {
  if (pivot == _pivot) return;
  _pivot = pivot;
  Resized();
}
void UiTransform::SetAnchoredPosition(const Vector2& position) {
  if (position == _anchoredPosition) return;
  _anchoredPosition = position;
  MarkMoved();
}
Vector3 UiTransform::AnchoredPosition3D() const { return {_anchoredPosition.x, _anchoredPosition.y, _localPosition.z}; }
void UiTransform::SetAnchoredPosition3D(const Vector3& position) {
  _localPosition.z = position.z;
  _anchoredPosition = position.XY();
  MarkMoved();
}
void UiTransform::SetSizeDelta(const Vector2& size) {
  if (size == _sizeDelta) return;
  _sizeDelta = size;
  Resized();
}

Vector2 UiTransform::OffsetMin() const { return _anchoredPosition - Vector2::Multiply(_sizeDelta, _pivot); }
// Moves the lower left corner and leaves the upper right one in place. With position 10, size 100
// and pivot 0.5 the offset is -40; setting -60 gives a growth of 20, position 0 and size 120, and
// the upper right offset remains 60. `SetSizeDelta` marks the change of position too.
void UiTransform::SetOffsetMin(const Vector2& offset) {
  const Vector2 growth = OffsetMin() - offset;
  _anchoredPosition -= Vector2::Multiply(growth, Vector2{1, 1} - _pivot);
  SetSizeDelta(_sizeDelta + growth);
}
Vector2 UiTransform::OffsetMax() const {
  return _anchoredPosition + Vector2::Multiply(_sizeDelta, Vector2{1, 1} - _pivot);
}
// Here the lower left corner stays, so the pivot moves by its own share of the growth.
void UiTransform::SetOffsetMax(const Vector2& offset) {
  const Vector2 growth = offset - OffsetMax();
  _anchoredPosition += Vector2::Multiply(growth, _pivot);
  SetSizeDelta(_sizeDelta + growth);
}

Rect UiTransform::GetRect() const {
  Vector2 size = _sizeDelta;
  // Anchors at 0 and 1 in a parent 200 wide with a size delta of -20 make a width of 180.
  // Coinciding anchors add nothing, which saves the way up through the parents.
  if (_anchorMin != _anchorMax) size += Vector2::Multiply(ParentRect().Size(), _anchorMax - _anchorMin);
  return {-size.x * _pivot.x, -size.y * _pivot.y, size.x, size.y};
}
// Solves `GetRect` for the size delta with the parent's present size. Between anchors that lie
// apart, the size still changes with the parent later.
void UiTransform::SetSize(const Vector2& size) {
  SetSizeDelta(size - Vector2::Multiply(ParentRect().Size(), _anchorMax - _anchorMin));
}

Array<Vector3> UiTransform::LocalCorners() const {
  const Rect rect = GetRect();
  const Vector2 min = rect.Min(), max = rect.Max();
  return {{min.x, min.y, 0}, {min.x, max.y, 0}, {max.x, max.y, 0}, {max.x, min.y, 0}};
}
Array<Vector3> UiTransform::WorldCorners() const {
  Array<Vector3> corners = LocalCorners();
  for (Vector3& corner : corners) corner = PointToWorld(corner);
  return corners;
}

bool UiTransform::ScreenToWorld(const Vector2& screen, Ref<Camera> camera, Vector3& world) const {
  // Without a camera, screen and world coordinates are the same, and the ray runs straight along z
  // from far in front.
  const Ray ray = camera ? camera->ScreenRay({screen.x, screen.y, 0}) : Ray{{screen.x, screen.y, -1e4f}, {0, 0, 1}};
  const Plane plane = Plane::Through(Forward(), Position());
  float along = 0;
  if (!plane.Raycast(ray, along)) return false;
  world = ray.GetPoint(along);
  return true;
}
bool UiTransform::ScreenToLocal(const Vector2& screen, Ref<Camera> camera, Vector2& local) const {
  Vector3 world;
  if (!ScreenToWorld(screen, camera, world)) return false;
  local = PointToLocal(world).XY();
  return true;
}
bool UiTransform::ContainsScreenPoint(const Vector2& screen, Ref<Camera> camera) const {
  Vector2 local;
  return ScreenToLocal(screen, camera, local) && GetRect().Contains(local);
}

Bounds UiTransform::BoundsWithChildren(Ref<Transform> space) const {
  const Matrix4x4 toSpace = space ? space->ToLocal() : Matrix4x4::Identity();
  std::optional<Bounds> bounds;
  for (const auto& rectangle : Owner()->GetComponentsInChildren<UiTransform>()) {
    for (const Vector3& corner : rectangle->WorldCorners()) {
      const Vector3 point = toSpace.TransformPoint(corner);
      // The first corner begins the box, so that the origin isn't included by mistake.
      if (bounds) bounds->Include(point);
      else bounds = Bounds{point, {}};
    }
  }
  return bounds.value_or(Bounds());
}

}  // namespace Engine
