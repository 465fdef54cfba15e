#pragma once

#include "engine/ui/event_system.h"

namespace Lumora::Nimbra::Interaction {

/// Finds what lies under the pointer: widgets, and whatever else pointers can hit.
class UniversalRaycaster {
  REFLECT()
 public:
  HIDDEN static constexpr int32_t kUsualLayers = ~(1 << 2);  ///< All layers except the one that ray casts ignore.

  /// What lies under the mouse or the first finger, the front-most first. `layerMask` has a bit for each layer that
  /// counts.
  static Engine::Array<Engine::UiHit> Cast(int32_t layerMask);
  static bool IsOnTop(const Engine::Ref<Engine::SceneObject>& go, int32_t layerMask);
  HIDDEN static Engine::Array<Engine::UiHit> CastAt(const Engine::Vector2& screen, int32_t layerMask);
};

}  // namespace Lumora::Nimbra::Interaction
