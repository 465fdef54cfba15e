#pragma once

#include "host/render/pipeline/lighting/clusters.h"
#include "host/render/pipeline/lighting/cookies.h"
#include "host/render/pipeline/rendering_data.h"

namespace Vesko {

enum class LightingMixedType { None, Subtractive, ShadowMask };

/// A light as the shaders know it: six vectors.
struct RenderingLight {
  Vector4 position = {0, 0, 0, 1};  ///< For directional lights the way towards them, with w = 0.
  Vector4 color;
  Vector4 atten = {0, 1, 0, 1};  ///< How it fades: x and y with the distance, z and w towards the edge of the cone.
  Vector4 spotDir = {0, 0, 1, 0};
  Vector4 occlusionProbesChannel;
  Vector4 params0 = {99, 0, 0, 0};  ///< x is the kind: 0 spot, 1 directional, 2 point, 99 none.
};

/// Tells shaders the lights of each camera.
class VeskoLights {
  REFLECT()
 public:
  /// Shows the pictures that spotlights project as they are now. Call it after their pixels have changed.
  static void UpdateCookieAtlas() { LightCookies::UpdateCookieAtlas(); }

  /// For a camera on the forward path, before its passes run.
  HIDDEN void Setup(const Engine::RenderContext& context, RenderingData& renderingData);
  HIDDEN void Dispose();

 private:
  /// Returns what the first light that is partly baked leaves to the baked pictures.
  LightingMixedType FillTable(const LightData& lights);
  void Upload(Engine::CommandBuffer& commands);

  Engine::NativeArray<RenderingLight> _table;
  HIDDEN GpuBufferPtr _tableBuffer;
  LightClusters _clusters;
  LightCookies _cookies;
};

}  // namespace Vesko
