/*
 * Draws each camera in a fixed order and keeps the fog, ambient and light settings that this
 * drawing uses. For a camera it gathers the draw list, binds and clears the target, sends view and
 * lights to the shaders, and then draws opaque things, sky and transparent things. With image
 * effects the scene goes into a borrowed picture first, which the effects hand on until the last
 * one writes to the camera's target. The `Rendering` setters change the shared `settings`, which
 * are read anew for every camera.
 */
#include "engine/drawing/built_in_path.h"

#include "engine/core/guarded.h"
#include "engine/drawing/draw_list.h"
#include "engine/drawing/light.h"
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
} settings;

/// The nearest lights that the camera's layers take, as the shaders know them.
void SetLights(const Camera& camera) {
  std::vector<Vector4> positions, colors, directions;
  for (const Ref<Light>& light : Light::All()) {
    // The limit lies between 1 and 8: `pixelLights` of 4 gives 4, 0 or less gives 1, and 20 gives
    // 8. Lights are taken in the order of `Light::All()`, and those on other layers don't count
    // towards it.
    if (positions.size() == std::min(kMostLights, static_cast<size_t>(std::max(settings.pixelLights, 1)))) break;
    if ((light->layers & camera.layers) == 0) continue;
    const Ref<Transform> place = light->GetTransform();
    const Vector3 position = place->Position(), forward = place->Forward();
    const bool isDirectional = light->kind == LightKind::Directional;
    const Vector3 way = isDirectional ? -forward : position;
    // The fourth number tells the two meanings apart: 0 marks a direction towards the light, 1 a
    // position.
    positions.push_back({way.x, way.y, way.z, isDirectional ? 0.f : 1.f});
    const Color color = light->color * light->intensity;
    // Alpha's place carries the inverse range, 0.1 for a range of 10; 0 stands for no limit and
    // avoids dividing by zero.
    colors.push_back({color.r, color.g, color.b, isDirectional || light->range <= 0 ? 0 : 1 / light->range});
    // A spot angle of 60 degrees gives cos(30°), about 0.866. Other kinds get -2, which is below
    // every cosine.
    const float edge = light->kind == LightKind::Spot ? std::cos(light->spotAngle * 0.5f * 0.017453292f) : -2.f;
    directions.push_back({forward.x, forward.y, forward.z, edge});
  }
  Gpu::SetGlobals("_LightPositions", positions);
  Gpu::SetGlobals("_LightColors", colors);
  Gpu::SetGlobals("_LightDirections", directions);
  Graphics::SetGlobalInt(Shader::PropertyId("_LightCount"), static_cast<int32_t>(positions.size()));
  Graphics::SetGlobalColor(Shader::PropertyId("_AmbientColor"), settings.ambient);
  Graphics::SetGlobalColor(Shader::PropertyId("_FogColor"), settings.fogColor);
  // From 0 to 300 the factor is 1/300; an end at or before the start gives 0 instead of a division
  // by zero or a negative factor.
  const float range = settings.fogEnd - settings.fogStart;
  Graphics::SetGlobalVector(
      Shader::PropertyId("_FogRange"), {settings.fogStart, range > 0 ? 1 / range : 0, settings.fog ? 1.f : 0.f, 0});
}

// With a sky to draw only depth is cleared, as the sky will fill the background; a skybox camera
// without one falls back to its background colour.
void Clear(const Camera& camera, bool hasSkybox) {
  switch (camera.clear) {
    case CameraClear::Nothing: return;
    case CameraClear::Depth: return DrawNow::Clear(true, false, {});
    case CameraClear::Skybox:
    case CameraClear::Color:
      return DrawNow::Clear(true, !hasSkybox || camera.clear == CameraClear::Color, camera.background);
  }
}

void DrawCamera(Camera& camera) {
  const Matrix4x4 view = camera.ViewMatrix();
  const Matrix4x4 projection = Camera::DeviceProjection(camera.ProjectionMatrix(), camera.target != nullptr);
  Camera::SetCurrent(&camera);
  // Must come before the target and view are bound, since a camera drawn meanwhile would bind its
  // own.
  const DrawList list(camera);  // which may draw other cameras in here

  const auto effects = camera.Owner()->GetComponents<IImageEffect>();
  const Ref<Skybox> sky = camera.Owner()->GetComponent<Skybox>();
  const bool hasSky = sky && sky->Enabled() && sky->material && camera.clear == CameraClear::Skybox;
  const Rect pixels = camera.PixelRect();
  std::shared_ptr<RenderTexture> picture = camera.target;
  if (!effects.empty()) picture = RenderTexture::Borrow(camera.PixelWidth(), camera.PixelHeight(), 24);
  Gpu::SetCamera(camera.target, pixels);
  // A borrowed picture is only as large as the camera's area, so the offset is dropped: an area at
  // (100, 50) is drawn at (0, 0).
  Gpu::DrawInto(picture, effects.empty() ? pixels : Rect{0, 0, pixels.width, pixels.height});
  Clear(camera, hasSky);
  Gpu::SetView(view, projection);
  SetLights(camera);
  list.Draw(DrawList::Part::Opaque);
  if (hasSky) Gpu::DrawBehind(sky->material);
  list.Draw(DrawList::Part::Transparent);

  // With two effects the scene is in A; the first draws A into B and A is returned, the second
  // draws B into the target and B is returned. So `picture` is a borrowed one at each return, and
  // the camera's target is never given back.
  for (size_t i = 0; i < effects.size(); ++i) {
    const bool isLast = i + 1 == effects.size();
    const auto next = isLast ? camera.target : RenderTexture::Borrow(camera.PixelWidth(), camera.PixelHeight(), 24);
    Guarded([&] { effects[i]->OnRenderImage(picture, next); });
    RenderTexture::Return(picture);
    picture = next;
  }
}

}  // namespace

const std::shared_ptr<IRenderPath>& BuiltInPath::Instance() {
  // The pointer is allocated and never deleted, so it stays usable while other statics are
  // destroyed at exit.
  static const auto& instance = *new std::shared_ptr<IRenderPath>(std::make_shared<BuiltInPath>());
  return instance;
}

void BuiltInPath::Render(const std::vector<Ref<Camera>>& cameras) {
  for (const Ref<Camera>& camera : cameras) {
    if (camera) Guarded([&] { DrawCamera(*camera); });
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
// Stored as given; `SetLights` applies the bounds.
void Rendering::SetPixelLightCount(int32_t count) { settings.pixelLights = count; }

}  // namespace Engine
