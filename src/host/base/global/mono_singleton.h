#pragma once

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/scene/scene_object.h"

/// Base classes for components of which there is only one.
///
///     class AppLauncher : public MonoSingleton<AppLauncher> { ... };    // stands in a scene
///     if (auto launcher = AppLauncher::Ins()) launcher->LoadSubApp();
///
///     class TimerSystem : public LazyMonoSingleton<TimerSystem> { ... };    // made when it is first asked for
///     TimerSystem::Ins()->Add(timer);
namespace Lumora::Corla {

/// The first component of the class becomes the instance, until it is destroyed. Adding a second one is logged as an
/// error, and the second is destroyed with its scene object, unless `OverrideWhenMultiple` returns true.
template <class T>
class LegitSingletonBase : public Engine::Component {
 protected:
  virtual bool DestroyWhenMultiple() const { return true; }
  /// When this is true, a new component replaces the present instance.
  virtual bool OverrideWhenMultiple() const { return false; }
  virtual void OnAwake() {}  ///< Called when this component has become the instance.
  virtual void OnDestroying() {}

  inline static Engine::Ref<T> _instance;

 private:
  void OnCreate() final;
  void OnDestroy() final { OnDestroying(); }
};

template <class T>
class MonoSingleton : public LegitSingletonBase<T> {
 public:
  /// The instance, or none. It is never made by this call.
  PROPERTY static Engine::Ref<T> Ins() { return LegitSingletonBase<T>::_instance; }
};

template <class T>
class LazyMonoSingleton : public LegitSingletonBase<T> {
 public:
  /// The instance. When there is none, it is made on a new scene object, which is named after the class and destroyed
  /// with its scene unless the class keeps it in `OnAwake`. Gives none while the app isn't running.
  PROPERTY static Engine::Ref<T> Ins();
};

template <class T>
void LegitSingletonBase<T>::OnCreate() {
  if (_instance) {
    const std::string name(Engine::Types::Of(*this).FullName());
    if (!OverrideWhenMultiple()) {
      Engine::Console::Error("There's already an instance of Singleton \"" + name + "\" present!");
      if (DestroyWhenMultiple()) Engine::Destroy(Owner());
      return;
    }
    Engine::Console::Info("A new instance is replacing the old one: " + name);
    Engine::Destroy(_instance->Owner());
  }
  _instance = dynamic_cast<T*>(this);
  OnAwake();
}

template <class T>
Engine::Ref<T> LazyMonoSingleton<T>::Ins() {
  auto& instance = LegitSingletonBase<T>::_instance;
  if (instance) return instance;
  if (!Engine::App::IsPlaying()) {
    Engine::Console::Error("请勿在Editor模式下尝试访问LazyMonoSingleton!");
    return nullptr;
  }
  const std::string name(Engine::TypeOf<T>().Name());
  Engine::SceneObject::Create(name + "(LazyMonoSingleton)")->template AddComponent<T>();
  return instance;
}

}  // namespace Lumora::Corla
