/*
 * Decides which camera textures a request yields, how large a camera is drawn, and how it becomes
 * the current one for shaders. The answers depend on the pipeline's supports, the camera
 * descriptor and the upscaling mode, so these must be filled in first.
 */
#include "host/render/pipeline/rendering_data.h"

#include "host/render/foundation/shader_tables.h"
#include "host/render/pipeline/post/upscaling.h"
#include "host/render/pipeline/render_pipeline.h"

namespace Vesko {

CameraTextures::CameraTextures(GenerateCameraTexture mask) {
  auto has = [&](GenerateCameraTexture bit) { return (static_cast<int32_t>(mask) & static_cast<int32_t>(bit)) != 0; };
  color = has(GenerateCameraTexture::Color);
  normal = has(GenerateCameraTexture::Normals);
  // The order of these lines matters: depth reads normal, and velocity reads the finished depth.
  depth = has(GenerateCameraTexture::Depth) || normal;
  velocity = has(GenerateCameraTexture::Velocity) && depth && VeskoRenderPipeline::Supports().velocityTexture;
}

Rect CameraData::RenderViewport() const {
  // Both factors multiply: with FSR disabled, a render scale of 0.5 turns 1920 x 1080 into 960 x
  // 540.
  const float scale = renderScale * (fsr == AMDFSR::Disabled ? 1 : FSRUtils::GetScale(fsr));
  const Rect& pixels = cameraDescriptor.pixelRect;
  return {0, 0, pixels.width * scale, pixels.height * scale};
}
bool CameraData::IsDefaultViewport() const {
  const Rect viewport = RenderViewport();
  return cameraDescriptor.rect == Rect{0, 0, 1, 1} && viewport.width == cameraDescriptor.pixelRect.width &&
         viewport.height == cameraDescriptor.pixelRect.height;
}

void CameraData::SetCameraProperties(const Engine::RenderContext& context) const {
  const CameraBuffer& block = cameraConstantBuffer.Value();
  Engine::CommandBuffer commands;
  if (IsBaseCamera()) {
    context.SetUpCamera(camera->RenderCamera());
  } else {
    context.SetUpView(camera->RenderCamera());
    // Only overlays record these properties here, ahead of the shared block; nothing reaches the
    // context until Run.
    block.SetLegacyCameraProperties(commands);
  }
  block.SetCameraProperties(commands);
  context.Run(commands);
}

}  // namespace Vesko
