/*
 * Keeps the list of enabled canvases, sorts those that are drawn by themselves, and fits root
 * canvases to the screen or to the view of their camera. `Place` works out size, position,
 * rotation and scale from the mode, the scale factor and the camera, and moves the transform only
 * when one of them or the transform itself has changed. It remembers where the object stood
 * before, so that `SetMode` can put it back for the world. `CanvasScaler` picks the scale factor
 * from the screen's size and hands it to the canvas. Changes that widgets show are passed on to
 * `CanvasPainter` as marks.
 */
#include "engine/ui/canvas.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <tuple>

#include "engine/drawing/camera.h"
#include "engine/math/angles.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"

namespace Engine {
namespace {

// Allocated once and not freed, so a canvas that is disabled while the program ends still finds
// the list. The pointers own nothing: `OnEnable` adds one and `OnDisable` has to take it out.
std::vector<Canvas*>& EnabledCanvases() {
  static auto& enabled = *new std::vector<Canvas*>();
  return enabled;
}

}  // namespace

void Canvas::OnEnable() {
  static uint64_t turns = 0;
  // Switching a canvas off and on gives it a new, higher turn, which brings it in front of others
  // with an equal order.
  _turn = ++turns;
  EnabledCanvases().push_back(this);
  Place();
  CanvasPainter::MarkChanged(Owner().Get());
}
void Canvas::OnDisable() {
  std::erase(EnabledCanvases(), this);
  CanvasPainter::MarkChanged(Owner().Get());
}
void Canvas::OnDestroy() { CanvasPainter::MarkChanged(Owner().Get()); }  // the canvas around it has its widgets now

std::vector<Ref<Canvas>> Canvas::All() {
  // The map does the sorting. False comes before true, so overlays are last; then the order, the
  // root's turn and the place in the tree decide. Places compare number by number and a shorter
  // one that begins alike comes first: {1}, {1, 0}, {2}. So a canvas lies behind those below it.
  std::map<std::tuple<bool, int32_t, uint64_t, std::vector<int32_t>>, Ref<Canvas>> sorted;
  for (Canvas* canvas : EnabledCanvases()) {
    const bool isGoing = canvas->IsDestroyed();  // at the end of this frame
    if (isGoing || !canvas->IsDrawnByItself()) continue;
    // Climbs past enabled canvases and stops at the first disabled one. If there is one, nothing
    // below it is shown, not even a canvas with its own sorting order.
    Ref<Canvas> disabled = canvas->Above();
    while (disabled && disabled->Enabled()) disabled = disabled->Above();
    if (disabled) continue;
    const Ref<Canvas> root = canvas->Root();
    sorted[{canvas->IsOverlay(), canvas->sortingOrder, root->_turn, root->PlaceOf(canvas->Owner())}] = canvas;
  }
  const auto canvases = std::views::values(sorted);
  return {canvases.begin(), canvases.end()};
}

std::vector<int32_t> Canvas::PlaceOf(Ref<SceneObject> object) const {
  std::vector<int32_t> place;
  // Inserts at the front while it climbs, so the outermost index comes first: sibling index 2
  // below sibling index 1 gives {1, 2}. The object must be the canvas's own, which gives an empty
  // place, or lie below it, as the loop ends only there.
  for (; object != Owner(); object = object->Parent()) place.insert(place.begin(), object->SiblingIndex());
  return place;
}

void Canvas::SetMode(CanvasMode mode) {
  // A `_placed` that differs from an empty one tells that `Place` has moved the object. `Unplaced`
  // compares with `_placed`, so it must run before that is cleared. Version 0 makes the next
  // `Place` remember a new `_before`.
  if (mode == CanvasMode::World && _placed != Placement()) {
    MoveTo(Unplaced());
    _before = _placed = {};
    _placedVersion = 0;
  }
  _mode = mode;
}

void Canvas::SetScaleFactor(float factor) {
  // Written as a negation so that NaN is refused too.
  if (!(factor > 0)) throw ArgumentOutOfRangeException("factor");
  if (factor == _scaleFactor) return;
  _scaleFactor = factor;
  Place();
  // Letters and the shapes of masks are drawn as large as they show.
  for (const Ref<Graphic>& graphic : Owner()->GetComponentsInChildren<Graphic>()) graphic->MarkGeometryDirty();
}

void Canvas::SetOverridesSorting(bool overrides) {
  if (overrides == _overridesSorting) return;
  // Both the canvas that has drawn it so far and the one that does from now on change.
  CanvasPainter::MarkChanged(Owner().Get());
  _overridesSorting = overrides;
  CanvasPainter::MarkChanged(Owner().Get());
}

// Starts at the parent, as a search from the own object would find this canvas itself.
Ref<Canvas> Canvas::Above() const {
  const Ref<SceneObject> parent = Owner()->Parent();
  return parent ? parent->GetComponentInParents<Canvas>() : nullptr;
}
bool Canvas::IsRoot() const { return !Above(); }
Ref<Canvas> Canvas::Root() const {
  Ref<Canvas> root = const_cast<Canvas*>(this);
  while (const Ref<Canvas> above = root->Above()) root = above;
  return root;
}

// The root's mode decides, so canvases below it follow it whatever their own mode says.
bool Canvas::IsOverlay() const {
  const Ref<Canvas> root = Root();
  return root->Mode() == CanvasMode::Overlay || (root->Mode() == CanvasMode::BeforeCamera && !root->camera);
}
Ref<Camera> Canvas::EventCamera() const {
  if (IsOverlay()) return nullptr;
  const Ref<Camera> own = Root()->camera;
  return own ? own : Camera::Main();
}

Vector3 Canvas::SortingPoint() const {
  constexpr float kFlat = 0.5f;  // units
  const Ref<Canvas> root = Root();
  const Ref<Transform> plane = root->GetTransform();
  const Vector3 own = GetTransform()->Position();
  // Only canvases in the world can stand out. One whose z is 0.3 in the root's space shares the
  // root's point, while one at 2 is sorted by its own position.
  const bool standsOut = root->Mode() == CanvasMode::World && std::abs(plane->PointToLocal(own).z) > kFlat;
  return standsOut ? own : plane->Position();
}

Rect Canvas::PixelRect() const {
  const Ref<Camera> seen = EventCamera();
  if (_mode == CanvasMode::BeforeCamera && seen) return seen->PixelRect();
  return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

Vector2 Canvas::SnapToPixels(const Vector2& screen) const { return {std::rint(screen.x), std::rint(screen.y)}; }
void Canvas::UpdateAll() { CanvasPainter::UpdateAll(); }

void Canvas::Place() {
  if (!IsRoot() || _mode == CanvasMode::World) return;
  const Rect pixels = PixelRect();
  float scale = _scaleFactor;
  // On a screen of 1920 by 1080 pixels a factor of 2 gives a size of 960 by 540 units, centred on
  // pixel (960, 540) and scaled by 2.
  Placement wanted{.size = pixels.Size() / scale, .position = {pixels.width / 2, pixels.height / 2, 0}};
  if (const Ref<Camera> seen = EventCamera()) {
    const Ref<Transform> eye = seen->GetTransform();
    // The height of what the camera sees at the plane's distance. With a field of view of 60
    // degrees and a distance of 100 that is 2 * 100 * tan(30°), about 115.5; divided by the
    // pixels' height it gives the world's length of one pixel.
    const float height = seen->orthographic ? seen->orthographicSize * 2
                                            : 2 * planeDistance * std::tan(seen->fieldOfView / 2 * Angles::kToRadians);
    wanted.position = eye->Position() + eye->Forward() * planeDistance;
    wanted.rotation = eye->Rotation();
    scale *= height / pixels.height;
  }
  wanted.scale = {scale, scale, scale};
  // A canvas that is placed anew draws all of its widgets anew.
  const Ref<UiTransform> rectangle = GetTransform().As<UiTransform>();
  // The version notices code that has moved the transform since, even though the wanted place is
  // the same.
  if (wanted == _wanted && rectangle->Version() == _placedVersion) return;
  // Only at the first placing, or `_before` would become the place on the screen. A copy starts at
  // version 0 too, but its stored `_placed` lets `Unplaced` find the original place.
  if (!_placedVersion) _before = Unplaced();
  rectangle->SetAnchors({0, 0}, {0, 0});
  rectangle->SetPivot({0.5f, 0.5f});
  MoveTo(wanted);
  _wanted = wanted;
  // Read back from the transform, because `Unplaced` tests for equality and the transform may have
  // rounded what it was given.
  _placed = Placed();
  _placedVersion = rectangle->Version();
}

Canvas::Placement Canvas::Placed() const {
  const Ref<UiTransform> rectangle = GetTransform().As<UiTransform>();
  return {rectangle->SizeDelta(), rectangle->Position(), rectangle->Rotation(), rectangle->LocalScale()};
}

Canvas::Placement Canvas::Unplaced() const {
  const Placement now = Placed();
  // Each part is judged by itself: if code has moved the canvas but not resized it, the new
  // position stays and the old size returns.
  return {.size = now.size == _placed.size ? _before.size : now.size,
          .position = now.position == _placed.position ? _before.position : now.position,
          .rotation = now.rotation == _placed.rotation ? _before.rotation : now.rotation,
          .scale = now.scale == _placed.scale ? _before.scale : now.scale};
}

void Canvas::MoveTo(const Placement& placement) {
  const Ref<UiTransform> rectangle = GetTransform().As<UiTransform>();
  rectangle->SetSizeDelta(placement.size);
  rectangle->SetPosition(placement.position);
  rectangle->SetRotation(placement.rotation);
  rectangle->SetLocalScale(placement.scale);
  rectangle->ToWorld();  // only a place that was read gets another version when it changes
}

void CanvasScaler::Scale() {
  const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>();
  if (!canvas || !canvas->IsRoot() || canvas->Mode() == CanvasMode::World) return;
  if (scaleMode == CanvasScaleMode::ConstantPixels) return canvas->SetScaleFactor(scaleFactor);
  const Rect pixels = canvas->PixelRect();
  const float width = pixels.width / referenceResolution.x, height = pixels.height / referenceResolution.y;
  float factor = 1;
  switch (screenMatch) {
    // Blends logarithms, so that twice the width and half the height cancel out to 1 at a match of
    // 0.5. For 1600 by 900 pixels and a reference of 800 by 600 the ratios are 2 and 1.5: a match
    // of 0.5 gives about 1.73, `Expand` 1.5 and `Shrink` 2.
    case ScreenMatch::WidthOrHeight: factor = std::exp2(std::lerp(std::log2(width), std::log2(height), match)); break;
    case ScreenMatch::Expand: factor = std::min(width, height); break;
    case ScreenMatch::Shrink: factor = std::max(width, height); break;
  }
  // A screen or a reference without width or height can give 0, infinity or NaN, which
  // `SetScaleFactor` might throw at or keep. The last factor stays instead.
  if (std::isfinite(factor) && factor > 0) canvas->SetScaleFactor(factor);
}

void OpacityGroup::OnEnable() { CanvasPainter::MarkChanged(Owner().Get()); }
void OpacityGroup::OnDisable() { CanvasPainter::MarkChanged(Owner().Get()); }
void OpacityGroup::SetAlpha(float alpha) {
  if (alpha == _alpha) return;
  // Alpha is written into the vertices' colours, so a new value shows only after the picture is
  // built again.
  _alpha = alpha;
  CanvasPainter::MarkChanged(Owner().Get());
}
void OpacityGroup::SetIgnoresParents(bool ignores) {
  if (ignores == _ignoresParents) return;
  _ignoresParents = ignores;
  CanvasPainter::MarkChanged(Owner().Get());
}

}  // namespace Engine
