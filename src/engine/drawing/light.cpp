/*
 * Keeps a shared list of the enabled lights in the order they were enabled. References to
 * destroyed lights are dropped when a light is disabled or `All` is called.
 */
#include "engine/drawing/light.h"

namespace Engine {
namespace {

std::vector<Ref<Light>>& AllEnabled() {
  static auto& enabled = *new std::vector<Ref<Light>>();
  return enabled;
}

}  // namespace

void Light::OnEnable() { AllEnabled().emplace_back(this); }
void Light::OnDisable() {
  std::erase_if(AllEnabled(), [this](const Ref<Light>& light) { return !light || light.Get() == this; });
}
std::vector<Ref<Light>> Light::All() {
  std::erase_if(AllEnabled(), [](const Ref<Light>& light) { return !light; });
  return AllEnabled();
}

}  // namespace Engine
