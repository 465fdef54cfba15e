/*
 * Computes where shadow maps lie in their shared atlas, which matrices draw and read them, and how
 * far casters are shifted against false self-shadowing. Tiles are numbered row by row, and
 * ComputeAtlasOffset gives their place in whole tiles, which both the matrices and the viewports
 * build on. The matrix functions all end in the overload that takes an offset and a size.
 * ComputeShadowBias picks the formula for the kind of light and overwrites the bias it is given,
 * so it must run once on each fresh copy.
 */
#include "host/render/pipeline/lighting/shadow_utils.h"

#include "engine/math/angles.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/math/math_utils.h"

namespace Vesko {

namespace {
using Engine::Angles::kToRadians;

float SoftnessOf(bool soft) { return soft ? 2.5f : 1; }  // soft shadows read places around as well
}  // namespace

void ShadowCasterBuffer::SetShadowCasterProperties(Engine::CommandBuffer& commands) const {
  commands.SetGlobalVector(Shaders::ShadowsConstants::LightDirection, lightDirection);
  commands.SetGlobalVector(Shaders::ShadowsConstants::ShadowBias, shadowBias);
}

Engine::Vector2Int ShadowUtils::CascadeCountToAtlasSize(int32_t cascadeCount, int32_t resolution) {
  switch (cascadeCount) {
    case 1: return {1, 1};
    case 2: return {2, 1};
    // Three cascades stand in a row only while that stays below the largest texture. With a limit
    // of 4096, a resolution of 1024 gives 3072 and one row, while 2048 would need 6144 and falls
    // back to two by two, with one tile left empty.
    case 3: return 3 * resolution < GlobalUtils::Device().MaxTexelSize ? Vector2Int{3, 1} : Vector2Int{2, 2};
    default: return {2, 2};
  }
}
Engine::Vector2Int ShadowUtils::ComputeAdditionalShadowmapAtlas(int32_t count) {
  // The atlas is kept nearly square: 5 tiles give ceil(2.24) = 3 columns and (5 + 2) / 3 = 2 rows.
  // The lower limits turn a count of 0 into one tile, which also keeps the division valid.
  const auto columns = std::max(static_cast<int32_t>(std::ceil(std::sqrt(static_cast<float>(count)))), 1);
  return {columns, std::max((count + columns - 1) / columns, 1)};
}
Engine::Vector2 ShadowUtils::ComputeAtlasOffset(int32_t tileIndex, const Vector2Int& atlasCount) {
  // In an atlas of 3 by 2, tile 4 lies at column 1 of row 1.
  return {static_cast<float>(tileIndex % atlasCount.x), static_cast<float>(tileIndex / atlasCount.x)};
}

void ShadowUtils::ComputeDirectionShadowMatrices(int32_t tileIndex, const Vector2Int& atlasCount, const Matrix4x4& view,
                                                 const Matrix4x4& glProjection, Matrix4x4& worldToAtlas,
                                                 Matrix4x4& projection) {
  const Vector2 size{1 / static_cast<float>(atlasCount.x), 1 / static_cast<float>(atlasCount.y)};
  ComputeDirectionShadowMatrices(
      ComputeAtlasOffset(tileIndex, atlasCount), size, view, glProjection, worldToAtlas, projection);
}
void ShadowUtils::ComputeDirectionShadowMatrices(const Vector2& offset, const Vector2& rcpAtlasCount,
                                                 const Matrix4x4& view, const Matrix4x4& glProjection,
                                                 Matrix4x4& worldToAtlas, Matrix4x4& projection) {
  const DeviceCapabilities& device = GlobalUtils::Device();
  Matrix4x4 read = glProjection;
  // With a reversed depth buffer, the matrix for reading has to turn its depth around as well, or
  // comparisons with the stored depth would run the wrong way. This is done on a copy, because the
  // projection for drawing starts from the unchanged matrix and gets its own conversion.
  if (device.ReversedZBuffer) read.SetRow(2, read.GetRow(2) * -1);
  worldToAtlas = RenderingUtils::ConvertVPToAtlasVP(read * view, offset, rcpAtlasCount);
  projection = RenderingUtils::GetGPUProjectionMatrix(glProjection, device.UVStartAsTop, device.ReversedZBuffer);
}
void ShadowUtils::ComputeDirectionShadowMatrices2(const Vector2& offset, const Vector2Int& factors,
                                                  const Matrix4x4& view, const Matrix4x4& glProjection,
                                                  Matrix4x4& worldToAtlas, Matrix4x4& projection) {
  // The factors take the place of the reciprocal counts: a 2 here stretches the tile to twice the
  // atlas, where a count of 2 would give 0.5.
  const Vector2 size{static_cast<float>(factors.x), static_cast<float>(factors.y)};
  ComputeDirectionShadowMatrices(offset, size, view, glProjection, worldToAtlas, projection);
}
void ShadowUtils::ComputeOtherShadowMatrices(int32_t tileIndex, const Vector2Int& atlasCount, const Matrix4x4& view,
                                             const Matrix4x4& glProjection, Matrix4x4& worldToAtlas,
                                             Matrix4x4& projection) {
  ComputeDirectionShadowMatrices(tileIndex, atlasCount, view, glProjection, worldToAtlas, projection);
}

void ShadowUtils::ComputeShadowBias(Vector2& bias, const Engine::VisibleLight& light, const Matrix4x4& glProjection,
                                    int32_t resolution, bool soft) {
  switch (light.kind) {
    case Engine::LightKind::Directional: return ComputeDirectionalBias(bias, glProjection, resolution, soft);
    case Engine::LightKind::Spot: return ComputeSpotBias(bias, light.spotAngle, light.range, resolution, soft);
    case Engine::LightKind::Point: return ComputePointBias(bias, light.range, resolution, soft);
    case Engine::LightKind::Area: bias = {};
  }
}
void ShadowUtils::ComputeDirectionalBias(Vector2& bias, const Matrix4x4& glProjection, int32_t resolution, bool soft) {
  // In an orthographic projection m00 is 2 / width, so 2 / m00 is the width of the box. With m00 =
  // 0.1 it is 20 units, and at 1024 texels each covers about 0.0195. A bias of 1 becomes -0.0195,
  // or -0.049 with soft shadows; the minus sign moves surfaces away from the light.
  const float texel = 2 / glProjection.m00 / static_cast<float>(resolution);
  bias = bias * (-texel * SoftnessOf(soft));
}
void ShadowUtils::ComputeSpotBias(Vector2& bias, float spotAngle, float range, int32_t resolution, bool soft) {
  // This is the width of a texel halfway along the range, as a perspective map has no single texel
  // size. At 90 degrees, a range of 10 and 1024 texels it is about 0.0098. Spotlights get no shift
  // along the normals.
  const float texel = std::tan(spotAngle * 0.5f * kToRadians) * range / static_cast<float>(resolution);
  bias = {-bias.x * texel * SoftnessOf(soft), 0};
}
void ShadowUtils::ComputePointBias(Vector2& bias, float range, int32_t resolution, bool soft) {
  const auto texels = static_cast<float>(resolution);
  // A face spans 90 degrees plus 512 / resolution: 91 at 512 texels, 90.5 at 1024.
  // RenderOtherShadowmap passes the same quotient to PointShadow, so the two have to change
  // together.
  const float angle = 512 / texels * kToRadians + MathUtils::kPi / 2;  // as wide as the sides of its cube
  const float texel = std::tan(angle * 0.5f) * range * 0.5f / texels;
  bias = bias * (-texel * SoftnessOf(soft));
}

}  // namespace Vesko
