#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Corla {

/// The scene object "{Lumora.Corla}", which outlives every scene: the place for components that live for the whole run.
class GlobalObject {
  REFLECT()
 public:
  PROPERTY static Engine::Ref<Engine::SceneObject> Ins();
};

}  // namespace Lumora::Corla
