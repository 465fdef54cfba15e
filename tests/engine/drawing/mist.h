#pragma once

#include "engine/drawing/rendering.h"
#include "engine/scene/component.h"

namespace Toys {

/// Sets how far one sees in its scene.
class Mist : public Engine::Component {
  REFLECT()
 public:
  float end = 0;

 protected:
  void OnCreate() override { Engine::Rendering::SetFogEnd(end); }
};

}  // namespace Toys
