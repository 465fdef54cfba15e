/*
 * Reads a scene object's IsReady property by reflection; a missing property and an answer that
 * isn't a bool both give none.
 */
#include "host/lifecycle/scene_code.h"

#include "host/hotcode/domains/il_reflect_cache.h"

namespace App::Main {

std::optional<bool> IsSceneReady(const Brannock::IObjectShellPtr& scene) {
  const auto* isReady = Brannock::ILReflectCache::GetProperty(scene->Type(), "IsReady");
  const Engine::Value answer = isReady ? scene->Type()->Invoke(&isReady->getter, scene->Target()) : Engine::Value();
  return answer.Is<bool>() ? std::optional(answer.As<bool>()) : std::nullopt;
}

}  // namespace App::Main
