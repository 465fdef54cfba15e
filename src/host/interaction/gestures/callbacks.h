#pragma once

#include "engine/drawing/camera.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace Lumora::Nimbra::Interaction {

/// Calls a callback unless it is none, or code of a game that has ended.
template <class... A>
void Call(const Engine::Action<A...>& callback, std::type_identity_t<A>... arguments) {
  if (callback && callback.IsAlive()) callback(std::forward<A>(arguments)...);
}

/// For setters that return their component, so that calls can follow one another.
template <class Self, class V>
Engine::Ref<Self> Set(Self* self, V& field, std::type_identity_t<V> value) {
  field = std::move(value);
  return self;
}

/// The camera through which an object is seen. The canvas of a widget knows it, whatever camera a game has given. Below a
/// canvas there may also be objects of the world.
inline Engine::Ref<Engine::Camera> CameraOf(const Engine::Ref<Engine::Transform>& object,
                                            const Engine::Ref<Engine::Camera>& given) {
  const bool isWidget(object.As<Engine::UiTransform>());
  const auto canvas = isWidget ? object->Owner()->GetComponentInParents<Engine::Canvas>() : nullptr;
  return canvas ? canvas->EventCamera() : given;
}

/// Where a point of the world is seen on the screen. No camera stands for an overlay canvas, where a unit is a pixel.
inline Engine::Vector2 ScreenPointOf(const Engine::Vector3& world, const Engine::Ref<Engine::Camera>& camera) {
  return (camera ? camera->WorldToScreen(world) : world).XY();
}

}  // namespace Lumora::Nimbra::Interaction
