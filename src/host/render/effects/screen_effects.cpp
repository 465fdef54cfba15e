/*
 * Feeds the settings of single-pass screen effects to their shaders. `Setup` decides whether an
 * effect can run, checking its switches, its material and the camera textures it reads; `Execute`
 * relies on that and doesn't check again. It records the shader values into the command buffer
 * before the draw that uses them, mostly as global values. The last step is normally `Draw` from
 * the base class, while the debug view draws without an input picture.
 */
#include "host/render/effects/screen_effects.h"

#include "engine/math/random.h"
#include "engine/scene/frame.h"
#include "host/render/math/sampling.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {
namespace {

using Assets = AdditionalRenderAssets;
using Shaders::IdOf;

float Now() { return static_cast<float>(Engine::Time::Now()); }

using TexturePtr = std::shared_ptr<Engine::Texture>;
// Gives the shader a defined texture when none is set, replacing whatever was bound under that
// global name before.
TexturePtr Or(const TexturePtr& texture, const TexturePtr& standard) { return texture ? texture : standard; }

}  // namespace

bool EdgeEffectVolume::Setup(CameraData& camera) {
  // Without depth there is nothing to run on, so the effect is skipped rather than drawn with a
  // missing texture.
  return active && Size->overrides && EnsureMaterial(&Assets::edgeEffectShader) && camera.currentCameraTextures.depth;
}
void EdgeEffectVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                               CameraData&, bool renderToBackBuffer) {
  commands.BeginSample("EdgeEffect");
  // Sizes 0 to 4 become 0.5 to 2.5 in steps of a half; the default 1 stays 1.
  commands.SetGlobalVector(
      IdOf("_EdgeEffectParams"), {static_cast<float>(Size->GetValue()) * 0.5f + 0.5f, Exp->GetValue(), 0, 0});
  commands.SetGlobalColor(IdOf("_EdgeColor"), EdgeColor->GetValue());
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("EdgeEffect");
}

bool FogVolume::Setup(CameraData& camera) {
  return active && EnsureMaterial(&Assets::fogShader) && Density->GetValue() > 0 && camera.currentCameraTextures.depth;
}
void FogVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                        CameraData&, bool renderToBackBuffer) {
  const TexturePtr& noise = NoiseTexture->GetValue();
  // The setting is in hundredths: a speed of 1 is sent as 0.01.
  const Engine::Vector2 speed = NoiseSpeed->GetValue() * 0.01f;
  commands.BeginSample("Fog");
  // The scene's own fog has the same names among the global values.
  _material->SetVector("_FogParams", {Density->GetValue(), FogFallOff->GetValue(), FogHeight->GetValue(), 0});
  _material->SetColor("_FogColor", FogColor->GetValue());
  // Without a noise texture the strength is sent as 0, whatever the setting says, and the black
  // texture below fills the slot.
  commands.SetGlobalVector(
      IdOf("_FogParams2"), {speed.x, speed.y, noise ? NoiseStrength->GetValue() : 0, NoiseHeight->GetValue()});
  commands.SetGlobalVector(IdOf("_FogParams3"), {FogDepthStart->GetValue(), FogDepthStrength->GetValue(), 0, 0});
  commands.SetGlobalTexture(IdOf("_FogNoise"), Or(noise, Engine::Texture::Black()));
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("Fog");
}

bool ScannerVolume::Setup(CameraData& camera) {
  // The normal texture is demanded only while the pattern is laid out in world space; otherwise
  // depth is enough.
  return EnsureMaterial(&Assets::scannerShader) && active && camera.currentCameraTextures.depth &&
         ScannerWidth->GetValue() > 0 && (!WorldSpaceTexture->GetValue() || camera.currentCameraTextures.normal);
}
void ScannerVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                            CameraData&, bool renderToBackBuffer) {
  const Engine::Vector3& center = Center->GetValue();
  const Engine::Color& color = ScannerColor->GetValue();
  const Engine::Vector2& tiles = ScannerTextureST->GetValue();
  commands.BeginSample("Scanner");
  // The width travels in the fourth component, next to the position of the centre.
  commands.SetGlobalVector(IdOf("_ScannerParams"), {center.x, center.y, center.z, ScannerWidth->GetValue()});
  commands.SetGlobalVector(
      IdOf("_ScannerParams2"), {ScannerRange->GetValue(), ScannerFeed->GetValue(), tiles.x, tiles.y});
  commands.SetGlobalVector(IdOf("_ScannerColor"), {color.r, color.g, color.b, color.a});
  commands.SetGlobalTexture(IdOf("_ScannerTexture"), Or(ScannerTexture->GetValue(), Engine::Texture::White()));
  // Set on every run, on or off, so that the state of an earlier run doesn't linger.
  commands.SetKeyword("_SCANNER_TEX_WS", WorldSpaceTexture->GetValue());
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("Scanner");
}

bool MotionBlurVolume::Setup(CameraData& camera) {
  // The velocity texture is tested first, so without one the material isn't even asked for.
  return camera.currentCameraTextures.velocity && EnsureMaterial(&Assets::motionBlurShader) && active &&
         Intensity->overrides && Intensity->GetValue() > 0 && MaxVelocity->GetValue() > 0;
}
void MotionBlurVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                               CameraData&, bool renderToBackBuffer) {
  commands.BeginSample("MotionBlur");
  // Brings the 0 to 100 settings to the shader's scale: the defaults 20 and 35 become 0.2 and
  // 1.75.
  commands.SetGlobalVector(
      IdOf("_MotionBlurParams"), {MaxVelocity->GetValue() * 0.01f, Intensity->GetValue() * 0.05f, 0, 0});
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("MotionBlur");
}

bool GlitchVolume::Setup(CameraData&) {
  // `Fading` runs backwards: exactly 1 switches the effect off, and 0 doesn't.
  return EnsureMaterial(&Assets::glitchShader) && active && Mode->overrides && Fading->GetValue() != 1;
}
// Turns the settings into one offset and one parameter vector that all modes share. `amount` and
// `detail` start as the plain settings, and a mode overwrites those it needs in another form. The
// direction filter comes afterwards, so it applies to whatever offset the mode chose.
void GlitchVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                           CameraData&, bool renderToBackBuffer) {
  using MathUtils::Noise0;
  const float now = Now(), strength = Indensity->GetValue(), small = strength * 0.1f;
  // Counts up within each second and then starts again. At the default speed 0.1 it takes the
  // values 0 to 4: a time of 12.5 gives floor(0.5 * 50 * 0.1) = 2.
  const float step = std::floor((now - std::floor(now)) * 50 * Speed->GetValue());
  // The mode is also the pass number, so a value out of range goes to the nearest valid pass.
  const Pass mode = std::clamp(Mode->GetValue(), Pass::ColorSplit, Pass::AnalogNoise);
  Vector4 offset;
  float amount = strength, detail = Size->GetValue();
  switch (mode) {
    // Both pairs get the same shift with opposite signs, so a negative strength merely swaps them.
    case Pass::ColorSplit: {
      const float moved = small * Noise0({step, 2}, {12.9898f, 78.233f});
      offset = {moved, moved, -moved, -moved};
      amount = small;
      detail = 0;
      break;
    }
    case Pass::Block: {
      // Unlike `step` this doesn't restart each second. At the default speed of 10 a new block
      // number, and so a new offset, comes ten times a second.
      const float block = std::floor(now * BlockSpeed->GetValue());
      const float p = small * Noise0({7 * block, block}, {17.13f, 3.71f});
      // The factor 13 in place of 7 gives the second pair a noise value of its own.
      const float q = small * Noise0({13 * block, block}, {17.13f, 3.71f});
      offset = {p, p, q, q};
      amount = small;
      // A larger size gives a smaller number: 0.2 is sent as 40, and 1 as 0.
      detail = 50 - Size->GetValue() * 50;
      break;
    }
    // The sign of the strength is dropped, and stronger means a smaller amount: 0.5 and -0.5 both
    // give 0.5, while 1 gives 0.
    case Pass::LineBlock: amount = 1 - std::fabs(strength); break;
    case Pass::LineJitter: {
      const float i = std::fabs(strength);
      // Here the offset is a mask rather than a distance: after the direction filter, horizontal
      // leaves {1, 0, 1, 0}.
      offset = {1, 1, 1, 1};
      // With strength 0.5 the amount is 1 - 0.6 = 0.4 and the detail 0.0125 + 0.005 = 0.0175.
      // Above a strength of about 0.83 the amount would turn negative, so it is held at 0.
      amount = std::clamp(1 - 1.2f * i, 0.f, 1.f);
      detail = i * i * i * 0.1f + 0.005f;
      break;
    }
    case Pass::AnalogNoise: break;
  }
  // x and z are the horizontal parts, y and w the vertical ones. `VerticalHorizontal` matches
  // neither test and keeps all four.
  if (DirectionMode->GetValue() == Direction::Horizontal) offset.y = offset.w = 0;
  if (DirectionMode->GetValue() == Direction::Vertical) offset.x = offset.z = 0;
  commands.BeginSample("Glitch");
  commands.SetKeyword("_COLOR_OFFSET", ColorOffset->GetValue());
  commands.SetGlobalVector(IdOf("_GlitchOffset"), offset);
  commands.SetGlobalVector(IdOf("_GlitchParams"), {amount, step, Fading->GetValue(), detail});
  Draw(commands, input, output, static_cast<int32_t>(mode), renderToBackBuffer);
  commands.EndSample("Glitch");
}

bool FlimGrainVolume::Setup(CameraData&) {
  // The texture is a hard condition, because `Execute` reads its width and height.
  return EnsureMaterial(&Assets::flimGrain) && EffectTexture->GetValue() != nullptr;
}
void FlimGrainVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                              CameraData& camera, bool renderToBackBuffer) {
  const TexturePtr& grain = EffectTexture->GetValue();
  const auto width = static_cast<float>(camera.targetDescriptor.width);
  const auto height = static_cast<float>(camera.targetDescriptor.height);
  // A new random shift for each draw keeps the grain from standing still on the picture.
  const float x = Engine::Random::Range(0.f, 1.f), y = Engine::Random::Range(0.f, 1.f);
  commands.BeginSample("FilmGrain");
  commands.SetGlobalTexture(IdOf("_FlimEffectTexture"), grain);
  commands.SetGlobalVector(IdOf("_GrainParams0"), {Intensity->GetValue() * 4, Response->GetValue(), 0, 0});
  // The first two numbers say how often the texture fits into the target: a 512 by 512 grain on
  // 1920 by 1080 gives 3.75 and about 2.11.
  commands.SetGlobalVector(
      IdOf("_GrainParams1"),
      {width / static_cast<float>(grain->Width()), height / static_cast<float>(grain->Height()), x, y});
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("FilmGrain");
}

bool TheWorldVolume::Setup(CameraData&) {
  // One of the three is enough, so the picture can turn grey with no bubble at all.
  return active && EnsureMaterial(&Assets::theWorldShader) &&
         (Radius->GetValue() > 0 || RimRadius->GetValue() > 0 || Gray->GetValue());
}
void TheWorldVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                             CameraData& camera, bool renderToBackBuffer) {
  constexpr float kTurn = 6.2831855f;
  const auto width = static_cast<float>(camera.targetDescriptor.width);
  const auto height = static_cast<float>(camera.targetDescriptor.height);
  // The length of the diagonal in picture heights, about 2.04 for 1920 by 1080. Multiplied by it,
  // a radius of 1 equals the whole diagonal for any aspect ratio.
  const float now = Now(), ratio = std::sqrt(width * width + height * height) / height;
  const float half = now * 0.5f;
  // The clamp matters for the sines below: while one is negative, the result rests at `a` instead
  // of swinging past it.
  auto between = [](float a, float b, float part) { return a + (b - a) * std::clamp(part, 0.f, 1.f); };
  const Engine::Color& rim = RimColor->GetValue();
  commands.BeginSample("TheWorld");
  commands.SetKeyword("_COLOR_GRAY", Gray->GetValue());
  if (NoiseTexture->GetValue()) commands.SetGlobalTexture(IdOf("_TheWorldNoise"), NoiseTexture->GetValue());
  // The four values repeat every 2, 5, 10 and 2 seconds.
  commands.SetGlobalVector(
      IdOf("_TheWorldSins"),
      {between(0, 0.5f, std::sin(half * kTurn)), between(0.25f, 0.75f, std::sin(now * kTurn * 0.2f)),
       between(0.25f, 0.75f, std::sin(now * kTurn * 0.1f)),
       between(0, 0.2f, std::sin((half - std::floor(half)) * kTurn))});
  commands.SetGlobalVector(
      IdOf("_TheWorldParams"),
      {CenterX->GetValue(), CenterY->GetValue(), ratio * Radius->GetValue(), std::max(1.f, RimPower->GetValue())});
  commands.SetGlobalVector(
      IdOf("_TheWorldParams2"),
      {ratio * RimRadius->GetValue(), NoiseSpeed->GetValue(), NoiseShape->GetValue(), NoiseIntensity->GetValue()});
  // The colour is multiplied by its own alpha: (1, 0.5, 0) with alpha 0.5 is sent as (0.5, 0.25,
  // 0), so alpha 0 gives a black rim.
  commands.SetGlobalColor(IdOf("_TheWorldRimColor"), {rim.r * rim.a, rim.g * rim.a, rim.b * rim.a, rim.a});
  Draw(commands, input, output, 0, renderToBackBuffer);
  commands.EndSample("TheWorld");
}

bool UberDebugVolume::Setup(CameraData& camera) {
  if (!EnsureMaterial(&Assets::uberDebug)) return false;
  const CameraTextures& textures = camera.currentCameraTextures;
  // Also keeps `None` out of `Execute`, where its -1 would be used as a pass number.
  switch (debugPass->GetValue()) {
    case DebugPass::Depth:
    case DebugPass::Position: return textures.depth;
    case DebugPass::Normal: return textures.depth || textures.normal;
    default: return false;
  }
}
void UberDebugVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget&, const RenderTarget& output,
                              CameraData&, bool renderToBackBuffer) {
  commands.BeginSample("Debug");
  // The old content needn't be loaded, since the pass covers the whole target.
  commands.SetTarget(output, Engine::LoadAction::DontCare);
  // The parameter's lower limit of 1 keeps the divisor away from zero; a scale of 4 is sent as
  // 0.25.
  commands.SetGlobalVector(IdOf("_UberDebugParams"), {1 / positionInvScale->GetValue(), 0, 0, 0});
  commands.SetGlobalTexture(IdOf("_UberDepthSource"), VeskoRenderPipeline::RenderTargets::CameraDepthTexture);
  RenderingUtils::DrawFullScreen(commands, _material, static_cast<int32_t>(debugPass->GetValue()), renderToBackBuffer);
  commands.EndSample("Debug");
}

}  // namespace Vesko
