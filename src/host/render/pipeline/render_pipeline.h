#pragma once

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/rendering_data.h"

namespace Vesko {

class VeskoSubRenderPipeline;
class VeskoUniversalRenderer;

/// What the assets and the device allow in this frame.
struct RenderingSupports {
  bool temporalWeights = false;
  bool fxaa = false;
  bool smaa = false;
  bool ssshadow = false;
  bool velocityTexture = false;
  bool ssao = false;
  bool gtao = false;
  bool denoiser = false;
  bool lightCuller = false;
  bool fsr = false;
};

/// Draws all cameras with lights, shadows and effects. `VeskoRenderPipelineAsset` makes it.
///
/// In each frame it draws the base cameras in their order, each one with the overlays of its stack. Cameras of other kinds
/// than game cameras are drawn alone.
class VeskoRenderPipeline : public Engine::RenderPipeline {
 public:
  explicit VeskoRenderPipeline(std::shared_ptr<VeskoRenderPipelineAsset> asset);
  ~VeskoRenderPipeline() override;
  void Render(const Engine::RenderContext& context, const std::vector<Engine::Ref<Engine::Camera>>& cameras) override;
  std::vector<Engine::DrawnCamera> Order(const std::vector<Engine::Ref<Engine::Camera>>& cameras) const override;
  void Dispose() override;

  static const std::shared_ptr<VeskoRenderPipelineAsset>& Asset();  ///< None while another pipeline draws.
  static const RenderingSupports& Supports();
  static int32_t MaxVisibleLightsCount();  ///< 64, or 32 on small devices.
  static int32_t MaxVisibleLightsPerCluster();

  /// False when one of the same class is there already.
  static bool RegisterSubPipeline(VeskoSubRenderPipeline& subPipeline);
  static bool UnregisterSubPipeline(VeskoSubRenderPipeline& subPipeline);

  /// Textures of the picture so far, as passes name them.
  struct RenderTargets {
    using Names = Shaders::TextureProperties;
    inline static const RenderTarget CameraColorTexture{Names::CameraColorTexture};
    inline static const RenderTarget CameraDepthTexture{Names::CameraDepthTexture};
    inline static const RenderTarget CameraNormalTexture{Names::CameraNormalTexture};
    inline static const RenderTarget CameraVelocityTexture{Names::CameraVelocityTexture};
    inline static const RenderTarget TemporalWeightsTexture{Names::TemporalWeightsTexture};
    inline static const RenderTarget ShadowTexture{Names::ShadowTexture};
    inline static const RenderTarget SourceTexture{Names::SourceTexture};
  };

  /// The tags of the shaders' passes.
  struct ShaderTypes {
    static constexpr std::string_view ShadowCaster = "VeskoShadowCaster", Default = "SRPDefaultUnlit",
                                      Additional = "Additional", Prepass = "Prepass";
  };

 private:
  using CameraRef = Engine::Ref<Engine::Camera>;
  using AdditionalRef = Engine::Ref<VeskoAdditionalCamera>;
  static void InitializeRenderingSupports();
  template <class F>
  void CallSubPipelines(F call) const;
  void RenderCameraStack(const Engine::RenderContext& context, const AdditionalRef& camera);
  void RenderSingleCamera(const Engine::RenderContext& context);
  void InitializeStackCameraData(const AdditionalRef& camera);
  void InitializeAdditionalCameraData(const AdditionalRef& camera, bool resolve);
  void InitializeShadowData();
  static Engine::RenderTextureSettings CreateRenderTextureDescriptor(const CameraData& cameraData, bool msaa);

  std::vector<Engine::Ref<VeskoSubRenderPipeline>> _subPipelines;  // of this frame, in their order
  RenderingData _renderingData;
  ConstantBuffer<FrameBuffer> _frameConstantBuffer;
  ConstantBuffer<CameraBuffer> _cameraConstantBuffer;
  std::unique_ptr<VeskoUniversalRenderer> _renderer;
};

/// Base of features that join the pipeline while they are enabled, one of each class.
class VeskoSubRenderPipeline : public Engine::Component {
  REFLECT()
 public:
  int32_t Priority = 0;  ///< Those with a higher one come first.

  HIDDEN virtual void OnRegister() {}
  HIDDEN virtual void OnUnregister() {}
  /// Called once a frame, before any camera is drawn.
  HIDDEN virtual void PreRender(const Engine::RenderContext&, const std::vector<Engine::Ref<Engine::Camera>>&) {}
  HIDDEN virtual void EndRender(const Engine::RenderContext&) {}
  /// Called for each camera, to add passes to the renderer.
  HIDDEN virtual void SetRenderPass(VeskoUniversalRenderer&, RenderingData&) {}

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Vesko
