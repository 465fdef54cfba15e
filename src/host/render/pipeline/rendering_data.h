#pragma once

#include "host/render/foundation/native_utils.h"
#include "host/render/pipeline/additional_camera.h"
#include "host/render/pipeline/lighting/light_data.h"

namespace Vesko {

/// Which textures of the picture so far there are.
struct CameraTextures {
  CameraTextures() = default;
  CameraTextures(bool color, bool depth, bool normal, bool velocity)
      : color(color), depth(depth), normal(normal), velocity(velocity) {}
  /// Normals need the depth, and velocity needs the depth and a shader for it.
  explicit CameraTextures(GenerateCameraTexture mask);
  friend bool operator==(const CameraTextures&, const CameraTextures&) = default;
  friend CameraTextures operator&(const CameraTextures& a, const CameraTextures& b) {
    return {a.color && b.color, a.depth && b.depth, a.normal && b.normal, a.velocity && b.velocity};
  }

  bool color = false;
  bool depth = false;
  bool normal = false;
  bool velocity = false;
};

enum class ClearFlag { None, Color, Depth, All };

/// The settings of the camera that is being drawn, with what the device and the assets allow. Overlay cameras inherit
/// the first group from the base camera of their stack.
struct CameraData {
  bool IsMSAA() const { return targetDescriptor.samples > 1; }
  bool IsFXAA() const { return antiAliasing == AntiAliasing::FXAA; }
  bool IsSMAA() const { return antiAliasing == AntiAliasing::SMAA; }
  bool IsGameView() const { return cameraType == Engine::CameraKind::Game; }
  bool IsSceneView() const { return cameraType == Engine::CameraKind::SceneView; }
  bool IsReflection() const { return cameraType == Engine::CameraKind::Reflection; }
  bool IsBaseCamera() const { return renderType == RenderType::Base; }
  Rect RenderViewport() const;     ///< The size in which the camera is drawn, from (0, 0) on.
  bool IsDefaultViewport() const;  ///< Whether it covers all of the target in its own size.
  /// Makes this camera the current one, and tells shaders its constants.
  void SetCameraProperties(const Engine::RenderContext& context) const;

  ConstantBuffer<CameraBuffer> cameraConstantBuffer;
  Engine::CameraKind cameraType = Engine::CameraKind::Game;
  std::shared_ptr<Engine::RenderTexture> targetTexture;
  Engine::RenderTextureSettings targetDescriptor;
  RenderTarget cameraTarget;
  float renderScale = 1;
  VeskoAdditionalCamera::StackInfo cameraStackInfo;
  bool hdr = false;
  AMDFSR fsr = AMDFSR::Disabled;

  Engine::Ref<VeskoAdditionalCamera> camera;
  CameraDescriptor cameraDescriptor;
  CameraFrustum frustum;
  Engine::CullingParameters cullingParameters;
  RenderType renderType = RenderType::Base;
  RenderPath renderPath = RenderPath::Forward;
  LightCulling lightCulling = LightCulling::Classic;
  ClearFlag clearFlag = ClearFlag::All;
  CameraTextures currentCameraTextures;   ///< Those that this picture makes.
  CameraTextures previousCameraTextures;  ///< Those of the last picture that shaders may read.
  AntiAliasing antiAliasing = AntiAliasing::None;
  AmbientOcclusion ambientOcclusion = AmbientOcclusion::None;
  SSAOConfig ssaoConfig;
  GTAOConfig gtaoConfig;
  bool opaqueDistanceSorting = true;
  bool inValid = false;  ///< The camera can't be drawn.
  bool postProcessing = false;
  bool finalResolve = false;  ///< The camera is the last one of its stack.
};

struct ShadowData {
  bool supportsSoftShadow = false;
  bool screenSpaceShadow = false;
  bool sssDownSample = false;
  int32_t mainShadowLightIndex = -1;
  int32_t cascadeResolution = 1;
  Vector3 mainLightShadowCascadeSplit = {1, 0, 0};
  int32_t mainLightShadowCascadeCount = 1;
  int32_t otherShadowmapResolution = 1;
  float maxShadowDistance = 0;
};

struct DrawData {
  bool useDepthPrepass = false;
  Engine::CullingResults cullingResults;
  int32_t perObjectData = 0;
};

/// All that passes know of the camera that is being drawn.
struct RenderingData {
  CameraData cameraData;
  LightData lightData;
  ShadowData shadowData;
  DrawData drawData;
};

}  // namespace Vesko
