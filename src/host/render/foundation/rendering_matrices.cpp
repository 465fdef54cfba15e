/*
 * Builds and reshapes view and projection matrices by arithmetic on their elements. An m32 of 0
 * marks an orthographic projection, where w doesn't depend on depth. Convert for the device last,
 * since the jitter and atlas functions expect GL's depth from -1 to 1.
 */
#include "host/render/foundation/rendering_matrices.h"

#include "engine/drawing/culling.h"

namespace Vesko::RenderingUtils {

using Engine::Matrix4x4;
using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector4;

Vector4 ComputeRebuildParams(int32_t width, int32_t height, float size, bool ortho) {
  const float t = ortho ? size : std::tan(size / 2);
  const float aspect = static_cast<float>(width) / static_cast<float>(height);
  // The first two scale a uv and the last two shift it: orthographic size 5 at 200 by 100 gives
  // 20, 10, -10, -5, so the uv 0.5, 0.5 lands on 0, 0.
  return {2 * aspect * t, 2 * t, -aspect * t, -t};
}

Matrix4x4 GetGPUProjectionMatrix(Matrix4x4 p, bool uvStartTop, bool reversedZ) {
  if (uvStartTop) p.m11 = -p.m11;
  if (!reversedZ) return p;
  if (p.m32 == 0) {
    const float half = 1 / p.m22, middle = p.m23 * half;
    // Near and far are recovered and then mapped to 1 and 0: near 1 and far 3 give m22 = 0.5 and
    // m23 = 1.5.
    const float near = middle + half, far = middle - half;
    const float scale = 1 / (near - far);
    p.m22 = -scale;
    p.m23 = -far * scale;
  } else {
    const float near = p.m23 / (p.m22 - 1), far = p.m23 / (p.m22 + 1);
    p.m22 = near / (far - near);
    p.m23 = far * near / (far - near);
  }
  return p;
}

Matrix4x4 JitteredProjectionMatrix(Matrix4x4 p, const Vector2& offset) {
  if (p.m32 != 0) {
    p.m02 += offset.x;
    p.m12 += offset.y;
    return p;
  }
  // The bounds are rebuilt around zero without m03 and m13, so the input has to be centred.
  const float halfWidth = 1 / p.m00, halfHeight = 1 / p.m11;
  return Matrix4x4::Orthographic(halfWidth * (offset.x - 1), halfWidth * (offset.x + 1), halfHeight * (offset.y - 1),
                                 halfHeight * (offset.y + 1), (1 + p.m23) / p.m22, (p.m23 - 1) / p.m22);
}

Matrix4x4 GetCubemapViewMatrix(int32_t face, const Vector3& position) {
  return face < 0 || face >= 6 ? Matrix4x4::Identity() : Engine::CubeSideView(face, position);
}

Matrix4x4 ConvertVPToAtlasVP(Matrix4x4 vp, const Vector2& offset, const Vector2& rcpAtlasCount) {
  const Vector4 last = vp.GetRow(3);
  // Terms multiplied by the w row stay right after the division by w: offset 2 with a
  // rcpAtlasCount of 0.25 spans 0.5 to 0.75.
  vp.SetRow(0, (last * offset.x + (vp.GetRow(0) + last) * 0.5f) * rcpAtlasCount.x);
  vp.SetRow(1, (last * offset.y + (vp.GetRow(1) + last) * 0.5f) * rcpAtlasCount.y);
  vp.SetRow(2, (vp.GetRow(2) + last) * 0.5f);
  return vp;
}

}  // namespace Vesko::RenderingUtils
