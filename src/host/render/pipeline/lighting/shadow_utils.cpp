#include "host/render/pipeline/lighting/shadow_utils.h"

#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/math/math_utils.h"

namespace Vesko {

constexpr float kRadians = 0.017453292f;

void ShadowCasterBuffer::SetShadowCasterProperties(Engine::CommandBuffer& commands) const {
  commands.SetGlobalVector(Shaders::ShadowsConstants::LightDirection, lightDirection);
  commands.SetGlobalVector(Shaders::ShadowsConstants::ShadowBias, shadowBias);
}

Engine::Vector2Int ShadowUtils::CascadeCountToAtlasSize(int32_t cascadeCount, int32_t resolution) {
  switch (cascadeCount) {
    case 1: return {1, 1};
    case 2: return {2, 1};
    case 3: return 3 * resolution < GlobalUtils::Device().MaxTexelSize ? Vector2Int{3, 1} : Vector2Int{2, 2};
    default: return {2, 2};
  }
}
Engine::Vector2Int ShadowUtils::ComputeAdditionalShadowmapAtlas(int32_t count) {
  const auto columns = std::max(static_cast<int32_t>(std::ceil(std::sqrt(static_cast<float>(count)))), 1);
  return {columns, std::max((count + columns - 1) / columns, 1)};
}
Engine::Vector2 ShadowUtils::ComputeAtlasOffset(int32_t tileIndex, const Vector2Int& atlasCount) {
  return {static_cast<float>(tileIndex % atlasCount.x), static_cast<float>(tileIndex / atlasCount.x)};
}

void ShadowUtils::ComputeShadowMatrices(int32_t tileIndex, const Vector2Int& atlasCount, const Matrix4x4& view,
                                        const Matrix4x4& glProjection, Matrix4x4& worldToAtlas, Matrix4x4& projection) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  Matrix4x4 read = glProjection;
  if (device.ReversedZBuffer) read.SetRow(2, read.GetRow(2) * -1);
  worldToAtlas = RenderingUtils::ConvertVPToAtlasVP(
      read * view, ComputeAtlasOffset(tileIndex, atlasCount),
      {1 / static_cast<float>(atlasCount.x), 1 / static_cast<float>(atlasCount.y)});
  projection = RenderingUtils::GetGPUProjectionMatrix(glProjection, device.UVStartAsTop, device.ReversedZBuffer);
}

Engine::Vector2 ShadowUtils::ComputeShadowBias(const Vector2& bias, const Engine::VisibleLight& light,
                                               const Matrix4x4& glProjection, int32_t resolution, bool soft) {
  const auto texels = static_cast<float>(resolution);
  const float softer = soft ? 2.5f : 1;
  switch (light.kind) {
    case Engine::LightKind::Directional: {
      const float texel = 2 / glProjection.m00 / texels;
      return bias * (-texel * softer);
    }
    case Engine::LightKind::Spot: {
      const float texel = std::tan(light.spotAngle * 0.5f * kRadians) * light.range / texels;
      return {-bias.x * texel * softer, 0};
    }
    case Engine::LightKind::Point: {
      const float angle = 512 / texels * kRadians + MathUtils::kPi / 2;  // as wide as the sides of its cube
      const float texel = std::tan(angle * 0.5f) * light.range * 0.5f / texels;
      return bias * (-texel * softer);
    }
    default: return {};
  }
}

}  // namespace Vesko
