#pragma once

#include "engine/drawing/culling.h"
#include "engine/gpu/command_buffer.h"
#include "host/render/math/geometry.h"

namespace Vesko {

/// What shaders know while they draw a shadow map.
struct ShadowCasterBuffer {
  void SetShadowCasterProperties(Engine::CommandBuffer& commands) const;

  Vector4 lightDirection;  ///< The way towards the sun, with w = 0, or a lamp's place, with w = 1.
  Vector4 shadowBias;      ///< How far surfaces are moved away from the light: in depth, and along their normals.
};

/// The geometry of shadow maps, several of which share a texture as its tiles.
struct ShadowUtils {
  using Vector2 = Engine::Vector2;
  using Vector2Int = Engine::Vector2Int;

  static Vector2Int CascadeCountToAtlasSize(int32_t cascadeCount, int32_t resolution);
  static Vector2Int ComputeAdditionalShadowmapAtlas(int32_t count);
  static Vector2 ComputeAtlasOffset(int32_t tileIndex, const Vector2Int& atlasCount);
  // These give the matrix that leads from the world into the tile, for those who read it, and the projection in the
  // device's own form, for drawing it.
  static void ComputeDirectionShadowMatrices(int32_t tileIndex, const Vector2Int& atlasCount, const Matrix4x4& view,
                                             const Matrix4x4& glProjection, Matrix4x4& worldToAtlas,
                                             Matrix4x4& projection);
  static void ComputeDirectionShadowMatrices(const Vector2& offset, const Vector2& rcpAtlasCount, const Matrix4x4& view,
                                             const Matrix4x4& glProjection, Matrix4x4& worldToAtlas,
                                             Matrix4x4& projection);
  /// For tiles that are larger than the atlas by whole factors.
  static void ComputeDirectionShadowMatrices2(const Vector2& offset, const Vector2Int& factors, const Matrix4x4& view,
                                              const Matrix4x4& glProjection, Matrix4x4& worldToAtlas,
                                              Matrix4x4& projection);
  static void ComputeOtherShadowMatrices(int32_t tileIndex, const Vector2Int& atlasCount, const Matrix4x4& view,
                                         const Matrix4x4& glProjection, Matrix4x4& worldToAtlas, Matrix4x4& projection);

  // These convert a light's two biases, which count in texels, into units of the world.
  static void ComputeShadowBias(Vector2& bias, const Engine::VisibleLight& light, const Matrix4x4& glProjection,
                                int32_t resolution, bool soft);
  static void ComputeDirectionalBias(Vector2& bias, const Matrix4x4& glProjection, int32_t resolution, bool soft);
  static void ComputeSpotBias(Vector2& bias, float spotAngle, float range, int32_t resolution, bool soft);
  static void ComputePointBias(Vector2& bias, float range, int32_t resolution, bool soft);
};

}  // namespace Vesko
