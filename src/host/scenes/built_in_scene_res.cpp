/*
 * Wraps a scene that is already loaded, found by name, and unloads it on disposal.
 */
#include "host/scenes/built_in_scene_res.h"

#include "engine/content/scene_loading.h"

namespace Pivra::Impl::Scene::Nimbra {

using namespace Engine;

BuiltInSceneRes::BuiltInSceneRes(const Text& sceneName) : _assetName(sceneName) {
  // Runs to the end on purpose: of several scenes with this name, the last one listed wins.
  for (const Ref<Engine::Scene>& scene : Engine::Scene::Loaded()) {
    if (scene->Name() == sceneName) _result = scene;
  }
}

void BuiltInSceneRes::Dispose() { SceneLoading::UnloadAsync(_result); }

}  // namespace Pivra::Impl::Scene::Nimbra
