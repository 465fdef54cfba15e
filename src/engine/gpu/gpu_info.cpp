#include "engine/gpu/gpu_info.h"

#include "engine/gpu/device.h"

namespace Engine {
namespace {

/// Whether geometry stages can read buffers, too.
bool MakesTriangles() {
  GLint buffers = 0;
  if (Gpu::HasGeometryStages()) glGetIntegerv(GL_MAX_GEOMETRY_SHADER_STORAGE_BLOCKS, &buffers);
  return buffers > 0;
}

}  // namespace

const GpuInfo& GpuInfo::Get() {
  static const GpuInfo info = [] {
    Gpu::Start();
    GpuInfo found;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &found.mostTextureSize);
    glGetIntegerv(GL_MAX_DRAW_BUFFERS, &found.mostTargets);
    if (Gpu::IsEs()) {
      found.api = GraphicsApi::OpenGLES3;
      found.shaderLevel = MakesTriangles() ? 50 : 45;
      found.blendsHalfFloats = Gpu::CanDrawInto(PixelFormat::RGBA16Float);
      found.defaultHdr = PixelFormat::RGBA8;
    }
    if (Gpu::IsTopLeft()) {
      found.api = GraphicsApi::Direct3D11;
      found.hasReversedDepth = found.startsAtTop = true;
    }
    return found;
  }();
  return info;
}

}  // namespace Engine
