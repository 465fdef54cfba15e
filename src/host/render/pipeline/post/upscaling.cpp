/*
 * Enlarges a picture in two full-screen draws: the first scales it into a temporary target of the
 * output's size, the second sharpens that into the destination. The shorter `Execute` takes sizes
 * and mode from the camera and hands them to the longer one, which records the commands. The two
 * `Compute` functions work out the constants for these draws.
 */
#include "host/render/pipeline/post/upscaling.h"

#include <bit>

#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

using Engine::LoadAction;
using Engine::Vector2;
using Shaders::IdOf;

// The input's name stands for a temporary copy of the camera's target, or for the global texture
// to which another source is bound.
const RenderTarget kInput("_EASUInputTexture"), kOutput("_EASUOutputTexture");

// `shader` selects the asset's member, and `kept` is the caller's own pointer, which holds the
// material between calls.
const std::shared_ptr<Engine::Material>& MaterialOf(std::shared_ptr<Engine::Shader> AdditionalRenderAssets::* shader,
                                                    std::shared_ptr<Engine::Material>& kept) {
  GlobalUtils::EnsureMaterial(kept, VeskoRenderPipeline::Asset()->Find(shader));
  return kept;
}

/// A number as half precision, in both halves of a word.
float InBothHalves(float value) {
  const auto bits = std::bit_cast<uint32_t>(value);
  // Moves the exponent's bias from 127 to 15, hence 112, and cuts the mantissa to ten bits. 0.5
  // has the exponent 126, which becomes 14 and gives 0x3800. Negative values and those too small
  // for a normal half become 0; the value must stay below 65536.
  const uint32_t half = value < 6.1e-5f ? 0 : (bits >> 13 & 0x3ff) | ((bits >> 23 & 0xff) - 112) << 10;
  return std::bit_cast<float>(half << 16 | half);
}

void SetOutputKeywords(Engine::CommandBuffer& commands, bool hdr) {
  commands.SetKeyword("_HDR_OUTPUT", hdr);
  commands.SetKeyword("_AMD_FSR_NEEDS_CONVERT_TO_SRGB", !hdr);  // colours are in gamma space here
}

}  // namespace

float FSRUtils::GetScale(AMDFSR mode) {
  // Indexed by the mode's value, so the order must match that of `AMDFSR`. At 0.5, a picture of
  // 1920 by 1080 is drawn at 960 by 540.
  static constexpr float kScales[] = {0.77f, 0.67f, 0.59f, 0.5f};
  const auto index = static_cast<size_t>(mode);  // that of `Disabled` is too large
  return index < std::size(kScales) ? kScales[index] : 1;
}
float FSRUtils::GetBias(AMDFSR mode) {
  // Close to the base 2 logarithm of the scale at the same index: 0.5 goes with -1, one mipmap
  // level finer.
  static constexpr float kBiases[] = {-0.38f, -0.58f, -0.79f, -1};
  const auto index = static_cast<size_t>(mode);
  return index < std::size(kBiases) ? kBiases[index] : 0;
}

std::array<Vector4, 4> FSRUtils::ComputeEASUParams(const Vector2& viewport, const Vector2& source,
                                                   const Vector2& destination) {
  const float x = viewport.x / destination.x, y = viewport.y / destination.y;
  // Maps the centre of an output pixel to a place in the source. From 960 to 1920 the factor is
  // 0.5 and the offset -0.25, so pixel 0 falls on -0.25 and pixel 1 on 0.25. The other rows are
  // offsets in multiples of a source texel.
  return {{{x, y, 0.5f * x - 0.5f, 0.5f * y - 0.5f},
           {1 / source.x, 1 / source.y, 1 / source.x, -1 / source.y},
           {-1 / source.x, 2 / source.y, 1 / source.x, 2 / source.y},
           {0, 4 / source.y, 0, 0}}};
}
Vector4 FSRUtils::ComputeRCASParams(float scale) {
  // 0 gives 1, 1 gives 0.5 and 2 gives 0.25.
  const float sharpness = std::exp2(-scale);
  return {sharpness, InBothHalves(sharpness), 0, 0};
}

void FSRUtils::Execute(Engine::CommandBuffer& commands, const CameraData& camera, const RenderTarget& source,
                       const RenderTarget& destination) {
  const Rect& pixels = camera.cameraDescriptor.pixelRect;
  Execute(commands, source, destination, camera.targetDescriptor, camera.fsr, static_cast<int32_t>(pixels.width),
          static_cast<int32_t>(pixels.height), camera.hdr);
}

void FSRUtils::Execute(Engine::CommandBuffer& commands, const RenderTarget& source, const RenderTarget& destination,
                       Engine::RenderTextureSettings settings, AMDFSR mode, int32_t outputWidth, int32_t outputHeight,
                       bool hdr, const std::shared_ptr<Engine::RenderTexture>& easuResult) {
  // The pointers are on the heap and aren't destroyed at exit, when what a material depends on may
  // be gone.
  static auto &easu = *new std::shared_ptr<Engine::Material>(), &rcas = *new std::shared_ptr<Engine::Material>();
  static const Engine::Text kSample = "Fidelity Super Resolution";
  settings.samples = 1;
  settings.depthBits = 0;
  const Vector2 size{static_cast<float>(settings.width), static_cast<float>(settings.height)};
  const Vector2 whole{static_cast<float>(outputWidth), static_cast<float>(outputHeight)};
  const bool isCamera = source == RenderTarget::CameraTarget();
  if (isCamera) {  // it can't be read and written at once
    // `settings` still has the source's size here; it gets the output's further down.
    commands.GetTemporary(kInput.ID(), settings);
    commands.Blit(source, kInput);
  } else {
    commands.SetGlobalTexture(kInput.ID(), source);
  }
  commands.SetGlobalFloat(IdOf("amd_fsr_mipmap_bias"), GetBias(mode));
  commands.BeginSample(kSample);
  SetOutputKeywords(commands, hdr);
  settings.width = outputWidth;
  settings.height = outputHeight;
  commands.GetTemporary(kOutput.ID(), settings);
  commands.SetTarget(kOutput, LoadAction::DontCare);
  commands.SetGlobalVector(IdOf("_EASUOutputSize"), {whole.x, whole.y, 1 / whole.x, 1 / whole.y});
  const auto parameters = ComputeEASUParams(size, size, whole);
  static constexpr std::string_view kNames[] = {"_EASUParams0", "_EASUParams1", "_EASUParams2", "_EASUParams3"};
  for (size_t i = 0; i < 4; ++i) commands.SetGlobalVector(IdOf(kNames[i]), parameters[i]);
  RenderingUtils::DrawFullScreen(commands, MaterialOf(&AdditionalRenderAssets::easu, easu), 0);
  if (isCamera) commands.ReleaseTemporary(kInput.ID());
  if (easuResult) {
    commands.SetTarget(RenderTarget(easuResult), LoadAction::DontCare);
    RenderingUtils::DrawFullScreen(commands, kOutput, RenderingUtils::BlitMaterial(), 0);
  }

  Vector4 sharpening = ComputeRCASParams(1);
  const bool isFlipped = destination == RenderTarget::CameraTarget() && GlobalUtils::Device().UVStartAsTop;
  // An offset and a factor for rows: 0 and 1 keep them, while 1080 and -1 count from the other
  // end.
  sharpening.z = isFlipped ? whole.y : 0;
  sharpening.w = isFlipped ? -1.f : 1.f;
  commands.SetGlobalTexture(IdOf("_RCASInputTexture"), kOutput);
  commands.SetTarget(destination, LoadAction::DontCare);
  commands.SetViewport({0, 0, whole.x, whole.y});
  commands.SetGlobalVector(IdOf("_RCASParams0"), sharpening);
  RenderingUtils::DrawFullScreen(commands, MaterialOf(&AdditionalRenderAssets::rcas, rcas), 0, true);
  commands.ReleaseTemporary(kOutput.ID());
  commands.EndSample(kSample);
}

}  // namespace Vesko
