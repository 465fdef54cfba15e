#pragma once

#include "engine/drawing/camera.h"
#include "engine/physics/physics.h"

namespace Engine {

/// Beside a camera it lets pointers hit whatever has a collider, in 3D and in 2D, as if it were a widget. Components there
/// hear of it through `IPointerDownReceiver` and its like.
///
///     camera->Owner()->AddComponent<WorldRaycaster>();
///     ball->AddComponent<SphereCollider>();
///     ball->AddComponent<Grabber>();  // an IDragReceiver
class WorldRaycaster : public Component {
  REFLECT(Requires(Camera), Single)
 public:
  PROPERTY int32_t layers = Physics::kDefaultLayers;  ///< A bit for each one that counts.

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Engine
