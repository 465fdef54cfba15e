#include "engine/ui/canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas_painter.h"

namespace Engine {
namespace {

std::vector<Canvas*>& AllEnabled() {
  static auto& enabled = *new std::vector<Canvas*>();
  return enabled;
}

}  // namespace

void Canvas::OnEnable() {
  AllEnabled().push_back(this);
  Place();
  CanvasPainter::MarkChanged(Owner().Get());
}
void Canvas::OnDisable() {
  std::erase(AllEnabled(), this);
  CanvasPainter::Forget(*this);
  if (const Ref<SceneObject> owner = Owner()) CanvasPainter::MarkChanged(owner.Get());
}

std::vector<Ref<Canvas>> Canvas::All() {
  std::vector<Ref<Canvas>> all;
  for (Canvas* canvas : AllEnabled()) {
    const bool isGoing = !canvas->Owner();  // at the end of this frame
    if (!isGoing && canvas->IsRoot()) all.emplace_back(canvas);
  }
  std::ranges::stable_sort(all, {}, [](const Ref<Canvas>& canvas) {
    return std::pair(canvas->mode == CanvasMode::Overlay, canvas->sortingOrder);
  });
  return all;
}

void Canvas::SetScaleFactor(float factor) {
  if (!(factor > 0)) throw ArgumentOutOfRangeException("factor");
  if (factor == _scaleFactor) return;
  _scaleFactor = factor;
  Place();
}

bool Canvas::IsRoot() const {
  const Ref<SceneObject> parent = Owner()->Parent();
  return !parent || !parent->GetComponentInParents<Canvas>();
}
Ref<Canvas> Canvas::Root() const {
  Ref<Canvas> root = const_cast<Canvas*>(this);
  while (const Ref<SceneObject> parent = root->Owner()->Parent()) {
    const Ref<Canvas> above = parent->GetComponentInParents<Canvas>();
    if (!above) break;
    root = above;
  }
  return root;
}

Ref<Camera> Canvas::EventCamera() const { return Root()->mode == CanvasMode::Overlay ? nullptr : Root()->camera; }

Rect Canvas::PixelRect() const {
  const Ref<Camera> seen = EventCamera();
  if (mode == CanvasMode::BeforeCamera && seen) return seen->PixelRect();
  return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

Vector2 Canvas::SnapToPixels(const Vector2& screen) const { return {std::rint(screen.x), std::rint(screen.y)}; }
void Canvas::UpdateAll() { CanvasPainter::UpdateAll(); }

void Canvas::Place() {
  if (!IsRoot() || mode == CanvasMode::World) return;
  const Ref<UiTransform> rectangle = GetTransform().As<UiTransform>();
  const Rect pixels = PixelRect();
  rectangle->SetAnchors({0, 0}, {0, 0});
  rectangle->SetPivot({0.5f, 0.5f});
  rectangle->SetSizeDelta(pixels.Size() / _scaleFactor);
  const Ref<Camera> seen = EventCamera();
  if (mode == CanvasMode::Overlay || !seen) {
    rectangle->SetPosition({pixels.width / 2, pixels.height / 2, 0});
    rectangle->SetRotation({});
    rectangle->SetLocalScale({_scaleFactor, _scaleFactor, _scaleFactor});
    return;
  }
  const Ref<Transform> eye = seen->GetTransform();
  const float height = seen->orthographic ? seen->orthographicSize * 2
                                          : 2 * planeDistance * std::tan(seen->fieldOfView / 2 * 0.017453292f);
  const float scale = height / pixels.height * _scaleFactor;
  rectangle->SetPosition(eye->Position() + eye->Forward() * planeDistance);
  rectangle->SetRotation(eye->Rotation());
  rectangle->SetLocalScale({scale, scale, scale});
}

void CanvasScaler::OnEnable() { OnUpdate(); }
void CanvasScaler::OnUpdate() {
  const Ref<Canvas> canvas = Owner()->GetComponent<Canvas>();
  if (!canvas || !canvas->IsRoot() || canvas->mode == CanvasMode::World) return;
  if (scaleMode == CanvasScaleMode::ConstantPixels) return canvas->SetScaleFactor(scaleFactor);
  const Rect pixels = canvas->PixelRect();
  const float width = pixels.width / referenceResolution.x, height = pixels.height / referenceResolution.y;
  float factor = 1;
  switch (screenMatch) {
    case ScreenMatch::WidthOrHeight: factor = std::exp2(std::lerp(std::log2(width), std::log2(height), match)); break;
    case ScreenMatch::Expand: factor = std::min(width, height); break;
    case ScreenMatch::Shrink: factor = std::max(width, height); break;
  }
  if (std::isfinite(factor) && factor > 0) canvas->SetScaleFactor(factor);
}

void OpacityGroup::SetAlpha(float alpha) {
  if (alpha == _alpha) return;
  _alpha = alpha;
  CanvasPainter::MarkChanged(Owner().Get());
}

}  // namespace Engine
