/*
 * Loads a built-in scene through the engine and wraps the finished operation in an activator,
 * whose `Activate` then lets the engine show the scene.
 */
#include "host/scenes/simple_scene_loader.h"

#include "host/scenes/built_in_scene_res.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;
using ::Pivra::Scene;

Task<std::shared_ptr<Scene::ISceneActivator>> SimpleSceneLoader::Load(Text sceneName, Scene::LoadFrom from,
                                                                      Engine::LoadSceneMode loadSceneMode) {
  // Fails the task before anything is loaded.
  if (from != Scene::LoadFrom::BuiltIn) throw NotSupportedException();
  const SceneOperationPtr operation = SceneLoading::LoadAsync(sceneName, loadSceneMode);
  co_await *operation;
  co_return std::make_shared<AsyncOperationSceneActivator>(sceneName, operation);
}

AsyncOperationSceneActivator::AsyncOperationSceneActivator(const Text& sceneName, SceneOperationPtr ao)
    : AsyncOperationSceneActivator(std::make_shared<BuiltInSceneRes>(sceneName), std::move(ao)) {}

// The session calls this one and not `ActivateAsync`, because `IsAsyncOperation` is false. Without
// an operation it does nothing.
void AsyncOperationSceneActivator::Activate() {
  if (_ao) _ao->SetAllowsActivation(true);
}

}  // namespace Pivra::Impl::Scene::Nimbra
