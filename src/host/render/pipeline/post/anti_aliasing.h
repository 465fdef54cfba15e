#pragma once

#include "host/render/pipeline/post/post_effect.h"

namespace Vesko {

/// Smooths the edges of a finished picture in one pass.
class FXAA : public IPostProcessing {
  REFLECT()
 public:
  enum class Quality { Low, Medium, High };
  struct FXAAConfig {
    REFLECT(struct)
    PROPERTY static FXAAConfig Identity() { return {}; }
    Quality fxaaQuality = Quality::Low;
    float fixedThreshold = 0.0833f;    ///< The least difference of an edge.
    float relativeThreshold = 0.166f;  ///< The same, as a part of the brightness there.
    float subpixelBlending = 0.75f;
    bool useLuminance = true;
  };

  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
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
