#pragma once

#include "engine/math/matrix.h"

namespace Vesko::RenderingUtils {

/// What leads from a pixel and its depth back to a place before the camera. `size` is the vertical angle of view in
/// radians, or half the height of an orthographic view.
Engine::Vector4 ComputeRebuildParams(int32_t width, int32_t height, float size, bool ortho);
/// Converts a projection, as GL has it, into the device's own.
Engine::Matrix4x4 GetGPUProjectionMatrix(Engine::Matrix4x4 glProjection, bool uvStartTop, bool reversedZ);
/// Moves the picture by a part of a pixel, against `offset`.
Engine::Matrix4x4 JitteredProjectionMatrix(Engine::Matrix4x4 glProjection, const Engine::Vector2& offset);
/// How a point sees one face of the cube around it: +x, -x, +y, -y, +z, -z. Other numbers give the identity.
Engine::Matrix4x4 GetCubemapViewMatrix(int32_t face, const Engine::Vector3& position);
/// Leads from the world to one tile of a texture with many tiles, instead of to a picture of its own.
Engine::Matrix4x4 ConvertVPToAtlasVP(Engine::Matrix4x4 viewProjection, const Engine::Vector2& offset,
                                     const Engine::Vector2& rcpAtlasCount);

}  // namespace Vesko::RenderingUtils
