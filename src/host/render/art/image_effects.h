#pragma once

#include "engine/drawing/camera.h"

/// Effects on a camera's finished picture, for the built-in pipeline. Each stands beside a camera. Their shaders come with
/// the app, under the names "Lumora/ScreenEffects/...".
namespace LumoraPostProcessing {

using TexturePtr = std::shared_ptr<Engine::Texture>;
using TargetPtr = std::shared_ptr<Engine::RenderTexture>;
using ShaderPtr = std::shared_ptr<Engine::Shader>;
using MaterialPtr = std::shared_ptr<Engine::Material>;

/// Base of effects with a shader that the scene names.
class PostEffectBase : public Engine::Component, public Engine::IImageEffect {
  REFLECT()
 public:
  ShaderPtr shader;
  /// Made at the first use. None without a shader that works.
  PROPERTY const MaterialPtr& Material();
  static MaterialPtr GenerateMaterial(const ShaderPtr& shader);

 private:
  MaterialPtr _material;
};

/// Blurs more the further a place is from the centre.
class RadialBlurEffect : public PostEffectBase {
  REFLECT()
 public:
  float blurFactor = 0.03f;
  float lerpFactor = 1.5f;  ///< How fast the blur sets in.
  int32_t iteration = 3;
  int32_t downSampleFactor = 2;  ///< Each step halves the size in which the picture is blurred.
  Engine::Vector2 blurCenter = {0.5f, 0.5f};
  void OnRenderImage(const TargetPtr& source, const TargetPtr& target) override;
};

/// Base of blurs in two directions, which can leave out what a mask covers.
class MaskedBlur : public Engine::Component, public Engine::IImageEffect {
  REFLECT()
 public:
  int32_t DownSampleNum = 1;  ///< Each step halves the size in which the picture is blurred.
  float BlurSpreadSize = 1;
  int32_t BlurIterations = 1;
  TexturePtr MaskTex;  ///< Where it is white, the picture is blurred.

 protected:
  HIDDEN MaskedBlur(int32_t steps, float spread, int32_t iterations)
      : DownSampleNum(steps), BlurSpreadSize(spread), BlurIterations(iterations) {}
};

class MaskBlurEffect : public MaskedBlur {
  REFLECT()
 public:
  MaskBlurEffect() : MaskedBlur(1, 1, 1) {}
  ShaderPtr BlurShader;
  bool isMask = false;
  void OnRenderImage(const TargetPtr& source, const TargetPtr& target) override;

 protected:
  void OnDisable() override { _blurMaterial = nullptr; }

 private:
  MaterialPtr _blurMaterial;
};

/// A `MaskBlurEffect` that finds its shader by itself. All of them follow the static values, which the one that started
/// last has set.
class MaskBlurEffect_Layer : public MaskBlurEffect {
  REFLECT()
 public:
  inline static int32_t ChangeValue = 1;
  inline static float ChangeValue2 = 1;
  inline static int32_t ChangeValue3 = 1;
  int32_t selectiveRenderLayer = -1;  ///< Kept for scenes.

 protected:
  void OnStart() override;
  void OnUpdate() override;
};

/// Blurs in a smaller picture, which is faster. Its static values work like those of `MaskBlurEffect_Layer`.
class RapidBlurEffect : public MaskedBlur {
  REFLECT()
 public:
  RapidBlurEffect() : MaskedBlur(2, 3, 3) {}
  inline static int32_t ChangeValue = 2;
  inline static float ChangeValue2 = 3;
  inline static int32_t ChangeValue3 = 3;
  ShaderPtr CurShader;
  void OnRenderImage(const TargetPtr& source, const TargetPtr& target) override;

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnDisable() override { _curMaterial = nullptr; }

 private:
  MaterialPtr _curMaterial;
};

/// Mixes each pixel with four around it, and again with four further away.
class Blur : public Engine::Component, public Engine::IImageEffect {
  REFLECT()
 public:
  int32_t iterations = 1;
  float blurSpread = 0.6f;
  int32_t DownSample = 2;  ///< The picture is blurred in a size that is divided by this.
  ShaderPtr blurShader;
  void OnRenderImage(const TargetPtr& source, const TargetPtr& target) override;

 protected:
  void OnStart() override;
  void OnDisable() override { _material = nullptr; }

 private:
  MaterialPtr _material;
};

/// Takes a blurred picture of what some cameras see, and shows it as a wall behind everything that `TargetCam` sees.
/// The picture is taken once, each time the component is enabled.
class FrameBlurEffect : public Engine::Component {
  REFLECT()
 public:
  ShaderPtr BlurShader;  ///< The same as for `MaskBlurEffect`.
  int32_t DownSampleNum = 2;
  float BlurSpreadSize = 3;
  int32_t BlurIterations = 1;
  using Cameras = std::vector<Engine::Ref<Engine::Camera>>;
  std::shared_ptr<Cameras> BlurCameras = std::make_shared<Cameras>();
  MaterialPtr FrameBlurMaterial;  ///< Gets the picture as its main texture.
  Engine::Ref<Engine::Camera> TargetCam;
  float len = 1;  ///< How far the wall stands before the end of the camera's view.
  bool isDisableBlurCam = true;
  bool isMask = false;
  TexturePtr MaskTex;

  void SetRenderTextureBlur();
  TargetPtr OnRenderTexBlur(const TargetPtr& sourceRT);
  void CreatBackground();

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  MaterialPtr _material;
  TargetPtr _destRT, _sourceRT;
};

}  // namespace LumoraPostProcessing
