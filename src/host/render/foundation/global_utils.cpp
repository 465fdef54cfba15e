/*
 * Turns the raw facts about the graphics device into the answers the renderer asks for, and keeps
 * one copy of them for the whole process. Beside that stand two helpers, one that picks batch
 * sizes for parallel jobs and one that keeps a material matched to its shader.
 */
#include "host/render/foundation/global_utils.h"

#include <algorithm>

#include "engine/application/hardware.h"

namespace Vesko {

using Engine::GraphicsApi;
using Engine::PixelFormat;

// Members are initialised in the order in which the struct declares them.
// SupportedBatchRenderGroup reads IsDirectX, so it must stay declared after it.
DeviceCapabilities::DeviceCapabilities(const Engine::GpuInfo& gpu, int32_t processorCount)
    : ShadowmapFilterMode(gpu.api == GraphicsApi::Metal && gpu.filtersShadowsByPoint ? Engine::FilterMode::Point
                                                                                     : Engine::FilterMode::Bilinear),
      ShadowmapFormat(gpu.hasShadowMaps),
      ReversedZBuffer(gpu.hasReversedDepth),
      UVStartAsTop(gpu.startsAtTop),
      IsDirectX(gpu.api == GraphicsApi::Direct3D11 || gpu.api == GraphicsApi::Direct3D12),
      GraphicsType(gpu.api),
      HasHiddenSurfaceRemovalOnGPU(gpu.removesHiddenSurfaces),
      SupportedCopyTexture(gpu.copiesTextures),
      SingleRWFormat(gpu.api == GraphicsApi::OpenGLES3 ? PixelFormat::R32Float : PixelFormat::R8),
      HDRFormat(gpu.Of(PixelFormat::RGBA16Float).canBeDrawnInto ? PixelFormat::RGBA16Float : gpu.defaultHdr),
      ProcessorCount(std::max(processorCount, 1)),
      MRT(std::max(gpu.mostTargets, 1)),
      SupporedInstancing(gpu.drawsInstances),
      GraphicsLevel(gpu.shaderLevel),
      SupportedConstantBuffer(gpu.hasConstantBuffers),
      MaxTexelSize(gpu.mostTextureSize),
      SupportedBatchRenderGroup(IsDirectX || gpu.api == GraphicsApi::Metal || gpu.api == GraphicsApi::Vulkan) {}

const DeviceCapabilities& GlobalUtils::Device() {
  static const DeviceCapabilities device(Engine::GpuInfo::Get(), Engine::Hardware::ProcessorCount());
  return device;
}

int32_t GlobalUtils::GetAutoInternalLoopCount(int32_t length) {
  static const int32_t processors = std::max(Engine::Hardware::ProcessorCount(), 1);
  // Shares the items out among the processors, rounding down but never below 1. With 8 processors,
  // 100 items give 92 / 8 + 1 = 12, and 5 items give 1.
  return std::max(0, length - processors) / processors + 1;
}

bool GlobalUtils::EnsureMaterial(std::shared_ptr<Engine::Material>& material,
                                 const std::shared_ptr<Engine::Shader>& shader, int32_t hideFlags) {
  // A destroyed material or one of another shader is dropped, and its settings go with it. One
  // that still fits is kept and only gets the hide flags again.
  if (material && (material->IsDestroyed() || material->GetShader() != shader)) material = nullptr;
  if (!material && shader) material = std::make_shared<Engine::Material>(shader);
  if (material) material->hideFlags = hideFlags;
  return material != nullptr;
}

}  // namespace Vesko
