#pragma once

#include "engine/scene/scene.h"

namespace Lumora::Nimbra::Story {

/// Base of the components that run a story. There is one of each, and everybody reaches it through `Ins`:
///
///     class StoryBgmManager : public MonoSingleton<StoryBgmManager> { ... };
///     StoryBgmManager::Ins()->ClearBgm();
///
/// The newest component of a class is its instance. `Ins` makes one when there is none, so callbacks that may come after
/// the story has ended ask `HasIns` first.
template <class T>
class MonoSingleton : public Engine::Component {
 public:
  PROPERTY static Engine::Ref<T> Ins();
  PROPERTY static bool HasIns() { return static_cast<bool>(_ins); }
  PROPERTY bool Has() const { return HasIns(); }

 protected:
  virtual void OnAwake() {}  ///< Called when this component has become the instance.
  virtual void OnDestroying() {}

 private:
  void OnCreate() final {
    _ins = static_cast<T*>(this);
    OnAwake();
  }
  // Also when a newer component is the instance: `Ins` finds that one again.
  void OnDestroy() final {
    OnDestroying();
    _ins = nullptr;
  }

  inline static Engine::Ref<T> _ins;
};

template <class T>
Engine::Ref<T> MonoSingleton<T>::Ins() {
  if (_ins) return _ins;
  for (const auto& found : Engine::Scene::FindComponents<T>(true)) {
    if (found->Owner()->ActiveSelf()) return _ins = found;
  }
  return _ins = Engine::SceneObject::Create(Engine::TypeOf<T>().Name())->template AddComponent<T>();
}

}  // namespace Lumora::Nimbra::Story

namespace Lumora::Nimbra::StoryPlus {
template <class T>
using MonoSingleton = Story::MonoSingleton<T>;
}
