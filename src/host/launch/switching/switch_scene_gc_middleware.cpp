#include "host/launch/switching/switch_scene_gc_middleware.h"

#include "engine/content/scene_loading.h"

namespace App::Main {

using namespace Engine;

Task<> SwitchSceneGCMiddleware::ProcessAsync(Pivra::Scene::ISwitchSessionPtr) {
  const std::shared_ptr<AsyncOperation> unloading = SceneLoading::UnloadUnusedAssets();
  co_await *unloading;
}

}  // namespace App::Main
