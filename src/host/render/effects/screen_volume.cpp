/*
 * Finds an effect's shader in the pipeline's asset and draws passes of its material over a target.
 */
#include "host/render/effects/screen_volume.h"

#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

bool ScreenVolume::EnsureMaterial(ShaderEntry shader) {
  const auto& asset = VeskoRenderPipeline::Asset();
  // Without an asset the shader counts as missing, and the effect doesn't run.
  return GlobalUtils::EnsureMaterial(_material, asset ? asset->Find(shader) : nullptr);
}

void ScreenVolume::Draw(Engine::CommandBuffer& commands, const RenderTarget& input, const RenderTarget& output,
                        int32_t pass, bool renderToBackBuffer) const {
  // Nothing old is loaded, because the pass covers all of `output`.
  commands.SetTarget(output, Engine::LoadAction::DontCare);
  RenderingUtils::DrawFullScreen(commands, input, _material, pass, renderToBackBuffer);
}

}  // namespace Vesko
