#pragma once

#include "host/render/pipeline/lighting/shadow_utils.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

/// Gives one part of the scene a shadow map of its own, finer than the sun's. Its light shines along the object's forward
/// axis; the things in the box around `Center` cast.
class LocalShadowmap : public VeskoSubRenderPipeline {
  REFLECT(Single)
 public:
  int32_t Resolution = 128;  ///< The side of the map in texels.
  float FarPlane = 100;      ///< How far behind the box shadows still fall.
  bool Soft = false;
  Engine::Ref<Engine::Transform> Center;  ///< Nothing casts without it.
  Vector3 Size = {1, 1, 1};
  int32_t Layer = 1;  ///< The layers that cast, as bits.
  uint32_t RenderingLayer = 1;
  float DepthBias = 0.05f;  ///< Both count in texels.
  float NormalBias = 0.02f;

  PROPERTY Bounds CasterBounds() const;

  HIDDEN void OnRegister() override;
  HIDDEN void OnUnregister() override;
  HIDDEN void PreRender(const Engine::RenderContext& context,
                        const std::vector<Engine::Ref<Engine::Camera>>& cameras) override;
  HIDDEN void EndRender(const Engine::RenderContext& context) override;

 private:
  void SetupCamera() const;
  void DrawCasters(const Engine::RenderContext& context, const Engine::CullingParameters& culling,
                   const CameraBuffer& view) const;
  ShadowCasterBuffer CasterOf(const CameraBuffer& view) const;

  Engine::Ref<Engine::Camera> _shadowCamera;
  ConstantBuffer<CameraBuffer> _cameraCBuffer HIDDEN;
  ConstantBuffer<ShadowCasterBuffer> _casterCBuffer HIDDEN;
  std::shared_ptr<Engine::RenderTexture> _localShadowmap;
};

}  // namespace Vesko
