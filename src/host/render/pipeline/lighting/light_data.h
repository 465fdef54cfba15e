#pragma once

#include "host/render/foundation/pools.h"
#include "host/render/pipeline/settings.h"

namespace Vesko {

/// What `VeskoRenderPipeline` knows of the light beside it. The pipeline adds one where there is none.
class VeskoAdditionalLight : public Engine::Component {
  REFLECT(Requires(Engine.Light), Single)
 public:
  PROPERTY Engine::Ref<Engine::Light> RenderLight() const;
  Engine::Vector2 CookieOffset;  ///< Moves the picture that the sun projects.
  Engine::Vector2 CookieScale = {1, 1};

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnUpdate() override;

 private:
  int32_t _previousCookieId = -1;
};

/// The lights of one camera. The first visible one is the main light when a directional light shines; all others count as
/// other lights.
class LightData {
 public:
  LightData() = default;
  /// Also tells the culling results which numbers the lights have in the lists of single objects.
  LightData(Engine::CullingResults& results, const LightingConfig& config);
  void Dispose();  ///< Gives the list of lights back to its pool.

  const Engine::VisibleLight& GetMainVLight() const { return At(mainLightIndex); }
  Engine::Ref<VeskoAdditionalLight> GetMainALight() const;
  int32_t GetOtherLightIndex(int32_t i) const {
    return indexMap.at(static_cast<size_t>(i) + static_cast<size_t>(otherLightIndexOffset));
  }
  const Engine::VisibleLight& GetOtherVLight(int32_t i) const { return At(i + otherLightIndexOffset); }
  Engine::Ref<VeskoAdditionalLight> GetOtherALight(int32_t i) const;

  int32_t mainLightIndex = -1;
  int32_t otherLightIndexOffset = 0;
  int32_t otherLightsCount = 0;
  int32_t maxVisibleLightsCount = 0;
  int32_t cookieAtlasResolution = 1;
  std::span<const Engine::VisibleLight> visibleLights;
  std::vector<int32_t> indexMap;
  ListPool<Engine::Ref<VeskoAdditionalLight>>::List lights;

 private:
  const Engine::VisibleLight& At(int32_t index) const;
};

}  // namespace Vesko
