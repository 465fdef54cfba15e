#pragma once

#include "engine/drawing/volumes.h"
#include "host/render/pipeline/constants.h"
#include "host/render/pipeline/post/anti_aliasing.h"
#include "host/render/pipeline/settings.h"

namespace Vesko {

/// A base camera begins a picture. Overlay cameras add to the one whose stack they are in.
enum class RenderType { Unknown, Base, Overlay };
/// `UI` draws translucent things only, without lights.
enum class RenderPath { Forward, UI };
enum class AntiAliasing { None, FXAA, SMAA };
enum class AmbientOcclusion { None, SSAO, GTAO };
/// Draws smaller, and scales the picture up.
enum class AMDFSR { Disabled = -1, UltraQuality, Quality, Balanced, Performance };
enum class DownSampleOption { None, _2x, _4x, _8x };
enum class Quality { Low, Medium, High };

/// Textures of the picture so far that shaders can read, as bits.
enum class MARK(Flags) GenerateCameraTexture { None = 0, Color = 1, Depth = 2, Normals = 4, Velocity = 8 };

// In C#, begin with the `Identity` of these settings: a new value is all zeros.

struct SSAOConfig {
  REFLECT(struct)
  PROPERTY static SSAOConfig Identity() { return {}; }
  bool highQuality = true;
  float intensity = 1;
  float radius = 0.5f;
  bool fadeEnabled = false;
  float fadeStart = 50;
  float fadeLength = 100;
  float fadeIntensity = 0;
  float fadeRadius = 0.2f;
};

struct GTAOConfig {
  REFLECT(struct)
  enum class Quality { Low, Medium, High };
  PROPERTY static GTAOConfig Identity() { return {}; }
  Quality quality = Quality::High;
  float intensity = 0.5f;
  float radius = 3;
  float powerExponent = 1.8f;
  float bias = 0.05f;
  float thickness = 1;
  bool fadeEnabled = false;
  float fadeStart = 100;
  float fadeLength = 50;
  float fadeIntensity = 0;
  float fadeRadius = 1;
  float fadePowerExponent = 1.8f;
  float fadeThickness = 1;
};

/// How `VeskoRenderPipeline` draws the camera beside it. The pipeline adds one where there is none.
class VeskoAdditionalCamera : public Engine::Component {
  REFLECT(Requires(Engine.Camera), Single)
 public:
  PROPERTY Engine::Ref<Engine::Camera> RenderCamera() const;

  PROPERTY Vesko::RenderType RenderType() const { return _renderType; }
  /// Making a base camera an overlay empties its stack and has it clear only the depth; the other way round it clears
  /// with the skybox.
  void SetRenderType(Vesko::RenderType type);
  RenderPath Path = RenderPath::Forward;
  /// The picture's size as a part of the screen's, from 0.5 to 2.
  PROPERTY float RenderScale() const { return std::clamp(_renderScale, 0.5f, 2.f); }
  void SetRenderScale(float scale) { _renderScale = scale; }
  bool HDR = false;
  using Cameras = std::vector<Engine::Ref<Engine::Camera>>;
  /// The overlays that draw over this camera's picture, in their order. Add to it; those that are no overlays are taken out.
  PROPERTY const std::shared_ptr<Cameras>& Stacks() const { return _stacks; }

  // What the device, the pipeline's assets or the path can't do reads as off.
  PROPERTY AntiAliasing AAMode() const;
  void SetAAMode(AntiAliasing mode);
  FXAA::FXAAConfig FXAAConfig;
  Quality SMAAQuality = Quality::Medium;
  PROPERTY bool MSAA() const { return _msaa && _renderType == Vesko::RenderType::Base; }
  void SetMSAA(bool enabled) { _msaa = enabled; }
  PROPERTY AMDFSR FSR() const;
  void SetFSR(AMDFSR mode) { _fsr = mode; }
  AmbientOcclusion AO = AmbientOcclusion::None;  ///< Darkens corners. Needs depth and velocity textures.
  Vesko::SSAOConfig SSAOConfig;
  Vesko::GTAOConfig GTAOConfig;
  /// The textures that effects and shaders may read. An effect that lacks one does nothing. With the depth prepass there is
  /// always a depth texture for effects of volumes.
  PROPERTY GenerateCameraTexture RequireCameraTextures() const;
  void SetRequireCameraTextures(GenerateCameraTexture textures) { _requireCameraTextures = textures; }
  /// The textures of the last picture that shaders may read.
  PROPERTY GenerateCameraTexture PreviousTextures() const;
  void SetPreviousTextures(GenerateCameraTexture textures) { _previousTextures = textures; }
  DownSampleOption ColorDownSampling = DownSampleOption::None;
  PROPERTY bool SupportedPostProcessing() const { return Path == RenderPath::Forward && _supportedPostProcessing; }
  void SetSupportedPostProcessing(bool supported) { _supportedPostProcessing = supported; }

  struct StackInfo {
    bool anyPostProcessing = false;
    bool anyAttachment = false;
    int32_t lastActiveIndex = -1;  ///< The index of the last overlay that draws, or -1.
  };
  HIDDEN StackInfo GetStackInfo();

  // Textures that live from picture to picture. Those that aren't set again while the camera draws are released.
  HIDDEN std::shared_ptr<Engine::RenderTexture> GetCacheTexture(int32_t id) const;
  HIDDEN void SetCacheTexture(int32_t id, std::shared_ptr<Engine::RenderTexture> texture);
  HIDDEN void ReleasePrevious();
  HIDDEN void ReleaseUnusePrevious();

  HIDDEN void UpdateVolumeStack();
  /// Keeps the constants of the picture that is finished, for the next one.
  HIDDEN void OnEndRendering(const CameraBuffer& buffer);
  HIDDEN GCameraData previousGData;
  HIDDEN bool previousIsValid = false;

 protected:
  void OnEnable() override { previousIsValid = false; }
  void OnDisable() override { ReleasePrevious(); }

 private:
  struct CacheRTInfo {
    std::shared_ptr<Engine::RenderTexture> rt;
    bool used = false;
  };
  MARK(Stored) AntiAliasing _aaMode = AntiAliasing::None;
  MARK(Stored) bool _msaa = false;
  MARK(Stored) AMDFSR _fsr = AMDFSR::Disabled;
  MARK(Stored) GenerateCameraTexture _previousTextures = GenerateCameraTexture::None;
  MARK(Stored) Vesko::RenderType _renderType = Vesko::RenderType::Base;
  MARK(Stored) float _renderScale = 1;
  MARK(Stored) std::shared_ptr<Cameras> _stacks = std::make_shared<Cameras>();
  MARK(Stored) GenerateCameraTexture _requireCameraTextures = GenerateCameraTexture::None;
  MARK(Stored) bool _supportedPostProcessing = false;
  std::map<int32_t, CacheRTInfo> _rtCaches;
};

}  // namespace Vesko
