#pragma once

#include "engine/scene/scene_object.h"

namespace App::Main {

/// Short calls on scene objects and components, most of which can be chained. Nearly all of them are for C# and stand in
/// `scene_object_extension.cs`.
///
///     balloon.Name("balloon").Layer(8).DestroySelfAfterDelay(3);
class SceneObjectExtension {
  REFLECT()
 public:
  /// Sets the object's layer and, with `includeChild`, that of all objects below it, inactive ones too.
  MARK(Extension)
  static void SetLayer(const Engine::Ref<Engine::SceneObject>& obj, int32_t layer, bool includeChild = true) {
    obj->layer = layer;
    if (!includeChild) return;
    for (const auto& below : obj->GetComponentsInChildren<Engine::Transform>(true)) below->Owner()->layer = layer;
  }

  // The host's own form of two that C# has for every class of objects.
  HIDDEN static void DestroySelf(const Engine::Ref<Engine::Object>& selfObj) { Engine::Destroy(selfObj); }
  HIDDEN static void DontDestroyOnLoad(const Engine::Ref<Engine::SceneObject>& self) { self->KeepAcrossLoads(); }
};

}  // namespace App::Main
