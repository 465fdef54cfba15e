#include "engine/gpu/gpu_info.h"

#include "engine/gpu/device.h"

namespace Engine {

const GpuInfo& GpuInfo::Get() {
  static const GpuInfo info = [] {
    Gpu::Start();
    GpuInfo found;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &found.mostTextureSize);
    glGetIntegerv(GL_MAX_DRAW_BUFFERS, &found.mostTargets);
    if (Gpu::IsTopLeft()) {
      found.api = GraphicsApi::Direct3D11;
      found.hasReversedDepth = found.startsAtTop = true;
    }
    return found;
  }();
  return info;
}

}  // namespace Engine
