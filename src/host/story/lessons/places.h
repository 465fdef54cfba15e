/*
 * Shortens two reads of a scene object: its transform as a UiTransform, and its position in the
 * world.
 */
#pragma once

#include "engine/ui/ui_transform.h"

namespace Lumora::Nimbra::StoryPlus {

inline Engine::Ref<Engine::UiTransform> RectangleOf(const Engine::Ref<Engine::SceneObject>& object) {
  return object->GetTransform().As<Engine::UiTransform>();
}
inline Engine::Vector3 PlaceOf(const Engine::Ref<Engine::SceneObject>& object) {
  return object->GetTransform()->Position();
}

}  // namespace Lumora::Nimbra::StoryPlus
