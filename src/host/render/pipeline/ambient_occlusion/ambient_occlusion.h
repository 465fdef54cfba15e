#pragma once

#include "host/render/pipeline/render_pass.h"

/// The two ways to find out how much light from all around reaches a surface: corners and cracks get less. Both publish
/// their result as "_AmbientOcclusionTexture", and get smoother from picture to picture.
namespace Vesko {

/// Tries points around each pixel, and counts those that lie inside something.
class SSAOPass : public VeskoRenderPass {
 public:
  explicit SSAOPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  std::shared_ptr<Engine::Material> _material;
  RenderTexturePtr _aoTexture;  // the camera's result, which holds the last picture's at first
  bool _created = false;        // there is no last picture
};

/// Looks along the surface to the horizon on all sides.
class GTAOPass : public VeskoRenderPass {
 public:
  explicit GTAOPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  void UploadShaderConstants(Engine::CommandBuffer& commands, const CameraData& camera) const;
  void GenerateDepthTexture(Engine::CommandBuffer& commands) const;

  std::shared_ptr<Engine::Material> _material;
  int32_t _width = 1, _height = 1;
  int32_t _mipsNumber = 1;  // of the depth texture
  float _projScale = 1;
};

}  // namespace Vesko
