/*
 * Holds the settings of a blur that runs in two stages, first the blur itself and then its
 * composition with the sharp picture. `Mode` picks the first and `Final` the second, and both
 * index passes of the same material, so their numbers must not overlap. `Setup` has to succeed
 * before `Execute` runs, because it provides the material and rules out zero iterations.
 */
#pragma once

#include "host/render/effects/screen_volume.h"

namespace Vesko {

/// Blurs the picture, all of it or what lies outside a part that stays sharp. `DOF` needs a depth texture.
class BlurVolume : public ScreenVolume {
  REFLECT()
 public:
  /// The numbers are the passes of the shader.
  enum class BlurMode { GaussianBlur = 4, Box, KawaseBlur, Grainy, Bokeh, Radial, Direction };
  class BlurModeParameter : public Engine::EnumParameter<BlurMode> {
    REFLECT()
   public:
    explicit BlurModeParameter(BlurMode value = BlurMode::GaussianBlur, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };
  // Takes passes 0 to 3, just below the first `BlurMode`. A new entry here would collide with pass
  // 4.
  enum class FinalMode { Blit, DOF, TiltShift, Iris };
  class FinalModeParameter : public Engine::EnumParameter<FinalMode> {
    REFLECT()
   public:
    explicit FinalModeParameter(FinalMode value = FinalMode::Blit, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };

  std::shared_ptr<BlurModeParameter> Mode = Parameter<BlurModeParameter>(BlurMode::GaussianBlur, true);
  std::shared_ptr<FinalModeParameter> Final = Parameter<FinalModeParameter>(FinalMode::Blit, true);
  // 0 turns the effect off. Radial, grainy, bokeh and directional blurs still draw one round and
  // pass the count to the shader.
  std::shared_ptr<ClampedIntParameter> Iterations = Parameter<ClampedIntParameter>(1, 0, 8);
  std::shared_ptr<ClampedFloatParameter> BlurSize = Parameter<ClampedFloatParameter>(1.f, 0.f, 3.f);
  std::shared_ptr<ClampedFloatParameter> Start = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  // A value below `Start` is raised to it, and an empty range makes `DOF` a plain blur.
  std::shared_ptr<ClampedFloatParameter> End = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  std::shared_ptr<ClampedFloatParameter> Smooth = Parameter<ClampedFloatParameter>(0.05f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> CenterOffset = Parameter<ClampedFloatParameter>(0.f, -1.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> AreaSize = Parameter<ClampedFloatParameter>(0.1f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> AreaSmooth = Parameter<ClampedFloatParameter>(1.2f, 1.f, 20.f);
  std::shared_ptr<ClampedFloatParameter> CenterX = Parameter<ClampedFloatParameter>(0.5f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> CenterY = Parameter<ClampedFloatParameter>(0.5f, 0.f, 1.f);
  // In degrees, and matters for `Direction` alone, since the step it scales is 0 in other modes.
  std::shared_ptr<ClampedFloatParameter> Angle = Parameter<ClampedFloatParameter>(0.f, 0.f, 180.f);
  std::shared_ptr<ClampedIntParameter> DownSample = Parameter<ClampedIntParameter>(1, 1, 4);  ///< Kept for files.

  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;

 private:
  // The caller must release the returned target once it has been read.
  RenderTarget Blur(Engine::CommandBuffer& commands, const RenderTarget& input, Engine::RenderTextureSettings settings);
};

}  // namespace Vesko
