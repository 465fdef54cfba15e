/*
 * Supplies the conversions with which `DragEventBase` drags a rectangle on a canvas. They all go
 * through `_canvas`, so `SetCanvas` has to come before the first press.
 */
#include "host/interaction/gestures/drag_event_2d.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

Ref<DragEvent2D> DragEvent2D::SetCanvas(Ref<Canvas> canvas) {
  _canvas = canvas;
  // A canvas without a camera leaves the earlier limit camera in place.
  if (canvas && canvas->EventCamera()) _areaLimitCamera = canvas->EventCamera();
  return this;
}

Vector3 DragEvent2D::WorldPointToScreen(const Vector3& world) const {
  const Ref<Engine::Camera> camera = _canvas->EventCamera();
  return camera ? camera->WorldToScreen(world) : world;
}

Vector3 DragEvent2D::ScreenPointToWorld(const Vector3& screen) const {
  if (const Ref<Engine::Camera> camera = _canvas->EventCamera()) return camera->ScreenToWorld(screen);
  // Without a camera, world units are pixels. The depth of 0 carries no meaning: `Locked` puts the
  // object's own in its place.
  const Vector2 pixel = _canvas->SnapToPixels(screen.XY());
  return {pixel.x, pixel.y, 0};
}

bool DragEvent2D::FindPoint(const Vector2& screen, Vector3& point) {
  // As far from the camera as the rectangle: with a perspective, the pointer would hardly move it otherwise.
  point = ScreenPointToWorld({screen.x, screen.y, WorldPointToScreen(GetTransform()->Position()).z});
  return true;
}

// A lock keeps the axis it names: with `X`, own (10, 20, 5) and wanted (40, 60, 9) give (10, 60,
// 5).
Vector3 DragEvent2D::Locked(const Vector3& own, const Vector3& wanted) const {
  return {_limitShaft == LimitShaft::X ? own.x : wanted.x, _limitShaft == LimitShaft::Y ? own.y : wanted.y, own.z};
}

}  // namespace Lumora::Nimbra::Interaction
