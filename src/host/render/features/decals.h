#pragma once

#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

/// Throws a material onto whatever lies in the box before it: spots, puddles, paint. `DecalManager` draws them.
class VRPDecalProjector : public Engine::Component {
  REFLECT()
 public:
  PROPERTY float NearPlane() const { return _nearPlane; }  ///< How far before the object the box begins.
  void SetNearPlane(float distance) { _nearPlane = std::max(0.003f, distance); }
  PROPERTY float FarPlane() const { return std::max(_nearPlane, _farPlane); }
  void SetFarPlane(float distance) { _farPlane = std::max(0.004f, distance); }
  PROPERTY float Size() const { return _size; }  ///< Half the height of the box.
  void SetSize(float size) { _size = std::max(0.f, size); }
  PROPERTY float Aspect() const { return _aspect; }  ///< The width of the box as a part of its height.
  void SetAspect(float aspect) { _aspect = std::max(0.001f, aspect); }

  std::shared_ptr<Engine::Material> ProjectorMaterial;  ///< Its shader is one like "Vesko/Decal".
  Engine::Color MainColor = {1, 1, 1, 1};
  Engine::Vector2 Offset;
  Engine::Vector2 Tilling = {1, 1};

  HIDDEN Matrix4x4 BoxToWorld() const;
  HIDDEN void DrawGizmosSelected() const;  ///< Shows the box.

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  MARK(Stored) float _nearPlane = 0.003f;
  MARK(Stored) float _farPlane = 5;
  MARK(Stored) float _size = 0.5f;
  MARK(Stored) float _aspect = 1;
};

/// Draws all decals for cameras that have a depth texture.
class DecalManager : public VeskoSubRenderPipeline {
  REFLECT()
 public:
  DecalManager();
  ~DecalManager() override;

  /// How far a surface may be turned away from the projector, from 0.01 (almost upright to it) to 1 (not at all).
  PROPERTY float NormalClip() const { return _normalClip; }
  void SetNormalClip(float threshold);

  static void Register(const Engine::Ref<VRPDecalProjector>& projector);
  static void Unregister(const Engine::Ref<VRPDecalProjector>& projector);

  HIDDEN void OnRegister() override;
  HIDDEN void OnUnregister() override;
  HIDDEN void SetRenderPass(VeskoUniversalRenderer& renderer, RenderingData& renderingData) override;

 private:
  class DrawDecalPass;
  MARK(Stored) float _normalClip = 0.05f;
  std::unique_ptr<DrawDecalPass> _pass;
};

}  // namespace Vesko
