#pragma once

#include "engine/drawing/render_context.h"
#include "host/render/foundation/render_target.h"
#include "host/render/foundation/rendering_matrices.h"
#include "host/render/math/geometry.h"

namespace Vesko {

/// What a texture's pixels hold.
enum class ChannelFormat { None, R, RG, RGB, RGBA, A };

/// The tools that passes and effects share.
namespace RenderingUtils {

using Engine::CommandBuffer;
using Engine::TargetName;
using MaterialPtr = std::shared_ptr<Engine::Material>;

/// Opaque things without an order by distance.
inline constexpr int32_t NoDistanceSortOpaque = 51;

const MaterialPtr& BlitMaterial();  ///< One material of the blit shader, for everybody.

/// Covers the bound target with a pass of a material, which reads the source as "_SourceTexture".
void DrawFullScreen(CommandBuffer& commands, const TargetName& source, const MaterialPtr& material, int32_t pass,
                    bool renderToBackBuffer = false, bool reverse = false);
void DrawFullScreen(CommandBuffer& commands, const MaterialPtr& material, int32_t pass, bool renderToBackBuffer = false,
                    bool reverse = false);
/// Copies a texture to another one of the same size and format.
void Copy(CommandBuffer& commands, const TargetName& source, const TargetName& destination, bool depth);
/// Draws a texture into another one. The camera's own target can't be read.
void Blit(CommandBuffer& commands, const TargetName& source, const TargetName& destination, bool depth);
/// Draws a depth texture into one of half the size, with the farthest or the nearest depth of each four pixels.
void GenerateDepthMipmap(CommandBuffer& commands, const TargetName& source, const TargetName& destination, bool farest);
/// Draws with the error material what only has passes of older pipelines. Without that material it does nothing.
void RenderObjectsWithError(const Engine::RenderContext& context, const Engine::CullingResults& results,
                            const Engine::Ref<Engine::Camera>& camera, const Engine::RendererListSettings& filter,
                            int32_t sorting);
void RenderObjectsWithError(const Engine::RenderContext& context, const MaterialPtr& errorMaterial,
                            Engine::RendererListSettings filter);
/// What to tell shaders of single objects on the forward path.
int32_t GetPerObjectData(int32_t additionalLightsCount, bool perObjectLights);
/// A sphere around what each light reaches, in the space that `transform` leads to. The main light gets the radius 0, and
/// other directional lights -1.
std::vector<Vector4> GetLightSphere(std::span<const Engine::VisibleLight> lights, int32_t mainLightIndex,
                                    const Matrix4x4& transform);
ChannelFormat GetChannelFormat(Engine::PixelFormat format);
/// The nine first spherical harmonics in a direction, for a sphere with the radius `r`.
std::array<float, 9> GetSH9Term(const Vector3& direction, float r = 1);

}  // namespace RenderingUtils
}  // namespace Vesko
