/*
 * Gives passes their shared drawing tools, along with small calculations for lights, formats and
 * spherical harmonics. Copies and blits end in one full-screen draw, which picks a projection for
 * the target and takes its textures from global shader properties. A caller therefore binds the
 * target first and the source next, and draws last. The blit and error materials come from the
 * asset of the current pipeline.
 */
#include "host/render/pipeline/rendering_utils.h"

#include "engine/core/console.h"
#include "engine/jobs/jobs.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko::RenderingUtils {
namespace {

using Engine::LoadAction;
using Engine::PerObjectData;
using Shaders::BlitShaderConstants;
using Shaders::FullScreenShaderProperties;

bool IsReadable(const TargetName& source) {
  // Callers check this before they bind a target, so a refused source leaves the commands
  // untouched and only logs an error.
  if (source.kind != TargetName::Kind::Camera) return true;
  Engine::Console::Error("不能读取BackBuffer!");
  return false;
}

}  // namespace

const MaterialPtr& BlitMaterial() {
  // The pointer lives on the heap and is never freed, so no destructor runs for it at program
  // exit. A material that was destroyed meanwhile is replaced on the next call.
  static auto& material = *new MaterialPtr();
  const auto& asset = VeskoRenderPipeline::Asset();
  if (!material || material->IsDestroyed()) {
    material = std::make_shared<Engine::Material>(asset && asset->Shaders ? asset->Shaders->BlitShader() : nullptr);
  }
  return material;
}

void DrawFullScreen(CommandBuffer& commands, const TargetName& source, const MaterialPtr& material, int32_t pass,
                    bool renderToBackBuffer, bool reverse) {
  // The binding is global, so the source stays bound after this draw until something else sets the
  // property.
  commands.SetGlobalTexture(Shaders::TextureProperties::SourceTexture, source);
  DrawFullScreen(commands, material, pass, renderToBackBuffer, reverse);
}
void DrawFullScreen(CommandBuffer& commands, const MaterialPtr& material, int32_t pass, bool renderToBackBuffer,
                    bool reverse) {
  const bool isTurned = GlobalUtils::Device().GraphicsType == Engine::GraphicsApi::Vulkan;
  // Three cases: a texture target takes the RT matrix on every device, the back buffer takes the
  // rotated one on Vulkan, and the plain one elsewhere. The matrix is global, so it is set again
  // for each draw rather than left over from the last one.
  commands.SetGlobalMatrix(
      FullScreenShaderProperties::FSProjectionMatrix,
      !renderToBackBuffer ? FullScreenShaderProperties::FSMatrixRT()
      : isTurned          ? FullScreenShaderProperties::FSMatrixRotate()
                          : FullScreenShaderProperties::FSMatrix());
  commands.DrawMesh(reverse ? FullScreenShaderProperties::InvFullScreen() : FullScreenShaderProperties::FullScreen(),
                    Matrix4x4::Identity(), material, 0, pass);
}

void Copy(CommandBuffer& commands, const TargetName& source, const TargetName& destination, bool depth) {
  // The depth flag matters only for the drawn fallback, which also refuses the camera's own target
  // as a source.
  if (GlobalUtils::Device().SupportedCopyTexture) commands.CopyTexture(source, destination);
  else Blit(commands, source, destination, depth);
}

void Blit(CommandBuffer& commands, const TargetName& source, const TargetName& destination, bool depth) {
  if (!IsReadable(source)) return;
  // The old content needn't be loaded, because the full-screen draw covers the target.
  commands.SetTarget(destination, LoadAction::DontCare);
  if (depth) commands.SetGlobalTexture(BlitShaderConstants::BlitDepthSource, source);
  DrawFullScreen(commands, source, BlitMaterial(),
                 depth ? BlitShaderConstants::Passes::BlitDepth : BlitShaderConstants::Passes::BlitColor,
                 destination.kind == TargetName::Kind::Camera);
}

void GenerateDepthMipmap(CommandBuffer& commands, const TargetName& source, const TargetName& destination,
                         bool farest) {
  if (!IsReadable(source)) return;
  commands.SetTarget(destination, LoadAction::DontCare);
  commands.SetGlobalTexture(BlitShaderConstants::BlitDepthSource, source);
  // Keywords outlast the draw, so it is set to on or off in each call; otherwise the choice of an
  // earlier call would carry over.
  commands.SetKeyword(BlitShaderConstants::Keywords::DepthMipmapFarest, farest);
  DrawFullScreen(commands, BlitMaterial(), BlitShaderConstants::Passes::DepthMipmap);
}

void RenderObjectsWithError(const Engine::RenderContext& context, const Engine::CullingResults& results,
                            const Engine::Ref<Engine::Camera>& camera, const Engine::RendererListSettings& filter,
                            int32_t sorting) {
  // Works on a copy, so the caller can use the same filter again for other draws.
  Engine::RendererListSettings wanted = filter;
  wanted.results = results;
  wanted.camera = camera;
  wanted.sorting = sorting;
  const auto& asset = VeskoRenderPipeline::Asset();
  RenderObjectsWithError(context, asset ? asset->ErrorMat() : nullptr, std::move(wanted));
}
void RenderObjectsWithError(const Engine::RenderContext& context, const MaterialPtr& errorMaterial,
                            Engine::RendererListSettings filter) {
  if (!errorMaterial) return;
  // Tags, per-object data and override material of the caller are replaced here, while results,
  // camera and sorting stay as given.
  filter.tags = {"Always", "ForwardBase", "PrepassBase", "Vertex", "VertexLMRGBM", "VertexLM"};
  filter.perObjectData = 0;
  filter.overrideMaterial = errorMaterial;
  context.Draw(std::move(filter));
}

int32_t GetPerObjectData(int32_t additionalLightsCount, bool perObjectLights) {
  constexpr int32_t kAlways =
      PerObjectData::kLightProbe | PerObjectData::kReflectionProbes | PerObjectData::kLightmaps |
      PerObjectData::kLightData | PerObjectData::kOcclusionProbe | PerObjectData::kShadowMask;
  // Stops the build if the engine's flag values change. Light indices are added only with both
  // conditions: per-object lights with a count of 0 still give 1307.
  static_assert(kAlways == 1307);
  return perObjectLights && additionalLightsCount > 0 ? kAlways | PerObjectData::kLightIndices : kAlways;
}

std::vector<Vector4> GetLightSphere(std::span<const Engine::VisibleLight> lights, int32_t mainLightIndex,
                                    const Matrix4x4& transform) {
  // Sized in advance, so that each job writes its own element and the jobs need no lock.
  std::vector<Vector4> spheres(lights.size());
  const auto count = static_cast<int32_t>(lights.size());
  auto compute = [&](int32_t i) {
    const Engine::VisibleLight& light = lights[static_cast<size_t>(i)];
    Vector4 sphere;
    // Light kinds other than the three handled here keep the default sphere.
    if (light.kind == Engine::LightKind::Directional) sphere.w = i == mainLightIndex ? 0 : -1;
    else if (light.kind == Engine::LightKind::Spot) sphere = Spot::Create(light).GetSphere();
    else if (light.kind == Engine::LightKind::Point) {
      // The fourth column holds the light's position; its w is then overwritten with the range.
      sphere = light.toWorld.GetColumn(3);
      sphere.w = light.range;
    }
    // Only the centre is transformed. The radius is passed on as it is, so it fits only a
    // transform without scale.
    const Vector3 center = transform.TransformPoint(sphere.XYZ());
    spheres[static_cast<size_t>(i)] = {center.x, center.y, center.z, sphere.w};
  };
  // A single light is computed directly, without a job, and none gives an empty list. Complete
  // must come before the return, since the jobs write through references to locals of this
  // function.
  if (count == 1) compute(0);
  else if (count > 1) {
    Engine::Jobs::ScheduleEach(count, GlobalUtils::GetAutoInternalLoopCount(count), compute).Complete();
  }
  return spheres;
}

ChannelFormat GetChannelFormat(Engine::PixelFormat format) {
  using Engine::PixelFormat;
  switch (format) {
    case PixelFormat::R8:
    case PixelFormat::R32Float: return ChannelFormat::R;
    case PixelFormat::RG8:
    case PixelFormat::RG16Float: return ChannelFormat::RG;
    case PixelFormat::RGB8: return ChannelFormat::RGB;
    case PixelFormat::Depth16:
    case PixelFormat::Depth32Float: return ChannelFormat::None;
    // Formats not listed above count as four channels, so a new one with fewer needs its own case.
    default: return ChannelFormat::RGBA;
  }
}

std::array<float, 9> GetSH9Term(const Vector3& direction, float r) {
  const auto [x, y, z] = direction;
  const float q = 1 / r, squared = q * q;
  // The order is the constant term, then y, z, x, then xy, yz, 3z²-1, xz, x²-y². With r = 1 the
  // direction (0, 0, 1) gives about 0.282 at index 0, 0.489 at 2, 0.631 at 6, and 0 elsewhere.
  return {0.28209478f,
          0.48860252f * y * q,
          0.48860252f * z * q,
          0.48860252f * x * q,
          1.0925485f * x * y * squared,
          1.0925485f * y * z * squared,
          0.31539157f * (3 * z * z - 1) * squared,
          1.0925485f * x * z * squared,
          0.54627424f * (x * x - y * y) * squared};
}

}  // namespace Vesko::RenderingUtils
