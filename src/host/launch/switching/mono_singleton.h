#pragma once

#include "engine/scene/scene.h"

namespace App::Main {

/// A component of which there is one, made when it is first asked for. It survives scene loads.
///
///     class Conductor : public MonoSingleton<Conductor> { ... };
///     Conductor::Instance()->Begin();
template <class T>
class MonoSingleton : public Engine::Component {
 public:
  /// The first one that woke, or one that stands in a scene still asleep, or a new one on an object of its own.
  PROPERTY static Engine::Ref<T> Instance() {
    if (_instance) return _instance;
    if (const auto found = Engine::Scene::FindComponents<T>(true); !found.empty()) return _instance = found.front();
    const std::string name(Engine::TypeOf<T>().FullName());
    return Engine::SceneObject::Create("[" + name + "]")->template AddComponent<T>();
  }

 protected:
  virtual void Initialize() {}
  void OnCreate() override {
    if (!_instance) _instance = dynamic_cast<T*>(this);
    Owner()->KeepAcrossLoads();
  }

 private:
  inline static Engine::Ref<T> _instance;
};

}  // namespace App::Main
