#pragma once

#include "host/render/pipeline/lighting/shadow_utils.h"
#include "host/render/pipeline/render_pass.h"

namespace Vesko {

/// Draws the shadow maps of a camera: the sun's, in up to four steps, and those of spotlights and point lights, which
/// share a texture with one tile for a spotlight and six for a point light.
class DrawShadowPass : public VeskoRenderPass {
 public:
  DrawShadowPass();
  static int32_t MaxOtherShadowmapTile();

  /// Finds out what casts shadows, and switches the shaders' keywords on. The pass is only needed when this gives true.
  bool Setup(Engine::CommandBuffer& commands, RenderingData& renderingData);
  bool RenderingMainShadow() const { return _renderingMainShadow; }
  bool RenderingOtherShadow() const { return _renderingOtherShadow; }
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;
  void Dispose();

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  struct OtherShadow {
    int32_t light;  // among the other lights
    Engine::Vector2 bias;
  };
  bool SetupMainShadow(Engine::CommandBuffer& commands, const RenderingData& renderingData);
  bool SetupOtherShadowmap(Engine::CommandBuffer& commands, const RenderingData& renderingData);
  void RenderMainShadow(const Engine::RenderContext& context, RenderingData& renderingData);
  void RenderOtherShadowmap(const Engine::RenderContext& context, RenderingData& renderingData);
  /// Draws one tile of the bound texture.
  void RenderTile(const Engine::RenderContext& context, RenderingData& renderingData, int32_t light,
                  const Engine::ShadowView& view, const Matrix4x4& projection, const Rect& tile,
                  const ShadowCasterBuffer& caster) const;
  void UploadProperties(const Engine::RenderContext& context);

  bool _renderingMainShadow = false;
  Engine::Vector2Int _cascadeAtlasCount = {1, 1};
  std::array<Matrix4x4, 4> _cascadeMatrices{};
  std::array<Vector4, 4> _cascadeSpheres{};
  Vector4 _cascadeParams;
  Vector4 _cascadeTexelSize;

  bool _renderingOtherShadow = false;
  Engine::Vector2Int _otherShadowmapAtlasCount = {1, 1};
  std::vector<OtherShadow> _otherShadows;
  std::vector<Matrix4x4> _otherShadowMatrices;
  std::vector<Vector4> _otherShadowmapIndexMap;
  Vector4 _otherShadowTexelSize;

  ConstantBuffer<ShadowCasterBuffer> _casterBuffer;
  GpuBufferPtr _shadowBuffer;
};

/// Works out once for each pixel how much of the sun reaches it.
class ScreenSpaceShadowPass : public VeskoRenderPass {
 public:
  explicit ScreenSpaceShadowPass(RenderPassEvent event) : VeskoRenderPass(event) {}
  void Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                 RenderingData& renderingData) override;
  void Execute(const Engine::RenderContext& context, RenderingData& renderingData) override;

 protected:
  void OnCameraClearnup(Engine::CommandBuffer& commands) override;

 private:
  std::shared_ptr<Engine::Material> _material;
  int32_t _width = 1, _height = 1;
};

}  // namespace Vesko
