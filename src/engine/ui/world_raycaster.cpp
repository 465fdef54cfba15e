/*
 * Makes colliders answer pointer queries through cameras. Enabled components keep themselves in
 * one list; a single hit source, registered during static initialisation, walks it for each query
 * and appends 3D and 2D hits to the caller's vector.
 */
#include "engine/ui/world_raycaster.h"

#include "engine/drawing/renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/pointer_hits.h"

namespace Engine {
namespace {

// Made on first use and never freed, so it exists whichever static initialiser or late OnDisable
// asks first.
std::vector<WorldRaycaster*>& EnabledRaycasters() {
  static auto& enabled = *new std::vector<WorldRaycaster*>();
  return enabled;
}

/// Adds what one camera shows at a point of the screen.
void Find(const Ref<Camera>& camera, int32_t layers, const Vector2& screen, std::vector<UiHit>& hits) {
  const Vector3 eye = camera->GetTransform()->Position();
  auto add = [&](const Ref<SceneObject>& object, const Vector3& point) {
    const Ref<Renderer> renderer = object->GetComponent<Renderer>();
    hits.push_back({object, Vector3::Distance(eye, point), point, renderer ? renderer->sortingOrder : 0, camera});
  };
  const Ray ray = camera->ScreenRay({screen.x, screen.y, 0});
  for (const RayHit& hit : Physics::RaycastAll(ray, Physics::kUnlimited, layers)) add(hit.collider->Owner(), hit.point);
  for (const Collider2D* shape : Collider2D::All()) {
    const Ref<SceneObject> object = shape->Owner();
    if (shape->IsDestroyed() || !object || !HasLayer(layers, object->layer)) continue;
    float distance = 0;
    const float depth = object->GetTransform()->Position().z;
    // A 2D shape lies in the plane at its object's depth, so the ray is cut there: from (2, 1,
    // -10) straight along z, a shape at depth 0 is tested at (2, 1).
    if (!Plane::Through({0, 0, 1}, {0, 0, depth}).Raycast(ray, distance)) continue;
    const Vector3 point = ray.GetPoint(distance);
    if (shape->Contains(point.XY())) add(object, point);
  }
}

const bool raycastersJoined = [] {
  PointerHits::AddSource([](const Vector2& screen, std::vector<UiHit>& hits) {
    for (WorldRaycaster* raycaster : EnabledRaycasters()) {
      const Ref<Camera> camera = raycaster->IsDestroyed() ? nullptr : raycaster->Owner()->GetComponent<Camera>();
      // Without a camera the mask is 0 too, so Find never gets a null one.
      const int32_t layers = camera ? raycaster->layers & PointerHits::LayersAt(screen, *camera) : 0;
      if (layers) Find(camera, layers, screen, hits);
    }
  });
  return true;
}();

}  // namespace

void WorldRaycaster::OnEnable() { EnabledRaycasters().push_back(this); }
void WorldRaycaster::OnDisable() { std::erase(EnabledRaycasters(), this); }

}  // namespace Engine
