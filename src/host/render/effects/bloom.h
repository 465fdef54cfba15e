/*
 * Holds the settings of the glow. `Setup` reads them to decide whether the effect runs, and
 * `Execute` turns them into shader values and a number of blur levels.
 */
#pragma once

#include "host/render/effects/screen_volume.h"

namespace Vesko {

/// Has bright parts of the picture glow.
class BloomVolume : public ScreenVolume {
  REFLECT()
 public:
  enum class BloomMode { Additive, Scattering };
  class BloomModeParameter : public Engine::EnumParameter<BloomMode> {
    REFLECT()
   public:
    explicit BloomModeParameter(BloomMode value = BloomMode::Scattering, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };

  // The minimum of 1 matters, because `Execute` subtracts one from the unsigned level count.
  // Overriding is on from the start, and `Setup` requires it.
  std::shared_ptr<ClampedIntParameter> Interations = Parameter<ClampedIntParameter>(2, 1, 4, true);
  std::shared_ptr<ClampedFloatParameter> Threshold = Parameter<ClampedFloatParameter>(0.85f, 0.f, 1.f);
  // A share of the threshold, not a brightness of its own.
  std::shared_ptr<ClampedFloatParameter> ThresholdKnee = Parameter<ClampedFloatParameter>(0.5f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> Intensity = Parameter<ClampedFloatParameter>(0.5f, 0.f, 2.f);
  std::shared_ptr<BoolParameter> FadeFirefiles = Parameter<BoolParameter>(true);
  std::shared_ptr<BloomModeParameter> Mode = Parameter<BloomModeParameter>();
  // Takes effect only in `Scattering` mode; `Additive` merges the levels with a weight of 1.
  std::shared_ptr<ClampedFloatParameter> Scatter = Parameter<ClampedFloatParameter>(0.7f, 0.05f, 0.95f);

  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

}  // namespace Vesko
