/*
 * Works out how much surrounding light reaches each pixel, in one of two render passes, and
 * publishes it as a global texture together with its keyword. Either pass draws a raw picture with
 * its own shader, smooths it with DenoiseUtils and blends it with a history texture that the
 * camera keeps. Configure must run before Execute, which relies on the sizes, materials and
 * textures set there. SSAOPass publishes the history texture itself, while GTAOPass draws a
 * separate result from its history and holds it until the camera's cleanup.
 */
#include "host/render/pipeline/ambient_occlusion/ambient_occlusion.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/ambient_occlusion/denoiser.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

using Engine::FilterMode;
using Engine::LoadAction;
using Engine::PixelFormat;
using Engine::RenderTextureSettings;
using Shaders::IdOf;
using Shaders::TextureProperties;

// Sides are raised to at least 1, because halving a side of 1, as GTAOPass does for its depth,
// gives 0.
RenderTextureSettings OneChannel(int32_t width, int32_t height, PixelFormat format = PixelFormat::R8) {
  return {.width = std::max(width, 1), .height = std::max(height, 1), .format = format};
}

void Publish(Engine::CommandBuffer& commands, const Engine::TargetName& result) {
  commands.SetGlobalTexture(TextureProperties::AmbientOcclusion, result);
  commands.SetKeyword(TextureProperties::Keywords::AmbientOcclusion, true);
}

/// From where on the effect fades, and by how much each unit further.
std::pair<float, float> FadeOf(const auto& config) {
  // A length of 4 gives a step of 0.25, and a length of 0 gives 100, since the bound of 0.01
  // prevents a division by zero. With fading off the step is 0 and adds nothing.
  return config.fadeEnabled ? std::pair(config.fadeStart, 1 / std::max(config.fadeLength, 0.01f)) : std::pair(0.f, 0.f);
}

}  // namespace

void SSAOPass::Configure(Engine::CommandBuffer&, RenderTarget& boundColor, RenderTarget& boundDepth,
                         RenderingData& data) {
  const CameraData& camera = data.cameraData;
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::ssao));
  _aoTexture = camera.camera->GetCacheTexture(TextureProperties::PreviousAOTexture);
  // True means that the texture is new and holds no last picture, so Execute must not blend with
  // it.
  _created = NativeUtils::EnsureRenderTexture(
      _aoTexture, OneChannel(camera.targetDescriptor.width, camera.targetDescriptor.height), FilterMode::Bilinear,
      Engine::WrapMode::Clamp);
  if (_created) _aoTexture->SetName("_CameraAOTexture");
  camera.camera->SetCacheTexture(TextureProperties::PreviousAOTexture, _aoTexture);
  boundColor = boundDepth = RenderTarget(_aoTexture);
}

void SSAOPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  static const RenderTarget kFirst("_SSAOTemp0"), kSecond("_SSAOTemp1");
  const SSAOConfig& config = data.cameraData.ssaoConfig;
  const int32_t width = _aoTexture->Width(), height = _aoTexture->Height();
  const auto [fadeStart, fadeStep] = FadeOf(config);
  const DenoiseType smoothing = config.highQuality ? DenoiseType::CrossBilateral : DenoiseType::Gaussian;
  Engine::CommandBuffer commands;
  commands.SetGlobalVector(IdOf("_SSAOParams0"), {config.radius, config.intensity, fadeStart, fadeStep});
  commands.SetGlobalVector(IdOf("_SSAOParams1"), {config.fadeRadius, config.fadeIntensity, 0, 0});
  commands.GetTemporary(kSecond.ID(), OneChannel(width, height), FilterMode::Bilinear);
  commands.SetTarget(kSecond, LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, _material, 0);
  if (_created) {
    DenoiseUtils::SpatialDenoise(commands, kSecond, width, height, smoothing);
  } else {
    commands.GetTemporary(kFirst.ID(), OneChannel(width, height), FilterMode::Bilinear);
    // With a history the order is blend, smooth, blend again, from kSecond to kFirst and back, as
    // a blend reads one texture and writes another. Either branch leaves the final picture in
    // kSecond, so one copy serves both.
    DenoiseUtils::TemporalFilter(commands, kSecond, kFirst, _aoTexture, width, height);
    DenoiseUtils::SpatialDenoise(commands, kFirst, width, height, smoothing);
    DenoiseUtils::TemporalFilter(commands, kFirst, kSecond, _aoTexture, width, height);
    commands.ReleaseTemporary(kFirst.ID());
  }
  // The history may be overwritten only here, after the last blend has read it. It is this
  // picture's result and the next one's history.
  RenderingUtils::Copy(commands, kSecond, _aoTexture, false);
  commands.ReleaseTemporary(kSecond.ID());
  Publish(commands, _aoTexture);
  context.Run(commands);
}
void SSAOPass::OnCameraClearnup(Engine::CommandBuffer&) {
  // Drops only the pass's own reference. The camera was given the texture in Configure, and the
  // next Configure asks the camera for it again.
  _aoTexture = nullptr;
  _created = false;
}

namespace {

const RenderTarget kResult("_GTAOResult"), kDenoise0("_GTAODenoise0"), kDenoise1("_GTAODenoise1"),
    kDepthTexture("_GTAODepthTexture");
// These values are passed to DrawFullScreen as pass numbers, so their order must match the passes
// of the shader.
enum GTAOPasses { DepthMipmap, Occlusion, Apply };

}  // namespace

void GTAOPass::Configure(Engine::CommandBuffer& commands, RenderTarget& boundColor, RenderTarget& boundDepth,
                         RenderingData& data) {
  const CameraDescriptor& view = data.cameraData.cameraDescriptor;
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::gtao));
  _width = data.cameraData.targetDescriptor.width;
  _height = data.cameraData.targetDescriptor.height;
  // Rounds log2 of the shorter side down: 1080 gives 10.08 + 1, cut to 11, minus 1, so 10 levels
  // with heights from 540 down to 1. A side of 1 gives 0, which the users of the count raise to 1.
  _mipsNumber = static_cast<int32_t>(std::log2(static_cast<float>(std::min(_width, _height))) + 1) - 1;
  // The angle must be in radians for std::tan. A height of 1080 and a right angle give 540 / 2 =
  // 270; an orthographic size of 5 gives 540 / 5 = 108.
  _projScale =
      static_cast<float>(_height) * 0.5f / (view.orthographic ? view.orthographicSize : 2 * std::tan(view.fov / 2));
  ConfigureTarget(kResult, kResult);
  boundColor = boundDepth = kResult;
  commands.GetTemporary(kResult.ID(), OneChannel(_width, _height), FilterMode::Bilinear);
}
void GTAOPass::OnCameraClearnup(Engine::CommandBuffer& commands) { commands.ReleaseTemporary(kResult.ID()); }

void GTAOPass::UploadShaderConstants(Engine::CommandBuffer& commands, const CameraData& camera) const {
  const GTAOConfig& config = camera.gtaoConfig;
  const auto [fadeStart, fadeStep] = FadeOf(config);
  // Rises quickly at first and stays below 1: 0.5 becomes 0.75 * 0.98 = 0.735, and 1 becomes 0.98.
  auto thick = [](float thickness) { return (1 - (1 - thickness) * (1 - thickness)) * 0.98f; };
  commands.SetGlobalVector(
      IdOf("_GTAOParams0"), {config.intensity, config.radius, thick(config.thickness), config.bias * config.bias});
  commands.SetGlobalVector(IdOf("_GTAOParams1"), {config.powerExponent, fadeStart, fadeStep, _projScale});
  commands.SetGlobalVector(
      IdOf("_GTAOParams2"),
      {config.fadeIntensity, config.fadeRadius, thick(config.fadeThickness), config.fadePowerExponent});
  // Both keywords are set every time, so a change of quality also turns the old one off. Any other
  // quality leaves both off.
  commands.SetKeyword("_GTAO_LOW_QUALITY", config.quality == GTAOConfig::Quality::Low);
  commands.SetKeyword("_GTAO_MEDIUM_QUALITY", config.quality == GTAOConfig::Quality::Medium);
}

/// Each smaller version keeps one of four depths, not their mean, which would lie where nothing is.
void GTAOPass::GenerateDepthTexture(Engine::CommandBuffer& commands) const {
  static const RenderTarget kTemps[] = {RenderTarget("_GTAOTemp0"), RenderTarget("_GTAOTemp1")};
  const int32_t source = IdOf("_GTAODepthSource");
  commands.SetGlobalTexture(source, VeskoRenderPipeline::RenderTargets::CameraDepthTexture);
  int32_t width = _width >> 1, height = _height >> 1;
  // The two temporaries take turns: level 0 halves the camera's depth into the first, level 1
  // halves that into the second, and so on. Each level is then copied into its mip of
  // kDepthTexture, so a draw never reads the texture it writes. Execute must have taken
  // kDepthTexture with as many mips.
  for (int32_t level = 0; level < std::max(_mipsNumber, 1); ++level) {
    const RenderTarget &to = kTemps[level % 2], &from = kTemps[(level + 1) % 2];
    if (level > 0) commands.SetGlobalTexture(source, from);
    commands.GetTemporary(to.ID(), OneChannel(width, height, PixelFormat::R32Float));
    commands.SetTarget(to, LoadAction::DontCare);
    RenderingUtils::DrawFullScreen(commands, _material, DepthMipmap);
    if (level > 0) commands.ReleaseTemporary(from.ID());
    commands.CopyTexture(to, kDepthTexture, level);
    width >>= 1;
    height >>= 1;
  }
  // Each level releases the one before it, which leaves the last: of 10 levels that is level 9, in
  // the second temporary.
  commands.ReleaseTemporary(kTemps[(std::max(_mipsNumber, 1) - 1) % 2].ID());
}

void GTAOPass::Execute(const Engine::RenderContext& context, RenderingData& data) {
  const CameraData& camera = data.cameraData;
  const int32_t historyId = IdOf("_GTAOTexture");
  Engine::CommandBuffer commands;
  RenderTexturePtr history = camera.camera->GetCacheTexture(historyId);
  // A new history is filled with 1, so the temporal filter below can run on the first picture too,
  // without a branch as in SSAOPass.
  if (NativeUtils::EnsureRenderTexture(
          history, OneChannel(_width, _height), FilterMode::Bilinear, Engine::WrapMode::Clamp)) {
    history->SetName("_GTAOTexture");
    commands.SetTarget(RenderTarget(history));
    commands.ClearTarget(false, true, {1, 1, 1, 1});  // nothing is hidden
  }
  camera.camera->SetCacheTexture(historyId, history);
  UploadShaderConstants(commands, camera);
  RenderTextureSettings depth = OneChannel(_width >> 1, _height >> 1, PixelFormat::R32Float);
  depth.mipCount = std::max(_mipsNumber, 1);
  commands.GetTemporary(kDepthTexture.ID(), depth);
  commands.GetTemporary(kDenoise0.ID(), OneChannel(_width, _height), FilterMode::Bilinear);
  commands.GetTemporary(kDenoise1.ID(), OneChannel(_width, _height), FilterMode::Bilinear);
  GenerateDepthTexture(commands);

  commands.SetTarget(kDenoise0, LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, _material, Occlusion);
  DenoiseUtils::SpatialDenoise(commands, kDenoise0, _width, _height, DenoiseType::CrossBilateral);
  DenoiseUtils::TemporalFilter(commands, kDenoise0, kDenoise1, history, _width, _height);
  RenderingUtils::Blit(commands, kDenoise1, history, false);
  // The Apply pass reads the smoothed picture under the same id that names the camera's cache
  // slot. The history thus keeps the values from before Apply, and kResult those after it.
  commands.SetGlobalTexture(historyId, history);
  commands.SetTarget(kResult, LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, _material, Apply);
  for (const RenderTarget* target : {&kDenoise0, &kDenoise1, &kDepthTexture}) commands.ReleaseTemporary(target->ID());
  Publish(commands, kResult);
  context.Run(commands);
}

}  // namespace Vesko
