#pragma once

#include "host/render/pipeline/ambient_occlusion/ambient_occlusion.h"
#include "host/render/pipeline/base_passes.h"
#include "host/render/pipeline/lighting/lights.h"
#include "host/render/pipeline/lighting/shadows.h"
#include "host/render/pipeline/post/post_processing.h"

namespace Vesko {

/// Turns a camera's settings into passes, and runs them in the order of their events.
///
/// A base camera is drawn into its target, or into textures of the renderer's own when somebody has to read or change the
/// picture. Its overlays draw into the same, and the last one of them brings the picture to the target.
class VeskoUniversalRenderer {
 public:
  VeskoUniversalRenderer();
  ~VeskoUniversalRenderer();
  void Dispose();

  void Setup(CameraData& cameraData);  ///< Called for each camera before it culls.
  /// Adds a pass for the camera that is being set up. A draw pass gets the camera's targets.
  void AddPass(VeskoRenderPass& pass, bool isDrawPass = false);
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData);
  void ConfigureRenderTarget(const RenderTarget& color, const RenderTarget& depth);

 private:
  void StartRendering(const Engine::RenderContext& context, RenderingData& renderingData);
  void CreateAttachments(Engine::CommandBuffer& commands, const RenderingData& renderingData);
  void ForgetTargets();
  void ClearAttachment(Engine::CommandBuffer& commands) const;
  static void SetupPreviousTextures(Engine::CommandBuffer& commands, const CameraData& cameraData);
  void InitializePasses(const Engine::RenderContext& context, RenderingData& renderingData);
  void SetupForwardPass(const Engine::RenderContext& context, RenderingData& renderingData);
  void SetupUIPasses(const RenderingData& renderingData);
  void AddFinalBlit(const CameraData& cameraData);
  void ExecuteBlock(const Engine::RenderContext& context, RenderingData& renderingData, size_t& next, int32_t limit);
  void SetupCameraProperties(const Engine::RenderContext& context, const RenderingData& renderingData) const;
  void EndRendering(const Engine::RenderContext& context, const RenderingData& renderingData);

  std::vector<VeskoRenderPass*> _renderPasses;
  std::vector<VeskoRenderPass*> _drawPasses;
  RenderTarget _colorAttachment;  // what is bound now
  RenderTarget _depthAttachment;
  VeskoLights _lights;

  DrawShadowPass _shadowPass;
  ScreenSpaceShadowPass _screenSpaceShadowPass;
  RenderingPrepass _prepass;
  DrawVelocityPass _velocityPass;
  DrawTemporalWeightsPass _temporalWeightsPass;
  SSAOPass _ssaoPass;
  GTAOPass _gtaoPass;
  DrawObjectPass _opaquePass;
  CopyDepthPass _copyDepthPass;
  CopyColorPass _copyColorPass;
  DrawSkyboxPass _skyBoxPass;
  DrawObjectPass _transparentPass;
  CopyCameraTexturesPass _copyCameraTexturesPass;
  PostProcessingPass _postProcessingPass;
  BlitPass _resolveMSAAPass;
  BlitPass _finalBlitPass;

  RenderTarget _colorTarget;  // where the camera's objects are drawn
  bool _needResolveMSAA = false;
  bool _renderToAttachment = false;
  bool _needPrepass = false;
  bool _anyPassAfterPostProcessing = false;
};

}  // namespace Vesko
