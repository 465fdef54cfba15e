/*
 * Disables or destroys an effect's object after a delay and raises two events on the way.
 * `OnStart` begins one countdown and each `OnEnable` another, both through `StartDelayed`, which
 * picks the routine. Only the second is remembered, in `_sinceActive`, so that `OnDisable` can
 * stop it.
 */
#include "host/assets/effects/effect_identity.h"

#include "engine/core/guarded.h"

namespace Lumora::Nimbra::Effects {

using namespace Engine;

namespace {

Routine DisableLater(Ref<EffectIdentity> effect, float delay) {
  co_yield WaitForSeconds{delay};
  const Ref<SceneObject> object = effect->Owner();
  Guarded([&] { effect->OnWillDisable(object); });
  // A handler of the first event may have destroyed the object, so it is tested again here.
  if (!object) co_return;
  object->SetActive(false);
  Guarded([&] { effect->OnDisableOver(object); });
}

Routine DestroyLater(Ref<EffectIdentity> effect, float delay) {
  co_yield WaitForSeconds{delay};
  const Ref<SceneObject> object = effect->Owner();
  Guarded([&] { effect->OnWillDestroy(object); });
  if (!object) co_return;
  Guarded([&] { effect->OnDestroyOver(object); });  // afterwards nobody could read the object any more
  Destroy(object);
}

}  // namespace

void EffectIdentity::TransformInfo::Reset() {
  localPosition = eulerAngles = {};
  localScale = {1, 1, 1};
}

EffectIdentity::TransformInfoPtr EffectIdentity::GetTransformInfo(const Text& key) const {
  if (key.IsBlank()) return nullptr;
  const auto found = std::ranges::find_if(transforms, [&](const auto& each) { return each && each->key == key; });
  return found == transforms.end() ? nullptr : *found;
}

void EffectIdentity::OnStart() { StartDelayed(autoDestroy, autoDisable, delayTime); }

void EffectIdentity::OnEnable() {
  // Stops a countdown that still runs, since `_sinceActive` can hold only one.
  OnDisable();
  _sinceActive = StartDelayed(autoDestroyActive, autoDisableActive, delayTimeActive);
}

void EffectIdentity::OnDisable() { StopRoutine(std::exchange(_sinceActive, nullptr)); }

RoutinePtr EffectIdentity::StartDelayed(bool destroys, bool disables, float delay) {
  // The negated comparison also refuses NaN; a delay of 0 passes.
  if (!(delay >= 0) || !(destroys || disables)) return nullptr;
  return StartRoutine(destroys ? DestroyLater(this, delay) : DisableLater(this, delay));
}

}  // namespace Lumora::Nimbra::Effects
