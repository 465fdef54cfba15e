/*
 * Hands the settings of the grass manager to the shaders as global values and switches the
 * keywords of grass materials. On each update the balls that push the grass down are gathered
 * first, since their number is part of the parameters; then wind, sizes, fading and colours
 * follow. Disabling turns the global keyword off, clears the first parameter vector and frees the
 * buffers, which the next update makes again.
 */
#include "host/render/features/grass.h"

#include "engine/core/console.h"
#include "host/render/foundation/shader_tables.h"

namespace Vesko {
namespace {

using Shaders::IdOf;

constexpr std::string_view kManagerEnabled = "_GRASS_MGR_ENABLED";

void Switch(Engine::Material& material, std::string_view keyword, bool enable) {
  if (enable) material.EnableKeyword(keyword);
  else material.DisableKeyword(keyword);
}

}  // namespace

// Sets all three keywords each time, so exactly one is on afterwards, whatever was on before. The
// material must not be null.
void GrassManager::SetType(const std::shared_ptr<Engine::Material>& material, int32_t type) {
  Switch(*material, "_GRASS_TYPE0", type == 0);
  Switch(*material, "_GRASS_TYPE1", type == 1);
  Switch(*material, "_GRASS_TYPE2", type != 0 && type != 1);
}
void GrassManager::SetGlobal(const std::shared_ptr<Engine::Material>& material, bool enable) {
  Switch(*material, "_GRASS_USE_GLOBAL", enable);
}
void GrassManager::SetLighting(const std::shared_ptr<Engine::Material>& material, bool enable) {
  Switch(*material, "_GRASS_LIGHTING", enable);
}

void GrassManager::OnEnable() {
  // The level has to be above 45; 45 itself fails. In that case the whole object is switched off,
  // not just this component.
  if (GlobalUtils::Device().GraphicsLevel > 45) return;
  Owner()->SetActive(false);
  Engine::Console::Error("this device not support grass");
}

/// Returns how many balls bend the grass now.
int32_t GrassManager::UploadSpheres() {
  _validCollider.clear();
  for (const auto& collider : *_colliders) {
    if (!collider || !collider->Owner()->ActiveInHierarchy()) continue;
    const Engine::Vector3 place = collider->GetTransform()->Position(), scale = collider->GetTransform()->WorldScale();
    // The centre goes into x, y and z and the radius into w. A ball stays round, so the largest
    // scale counts: radius 0.5 under a scale of (1, 2, 1) gives 1.
    _validCollider.push_back({place.x, place.y, place.z, collider->Radius() * std::max({scale.x, scale.y, scale.z})});
  }
  // An earlier buffer may stay bound, but the count of 0 tells the shader that there are no balls.
  if (_validCollider.empty()) return 0;
  const auto count = static_cast<int32_t>(_validCollider.size());
  _colliderBuffer.Ensure(false, count);
  _colliderBuffer.Buffer()->WriteBytes(std::as_bytes(std::span(_validCollider)));
  Engine::Graphics::SetGlobalBuffer(IdOf("_GrassSpheres"), _colliderBuffer.Buffer());
  return count;
}

void GrassManager::OnUpdate() {
  using Engine::Graphics;
  Graphics::SetKeyword(kManagerEnabled, true);
  _paramsBuffer.Ensure();
  GrassParams& params = _paramsBuffer.Value();
  // Wind starts as zero here and is filled in only if there is a texture and a strength, so taking
  // the texture away also stills the wind.
  params = {{static_cast<float>(UploadSpheres()), _density, _cullingSmooth, _shadowStrength},
            {_fadeStart, _fadeRange, _forward, _forwardSmooth},
            {0, 0, 0, _randomRotation},
            {_width, _randomWidth, _height, _randomHeight}};
  if (WindTexture && WindStrength != 0) {
    Graphics::SetGlobalTexture(IdOf("_GrassGlobalWind"), WindTexture);
    params.params2 = {WindFrequency.x, WindFrequency.y, WindStrength, _randomRotation};
  }
  Graphics::SetGlobalVector(IdOf("_GrassParams0"), params.params0);
  Graphics::SetGlobalVector(IdOf("_GrassParams1"), params.params1);
  Graphics::SetGlobalVector(IdOf("_GrassParams2"), params.params2);
  Graphics::SetGlobalVector(IdOf("_GrassParams3"), params.params3);
  // Must come after the wind has been filled in, because it sends the values as they are now. The
  // same four vectors also go out as plain globals above.
  _paramsBuffer.Upload(IdOf("_GrassParamsBuffer"));
  Graphics::SetGlobalColor(IdOf("_GrassGlobalBottomColor"), BottomColor);
  Graphics::SetGlobalColor(IdOf("_GrassGlobalTopColor"), TopColor);
}

void GrassManager::OnDisable() {
  Engine::Graphics::SetKeyword(kManagerEnabled, false);
  // Zeroes the number of balls and the density, among others.
  Engine::Graphics::SetGlobalVector(IdOf("_GrassParams0"), {});
  _colliderBuffer.Dispose();
  _paramsBuffer.Dispose();
}

}  // namespace Vesko
