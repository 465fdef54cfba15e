#pragma once

#include "engine/core/guarded.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Story {

/// Calls an action that anybody may set or extend. Nothing happens when it is none, or when the game that has set it is
/// gone. A copy is called, since an action may put another one in its own place. An error in one of several joined actions
/// is logged, and the story goes on with the others.
template <class... A>
void Raise(Engine::Delegate<void(A...)> action, std::type_identity_t<A>... arguments) {
  const auto call = [&](const Engine::Delegate<void(A...)>& each) {
    if (each && each.IsAlive()) Engine::Guarded([&] { each(arguments...); });
  };
  const auto parts = action.Parts();
  if (parts.empty()) return call(action);
  for (const auto& part : parts) call(part);
}
/// The same for an action that is called once.
template <class... A>
void RaiseOnce(Engine::Delegate<void(A...)>& action, std::type_identity_t<A>... arguments) {
  Raise(std::exchange(action, nullptr), std::move(arguments)...);
}

/// Shows or hides an object that a scene may have left out.
inline void SetActive(const Engine::Ref<Engine::SceneObject>& object, bool active) {
  if (object) object->SetActive(active);
}

/// The story's component of that class, or none. Callbacks that may come after the story has ended use this, since `Ins`
/// would make a new component.
template <class T>
Engine::Ref<T> Present() {
  return T::HasIns() ? T::Ins() : nullptr;
}

}  // namespace Lumora::Nimbra::Story
