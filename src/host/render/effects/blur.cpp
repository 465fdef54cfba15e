/*
 * Draws a blurred copy of the camera's picture at half size or less, then composes it onto the
 * output. `Execute` prepares the settings and calls `Blur`, which runs its rounds between two
 * temporary targets and hands back the one still held; `Execute` reads that in the last pass and
 * then releases it. The values of `BlurMode` and `FinalMode` go in as pass numbers of one
 * material, so both are brought into range first.
 */
#include "host/render/effects/blur.h"

#include "engine/math/angles.h"

namespace Vesko {
namespace {

const RenderTarget kFirst("_BlurTemp0"), kSecond("_BlurTemp1");
const int32_t kParams = Engine::Shader::PropertyId("_BlurParams"),
              kParams2 = Engine::Shader::PropertyId("_BlurParams2"),
              kComposite = Engine::Shader::PropertyId("_CompositeParams"),
              kOther = Engine::Shader::PropertyId("_OtherTexture");

}  // namespace

bool BlurVolume::Setup(CameraData&) {
  return EnsureMaterial(&AdditionalRenderAssets::blurShader) && active && Mode->overrides &&
         Iterations->GetValue() > 0 && BlurSize->GetValue() > 0;
}

/// Returns the blurred picture, which is one of the two temporary targets.
RenderTarget BlurVolume::Blur(Engine::CommandBuffer& commands, const RenderTarget& input,
                              Engine::RenderTextureSettings settings) {
  BlurMode mode = Mode->GetValue();
  if (mode < BlurMode::GaussianBlur || mode > BlurMode::Direction) mode = BlurMode::GaussianBlur;
  const auto pass = static_cast<int32_t>(mode);
  const bool isLinear = mode == BlurMode::GaussianBlur || mode == BlurMode::Box;  // across, then down
  const int32_t count = Iterations->GetValue();
  const float size = BlurSize->GetValue(), all = static_cast<float>(count);
  // `Setup` requires at least one iteration, so this doesn't divide by zero. Size 3 with 6
  // iterations gives 3 * 0.01 / 6 = 0.005.
  const float step = mode == BlurMode::Direction ? size * 0.01f / all : 0;
  const float angle = Angle->GetValue() * Engine::Angles::kToRadians;
  commands.SetGlobalVector(
      kParams2, {CenterX->GetValue(), CenterY->GetValue(), std::sin(angle) * step, std::cos(angle) * step});
  // Captures `settings` by reference, so a target gets the size that the current round has set.
  auto draw = [&](const RenderTarget& from, const RenderTarget& to, float x, float y, int32_t round) {
    commands.GetTemporary(to.ID(), settings, Engine::FilterMode::Bilinear);
    commands.SetGlobalVector(kParams, {x, y, static_cast<float>(round), all});
    Draw(commands, from, to, pass);
  };
  RenderTarget result = input;
  const int32_t rounds = isLinear || mode == BlurMode::KawaseBlur ? count : 1;
  for (int32_t round = 0; round < rounds; ++round) {
    if (round > 0) {
      if (isLinear) {
        settings.width /= 2;
        settings.height = std::max(settings.height / 2, 1);
      }
      // From a picture 1920 wide, linear rounds are 960, 480, 240, 120, 60 and 30 wide. The next
      // would be 15, so the loop ends there even with 8 iterations.
      if (settings.width < 16) break;
    }
    if (isLinear) {
      draw(result, kFirst, size, 0, round);
      // The old `kSecond` is the source of the draw above, so it has to live until here, and must
      // go before the next draw asks for it at the smaller size.
      if (round > 0) commands.ReleaseTemporary(kSecond.ID());
      draw(kFirst, kSecond, 0, size, round);
      commands.ReleaseTemporary(kFirst.ID());
      result = kSecond;
    } else {
      // Keeps source and destination apart: three rounds write first, second, first.
      const RenderTarget to = result == kFirst ? kSecond : kFirst;
      draw(result, to, size, size, round);
      // In round 0 the source is the caller's input, which isn't ours to release.
      if (round > 0) commands.ReleaseTemporary(result.ID());
      result = to;
    }
  }
  return result;
}

void BlurVolume::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                         CameraData& cameraData, bool renderToBackBuffer) {
  static const Engine::Text kSample = "Blur";
  Engine::RenderTextureSettings settings = cameraData.targetDescriptor;
  settings.samples = 1;
  settings.depthBits = 0;
  commands.BeginSample(kSample);
  if (settings.width < 32 || settings.height < 32) {  // too small to blur, but the next effect reads the output
    Draw(commands, input, output, static_cast<int32_t>(FinalMode::Blit), renderToBackBuffer);
    return commands.EndSample(kSample);
  }
  settings.width /= 2;
  settings.height /= 2;
  const RenderTarget blurred = Blur(commands, input, settings);

  FinalMode composite = Final->GetValue();
  if (composite < FinalMode::Blit || composite > FinalMode::Iris) composite = FinalMode::Blit;
  const float start = Start->GetValue(), end = std::max(start, End->GetValue());
  if (composite == FinalMode::DOF) {
    commands.SetGlobalVector(kComposite, {start, end, (end - start) * 0.5f * Smooth->GetValue(), 0});
    // `end` can't be below `start`, so this catches an empty range, such as the default 0 to 0.
    if (start >= end || !cameraData.currentCameraTextures.depth) composite = FinalMode::Blit;
  } else if (composite != FinalMode::Blit) {
    const float area = AreaSize->GetValue();
    // The area grows with the square of the setting: 0.1 gives 0.2, and 1 gives 20.
    commands.SetGlobalVector(kComposite, {CenterOffset->GetValue(), area * area * 20, AreaSmooth->GetValue(), 0});
  }
  if (composite != FinalMode::Blit) commands.SetGlobalTexture(kOther, input);
  Draw(commands, blurred, output, static_cast<int32_t>(composite), renderToBackBuffer);
  commands.ReleaseTemporary(blurred.ID());
  commands.EndSample(kSample);
}

}  // namespace Vesko
