/*
 * Gives story code stateless helpers that mostly pass their work on to the engine or to shared
 * extensions. The three ray tests end in the overload that takes a finished ray; the other two
 * differ only in how they build it. The particle calls walk the object's subtree, and both scale
 * calls end in one tween helper.
 */
#include "host/story/video/story_common.h"

#include <algorithm>

#include "engine/particles/particle_system.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"
#include "host/components/extensions/scene_object_extension.h"
#include "host/components/extensions/tween_library_extension.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;

void StoryCommon::SetLayer(Ref<SceneObject> obj, int32_t layer, bool includeChild) {
  App::Main::SceneObjectExtension::SetLayer(obj, layer, includeChild);
}

bool StoryCommon::IsRayHit(Ref<SceneObject> obj, Ref<Camera> camera, Vector2 screenPosition, int32_t layerMask) {
  return IsRayHit(obj, camera->ScreenRay({screenPosition.x, screenPosition.y, 0}), layerMask);
}
bool StoryCommon::IsRayHit(Ref<SceneObject> obj, Ref<Camera> camera, Vector3 worldPosition, int32_t layerMask) {
  // The ray starts at the camera and doesn't end at the point, so an object behind the point is
  // hit too.
  const Vector3 eye = camera->GetTransform()->Position();
  return IsRayHit(obj, Ray(eye, worldPosition - eye), layerMask);
}
bool StoryCommon::IsRayHit(Ref<SceneObject> obj, const Ray& ray, int32_t layerMask) {
  constexpr float kReach = 2000;
  // Owners are compared directly, so a collider on a child of the object doesn't count, nor does
  // anything beyond the reach.
  return std::ranges::any_of(Physics::RaycastAll(ray, kReach, layerMask), [&](const RayHit& hit) {
    return hit.collider && hit.collider->Owner() == obj;
  });
}

void StoryCommon::PlayEffect(Ref<SceneObject> obj) {
  for (const auto& particles : obj->GetComponentsInChildren<ParticleSystem>()) particles->Play(false);
}
void StoryCommon::StopEffect(Ref<SceneObject> obj, bool isClear) {
  for (const auto& particles : obj->GetComponentsInChildren<ParticleSystem>()) {
    // Without isClear only the emission ends, and particles already in flight live out their time.
    // With it they vanish at once.
    particles->Stop(false, isClear ? ParticleStop::StopEmittingAndClear : ParticleStop::StopEmitting);
  }
}

void StoryCommon::PlayScale(Ref<Transform> target, Action<> complete, float scale, float time) {
  App::Main::TweenLibraryExtension::PlayScale(target, std::move(complete), scale, time);
}
void StoryCommon::PlayScale(Ref<SceneObject> target, Action<> complete, float scale, float time) {
  PlayScale(target->GetTransform(), std::move(complete), scale, time);
}
RoutinePtr StoryCommon::InvokeWaitForSeconds(Ref<Component> behaviour, Action<> action, float time) {
  return StoryPlus::StoryBehaviourExtension::InvokeWaitForSeconds(behaviour, std::move(action), time);
}

}  // namespace Lumora::Nimbra::Story
