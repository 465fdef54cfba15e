#include "engine/ui/world_raycaster.h"

#include <algorithm>

#include "engine/drawing/renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"

namespace Engine {
namespace {

std::vector<WorldRaycaster*>& EnabledRaycasters() {
  static auto& enabled = *new std::vector<WorldRaycaster*>();
  return enabled;
}

/// What one camera shows at a point of the screen, the front-most first.
std::vector<UiHit> Find(const Camera& camera, int32_t layers, const Vector2& screen) {
  std::vector<UiHit> hits;
  const Vector3 eye = camera.GetTransform()->Position();
  auto add = [&](const Ref<SceneObject>& object, const Vector3& point) {
    if (camera.WorldToScreen(point).z > camera.farPlane) return;
    const Ref<Renderer> renderer = object->GetComponent<Renderer>();
    hits.push_back({object, Vector3::Distance(eye, point), point, renderer ? renderer->sortingOrder : 0});
  };
  const Ray ray = camera.ScreenRay({screen.x, screen.y, 0});
  for (const RayHit& hit : Physics::RaycastAll(ray, Physics::kUnlimited, layers)) add(hit.collider->Owner(), hit.point);
  for (const Collider2D* shape : Collider2D::All()) {
    const Ref<SceneObject> object = shape->Owner();
    if (shape->IsDestroyed() || !object || (layers >> (object->layer & 31) & 1) == 0) continue;
    float distance = 0;
    const float depth = object->GetTransform()->Position().z;
    if (!Plane::Through({0, 0, 1}, {0, 0, depth}).Raycast(ray, distance)) continue;
    const Vector3 point = ray.GetPoint(distance);
    if (shape->Contains(point.XY())) add(object, point);
  }
  std::ranges::stable_sort(
      hits, {}, [](const UiHit& hit) { return std::pair(-static_cast<int64_t>(hit.sortingOrder), hit.distance); });
  return hits;
}

const bool raycastersJoined = [] {
  EventSystem::AddRaycaster([](const Vector2& screen, std::vector<UiHit>& hits) {
    std::vector<std::pair<float, WorldRaycaster*>> cameras;
    for (WorldRaycaster* raycaster : EnabledRaycasters()) {
      const Ref<Camera> camera = raycaster->IsDestroyed() ? nullptr : raycaster->Owner()->GetComponent<Camera>();
      if (camera) cameras.emplace_back(-camera->depth, raycaster);
    }
    std::ranges::stable_sort(cameras, {}, [](const auto& each) { return each.first; });
    for (const auto& [depth, raycaster] : cameras) {
      const Ref<Camera> camera = raycaster->Owner()->GetComponent<Camera>();
      if (!camera->IsActiveAndEnabled() || camera->target || !camera->PixelRect().Contains(screen)) continue;
      const std::vector<UiHit> found = Find(*camera, raycaster->layers & camera->layers, screen);
      hits.insert(hits.end(), found.begin(), found.end());
    }
  });
  return true;
}();

}  // namespace

void WorldRaycaster::OnEnable() { EnabledRaycasters().push_back(this); }
void WorldRaycaster::OnDisable() { std::erase(EnabledRaycasters(), this); }

}  // namespace Engine
