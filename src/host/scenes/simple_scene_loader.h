#pragma once

#include "engine/content/scene_loading.h"
#include "host/services/scene/scene.h"

namespace Pivra::Impl::Scene::Nimbra {

using ::Pivra::Scene;

/// Loads the scenes of the app package, and no others.
class SimpleSceneLoader : public Scene::ISceneLoader {
  REFLECT()
 public:
  Engine::Task<std::shared_ptr<Scene::ISceneActivator>> Load(Engine::Text sceneName, Scene::LoadFrom from,
                                                             Engine::LoadSceneMode loadSceneMode) override;
};

/// Activates a scene that the engine would activate by itself if that weren't switched off.
class AsyncOperationSceneActivator : public Scene::ISceneActivator {
  REFLECT()
 public:
  /// `ao` may be none.
  AsyncOperationSceneActivator(const Engine::Text& sceneName, Engine::SceneOperationPtr ao);

  Res::ISceneResPtr SceneRes() const override { return _sceneRes; }
  bool IsAsyncOperation() const override { return false; }
  void Activate() override;
  Engine::Task<> ActivateAsync() override { throw Engine::NotImplementedException(); }

 protected:
  AsyncOperationSceneActivator(Res::ISceneResPtr sceneRes, Engine::SceneOperationPtr ao)
      : _ao(std::move(ao)), _sceneRes(std::move(sceneRes)) {}

 private:
  Engine::SceneOperationPtr _ao;
  Res::ISceneResPtr _sceneRes;
};

}  // namespace Pivra::Impl::Scene::Nimbra
