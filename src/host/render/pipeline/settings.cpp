/*
 * Turns stored settings into values that the device and the chosen modes allow, and prepares the
 * shaders and the pipeline of an asset. Limits are applied on reading, so the getters leave the
 * stored settings as they are.
 */
#include "host/render/pipeline/settings.h"

#include "host/render/foundation/global_utils.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

LightCulling LightingConfig::CullingMode() const {
  return VeskoRenderPipeline::Supports().lightCuller ? _cullingMode : LightCulling::Classic;
}
int32_t LightingConfig::MaxVisibleLightsCount() const {
  // A stored 20 reads as 8 in Classic mode and as 20 again in another, because the setter applies
  // only the device's limit.
  const int32_t most = _cullingMode == LightCulling::Classic ? 8 : VeskoRenderPipeline::MaxVisibleLightsCount();
  return std::clamp(_maxVisibleLightsCount, 1, most);
}
void LightingConfig::SetMaxVisibleLightsCount(int32_t count) {
  _maxVisibleLightsCount = std::clamp(count, 1, VeskoRenderPipeline::MaxVisibleLightsCount());
}
Engine::Vector3 LightingConfig::CascadeSplits() const {
  switch (CascadeCount()) {
    // Unused splits are 0; a single cascade gives (1, 0, 0).
    case 4: return _cascadeSplit3;
    case 3: return {_cascadeSplit2.x, _cascadeSplit2.y, 0};
    case 2: return {_cascadeSplit1, 0, 0};
    default: return {1, 0, 0};
  }
}
TextureResolution LightingConfig::OtherShadowmapResolution() const {
  // Comparing works only while the enum's values grow with the resolution.
  return std::min(_otherShadowmapResolution, TextureResolution::_1024);
}

void ShaderAssets::EnsureShader(std::shared_ptr<Engine::Shader>& shader, std::string_view name) {
  // Looks up only missing shaders, so repeated loading keeps those already set.
  if (!shader) shader = Engine::Shader::Find(name);
}
void ShaderAssets::Reload() {
  EnsureShader(_blitShader, BlitShaderPath);
  EnsureShader(_copyDepthShader, CopyDepthShaderPath);
  EnsureShader(_errorShader, ErrorPath);
}

VeskoRenderPipelineAsset::~VeskoRenderPipelineAsset() = default;

void VeskoRenderPipelineAsset::LoadAssets() {
  if (!Shaders) Shaders = std::make_shared<ShaderAssets>();
  Shaders->Reload();
}

const std::shared_ptr<Engine::Material>& VeskoRenderPipelineAsset::ErrorMat() {
  // Made on first use; without an error shader the result stays empty, and drawing with it is
  // skipped.
  if (!_errorMat && Shaders && Shaders->ErrorShader()) {
    GlobalUtils::EnsureMaterial(_errorMat, Shaders->ErrorShader());
  }
  return _errorMat;
}

std::shared_ptr<Engine::Shader> VeskoRenderPipelineAsset::DefaultShader() {
  return Engine::Shader::Find("Vesko/Unlit/Unlit");
}
std::shared_ptr<Engine::RenderPipeline> VeskoRenderPipelineAsset::CreatePipeline() {
  LoadAssets();
  // A shared_ptr must already own the asset, or shared_from_this fails.
  return std::make_shared<VeskoRenderPipeline>(std::static_pointer_cast<VeskoRenderPipelineAsset>(shared_from_this()));
}

}  // namespace Vesko
