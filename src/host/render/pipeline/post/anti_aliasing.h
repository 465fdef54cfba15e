#pragma once

#include "host/render/pipeline/post/post_processing.h"

namespace Vesko {

/// Smooths the edges of a finished picture in one pass.
class FXAA : public IPostProcessing {
 public:
  bool Setup(CameraData& cameraData) override;
  void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
               CameraData& cameraData, bool renderToBackBuffer) override;

 private:
  std::shared_ptr<Engine::Material> _material;
};

/// Smooths edges by their shape: it finds them, works out how much of each pixel lies beyond them, and mixes.
class SMAA : public IPostProcessing {
 public:
  bool Setup(CameraData& cameraData) override;
  void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
               CameraData& cameraData, bool renderToBackBuffer) override;

 private:
  std::shared_ptr<Engine::Material> _material;
};

}  // namespace Vesko
