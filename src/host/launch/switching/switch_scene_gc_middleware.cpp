#include "host/launch/switching/switch_scene_gc_middleware.h"

#include "engine/content/scene_loading.h"
#include "host/product/native/legacy_native_event_handler.h"

namespace App::Main {

using namespace Engine;

Task<> SwitchSceneGCMiddleware::ProcessAsync(Pivra::Scene::ISwitchSessionPtr) {
  // Small objects of hot code may hold large textures, which its heap doesn't count.
  using Lumora::Nimbra::Product::LegacyNativeEventHandler;
  if (LegacyNativeEventHandler::CollectHotObjects) LegacyNativeEventHandler::CollectHotObjects();
  const std::shared_ptr<AsyncOperation> unloading = SceneLoading::UnloadUnusedAssets();
  co_await *unloading;
}

}  // namespace App::Main
