/*
 * A pour is run as a routine over a fixed list of particles. A reset stops the old routine, brings
 * the list to the configured length through the pool, prepares every particle, hands the look to
 * the material and starts the routine again. The routine places one particle per interval, while
 * the update ages those that are active. The handle of the routine outlives a stop, which is what
 * lets a pour go on later.
 */
#include "host/gameplay/painting/water/water_controller.h"

#include <charconv>

#include <fmt/format.h>

#include "engine/scene/scene_object.h"
#include "host/base/global/layer_names.h"

namespace Lumora::Nimbra::Water2D {

using namespace Engine;

namespace {

int32_t LayerOf(const Text& text) {
  const std::string_view name = text;
  int32_t layer = 0;
  const auto read = std::from_chars(name.data(), name.data() + name.size(), layer);
  // The whole text must be a number from 0 to 31. "8" is taken as layer 8, while "32", "-1" and
  // "8a" are looked up as names.
  const bool isNumber = read.ec == std::errc() && read.ptr == name.data() + name.size() && layer >= 0 && layer < 32;
  return isNumber ? layer : App::Main::LayerNames::Find(text);
}

/// The shader has room for ten kinds of water.
template <class T>
Array<T> OneOfTen(const T& first, const T& rest) {
  Array<T> all(10);
  // Slot 0 gets the value of this water, and the nine others get the filler.
  std::ranges::fill(all, rest);
  all[0] = first;
  return all;
}

}  // namespace

void WaterController::OnStart() {
  if (setting->playOnAwake) ResetGame();
}
void WaterController::OnUpdate() {
  for (const Ref<Water>& water : waterList) {
    if (water && water->Active()) water->UpdateLifeTime();
  }
}
void WaterController::OnDestroy() {
  if (_waterPool) _waterPool->Destroy();
  _waterPool = nullptr;
  Destroy(_waterParent);
}

void WaterController::ResetGame() {
  // Must come first, or the old pour would go on placing particles while the list is rebuilt.
  StopRoutines();
  CreatorWater();
  if (imageController) SetArraysToShader(imageController->waterRenderer->GetMaterial());
  _pourIEnumerator = StartRoutine(Launch(this, 0));
}
void WaterController::StopPourWater() { StopRoutine(_pourIEnumerator); }
void WaterController::ContinuePourWater() {
  if (!_pourIEnumerator) return;
  StopPourWater();  // or it would run twice
  StartRoutine(_pourIEnumerator);
}

Ref<SceneObject> WaterController::WaterParent() {
  if (!_waterParent) {
    const std::string name = fmt::format("Water2DParticlesID_{}", Owner()->InstanceId());
    // An object that already bears this name is used again; the id in the name keeps controllers
    // apart.
    _waterParent = SceneObject::Find(name);
    if (!_waterParent) _waterParent = SceneObject::Create(name);
  }
  return _waterParent;
}

void WaterController::CreatorWater() {
  constexpr int32_t kMostParticles = 1 << 14;
  // Checked before the list is touched, so the particles stay as they were when this throws.
  if (setting->particleCount > kMostParticles) throw InvalidOperationException("The water has too many particles.");
  if (!_waterPool && waterPfb) _waterPool = std::make_shared<WaterPool>(waterPfb);
  // Particles destroyed elsewhere are removed first, so that the filling below replaces them.
  std::erase_if(waterList, [](const Ref<Water>& water) { return !water; });
  const auto count = static_cast<size_t>(std::max(setting->particleCount, 0));
  while (waterList.size() < count) waterList.push_back(_waterPool->Pop());
  // Going from 200 to 150 particles pushes 50; a pool that was empty keeps ten of them and
  // destroys 40.
  for (size_t i = count; i < waterList.size(); ++i) _waterPool->Push(waterList[i]);
  waterList.resize(count);
  const int32_t layer = LayerOf(setting->particle->layerStr);
  for (const Ref<Water>& water : waterList) {
    water->SetOption(WaterParent(), setting->particle, setting->GetColor(), layer);
  }
}

Routine WaterController::Launch(Ref<WaterController> self, float delay) {
  co_yield WaitForSeconds{delay};
  // The direction and speed are read once after the delay and hold for the whole pour, whereas the
  // position is read anew for each particle.
  const Vector3 velocity = self->GetTransform()->Up() * -self->setting->particle->speed;
  const size_t count = self->waterList.size();
  // With no particles the inner loop would never yield, and an endless pour would hang here.
  if (count == 0) co_return;
  // The counter stops growing at 1 << 30, so that an endless pour can't overflow it.
  for (int32_t pass = 0; self->loopTime == -1 || pass < self->loopTime; pass = std::min(pass + 1, 1 << 30)) {
    for (size_t i = 0; i < count; ++i) {
      // The list is public and may get shorter while the routine waits, so the index is checked
      // again each time.
      const Ref<Water> water = i < self->waterList.size() ? self->waterList[i] : nullptr;
      // Particles that fell exactly onto each other would stand there as a tower.
      const Vector3 aside = {(i % 2 == 0 ? 1e-3f : -1e-3f) * self->setting->particle->localScale, 0, 0};
      if (water) water->Inital(self->GetTransform()->Position() + aside, velocity);
      // With 200 particles and 0.05 seconds between them, a pass takes about ten seconds. The next
      // pass moves the same particles back to the source.
      co_yield WaitForSeconds{self->setting->intervalTime};
    }
  }
}

void WaterController::SetArraysToShader(const std::shared_ptr<Material>& mat) {
  if (setting->mode != WaterMode::Refracting) return;
  const Refracting& look = *setting->refracting;
  mat->SetColors(Shader::PropertyId("_fresnels"), OneOfTen(look.fresnelColor, Color::Black()));
  mat->SetFloats(Shader::PropertyId("_cutoffs"), OneOfTen(look.cutAlpha, -1.f));
  mat->SetFloats(Shader::PropertyId("_multipliers"), OneOfTen(look.intensity, -1.f));
}

}  // namespace Lumora::Nimbra::Water2D
