/*
 * Smooths noisy textures with full-screen draws, and fills textures with a cell pattern through a
 * compute shader. Both filters go through Draw, which sets the parameters and the input as globals
 * and then draws one pass of a shared material. That material is made when first needed and can be
 * missing, so the filters check for it before they draw. The pattern needs WorleyNoise::Init
 * first, because its shader is handed in from outside.
 */
#include "host/render/pipeline/ambient_occlusion/denoiser.h"

#include "engine/core/console.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

enum Pass { Temporal, JointBilateral, Gaussian, CrossBilateral };

const RenderTarget kTemp("_DenoiserTemp0");
const int32_t kNoise = Engine::Shader::PropertyId("_NoiseTexture"),
              kPrevious = Engine::Shader::PropertyId("_PreviousDenoiseTexture"),
              kParams = Engine::Shader::PropertyId("_DenoiserParams0");

const std::shared_ptr<Engine::Material>& DenoiseMaterial() {
  // Never deleted, so no destructor runs for it at exit. As long as there is no asset the material
  // stays null, and the next call tries again.
  static auto& material = *new std::shared_ptr<Engine::Material>();
  const auto& asset = VeskoRenderPipeline::Asset();
  if (!material && asset) GlobalUtils::EnsureMaterial(material, asset->Find(&AdditionalRenderAssets::denoiser));
  return material;
}

/// Draws from `noise` into `target`. `z` and `w` are the pass's own parameters.
void Draw(Engine::CommandBuffer& commands, const Engine::TargetName& noise, const Engine::TargetName& target,
          int32_t width, int32_t height, float z, float w, Pass pass) {
  commands.SetGlobalVector(kParams, {static_cast<float>(width), static_cast<float>(height), z, w});
  commands.SetGlobalTexture(kNoise, noise);
  commands.SetTarget(target, Engine::LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, DenoiseMaterial(), pass);
}

std::shared_ptr<Engine::ComputeShader>& Core() {
  static auto& core = *new std::shared_ptr<Engine::ComputeShader>();
  return core;
}

}  // namespace

void DenoiseUtils::TemporalFilter(CommandBuffer& commands, const TargetName& noise, const TargetName& denoise,
                                  const TargetName& previousDenoise, int32_t width, int32_t height) {
  // Callers go on with `denoise`, so it has to receive the picture even when nothing can be
  // filtered.
  if (!DenoiseMaterial()) return RenderingUtils::Copy(commands, noise, denoise, false);
  commands.SetGlobalTexture(kPrevious, previousDenoise);
  Draw(commands, noise, denoise, width, height, 0, 0, Temporal);
}

void DenoiseUtils::SpatialDenoise(CommandBuffer& commands, const TargetName& target, int32_t width, int32_t height,
                                  DenoiseType type) {
  struct Filter {
    Pass pass;
    float edges;
  };
  // The two enums count differently: DenoiseType::Gaussian is 0 and picks the first entry, whose
  // pass number is 2. A new type needs its entry at the matching place.
  static constexpr Filter kFilters[] = {{Gaussian, 0}, {JointBilateral, 0}, {CrossBilateral, 0.02f}};  // by their types
  // A negative type becomes a huge index here, so the one comparison below catches it as well.
  const auto index = static_cast<size_t>(type);
  if (!DenoiseMaterial() || index >= std::size(kFilters)) return;
  const auto& [pass, edges] = kFilters[index];
  commands.GetTemporary(kTemp.ID(), {.width = width, .height = height, .format = GlobalUtils::Device().SingleRWFormat});
  // The two draws differ only in z, 1 and then 0. They go through kTemp because a draw can't read
  // the texture it writes, and the second brings the result back into `target`.
  Draw(commands, target, kTemp, width, height, 1, edges, pass);
  Draw(commands, kTemp, target, width, height, 0, edges, pass);
  commands.ReleaseTemporary(kTemp.ID());
}

void WorleyNoise::Init(std::shared_ptr<Engine::ComputeShader> core) { Core() = std::move(core); }
bool WorleyNoise::Active() { return Core() != nullptr; }

Engine::RenderTextureSettings WorleyNoise::GetNoiseDescriptor(const Engine::Vector2Int& shape, int32_t cellSize) {
  // At least 3 cells a side and 1 pixel a cell: a shape of 2 by 5 with cells of 16 gives 48 by 80
  // pixels.
  const int32_t size = std::max(1, cellSize);
  return {.width = std::max(3, shape.x) * size,
          .height = std::max(3, shape.y) * size,
          .format = GlobalUtils::Device().SingleRWFormat,
          .randomWrites = true};
}

std::shared_ptr<Engine::RenderTexture> WorleyNoise::Generate(const Engine::Vector2Int& shape, int32_t cellSize,
                                                             float factor) {
  const auto texture = std::make_shared<Engine::RenderTexture>(GetNoiseDescriptor(shape, cellSize));
  Engine::CommandBuffer commands;
  // Comes before the check for the shader, so that the call below logs the error; it has recorded
  // nothing in that case.
  Generate(commands, texture, shape, cellSize, factor);
  if (!Active()) return nullptr;
  texture->Create();
  commands.Run();
  return texture;
}

void WorleyNoise::Generate(Engine::CommandBuffer& commands, const Engine::TargetName& target,
                           const Engine::Vector2Int& shape, int32_t cellSize, float factor) {
  if (!Active()) return Engine::Console::Error("Worley Noise Uninit");
  const Engine::RenderTextureSettings settings = GetNoiseDescriptor(shape, cellSize);
  const int32_t size = std::max(1, cellSize);
  // The division gives back the raised number of cells: 48 / 16 = 3, where `shape` may still say
  // 2.
  commands.SetComputeFloats(Core(), Engine::Shader::PropertyId("_NoiseParams0"),
                            {static_cast<float>(settings.width / size), static_cast<float>(settings.height / size),
                             static_cast<float>(size), factor});
  commands.SetComputeTexture(Core(), 0, Engine::Shader::PropertyId("_NoiseOutput"), target);
  // One group is counted for 8 by 8 pixels, rounded up: 80 pixels need 10 groups, and 3 pixels
  // need 1.
  commands.Dispatch(Core(), 0, (settings.width - 1) / 8 + 1, (settings.height - 1) / 8 + 1, 1);
}

}  // namespace Vesko
