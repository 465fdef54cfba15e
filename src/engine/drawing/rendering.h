#pragma once

#include "engine/core/event.h"
#include "engine/drawing/light.h"
#include "engine/gpu/material.h"

namespace Engine {

/// Settings of the drawing. Fog, sun, sky, ambient light and lightmaps belong to the scene, and go when it is replaced.
class Rendering {
  REFLECT()
 public:
  /// Raised before cameras look at the scene, so that what follows them finds its place.
  HIDDEN static Event<>& Beginning();
  /// Raised when all cameras have drawn, to draw what lies over their pictures.
  HIDDEN static Event<>& Overlays();
  /// Raised by some pipelines when a camera has drawn its objects, to draw more with the same view.
  HIDDEN static Event<>& ObjectsDrawn();

  PROPERTY static bool Fog();
  static void SetFog(bool enabled);
  PROPERTY static Color FogColor();
  static void SetFogColor(const Color& color);
  PROPERTY static float FogStart();
  static void SetFogStart(float distance);
  PROPERTY static float FogEnd();
  static void SetFogEnd(float distance);
  PROPERTY static Color AmbientColor();
  static void SetAmbientColor(const Color& color);
  PROPERTY static float FogDensity();  ///< For fog that grows evenly; some pipelines use it.
  static void SetFogDensity(float density);
  /// The directional light that counts as the sun. None stands for the brightest one.
  PROPERTY static Ref<Light> Sun();
  static void SetSun(Ref<Light> sun);
  PROPERTY static Color SubtractiveShadowColor();  ///< The colour of shadows on surfaces with baked light.
  static void SetSubtractiveShadowColor(const Color& color);
  /// The sky behind cameras that have no `Skybox` of their own.
  PROPERTY static const std::shared_ptr<Material>& Sky();
  static void SetSky(std::shared_ptr<Material> sky);
  /// Pictures of baked light. A renderer's `lightmapIndex` counts them. Reading gives a copy of the list.
  PROPERTY static Array<std::shared_ptr<Texture>> Lightmaps();
  static void SetLightmaps(const Array<std::shared_ptr<Texture>>& lightmaps);
  HIDDEN static std::shared_ptr<Texture> LightmapAt(int32_t index);  ///< None when there is none.
  PROPERTY static int32_t QualityLevel();
  static void SetQualityLevel(int32_t level);
  /// How many lights shine at once on things that are drawn with "Standard", from 1 to 8. Each camera takes those that add
  /// most to its picture.
  PROPERTY static int32_t PixelLightCount();
  static void SetPixelLightCount(int32_t count);
};

}  // namespace Engine
