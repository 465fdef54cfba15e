/*
 * Splits the visible lights of one camera into a main light and the others, and has the cookie
 * atlas rebuilt when a light comes, goes or changes its cookie. The constructor of LightData walks
 * the culled lights once, gives those it keeps a VeskoAdditionalLight, and hands the changed index
 * map back to the culling results. The list of components is borrowed from a pool, so a LightData
 * has to be disposed of when its camera is done.
 */
#include "host/render/pipeline/lighting/light_data.h"

#include "engine/drawing/rendering.h"
#include "host/render/foundation/global_utils.h"
#include "host/render/pipeline/lighting/cookies.h"

namespace Vesko {

Engine::Ref<Engine::Light> VeskoAdditionalLight::RenderLight() const { return Owner()->GetComponent<Engine::Light>(); }
void VeskoAdditionalLight::OnEnable() { LightCookies::UpdateCookieAtlas(); }
void VeskoAdditionalLight::OnDisable() { LightCookies::UpdateCookieAtlas(); }
void VeskoAdditionalLight::OnUpdate() {
  const Engine::Ref<Engine::Light> light = RenderLight();
  // -1 stands for both a missing light and a missing cookie. Only a change of the id is noticed
  // here; new pixels in the same texture need a call of UpdateCookieAtlas.
  const int32_t id = light && light->cookie ? light->cookie->InstanceId() : -1;
  if (std::exchange(_previousCookieId, id) != id) LightCookies::UpdateCookieAtlas();
}

LightData::LightData(Engine::CullingResults& results, const LightingConfig& config)
    : maxVisibleLightsCount(config.MaxVisibleLightsCount()),
      visibleLights(results.Lights()),
      indexMap(results.LightIndices()),
      lights(ListPool<Engine::Ref<VeskoAdditionalLight>>::Get()) {
  if (indexMap.empty()) return;
  cookieAtlasResolution = static_cast<int32_t>(config.LightCookieAtlasResolution);
  const Engine::Ref<Engine::Light> sun = Engine::Rendering::Sun();
  float brightest = 0;
  bool foundSun = false;
  for (size_t i = 0; i < visibleLights.size(); ++i) {
    const Engine::Ref<Engine::Light>& light = visibleLights[i].light;
    if (visibleLights[i].kind == Engine::LightKind::Area) indexMap[i] = -1;
    if (visibleLights[i].kind == Engine::LightKind::Area || !light) continue;
    lights->push_back(GlobalUtils::GetOrAddComponent<VeskoAdditionalLight>(light->Owner()));
    ++otherLightsCount;
    // The sun wins over brighter directional lights and ends the search. Without it the highest
    // intensity wins: of 1, 3 and 2 the second light is taken, a tie keeps the earlier one, and an
    // intensity of 0 is never chosen.
    if (foundSun || visibleLights[i].kind != Engine::LightKind::Directional) continue;
    foundSun = sun && light == sun;
    if (!foundSun && light->intensity <= brightest) continue;
    brightest = light->intensity;
    mainLightIndex = static_cast<int32_t>(i);
  }
  if (mainLightIndex >= 0) {
    // Culling lists the main light first, so that everybody may take the first one for it.
    otherLightIndexOffset = 1;
    // The main light was counted in the loop too. A sun, a spotlight and a point light give 3, of
    // which 2 remain as others.
    --otherLightsCount;
    indexMap[static_cast<size_t>(mainLightIndex)] = indexMap[0];
    indexMap[0] = -1;
    mainLightIndex = 0;
  }
  results.SetLightIndices(indexMap);
}

void LightData::Dispose() {
  // The exchange leaves null behind, so a second call does not release the list twice.
  if (lights) ListPool<Engine::Ref<VeskoAdditionalLight>>::Release(std::exchange(lights, nullptr));
  indexMap.clear();
  visibleLights = {};
}

const Engine::VisibleLight& LightData::At(int32_t index) const {
  if (index < 0 || static_cast<size_t>(index) >= visibleLights.size()) throw Engine::IndexOutOfRangeException();
  return visibleLights[static_cast<size_t>(index)];
}
Engine::Ref<VeskoAdditionalLight> LightData::GetMainALight() const {
  return mainLightIndex < 0 ? nullptr : lights->at(static_cast<size_t>(mainLightIndex));
}
Engine::Ref<VeskoAdditionalLight> LightData::GetOtherALight(int32_t i) const {
  return lights->at(static_cast<size_t>(i) + static_cast<size_t>(otherLightIndexOffset));
}

}  // namespace Vesko
