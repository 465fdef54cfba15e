#pragma once

#include "engine/scene/scene_object.h"

namespace Engine {

/// The object's component of this type, which is added when there is none.
template <class T>
Ref<T> GetOrAdd(const Ref<SceneObject>& object) {
  const Ref<T> present = object->GetComponent<T>();
  return present ? present : object->AddComponent<T>();
}

}  // namespace Engine
