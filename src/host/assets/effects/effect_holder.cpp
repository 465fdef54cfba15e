/*
 * Turns the holder's settings into calls of `EffectManager`. `OnStart` chooses between a delayed
 * load, a load at once and a preload. Loads that can be cancelled get their token from `NewToken`,
 * which cancels the one before, and `OnDestroy` cancels the last. A new address first clears the
 * objects below the holder and then loads without a token.
 */
#include "host/assets/effects/effect_holder.h"

#include <cmath>

#include "host/assets/effects/effect_manager.h"

namespace Lumora::Nimbra::Effects {

using namespace Engine;

namespace {

// Collected first, because destroying a child may change the list that is being walked.
std::vector<Ref<SceneObject>> ChildrenOf(const Ref<SceneObject>& object) {
  std::vector<Ref<SceneObject>> children;
  for (const auto& child : object->Children()) children.emplace_back(child.get());
  return children;
}

}  // namespace

void EffectHolder::OnStart() {
  if (autoLoad) {
    // A delay of 0 goes this way too: it doesn't wait, but the effect is placed by `positionKey`.
    if (delayTime >= 0) LoadEffectDelay();
    else if (_isLoadAsync) Forget(EffectManager::LoadAsync(_address, GetTransform(), NewToken()));
    else EffectManager::Load(_address, GetTransform());
  } else if (_isProload) {
    if (_isLoadAsync) Forget(EffectManager::PreloadIdentityAsync(_address));
    else EffectManager::PreloadIdentity(_address);
  }
}

void EffectHolder::OnDestroy() {
  if (_cancellation) _cancellation.Cancel();
}

CancelToken EffectHolder::NewToken() {
  // The new source is in place, and its token taken, before the old one is cancelled. Code that
  // runs within `Cancel` may call this again and replace the source.
  const CancelSource before = std::exchange(_cancellation, CancelSource());
  const CancelToken token = _cancellation.Token();
  if (before) {
    before.Cancel();
    before.Dispose();
  }
  return token;
}

void EffectHolder::LoadEffectDelay() { Forget(LoadEffectAsync()); }

// The coroutine holds a shared pointer, so the holder's memory outlasts the waits even when the
// holder is destroyed.
Task<> EffectHolder::LoadEffectAsync() { return LoadLater(std::static_pointer_cast<EffectHolder>(shared_from_this())); }

Task<> EffectHolder::LoadLater(std::shared_ptr<EffectHolder> self) {
  const CancelToken token = self->NewToken();
  // Rounded up to whole milliseconds, so a tiny delay doesn't vanish: 0.0004 becomes 0.001.
  if (self->delayTime > 0) co_await Delay(std::ceil(self->delayTime * 1000) / 1000.0);
  // The delay doesn't know the token and runs to its end, so a replaced or destroyed load stops
  // here.
  if (token.IsCancellationRequested() || self->IsDestroyed()) co_return;
  self->ApplyTransformInfo(co_await EffectManager::LoadAsync(self->_address, self->GetTransform(), token));
}

void EffectHolder::ApplyTransformInfo(const Ref<Transform>& identity) const {
  // A load that gave nothing, or an effect without an `EffectIdentity`, ends in no info, and
  // nothing is moved.
  const Ref<EffectIdentity> effect = identity ? identity->Owner()->GetComponent<EffectIdentity>() : nullptr;
  const auto info = effect ? effect->GetTransformInfo(positionKey) : nullptr;
  if (!info) return;
  identity->SetLocalPosition(info->localPosition);
  identity->SetLocalEulerAngles(info->eulerAngles);
  identity->SetLocalScale(info->localScale);
}

void EffectHolder::SetAddress(const Text& value) {
  if (value == _address) return;
  for (const auto& child : ChildrenOf(Owner())) DestroyNow(child);
  _address = value;
  EffectManager::LoadIdentity(value, GetTransform());
}

void EffectHolder::ReplaceAddress(const Text& address) {
  if (address == _address) return;
  for (const auto& child : ChildrenOf(Owner())) Destroy(child);
  _address = address;
  EffectManager::LoadIdentity(address, GetTransform());
}

void EffectHolder::Show() { EffectManager::ShowHolders(Name(), Owner()); }
void EffectHolder::Hide() { EffectManager::HideHolders(Name(), Owner()); }
void EffectHolder::Play() { EffectManager::PlayHolders(Name(), Owner()); }
void EffectHolder::Stop() { EffectManager::StopHolders(Name(), Owner()); }

}  // namespace Lumora::Nimbra::Effects
