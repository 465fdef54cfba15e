#pragma once

#include "engine/gpu/texture.h"

namespace Engine {

enum class GraphicsApi { OpenGLCore, OpenGLES3, Direct3D11, Direct3D12, Metal, Vulkan };

/// What the graphics device is, and what it can do.
struct GpuInfo {
  static const GpuInfo& Get();  ///< Worked out at the first call.

  GraphicsApi api = GraphicsApi::OpenGLCore;
  int32_t shaderLevel = 50;  ///< The shader model times ten: 45 has compute shaders, 50 geometry stages, too.
  int32_t mostTargets = 8;   ///< Into how many textures one pass can draw.
  int32_t mostTextureSize = 0;
  bool hasReversedDepth = false;       ///< Depth goes from 1 at the near plane to 0 at the far one.
  bool startsAtTop = false;            ///< The first row of a texture is its highest.
  bool removesHiddenSurfaces = false;  ///< Sorting opaque things by their distance gains nothing.
  bool drawsInstances = true;
  bool hasConstantBuffers = true;
  bool copiesTextures = true;
  bool hasShadowMaps = true;
  bool filtersShadowsByPoint = false;
  bool blendsHalfFloats = true;
  PixelFormat defaultHdr = PixelFormat::RGBA16Float;
};

}  // namespace Engine
