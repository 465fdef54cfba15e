#pragma once

#include "host/render/pipeline/render_pass.h"

namespace Vesko {

/// Runs the effects of a camera one after another, each on the result of the one before.
class PostProcessingPass : public VeskoRenderPass {
 public:
  PostProcessingPass();
  /// Finds the effects that run for this camera. False when there are none; the pass isn't needed then.
  bool EnqueueEffects(CameraData& cameraData);
  void Configure(Engine::CommandBuffer& commands, RenderTarget& colorTarget, RenderTarget& depthTarget,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

  RenderTarget source;
  RenderTarget destination;  ///< `RenderTarget::Unknown` puts the result back into the source.

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  void Swap();
  std::vector<std::shared_ptr<IPostProcessing>> _antiAliasing;  // runs before all others
  std::vector<std::shared_ptr<IPostProcessing>> _queue;
  RenderTarget _previous, _current, _ping, _pong;
  bool _hasSecond = false;  // temporary target
};

}  // namespace Vesko
