/*
 * Carries out a pipeline's calls by passing state and draws on to the device. Setting up a camera
 * binds its target and then its view, which also culls and uploads the lights for that camera.
 * Lights, fog and ambient colour reach the shaders as global values, so a later `SetLights`
 * replaces what the camera's set-up has chosen.
 */
#include "engine/drawing/render_context.h"

#include "engine/core/guarded.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/drawing/sprite_batch.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/math/angles.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

constexpr size_t kMostLights = 8;

std::vector<VisibleLight> LightsFor(const Camera& camera) {
  std::optional<CullingParameters> parameters = CullingParameters::Of(camera);
  if (!parameters) return {};
  // Asks for one light even when the pixel light count is 0.
  parameters->mostVisibleLights = std::max(Rendering::PixelLightCount(), 1);
  return FindLights(*parameters);
}

}  // namespace

// The three arrays run in parallel, with one entry for each light. Lights beyond the limit are
// dropped from the end, so the caller's order decides which stay.
void RenderContext::SetLights(std::span<const VisibleLight> lights) const {
  std::vector<Vector4> positions, colors, directions;
  for (const VisibleLight& light : lights.first(std::min(lights.size(), kMostLights))) {
    const Vector3 position = light.toWorld.GetColumn(3).XYZ(), forward = light.toWorld.GetColumn(2).XYZ();
    const bool isDirectional = light.kind == LightKind::Directional;
    const Vector3 way = isDirectional ? -forward : position;
    // A w of 0 marks a direction towards the light, a w of 1 a place in the world.
    positions.push_back({way.x, way.y, way.z, isDirectional ? 0.f : 1.f});
    const Color& color = light.finalColor;
    colors.push_back({color.r, color.g, color.b, isDirectional || light.range <= 0 ? 0 : 1 / light.range});
    // Half the cone's angle as a cosine: 60 degrees give cos 30, about 0.87. The other kinds get
    // -2, which is below any cosine.
    const float edge = light.kind == LightKind::Spot ? std::cos(light.spotAngle * 0.5f * Angles::kToRadians) : -2.f;
    directions.push_back({forward.x, forward.y, forward.z, edge});
  }
  Gpu::SetGlobals("_LightPositions", positions);
  Gpu::SetGlobals("_LightColors", colors);
  Gpu::SetGlobals("_LightDirections", directions);
  Graphics::SetGlobalInt(Shader::PropertyId("_LightCount"), static_cast<int32_t>(positions.size()));
  Graphics::SetGlobalColor(Shader::PropertyId("_AmbientColor"), Rendering::AmbientColor());
  Graphics::SetGlobalColor(Shader::PropertyId("_FogColor"), Rendering::FogColor());
  // A fog from 10 to 60 gives 1 / 50 = 0.02. An end at or before the start gives 0 instead of a
  // division by zero or a negative factor.
  const float range = Rendering::FogEnd() - Rendering::FogStart();
  Graphics::SetGlobalVector(Shader::PropertyId("_FogRange"),
                            {Rendering::FogStart(), range > 0 ? 1 / range : 0, Rendering::Fog() ? 1.f : 0.f, 0});
}

void RenderContext::Submit() const { Gpu::Submit(); }

void RenderContext::SetUpCamera(const Ref<Camera>& camera) const {
  const Rect pixels = camera->PixelRect();
  Gpu::SetCamera(camera->target, pixels);
  Gpu::DrawInto(camera->target, pixels);
  if (camera->target && Gpu::BoundTarget().colour) Gpu::BoundTarget().colour->Written(true);
  SetUpView(camera);
}
void RenderContext::SetUpView(const Ref<Camera>& camera) const {
  Camera::SetCurrent(camera);
  Gpu::SetView(camera->ViewMatrix(), camera->ProjectionMatrix());
  SetLights(LightsFor(*camera));
}

void RenderContext::DrawShadows(const ShadowDrawing& drawing) const {
  static const std::vector<Text> kCaster{"ShadowCaster"};
  const auto& lights = drawing.results.Lights();
  if (drawing.light < 0 || static_cast<size_t>(drawing.light) >= lights.size()) return;
  const Ref<Light>& light = lights[static_cast<size_t>(drawing.light)].light;
  for (const CullingResults::Seen& caster : drawing.results.CastersIn(drawing.light, drawing.view)) {
    Renderer& renderer = *caster.renderer;
    // One shared bit is enough: 0b01 and 0b11 pass, 0b01 and 0b10 don't. A light that is gone
    // skips the test.
    if (drawing.testsRenderingLayers && light && (light->renderingLayers & renderer.renderingLayers) == 0) continue;
    renderer.GetReady();
    int32_t index = 0;
    for (const auto& material : renderer.DrawnMaterials()) {
      if (material && material->GetShader()) {
        for (int32_t pass : material->GetShader()->PassesWithTags(kCaster)) renderer.DrawPart(index, *material, pass);
      }
      // Counts empty materials too, so that the number still matches the part of the renderer.
      ++index;
    }
  }
  // Sprites only queue up in `DrawPart`; the flush draws them while the caller's target and view
  // still apply.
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
