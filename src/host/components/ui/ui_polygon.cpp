/*
 * Tests pointers against a polygon collider on the same object, by turning the screen point into a
 * world point first.
 */
#include "host/components/ui/ui_polygon.h"

#include "engine/scene/scene_object.h"

namespace App::Main {

using namespace Engine;

Ref<PolygonCollider2D> UIPolygon::polygon() const {
  // Only a collider that was found is kept, so one that is added later is still picked up.
  if (!_polygon) _polygon = Owner()->GetComponent<PolygonCollider2D>();
  return _polygon;
}

bool UIPolygon::IsHit(const Vector2& screen, Ref<Camera> camera) const {
  const Ref<PolygonCollider2D> shape = polygon();
  Vector3 point;
  // Without a collider, or when the point can't be converted, nothing is hit.
  return shape && GetRectangle()->ScreenToWorld(screen, camera, point) && shape->Contains(point.XY());
}

}  // namespace App::Main
