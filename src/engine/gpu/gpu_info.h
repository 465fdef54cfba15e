#pragma once

#include <array>

#include "engine/gpu/texture.h"

namespace Engine {

enum class GraphicsApi { OpenGLCore, OpenGLES3, Direct3D11, Direct3D12, Metal, Vulkan };
enum class ShaderLanguage { Desktop450, Es310, Es320 };

/// What the graphics device is, what it can do, and how far it goes. All who depend on one of these ask here.
///
///     if (GpuInfo::Get().hasGeometryStages) DrawGrass();
///
/// With NIMBRA_GPU=least in the environment, every device has the least that OpenGL ES 3.1 allows.
struct GpuInfo {
  static const GpuInfo& Get();  ///< The list is filled once, when the device starts.

  /// What the device can do with textures of one format.
  struct Format {
    bool canBeDrawnInto = true;
    bool canBeMixed = true;          ///< Shaders can get what lies between two pixels.
    bool takesRandomWrites = false;  ///< Compute shaders can write to any pixel.
    int32_t mostSamples = 1;         ///< How many samples each pixel can have.
  };
  const Format& Of(PixelFormat format) const { return formats[static_cast<size_t>(format)]; }
  bool IsEs() const { return language != ShaderLanguage::Desktop450; }  ///< It speaks OpenGL ES, as tablets do.

  GraphicsApi api = GraphicsApi::OpenGLCore;
  ShaderLanguage language = ShaderLanguage::Desktop450;
  int32_t shaderLevel = 50;     ///< The shader model times ten: 45 has compute shaders, 50 geometry stages, too.
  int32_t mostTargets = 8;      ///< Into how many textures one pass can draw.
  int32_t mostTextureSize = 0;  ///< How many pixels each side of a texture can have.
  bool hasGeometryStages = true;
  bool readsBuffersInFragments = true;  ///< Fragment stages can read storage buffers.
  bool hasReversedDepth = false;        ///< Depth goes from 1 at the near plane to 0 at the far one.
  bool startsAtTop = false;             ///< The first row of a texture is its highest.
  bool removesHiddenSurfaces = false;   ///< Sorting opaque things by their distance gains nothing.
  bool drawsInstances = true;
  bool hasConstantBuffers = true;
  bool copiesTextures = true;
  bool hasShadowMaps = true;
  bool filtersShadowsByPoint = false;
  PixelFormat defaultHdr = PixelFormat::RGBA16Float;
  std::array<Format, static_cast<size_t>(PixelFormat::Depth32Float) + 1> formats;
};

}  // namespace Engine
