#pragma once

#include "engine/drawing/camera.h"

namespace Lumora::Nimbra::Story {

/// Small helpers of stories.
class StoryCommon {
  REFLECT()
 public:
  static void SetLayer(Engine::Ref<Engine::SceneObject> obj, int32_t layer, bool includeChild = true);

  /// Whether a ray from the camera through a point of the screen, or to a point of the world, meets the object's own
  /// collider, whatever lies before it.
  static bool IsRayHit(Engine::Ref<Engine::SceneObject> obj, Engine::Ref<Engine::Camera> camera,
                       Engine::Vector2 screenPosition, int32_t layerMask = -1);
  static bool IsRayHit(Engine::Ref<Engine::SceneObject> obj, Engine::Ref<Engine::Camera> camera,
                       Engine::Vector3 worldPosition, int32_t layerMask = -1);
  static bool IsRayHit(Engine::Ref<Engine::SceneObject> obj, const Engine::Ray& ray, int32_t layerMask = -1);

  // For all particles of the object and what lies below it.
  static void PlayEffect(Engine::Ref<Engine::SceneObject> obj);
  static void StopEffect(Engine::Ref<Engine::SceneObject> obj, bool isClear = false);

  /// Lets something swell and shrink back. While a tween moves it, nothing happens, and `complete` is not called.
  static void PlayScale(Engine::Ref<Engine::Transform> target, Engine::Action<> complete, float scale = 1.25f,
                        float time = 0.12f);
  static void PlayScale(Engine::Ref<Engine::SceneObject> target, Engine::Action<> complete, float scale = 1.25f,
                        float time = 0.12f);
  static Engine::RoutinePtr InvokeWaitForSeconds(Engine::Ref<Engine::Component> behaviour, Engine::Action<> action,
                                                 float time);
};

}  // namespace Lumora::Nimbra::Story
