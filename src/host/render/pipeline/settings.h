#pragma once

#include "engine/drawing/pipeline_settings.h"
#include "engine/gpu/compute_shader.h"

namespace Vesko {

/// How a surface finds the lights that reach it: by a list for each object, or by one for each part of the view.
enum class LightCulling { Classic, Cluster };

/// The side of a square texture in texels.
enum class TextureResolution { None = 1, _256 = 256, _512 = 512, _1024 = 1024, _2048 = 2048, _4096 = 4096 };

/// A value of a shader, and its size.
struct MetaDetaDescriptor {
  REFLECT(struct)
  int32_t nameID = 0;
  uint32_t bytes = 0;
};

/// How the pipeline lights things.
class LightingConfig {
  REFLECT(struct)
 public:
  /// The usual settings. In C#, begin with these: `new LightingConfig()` is all zeros.
  PROPERTY static LightingConfig Default() { return {}; }
  /// `Classic` where the device or the assets can't do anything else.
  PROPERTY LightCulling CullingMode() const;
  void SetCullingMode(LightCulling mode) { _cullingMode = mode; }
  HIDDEN LightCulling StoredCullingMode() const { return _cullingMode; }  ///< What was set, whether it works or not.
  /// At most 8 for `Classic`; for `Cluster` 32, or 64 on the devices that take more.
  PROPERTY int32_t MaxVisibleLightsCount() const;
  void SetMaxVisibleLightsCount(int32_t count);
  PROPERTY float MaxShadowDistance() const { return std::max(0.f, _maxShadowDistance); }
  void SetMaxShadowDistance(float distance) { _maxShadowDistance = distance; }
  /// In how many steps shadows get coarser with the distance, from 1 to 4.
  PROPERTY int32_t CascadeCount() const { return std::clamp(_cascadeCount, 1, 4); }
  void SetCascadeCount(int32_t count) { _cascadeCount = count; }
  /// Where the steps end, as parts of the shadow distance.
  PROPERTY Engine::Vector3 CascadeSplits() const;
  /// For lights other than the sun. At most `_1024`.
  PROPERTY TextureResolution OtherShadowmapResolution() const;
  void SetOtherShadowmapResolution(TextureResolution resolution) { _otherShadowmapResolution = resolution; }

  TextureResolution CascadeResolution = TextureResolution::_2048;  ///< `None` switches the sun's shadows off.
  TextureResolution LightCookieAtlasResolution = TextureResolution::_1024;
  bool ScreenSpaceShadow = false;  ///< Works the sun's shadows out once for each pixel of the picture.
  bool SSSDownSample = false;
  bool SoftShadow = false;

 private:
  MARK(Stored) LightCulling _cullingMode = LightCulling::Classic;
  MARK(Stored) int32_t _maxVisibleLightsCount = 8;
  MARK(Stored) float _maxShadowDistance = 50;
  MARK(Stored) int32_t _cascadeCount = 1;
  MARK(Stored) float _cascadeSplit1 = 0.15f;
  MARK(Stored) Engine::Vector2 _cascadeSplit2 = { 0.1f, 0.2f };
  MARK(Stored) Engine::Vector3 _cascadeSplit3 = { 0.07f, 0.15f, 0.3f };
  MARK(Stored) TextureResolution _otherShadowmapResolution = TextureResolution::None;
};

struct DrawingConfig {
  REFLECT(struct)
  /// The usual settings. In C#, `new DrawingConfig()` has all off.
  PROPERTY static DrawingConfig Default() { return {}; }
  bool UseDepthPrepass = true;  ///< Draws the depth first. Each camera then has a depth texture.
  bool SRPBatcher = true;       ///< Kept for the file's sake: drawing is always batched.
  bool UseMemoryless = true;    ///< Kept for the file's sake.
};

/// What the optional features draw with. A feature is off while one of its entries is missing.
class AdditionalRenderAssets : public Engine::DataAsset {
  REFLECT()
 public:
  using ShaderPtr = std::shared_ptr<Engine::Shader>;
  using TexturePtr = std::shared_ptr<Engine::Texture>;
  ShaderPtr temporalWeightsShader, bloomShader, motionBlurShader, blurShader, glitchShader, theWorldShader,
      scannerShader, edgeEffectShader, fogShader, toneMappingShader, fxaaShader, smaaShader;
  TexturePtr smaaAreaTex, smaaSearchTex;
  ShaderPtr ssshadowShader, rebuildVelocity, ssao, denoiser;
  std::shared_ptr<Engine::ComputeShader> clusterCuller;
  ShaderPtr easu, rcas, uberDebug, gtao, flimGrain;
  TexturePtr owenScrambledNoise, rankingTile, scramblingTile;
};

/// The shaders that the pipeline can't do without. Those that the settings don't name are found by their names.
class ShaderAssets {
  REFLECT()
 public:
  static constexpr std::string_view BlitShaderPath = "Hidden/Vesko/Blit",
                                    CopyDepthShaderPath = "Hidden/Vesko/CopyDepth", ErrorPath = "Vesko/Error";
  PROPERTY const std::shared_ptr<Engine::Shader>& BlitShader() const { return _blitShader; }
  PROPERTY const std::shared_ptr<Engine::Shader>& CopyDepthShader() const { return _copyDepthShader; }
  PROPERTY const std::shared_ptr<Engine::Shader>& ErrorShader() const { return _errorShader; }
  void Reload();
  HIDDEN static void EnsureShader(std::shared_ptr<Engine::Shader>& shader, std::string_view name);

 private:
  MARK(Stored) std::shared_ptr<Engine::Shader> _blitShader;
  MARK(Stored) std::shared_ptr<Engine::Shader> _copyDepthShader;
  MARK(Stored) std::shared_ptr<Engine::Shader> _errorShader;
};

/// What new things are drawn with. Nothing fills it while the app runs.
struct MaterialAssets {
  static constexpr std::string_view LitPath = "Packages/com.dunmere.vesko/Shaders/Lit.mat",
                                    ParticlesPath = "Packages/com.dunmere.vesko/Shaders/Particles/ParticlesUnlit.mat",
                                    SpritesDefaultPath = "Packages/com.dunmere.vesko/Shaders/Sprites/SpriteDefault.mat";
  std::shared_ptr<Engine::Material> Lit, Particles, Sprites;
};

/// Has everything drawn by `VeskoRenderPipeline`, which reads these settings anew in each frame.
///
///     {"type": "Vesko.VeskoRenderPipelineAsset", "additionalRenderAssets": "vesko/effects.asset",
///      "Lighting": {"maxVisibleLightsCount": 8, "SoftShadow": true}}
class VeskoRenderPipelineAsset : public Engine::PipelineSettings {
  REFLECT()
 public:
  ~VeskoRenderPipelineAsset() override;

  LightingConfig Lighting;
  DrawingConfig Drawing;
  PROPERTY std::shared_ptr<ShaderAssets> Shaders;

  /// None when the settings name none; every feature that needs it is off then.
  PROPERTY const std::shared_ptr<AdditionalRenderAssets>& Additional() const { return _additionalRenderAssets; }
  void SetAdditional(std::shared_ptr<AdditionalRenderAssets> assets) { _additionalRenderAssets = std::move(assets); }
  /// One of the entries above, or none: `asset.Find(&AdditionalRenderAssets::bloomShader)`.
  template <class T>
  HIDDEN T Find(T AdditionalRenderAssets::* entry) const {
    return _additionalRenderAssets ? (*_additionalRenderAssets).*entry : nullptr;
  }

  HIDDEN void LoadAssets();
  /// Shows what can't be drawn as it should be. None without the error shader.
  PROPERTY const std::shared_ptr<Engine::Material>& ErrorMat();

  PROPERTY std::shared_ptr<Engine::Material> DefaultMaterial() override { return _materials.Lit; }
  PROPERTY std::shared_ptr<Engine::Material> DefaultParticleMaterial() override { return _materials.Particles; }
  PROPERTY std::shared_ptr<Engine::Material> Default2DMaterial() override { return _materials.Sprites; }
  PROPERTY std::shared_ptr<Engine::Shader> DefaultShader() override;
  HIDDEN std::shared_ptr<Engine::RenderPipeline> CreatePipeline() override;

 private:
  MARK(Stored) std::shared_ptr<AdditionalRenderAssets> _additionalRenderAssets;
  MaterialAssets _materials HIDDEN;
  std::shared_ptr<Engine::Material> _errorMat;
};

}  // namespace Vesko
