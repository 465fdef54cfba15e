/*
 * Records the commands that make bright parts glow. `Execute` filters them into a half-size
 * texture, blurs them level by level at ever smaller sizes, merges the levels on the way up and
 * lays the result over the input. `Setup` must have succeeded first, since it provides the
 * material. The temporary textures are released at the end.
 */
#include "host/render/effects/bloom.h"

#include <fmt/format.h>

namespace Vesko {
namespace {

// The values are the pass numbers given to `Draw`, so their order must match the shader.
enum BloomPass { PreFilter, BlurHorizontal, BlurVertical, Combine, ScatterCombine, FinalScatter };

const RenderTarget kInput("_BloomInput");
const int32_t kIntensity = Engine::Shader::PropertyId("_BloomIntensity"),
              kAddTexture = Engine::Shader::PropertyId("_AddTexture"),
              kThreshold = Engine::Shader::PropertyId("_BloomThreshold");

/// Two for each level: one after the horizontal blur, one after the vertical.
const std::vector<RenderTarget>& Levels() {
  static const std::vector<RenderTarget> levels = [] {
    std::vector<RenderTarget> made;
    // Eight names serve the four levels that `Interations` allows. Raising that limit needs more
    // names here.
    for (int32_t i = 0; i < 8; ++i) made.emplace_back(fmt::format("_BloomTemp{}", i));
    return made;
  }();
  return levels;
}

/// The usual conversion of a brightness from gamma to linear space.
float GammaToLinear(float value) {
  return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}

}  // namespace

bool BloomVolume::Setup(CameraData&) {
  // The material comes last, so none is asked for while the effect is off.
  return Interations->overrides && Intensity->GetValue() > 0 && EnsureMaterial(&AdditionalRenderAssets::bloomShader);
}

void BloomVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                          CameraData& cameraData, bool renderToBackBuffer) {
  static const Engine::Text kSample = "Bloom";
  const auto levels = static_cast<size_t>(Interations->GetValue());
  const bool isAdditive = Mode->GetValue() == BloomMode::Additive;
  const float threshold = GammaToLinear(Threshold->GetValue()), knee = threshold * ThresholdKnee->GetValue();
  const std::vector<RenderTarget>& temps = Levels();
  Engine::RenderTextureSettings settings = cameraData.targetDescriptor;
  settings.samples = 1;
  settings.depthBits = 0;
  auto halve = [&] {
    settings.width = std::max(settings.width / 2, 1);
    settings.height = std::max(settings.height / 2, 1);
  };
  auto take = [&](const RenderTarget& target) {
    commands.GetTemporary(target.ID(), settings, Engine::FilterMode::Bilinear);
  };

  commands.BeginSample(kSample);
  commands.SetKeyword("_FIREFLIES", FadeFirefiles->GetValue());
  // The defaults 0.85 and 0.5 give a linear threshold of 0.692 and a knee of 0.346. The small
  // addend prevents a division by zero when the knee is 0.
  commands.SetGlobalVector(kThreshold, {threshold, knee - threshold, 2 * knee, 0.25f / (knee + 0.00001f)});
  halve();
  commands.GetTemporary(kInput.ID(), settings);
  Draw(commands, input, kInput, PreFilter);
  for (size_t level = 0; level < levels; ++level) {
    // Level 0 keeps the size of the filtered picture: from 1920 x 1080 both are 960 x 540, and
    // level 1 is 480 x 270.
    if (level > 0) halve();
    take(temps[level * 2]);
    Draw(commands, level == 0 ? kInput : temps[level * 2 - 1], temps[level * 2], BlurHorizontal);
    take(temps[level * 2 + 1]);
    Draw(commands, temps[level * 2], temps[level * 2 + 1], BlurVertical);
  }

  // Up again: each level adds the smaller ones to its own picture. A target's own size is the viewport.
  RenderTarget result = temps[levels * 2 - 1];
  commands.SetGlobalFloat(kIntensity, isAdditive ? 1 : Scatter->GetValue());
  // With two levels, `temps[3]` and `temps[1]` are merged into `temps[0]`, whose horizontal blur
  // is no longer needed. With one level the loop is skipped.
  for (size_t level = levels - 1; level > 0; --level) {
    commands.SetGlobalTexture(kAddTexture, temps[level * 2 - 1]);
    Draw(commands, result, temps[level * 2 - 2], isAdditive ? Combine : ScatterCombine);
    result = temps[level * 2 - 2];
  }
  commands.SetGlobalFloat(kIntensity, Intensity->GetValue());
  commands.SetGlobalTexture(kAddTexture, input);
  Draw(commands, result, output, isAdditive ? Combine : FinalScatter, renderToBackBuffer);
  // Testing before decreasing lets the unsigned index reach 0 without wrapping round.
  for (size_t i = levels * 2; i-- > 0;) commands.ReleaseTemporary(temps[i].ID());
  commands.ReleaseTemporary(kInput.ID());
  commands.EndSample(kSample);
}

}  // namespace Vesko
