/*
 * Records the draws of two edge smoothing effects. In both, `Setup` gets the material and tells
 * whether the camera uses the effect, and `Execute` draws with that material, so it may only
 * follow a `Setup` that gave true. FXAA goes from input to output in one draw, while SMAA takes
 * three and passes its edges and weights along in two temporary targets.
 */
#include "host/render/pipeline/post/anti_aliasing.h"

#include "host/render/pipeline/render_pipeline.h"
#include "host/render/pipeline/rendering_utils.h"

namespace Vesko {
namespace {

using Engine::LoadAction;
using Engine::PixelFormat;
using Shaders::IdOf;

}  // namespace

bool FXAA::Setup(CameraData& camera) {
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::fxaaShader));
  return camera.IsFXAA() && _material;
}
void FXAA::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                   CameraData& camera, bool renderToBackBuffer) {
  const FXAAConfig& config = camera.camera->FXAAConfig;
  commands.BeginSample("FXAA");
  commands.SetKeyword("_FXAA_LUMA", config.useLuminance);
  // High sets neither keyword. Both are written on each run, or one would stay on from a camera
  // with another quality.
  commands.SetKeyword("FXAA_QUALITY_LOW", config.fxaaQuality == Quality::Low);
  commands.SetKeyword("FXAA_QUALITY_MEDIUM", config.fxaaQuality == Quality::Medium);
  commands.SetGlobalVector(
      IdOf("_FXAAParams"), {config.fixedThreshold, config.relativeThreshold, config.subpixelBlending, 0});
  // The draw covers the whole target, so its old content needn't be loaded.
  commands.SetTarget(output, LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, input, _material, 0, renderToBackBuffer);
  commands.EndSample("FXAA");
}

bool SMAA::Setup(CameraData& camera) {
  GlobalUtils::EnsureMaterial(_material, VeskoRenderPipeline::Asset()->Find(&AdditionalRenderAssets::smaaShader));
  return camera.IsSMAA() && _material;
}
void SMAA::Execute(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                   CameraData& camera, bool renderToBackBuffer) {
  static const RenderTarget kEdges("_SMAATemp0"), kWeights("_SMAATemp1");
  const auto& asset = VeskoRenderPipeline::Asset();
  const Quality quality = camera.camera->SMAAQuality;
  Engine::RenderTextureSettings settings = camera.targetDescriptor;
  // The temporaries hold plain colour, whatever samples and depth the camera's target has.
  settings.samples = 1;
  settings.depthBits = 0;
  auto draw = [&](const RenderTarget& from, const RenderTarget& to, int32_t pass, bool toBackBuffer = false) {
    commands.SetTarget(to, LoadAction::DontCare);
    RenderingUtils::DrawFullScreen(commands, from, _material, pass, toBackBuffer);
  };
  commands.BeginSample("SMAA");
  commands.SetKeyword("_SMAA_PRESET_LOW", quality == Quality::Low);
  commands.SetKeyword("_SMAA_PRESET_MEDIUM", quality == Quality::Medium);
  commands.SetGlobalTexture(IdOf("_AreaTexture"), asset->Find(&AdditionalRenderAssets::smaaAreaTex));
  commands.SetGlobalTexture(IdOf("_SearchTexture"), asset->Find(&AdditionalRenderAssets::smaaSearchTex));
  settings.format = PixelFormat::RG8;
  commands.GetTemporary(kEdges.ID(), settings, Engine::FilterMode::Bilinear);
  settings.format = PixelFormat::RGBA8;
  commands.GetTemporary(kWeights.ID(), settings, Engine::FilterMode::Bilinear);
  draw(input, kEdges, 0);
  draw(kEdges, kWeights, 1);
  // The last draw gets the unsmoothed picture as its source and the weights through this global
  // texture, which must be set first.
  commands.SetGlobalTexture(IdOf("_BlendTexture"), kWeights);
  // Only this draw can reach the back buffer; the other two end in temporaries.
  draw(input, output, 2, renderToBackBuffer);
  commands.ReleaseTemporary(kEdges.ID());
  commands.ReleaseTemporary(kWeights.ID());
  commands.EndSample("SMAA");
}

}  // namespace Vesko
