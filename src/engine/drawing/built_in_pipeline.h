#pragma once

#include "engine/drawing/pipeline_settings.h"

namespace Engine {

/// The plain way to draw: what is opaque, the skybox, what is transparent, and then the image effects.
class BuiltInPipeline : public RenderPipeline {
 public:
  void Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) override;
  bool DrawsInside() const override { return true; }
};

}  // namespace Engine
