/*
 * Keeps the settings of drawing in file-level variables behind static getters and setters. What
 * sits in `settings` goes back to its standards when the scene changes, while the pixel light
 * count, the quality level and the handlers of `ObjectsDrawn` outlive it. `ResetRendering` goes
 * further and also clears the volume stack, the keywords and the global shader values.
 */
#include "engine/drawing/rendering.h"

#include "engine/content/scene_change.h"
#include "engine/drawing/rendering_reset.h"
#include "engine/drawing/volumes.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/shader_source.h"

namespace Engine {
namespace {

/// What belongs to the scene.
struct Settings {
  // These initial values are the standards that `settings = {}` brings back, so a new member needs
  // one too.
  bool fog = false;
  Color fogColor = {0.5f, 0.5f, 0.5f, 1};
  float fogStart = 0, fogEnd = 300;
  Color ambient = {0.21f, 0.23f, 0.26f, 1};
  float fogDensity = 0.01f;
  Color shadowColor = {0.42f, 0.478f, 0.627f, 1};
  Ref<Light> sun;
  std::shared_ptr<Material> sky;
  std::vector<std::shared_ptr<Texture>> lightmaps;
} settings;
constexpr int32_t kPixelLights = 4;
int32_t pixelLights = kPixelLights;
int32_t quality = 2;
Event<> objectsDrawn;

// Its initializer subscribes while the program starts; the value itself only gives it something to
// run for. Assigning `{}` also lets go of the sky and the lightmaps.
const bool joined = [] {
  SceneChanges() += [] { settings = {}; };
  return true;
}();

}  // namespace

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
int32_t Rendering::QualityLevel() { return quality; }
void Rendering::SetQualityLevel(int32_t level) { quality = level; }
int32_t Rendering::PixelLightCount() { return pixelLights; }
void Rendering::SetPixelLightCount(int32_t count) { pixelLights = count; }

float Rendering::FogDensity() { return settings.fogDensity; }
void Rendering::SetFogDensity(float density) { settings.fogDensity = density; }
Color Rendering::SubtractiveShadowColor() { return settings.shadowColor; }
void Rendering::SetSubtractiveShadowColor(const Color& color) { settings.shadowColor = color; }
Ref<Light> Rendering::Sun() { return settings.sun; }
void Rendering::SetSun(Ref<Light> sun) { settings.sun = sun; }
const std::shared_ptr<Material>& Rendering::Sky() { return settings.sky; }
void Rendering::SetSky(std::shared_ptr<Material> sky) { settings.sky = std::move(sky); }
// The array is new but the textures are shared. Changing the array has no effect until it is given
// to `SetLightmaps`.
Array<std::shared_ptr<Texture>> Rendering::Lightmaps() {
  return Array<std::shared_ptr<Texture>>(std::span<const std::shared_ptr<Texture>>(settings.lightmaps));
}
void Rendering::SetLightmaps(const Array<std::shared_ptr<Texture>>& lightmaps) {
  settings.lightmaps.assign(lightmaps.begin(), lightmaps.end());
}
// With two lightmaps, 0 and 1 give a texture, while -1 and 2 give null.
std::shared_ptr<Texture> Rendering::LightmapAt(int32_t index) {
  const auto& all = settings.lightmaps;
  return index >= 0 && static_cast<size_t>(index) < all.size() ? all[static_cast<size_t>(index)] : nullptr;
}
Event<>& Rendering::ObjectsDrawn() { return objectsDrawn; }

void ResetRendering() {
  settings = {};
  pixelLights = kPixelLights;
  VolumeStack::Current().Clear();
  Graphics::SetInvertFaces(false);
  Gpu::GlobalKeywords().clear();
  // The view is read before the globals are replaced and set again afterwards, so that it outlasts
  // the reset.
  const Gpu::View seen = Gpu::CurrentView();
  Gpu::Globals() = Gpu::PropertyBlock();
  Gpu::SetView(seen.view, seen.projection);
}

}  // namespace Engine
