#pragma once

#include "engine/drawing/camera.h"

namespace Engine {

/// The plain way to draw: what is opaque, the skybox, what is transparent, and then the image effects.
class BuiltInPath : public IRenderPath {
 public:
  static const std::shared_ptr<IRenderPath>& Instance();
  void Render(const std::vector<Ref<Camera>>& cameras) override;
};

}  // namespace Engine
