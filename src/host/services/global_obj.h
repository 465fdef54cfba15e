#pragma once

#include "engine/scene/scene_object.h"

namespace Pivra {

/// The scene object "{Pivra}", which carries the components of the services and outlives every scene.
class GlobalObj {
  REFLECT(ExcludeFromDoc)
 public:
  PROPERTY static Engine::Ref<Engine::SceneObject> Ins();
};

}  // namespace Pivra
