#include "engine/drawing/built_in_pipeline.h"

#include <limits>

#include "engine/core/guarded.h"
#include "engine/drawing/light.h"
#include "engine/drawing/render_context.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

constexpr size_t kMostLights = 8;

struct Settings {
  bool fog = false;
  Color fogColor = {0.5f, 0.5f, 0.5f, 1};
  float fogStart = 0, fogEnd = 300;
  Color ambient = {0.21f, 0.23f, 0.26f, 1};
  int32_t quality = 2;
  int32_t pixelLights = 4;
  float fogDensity = 0.01f;
  Color shadowColor = {0.42f, 0.478f, 0.627f, 1};
  Ref<Light> sun;
  std::shared_ptr<Material> sky;
  std::vector<std::shared_ptr<Texture>> lightmaps;
  Event<> objectsDrawn;
} settings;

/// The nearest lights that the camera's layers take, as the shaders know them.
void SetLights(const Camera& camera) {
  std::vector<Vector4> positions, colors, directions;
  for (const Ref<Light>& light : Light::All()) {
    if (positions.size() == std::min(kMostLights, static_cast<size_t>(std::max(settings.pixelLights, 1)))) break;
    if ((light->layers & camera.layers) == 0) continue;
    const Ref<Transform> place = light->GetTransform();
    const Vector3 position = place->Position(), forward = place->Forward();
    const bool isDirectional = light->kind == LightKind::Directional;
    const Vector3 way = isDirectional ? -forward : position;
    positions.push_back({way.x, way.y, way.z, isDirectional ? 0.f : 1.f});
    const Color color = light->color * light->intensity;
    colors.push_back({color.r, color.g, color.b, isDirectional || light->range <= 0 ? 0 : 1 / light->range});
    const float edge = light->kind == LightKind::Spot ? std::cos(light->spotAngle * 0.5f * 0.017453292f) : -2.f;
    directions.push_back({forward.x, forward.y, forward.z, edge});
  }
  Gpu::SetGlobals("_LightPositions", positions);
  Gpu::SetGlobals("_LightColors", colors);
  Gpu::SetGlobals("_LightDirections", directions);
  Graphics::SetGlobalInt(Shader::PropertyId("_LightCount"), static_cast<int32_t>(positions.size()));
  Graphics::SetGlobalColor(Shader::PropertyId("_AmbientColor"), settings.ambient);
  Graphics::SetGlobalColor(Shader::PropertyId("_FogColor"), settings.fogColor);
  const float range = settings.fogEnd - settings.fogStart;
  Graphics::SetGlobalVector(
      Shader::PropertyId("_FogRange"), {settings.fogStart, range > 0 ? 1 / range : 0, settings.fog ? 1.f : 0.f, 0});
}

void Clear(const Camera& camera, bool hasSkybox) {
  switch (camera.clear) {
    case CameraClear::Nothing: return;
    case CameraClear::Depth: return DrawNow::Clear(true, false, {});
    case CameraClear::Skybox:
    case CameraClear::Color:
      return DrawNow::Clear(true, !hasSkybox || camera.clear == CameraClear::Color, camera.background);
  }
}

void DrawCamera(const RenderContext& context, const Ref<Camera>& camera) {
  const std::optional<CullingParameters> parameters = CullingParameters::Of(*camera);
  if (!parameters) return;
  Camera::SetCurrent(camera);
  // What its renderers tell may draw other cameras, so nothing is bound before.
  RendererListSettings seen{
      .tags = {"SRPDefaultUnlit", "Always", "ForwardBase"},
      .results = CullingResults(*parameters),
      .camera = camera,
      .lastQueue = RendererList::kLastOpaque};
  seen.sorting = SortingCriteria::kOrder | SortingCriteria::kQueue;
  const RendererListSettings later = [&] {
    RendererListSettings translucent = seen;
    translucent.firstQueue = RendererList::kLastOpaque + 1;
    translucent.lastQueue = std::numeric_limits<int32_t>::max();
    translucent.sorting |= SortingCriteria::kBackToFront;
    return translucent;
  }();
  if (camera->opaqueSorting != OpaqueSorting::None) seen.sorting |= SortingCriteria::kFrontToBack;

  context.SetUpCamera(camera);
  const auto effects = camera->Owner()->GetComponents<IImageEffect>();
  const Rect pixels = camera->PixelRect();
  std::shared_ptr<RenderTexture> picture = camera->target;
  if (!effects.empty()) {
    picture = RenderTexture::Borrow(camera->PixelWidth(), camera->PixelHeight(), 24);
    Gpu::DrawInto(picture, {0, 0, pixels.width, pixels.height});
  }
  const Ref<Skybox> sky = camera->Owner()->GetComponent<Skybox>();
  Clear(*camera, (sky && sky->Enabled() && sky->material) || settings.sky);
  SetLights(*camera);
  context.Draw(std::move(seen));
  context.DrawSkybox(camera);
  context.DrawPlane(camera, CameraPlane::Far);
  context.Draw(later);
  context.DrawPlane(camera, CameraPlane::Near);

  for (size_t i = 0; i < effects.size(); ++i) {
    const bool isLast = i + 1 == effects.size();
    const auto next = isLast ? camera->target : RenderTexture::Borrow(camera->PixelWidth(), camera->PixelHeight(), 24);
    Guarded([&] { effects[i]->OnRenderImage(picture, next); });
    RenderTexture::Return(picture);
    picture = next;
  }
}

}  // namespace

void BuiltInPipeline::Render(const RenderContext& context, const std::vector<Ref<Camera>>& cameras) {
  for (const Ref<Camera>& camera : cameras) {
    if (camera) Guarded([&] { DrawCamera(context, camera); });
  }
}

bool Rendering::Fog() { return settings.fog; }
void Rendering::SetFog(bool enabled) { settings.fog = enabled; }
Color Rendering::FogColor() { return settings.fogColor; }
void Rendering::SetFogColor(const Color& color) { settings.fogColor = color; }
float Rendering::FogStart() { return settings.fogStart; }
void Rendering::SetFogStart(float distance) { settings.fogStart = distance; }
float Rendering::FogEnd() { return settings.fogEnd; }
void Rendering::SetFogEnd(float distance) { settings.fogEnd = distance; }
Color Rendering::AmbientColor() { return settings.ambient; }
void Rendering::SetAmbientColor(const Color& color) { settings.ambient = color; }
int32_t Rendering::QualityLevel() { return settings.quality; }
void Rendering::SetQualityLevel(int32_t level) { settings.quality = level; }
int32_t Rendering::PixelLightCount() { return settings.pixelLights; }
void Rendering::SetPixelLightCount(int32_t count) { settings.pixelLights = count; }

float Rendering::FogDensity() { return settings.fogDensity; }
void Rendering::SetFogDensity(float density) { settings.fogDensity = density; }
Color Rendering::SubtractiveShadowColor() { return settings.shadowColor; }
void Rendering::SetSubtractiveShadowColor(const Color& color) { settings.shadowColor = color; }
Ref<Light> Rendering::Sun() { return settings.sun; }
void Rendering::SetSun(Ref<Light> sun) { settings.sun = sun; }
const std::shared_ptr<Material>& Rendering::Sky() { return settings.sky; }
void Rendering::SetSky(std::shared_ptr<Material> sky) { settings.sky = std::move(sky); }
Array<std::shared_ptr<Texture>> Rendering::Lightmaps() {
  return Array<std::shared_ptr<Texture>>(std::span<const std::shared_ptr<Texture>>(settings.lightmaps));
}
void Rendering::SetLightmaps(const Array<std::shared_ptr<Texture>>& lightmaps) {
  settings.lightmaps.assign(lightmaps.begin(), lightmaps.end());
}
std::shared_ptr<Texture> Rendering::LightmapAt(int32_t index) {
  const auto& all = settings.lightmaps;
  return index >= 0 && static_cast<size_t>(index) < all.size() ? all[static_cast<size_t>(index)] : nullptr;
}
Event<>& Rendering::ObjectsDrawn() { return settings.objectsDrawn; }

}  // namespace Engine
