#pragma once

#include "host/scenes/built_in_scene_res.h"
#include "host/scenes/simple_scene_loader.h"

namespace App::Main {

/// Loads the scenes of the app package, and through `AppGlobal::Res` those of sub-apps.
class AppSceneLoader : public Pivra::Scene::ISceneLoader {
  REFLECT()
 public:
  /// None when a sub-app's scene can't be loaded. The log says why.
  Engine::Task<std::shared_ptr<Pivra::Scene::ISceneActivator>> Load(Engine::Text sceneName, Pivra::Scene::LoadFrom from,
                                                                    Engine::LoadSceneMode mode) override;
};

/// Stands for a scene of the app package, which is active as soon as it is loaded.
class BuiltInSceneActivator : public Pivra::Impl::Scene::Nimbra::AsyncOperationSceneActivator {
  REFLECT()
 public:
  class BuiltInSceneRes : public Pivra::Impl::Scene::Nimbra::BuiltInSceneRes {
    REFLECT()
   public:
    explicit BuiltInSceneRes(const Engine::Text& sceneName) : Pivra::Impl::Scene::Nimbra::BuiltInSceneRes(sceneName) {}
  };

  BuiltInSceneActivator(const Engine::Text& sceneName, Engine::SceneOperationPtr ao)
      : AsyncOperationSceneActivator(std::make_shared<BuiltInSceneRes>(sceneName), std::move(ao)) {}
};

/// Activates a sub-app's scene, which waits for that.
class BundleSceneActivator : public Pivra::Scene::ISceneActivator {
  REFLECT()
 public:
  explicit BundleSceneActivator(Pivra::Res::ISceneResPtr sceneRes) : _sceneRes(std::move(sceneRes)) {}

  Pivra::Res::ISceneResPtr SceneRes() const override { return _sceneRes; }
  bool IsAsyncOperation() const override { return true; }
  void Activate() override {}
  Engine::Task<> ActivateAsync() override;

 private:
  Pivra::Res::ISceneResPtr _sceneRes;
};

}  // namespace App::Main
