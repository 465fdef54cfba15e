/*
 * Holds the settings of screen effects that share one life cycle: `Setup` answers whether the
 * effect should run for this camera, and `Execute` turns the settings into shader values and
 * draws. A parameter is created with its first value, then its limits if it has any, and last
 * whether it overrides from the start. Those first values matter, because several effects stay off
 * until a strength or width is raised above 0 or a texture is set. Limits also protect the
 * arithmetic in `Execute`, so check there before widening one.
 */
#pragma once

#include "host/render/effects/screen_volume.h"

/// Effects with one pass each. Some need textures that the camera has to ask for: see `RequireCameraTextures` of
/// `VeskoAdditionalCamera`.
namespace Vesko {

/// Draws lines around things. Needs a depth texture.
class EdgeEffectVolume : public ScreenVolume {
  REFLECT()
 public:
  // Overrides from the start because `Setup` tests that flag; clearing it turns the lines off.
  // Even size 0 is drawn, as 0.5.
  std::shared_ptr<ClampedIntParameter> Size = Parameter<ClampedIntParameter>(1, 0, 4, true);
  std::shared_ptr<ClampedFloatParameter> Exp = Parameter<ClampedFloatParameter>(1.f, 0.5f, 2.f);
  std::shared_ptr<ColorParameter> EdgeColor = Parameter<ColorParameter>(Engine::Color{0, 0, 0, 1});
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// Fog that grows thicker with the distance and towards the ground. Needs a depth texture.
class FogVolume : public ScreenVolume {
  REFLECT()
 public:
  // The first value 0 keeps the fog off until a volume raises it.
  std::shared_ptr<ClampedFloatParameter> Density = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit, true);
  std::shared_ptr<ColorParameter> FogColor = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<ClampedFloatParameter> FogFallOff = Parameter<ClampedFloatParameter>(0.f, 0.5f, kNoLimit);
  // Has no limits, unlike its neighbours, so the height may be negative.
  std::shared_ptr<FloatParameter> FogHeight = Parameter<FloatParameter>(1.f);
  std::shared_ptr<ClampedFloatParameter> FogDepthStart = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  std::shared_ptr<ClampedFloatParameter> FogDepthStrength = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  // May stay empty: the fog is then drawn with a noise strength of 0.
  std::shared_ptr<Texture2DParameter> NoiseTexture = Parameter<Texture2DParameter>();
  // In hundredths: {1, 1} reaches the shader as {0.01, 0.01}.
  std::shared_ptr<Vector2Parameter> NoiseSpeed = Parameter<Vector2Parameter>(Engine::Vector2{1, 1});
  std::shared_ptr<ClampedFloatParameter> NoiseStrength = Parameter<ClampedFloatParameter>(1.f, 0.f, kNoLimit);
  std::shared_ptr<ClampedFloatParameter> NoiseHeight = Parameter<ClampedFloatParameter>(1.f, 0.f, kNoLimit);
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// A band of light around a place in the world. Needs a depth texture, and for `WorldSpaceTexture` one of normals.
class ScannerVolume : public ScreenVolume {
  REFLECT()
 public:
  std::shared_ptr<Vector3Parameter> Center = Parameter<Vector3Parameter>(Engine::Vector3{}, true);
  // 0 is the first value and keeps the band off, whatever the other settings are.
  std::shared_ptr<ClampedFloatParameter> ScannerWidth = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  std::shared_ptr<ClampedFloatParameter> ScannerRange = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  std::shared_ptr<ClampedFloatParameter> ScannerFeed = Parameter<ClampedFloatParameter>(0.f, 0.f, kNoLimit);
  std::shared_ptr<ColorParameter> ScannerColor = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<Texture2DParameter> ScannerTexture = Parameter<Texture2DParameter>();
  // Sent unchanged as the last two components of the second parameter vector.
  std::shared_ptr<Vector2Parameter> ScannerTextureST = Parameter<Vector2Parameter>(Engine::Vector2{1, 1});
  // Switching this on adds a condition: without a normal texture the whole band disappears, not
  // just its pattern.
  std::shared_ptr<BoolParameter> WorldSpaceTexture = Parameter<BoolParameter>();
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// Smears what moves fast. Needs a velocity texture.
class MotionBlurVolume : public ScreenVolume {
  REFLECT()
 public:
  // A percentage, so 20 is sent as 0.2. 0 turns the effect off.
  std::shared_ptr<ClampedFloatParameter> MaxVelocity = Parameter<ClampedFloatParameter>(20.f, 0.f, 100.f);
  // Must override and be above 0 for the effect to run, which is why it overrides from the start.
  // 35 is sent as 35 * 0.05 = 1.75.
  std::shared_ptr<ClampedFloatParameter> Intensity = Parameter<ClampedFloatParameter>(35.f, 0.f, 100.f, true);
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

namespace Shaders::PostProcessing {
/// What the shader of `GlitchVolume` can do.
struct Glitch {
  REFLECT()
  /// The numbers are the passes of the shader.
  enum class Pass { ColorSplit, Block, LineBlock, LineJitter, AnalogNoise };
};
}  // namespace Shaders::PostProcessing

/// Disturbs the picture like a bad signal.
class GlitchVolume : public ScreenVolume {
  REFLECT()
 public:
  using Pass = Shaders::PostProcessing::Glitch::Pass;
  class PassParameter : public Engine::EnumParameter<Pass> {
    REFLECT()
   public:
    explicit PassParameter(Pass value = Pass::ColorSplit, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };
  // Says which parts of the offset survive: x and z for `Horizontal`, y and w for `Vertical`, all
  // four for the last.
  enum class Direction { Horizontal, Vertical, VerticalHorizontal };
  class DirectionParameter : public Engine::EnumParameter<Direction> {
    REFLECT()
   public:
    explicit DirectionParameter(Direction value = Direction::Horizontal, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };

  // `Setup` wants this to override. A number beyond the last pass is treated as `AnalogNoise`, one
  // below the first as `ColorSplit`.
  std::shared_ptr<PassParameter> Mode = Parameter<PassParameter>(Pass::ColorSplit, true);
  // A negative value reverses the offsets of `ColorSplit` and `Block`. `LineBlock` and
  // `LineJitter` use its magnitude, and `AnalogNoise` passes it on with its sign.
  std::shared_ptr<ClampedFloatParameter> Indensity = Parameter<ClampedFloatParameter>(0.5f, -1.f, 1.f);
  // `ColorSplit` and `LineJitter` ignore it. `Block` turns it round, sending 50 for 0 and 0 for 1,
  // while the other two send it as it is.
  std::shared_ptr<ClampedFloatParameter> Size = Parameter<ClampedFloatParameter>(0.2f, 0.f, 1.f);
  // Sets how many steps fit into a second, 50 times the value: 0.1 gives 5 and 1 gives 50. At 0
  // the step stays 0.
  std::shared_ptr<ClampedFloatParameter> Speed = Parameter<ClampedFloatParameter>(0.1f, 0.f, 1.f);
  // Changes of the block pattern per second; no mode but `Block` reads it.
  std::shared_ptr<ClampedFloatParameter> BlockSpeed = Parameter<ClampedFloatParameter>(10.f, 0.f, 100.f);
  // 1 turns the effect off completely, so a fade has to end at exactly 1 to save the pass.
  std::shared_ptr<ClampedFloatParameter> Fading = Parameter<ClampedFloatParameter>(0.f, 0.f, 1.f);
  std::shared_ptr<BoolParameter> ColorOffset = Parameter<BoolParameter>(false, true);
  std::shared_ptr<DirectionParameter> DirectionMode = Parameter<DirectionParameter>();
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// Puts the grain of a film over the picture.
class FlimGrainVolume : public ScreenVolume {
  REFLECT()
 public:
  // Sent four times as large, so 0.25 already reaches the shader as 1.
  std::shared_ptr<ClampedFloatParameter> Intensity = Parameter<ClampedFloatParameter>(0.f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> Response = Parameter<ClampedFloatParameter>(0.8f, 0.f, 1.f);
  // Empty at first, which keeps the effect off; the size of this texture decides how often it
  // repeats over the picture.
  std::shared_ptr<Texture2DParameter> EffectTexture = Parameter<Texture2DParameter>(nullptr, true);
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// Shows a world in which time stands still: grey, with a bubble whose colours are turned.
class TheWorldVolume : public ScreenVolume {
  REFLECT()
 public:
  // Counts from -0.5 to 0.5 with 0 in the middle of the range, unlike the centre of `BlurVolume`,
  // which runs from 0 to 1.
  std::shared_ptr<ClampedFloatParameter> CenterX = Parameter<ClampedFloatParameter>(0.f, -0.5f, 0.5f);
  std::shared_ptr<ClampedFloatParameter> CenterY = Parameter<ClampedFloatParameter>(0.f, -0.5f, 0.5f);
  // A fraction of the picture's diagonal: 0.5 on 1920 by 1080 is about 1.02 picture heights.
  std::shared_ptr<ClampedFloatParameter> Radius = Parameter<ClampedFloatParameter>(0.f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> RimRadius = Parameter<ClampedFloatParameter>(0.f, 0.f, 1.f);
  // `Execute` raises anything below 1 to 1 once more before sending it.
  std::shared_ptr<ClampedFloatParameter> RimPower = Parameter<ClampedFloatParameter>(8.f, 1.f, kNoLimit);
  // Alpha works as a strength, since the colour is multiplied by it before it is sent.
  std::shared_ptr<ColorParameter> RimColor = Parameter<ColorParameter>(Engine::Color{1, 1, 1, 1});
  std::shared_ptr<Texture2DParameter> NoiseTexture = Parameter<Texture2DParameter>();
  std::shared_ptr<ClampedFloatParameter> NoiseSpeed = Parameter<ClampedFloatParameter>(0.2f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> NoiseShape = Parameter<ClampedFloatParameter>(0.1f, 0.f, 1.f);
  std::shared_ptr<ClampedFloatParameter> NoiseIntensity = Parameter<ClampedFloatParameter>(0.5f, 0.f, 1.f);
  // Enough by itself to make the effect run, even with both radii at 0.
  std::shared_ptr<BoolParameter> Gray = Parameter<BoolParameter>(false, true);
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

/// Shows what the pipeline knows of each pixel in place of the picture. Needs a depth texture.
class UberDebugVolume : public ScreenVolume {
  REFLECT()
 public:
  /// The numbers are the passes of the shader.
  enum class DebugPass { None = -1, Depth, Normal, Position };
  class DebugPassParameter : public Engine::EnumParameter<DebugPass> {
    REFLECT()
   public:
    explicit DebugPassParameter(DebugPass value = DebugPass::None, bool isOverriding = false)
        : EnumParameter(value, isOverriding) {}
  };

  // `None` makes `Setup` refuse, so the normal picture stays. The other values are used as pass
  // numbers without a further check.
  std::shared_ptr<DebugPassParameter> debugPass = Parameter<DebugPassParameter>(DebugPass::None, true);
  // Sent as its reciprocal: 10 becomes 0.1. The lower limit of 1 therefore has to stay above 0.
  std::shared_ptr<ClampedFloatParameter> positionInvScale = Parameter<ClampedFloatParameter>(1.f, 1.f, kNoLimit);
  // Depth and position need the depth texture, while for normals either a depth or a normal
  // texture will do.
  HIDDEN bool Setup(CameraData& cameraData) override;
  HIDDEN void Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                      CameraData& cameraData, bool renderToBackBuffer) override;
};

}  // namespace Vesko
