/*
 * Raises the app's signal for short memory, then yields once before the switch goes on.
 */
#include "host/launch/switching/switch_scene_gc_middleware.h"

#include "engine/application/app.h"

namespace App::Main {

using namespace Engine;

Task<> SwitchSceneGCMiddleware::ProcessAsync(Pivra::Scene::ISwitchSessionPtr) {
  Engine::App::MemoryIsShort()();
  co_await Yield();
}

}  // namespace App::Main
