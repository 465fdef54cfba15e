#pragma once

#include "host/render/universal/passes.h"

/// A small renderer for the engine's forward pipeline: the sun's shadow, opaque things, the sky, translucent ones and those
/// of the last queues, which lie over all others. Settings name it in their file:
///
///     {"type": "Engine.ForwardPipelineSettings", "renderer": "drawing/renderer.asset"}
///     {"type": "URendering.UForwardRendererData"}          // in drawing/renderer.asset
namespace URendering {

class UForwardRendererData : public Engine::ForwardRendererData {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<Vesko::ShaderAssets> Shaders;
  void Reload();
  HIDDEN std::unique_ptr<Engine::ForwardRenderer> CreateRenderer() override;
};

class UForwardRenderer : public Engine::ForwardRenderer {
 public:
  struct RenderStates {
    bool Attachment = false;  ///< The picture is drawn into textures of the renderer's own.
    bool CameraOpaqueTexture = false;
    bool CameraDepthTexture = false;
    bool NeedDepthPrePass = false;  ///< The depth texture can't be copied, since pixels have several samples.
    bool ClearColor = false;
    bool ClearDepth = false;
    bool IsSelectPreviewCamera = false;
    bool IsBaseCamera = false;
    bool FinalCamera = false;
    int32_t CameraTextureDownSampling = 0;  ///< Each step halves the copied picture.
    Engine::Rect BaseViewport;
  };

  explicit UForwardRenderer(const UForwardRendererData& data);
  void SetUpCulling(Engine::CullingParameters& culling, Engine::ForwardView& view) override;
  void SetUp(const Engine::RenderContext& context, Engine::ForwardView& view) override;
  void Finish(Engine::CommandBuffer& commands) override;
  bool StacksCameras() const override { return true; }
  RenderStates States() const { return _states; }

 private:
  void UpdateStates(const Engine::ForwardView& view);
  void CreateAttachment(const Engine::RenderContext& context, const Engine::ForwardView& view);
  void EnqueuePasses(const Engine::ForwardView& view);

  RenderTarget _colorAttachment, _depthAttachment;
  UGlobalBufferPass _globalBufferPass;
  Engine::SunShadowPass _shadowPass{50};
  UDepthPrepass _depthPrepass;
  UDrawObjectPass _opaquePass;
  UDrawSkybox _skyboxPass{350};
  UCopyColorPass _copyColorPass;
  UCopyDepthPass _copyDepthPass;
  UDrawObjectPass _transparentPass;
  UDrawObjectPass _alwaysPass;
  UBlitPass _finalBlitPass;
  Engine::Ref<UAdditionalCameraData> _uAdditionalCameraData;
  RenderStates _states;
};

}  // namespace URendering
