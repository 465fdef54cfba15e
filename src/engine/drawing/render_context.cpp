#include "engine/drawing/render_context.h"

#include "engine/core/guarded.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/sprite_batch.h"
#include "engine/gpu/drawing.h"
#include "engine/scene/scene_object.h"

namespace Engine {

void RenderContext::Submit() const { Gpu::Submit(); }

void RenderContext::SetUpCamera(const Ref<Camera>& camera) const {
  Camera::SetCurrent(camera);
  const Rect pixels = camera->PixelRect();
  Gpu::SetCamera(camera->target, pixels);
  Gpu::DrawInto(camera->target, pixels);
  Gpu::SetView(camera->ViewMatrix(), Camera::DeviceProjection(camera->ProjectionMatrix(), camera->target != nullptr));
}

void RenderContext::DrawShadows(const ShadowDrawing& drawing) const {
  static const std::vector<Text> kCaster{"ShadowCaster"};
  const auto& lights = drawing.results.Lights();
  if (drawing.light < 0 || static_cast<size_t>(drawing.light) >= lights.size()) return;
  const Ref<Light>& light = lights[static_cast<size_t>(drawing.light)].light;
  for (const CullingResults::Seen& caster : drawing.results.CastersIn(drawing.light, drawing.view)) {
    Renderer& renderer = *caster.renderer;
    if (drawing.testsRenderingLayers && light && (light->renderingLayers & renderer.renderingLayers) == 0) continue;
    renderer.GetReady();
    int32_t index = 0;
    for (const auto& material : renderer.DrawnMaterials()) {
      if (material && material->GetShader()) {
        for (int32_t pass : material->GetShader()->PassesWithTags(kCaster)) renderer.DrawPart(index, *material, pass);
      }
      ++index;
    }
  }
  SpriteBatch::Flush();
}

void RenderContext::DrawSkybox(const Ref<Camera>& camera) const {
  if (!camera || camera->clear != CameraClear::Skybox) return;
  const Ref<Skybox> sky = camera->Owner()->GetComponent<Skybox>();
  Gpu::DrawBehind(sky && sky->Enabled() && sky->material ? sky->material : Rendering::Sky());
}

void RenderContext::DrawPlane(const Ref<Camera>& camera, CameraPlane plane) const {
  Guarded([&] { Camera::PlaneDrawn()(camera, plane); });
}

void RenderContext::InvokeRenderCallbacks() const {
  Guarded([] { Rendering::ObjectsDrawn()(); });
}

}  // namespace Engine
