#pragma once

#include "engine/drawing/forward_pipeline.h"
#include "host/render/foundation/native_utils.h"
#include "host/render/pipeline/settings.h"

/// The steps of `UForwardRenderer`.
namespace URendering {

using Vesko::RenderTarget;
using ShaderPtr = std::shared_ptr<Engine::Shader>;
using MaterialPtr = std::shared_ptr<Engine::Material>;

/// Beside a camera, says how `UForwardRenderer` draws it.
class UAdditionalCameraData : public Engine::Component {
  REFLECT()
 public:
  ~UAdditionalCameraData() override;
  PROPERTY Engine::Ref<Engine::Camera> Owner() const;
  bool SupportsAlwaysQueue = true;          ///< Draws what lies in the queues from 4001 on over all the rest.
  bool SupportsInstancingRenderer = false;  ///< Kept for scenes.
  bool RealtimeLighting = true;
  bool BakedLighting = true;
  /// The camera's constants on the device.
  HIDDEN const Vesko::GpuBufferPtr& CameraBuffer();

 private:
  Vesko::GpuBufferPtr _cameraBuffer;
};

struct URenderingUtils {
  static RenderTarget GetCameraTarget(const Engine::ForwardView& view);
};

/// Tells shaders where the camera is, and how it sees the world.
class UGlobalBufferPass : public Engine::ForwardPass {
 public:
  struct UDrawBuffer {
    Engine::Vector4 cameraPos;
    Engine::Matrix4x4 viewMatrix, projectionMatrix, viewAndProjectionMatrix;
  };
  static_assert(sizeof(UDrawBuffer) == 208);

  UGlobalBufferPass() : ForwardPass(150) {}
  void Execute(const Engine::RenderContext& context, const Engine::ForwardView& view) override;
};

class UDrawObjectPass : public Engine::ForwardPass {
 public:
  enum class QueueType { Opaque, Transparent, Always };
  UDrawObjectPass(QueueType queue, int32_t event, const ShaderPtr& errorShader);
  void Configure(Engine::CommandBuffer& commands, const Engine::RenderTextureSettings& picture) override;
  void Execute(const Engine::RenderContext& context, const Engine::ForwardView& view) override;

 private:
  QueueType _queueType;
  Engine::Rect _viewport;
  MaterialPtr _errorMat;
};

/// Draws the depth alone, as a texture for shaders.
class UDepthPrepass : public Engine::ForwardPass {
 public:
  UDepthPrepass() : ForwardPass(248) {}
  void Configure(Engine::CommandBuffer& commands, const Engine::RenderTextureSettings& picture) override;
  void Execute(const Engine::RenderContext& context, const Engine::ForwardView& view) override;
  void CleanUp(Engine::CommandBuffer& commands) override;
};

class UDrawSkybox : public Engine::ForwardPass {
 public:
  using ForwardPass::ForwardPass;
  void Execute(const Engine::RenderContext& context, const Engine::ForwardView& view) override;
};

/// Covers its target with a texture, through a material.
class UBlitPass : public Engine::ForwardPass {
 public:
  UBlitPass(Engine::Text profilerTag, int32_t event, const ShaderPtr& shader, bool isFinal = false);
  void Setup(RenderTarget source, const Engine::Rect& viewport);
  void Execute(const Engine::RenderContext& context, const Engine::ForwardView& view) override;

 private:
  Engine::Text _profilerTag;
  RenderTarget _source;
  MaterialPtr _blitMat;
  bool _isFinal;
  Engine::Rect _viewport;
};

/// Gives shaders the opaque part of the picture as "_CameraOpaqueTexture".
class UCopyColorPass : public UBlitPass {
 public:
  explicit UCopyColorPass(const ShaderPtr& shader) : UBlitPass("CopyColor", 300, shader) {}
  void Setup(const RenderTarget& source, int32_t downSample);  ///< Each step halves the texture.
  void Configure(Engine::CommandBuffer& commands, const Engine::RenderTextureSettings& picture) override;
  void CleanUp(Engine::CommandBuffer& commands) override;

 private:
  RenderTarget _from;
  int32_t _downSample = 0;
};

/// Gives shaders the depth of the opaque part as "_CameraDepthTexture".
class UCopyDepthPass : public UBlitPass {
 public:
  explicit UCopyDepthPass(const ShaderPtr& shader) : UBlitPass("CopyDepth", 300, shader) {}
  void Setup(const RenderTarget& source) { _from = source; }
  void Configure(Engine::CommandBuffer& commands, const Engine::RenderTextureSettings& picture) override;
  void CleanUp(Engine::CommandBuffer& commands) override;

 private:
  RenderTarget _from;
};

}  // namespace URendering
