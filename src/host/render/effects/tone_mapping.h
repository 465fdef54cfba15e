/*
 * Holds the settings that grade the colours of a camera's picture and map its brightness to the
 * screen. Each setting is a shared parameter object that is given its start value here, and its
 * limits where it has them; two small parameter classes wrap the enums so that they are set up in
 * the same way as the numbers and colours. The work goes through two overrides of the base class:
 * Setup answers with a bool, and Execute gets the command buffer with the input and output
 * targets.
 */
#pragma once

#include "host/render/effects/screen_volume.h"

namespace Vesko {

/// Changes the colours of the picture, and brings those that are too bright back into what a screen can show.
class ToneMappingVolume : public ScreenVolume {
  REFLECT()
 public:
  enum class ToneMappingMode { None, Reinhard, Neutral, ACES };
  // The enumerators equal the sizes they stand for, so a cast to an integer gives the size without
  // a lookup.
  enum class ColorLUTResolution { _16 = 16, _32 = 32, _64 = 64 };
  class ToneMappingModeParameter : public Engine::EnumParameter<ToneMappingMode> {
    REFLECT()
   public:
    // Both arguments have defaults, so the parameter can also be made without arguments, as is
    // done for LUT below.
    explicit ToneMappingModeParameter(ToneMappingMode value = ToneMappingMode::None, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };
  class ColorLUTResolutionParameter : public Engine::EnumParameter<ColorLUTResolution> {
    REFLECT()
   public:
    explicit ColorLUTResolutionParameter(ColorLUTResolution value = ColorLUTResolution::_32, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };

  // Starts with isOverriding set to true, which the class above leaves false by default.
  std::shared_ptr<ToneMappingModeParameter> Mode = Parameter<ToneMappingModeParameter>(ToneMappingMode::None, true);
  // Has no limits here, unlike the clamped settings below. By the rule of doubling, 2 gives four
  // times the brightness and -1 gives half.
  std::shared_ptr<FloatParameter> PostExposure = Parameter<FloatParameter>();  ///< Each step doubles the brightness.
  // The arguments are the start value, then the lowest and the highest one allowed.
  std::shared_ptr<ClampedFloatParameter> Contrast = Parameter<ClampedFloatParameter>(0.f, -100.f, 100.f);
  std::shared_ptr<ColorParameter> ColorFilter = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<ClampedFloatParameter> HueShift = Parameter<ClampedFloatParameter>(0.f, -180.f, 180.f);
  std::shared_ptr<ClampedFloatParameter> Saturation = Parameter<ClampedFloatParameter>(0.f, -100.f, 100.f);
  std::shared_ptr<ClampedFloatParameter> Temperature = Parameter<ClampedFloatParameter>(0.f, -100.f, 100.f);
  std::shared_ptr<ClampedFloatParameter> Tint = Parameter<ClampedFloatParameter>(0.f, -100.f, 100.f);
  // Both split colours start at mid grey, not at white as the colour filter does.
  std::shared_ptr<ColorParameter> SplitShadows = Parameter<ColorParameter>(Engine::Color{0.5f, 0.5f, 0.5f, 1});
  std::shared_ptr<ColorParameter> SplitHighLights = Parameter<ColorParameter>(Engine::Color{0.5f, 0.5f, 0.5f, 1});
  std::shared_ptr<ClampedFloatParameter> SplitBalance = Parameter<ClampedFloatParameter>(0.f, -100.f, 100.f);
  // The three mixers together start as the rows of an identity matrix, so each channel is made of
  // itself alone until one of them is changed.
  std::shared_ptr<Vector3Parameter> ChannelMixerRed = Parameter<Vector3Parameter>(Engine::Vector3{1, 0, 0});
  std::shared_ptr<Vector3Parameter> ChannelMixerGreen = Parameter<Vector3Parameter>(Engine::Vector3{0, 1, 0});
  std::shared_ptr<Vector3Parameter> ChannelMixerBlue = Parameter<Vector3Parameter>(Engine::Vector3{0, 0, 1});
  std::shared_ptr<ColorParameter> SMHShadows = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<ColorParameter> SMHMidtones = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<ColorParameter> SMHHighLights = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  // By default shadows reach from 0 to 0.3 and highlights from 0.55 to 1, so a brightness of 0.4
  // belongs to neither range.
  std::shared_ptr<ClampedFloatParameter> SMHShadowsStart = Parameter<ClampedFloatParameter>(0.f, 0.f, 2.f);
  std::shared_ptr<ClampedFloatParameter> SMHShadowsEnd = Parameter<ClampedFloatParameter>(0.3f, 0.f, 2.f);
  std::shared_ptr<ClampedFloatParameter> SMHHighLightsStart = Parameter<ClampedFloatParameter>(0.55f, 0.f, 2.f);
  std::shared_ptr<ClampedFloatParameter> SMHHightLightsEnd = Parameter<ClampedFloatParameter>(1.f, 0.f, 2.f);
  /// The size of the table in which all changes are worked out.
  std::shared_ptr<ColorLUTResolutionParameter> LUT = Parameter<ColorLUTResolutionParameter>();

  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

}  // namespace Vesko
