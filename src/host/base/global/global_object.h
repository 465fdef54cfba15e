#pragma once

#include "engine/scene/scene_object.h"

namespace Lumora::Corla {

/// Gives the scene object "{Lumora.Corla}", which outlives every scene. Add components to it that live as long as the
/// app.
class GlobalObject {
  REFLECT()
 public:
  PROPERTY static Engine::Ref<Engine::SceneObject> Ins();
};

}  // namespace Lumora::Corla
