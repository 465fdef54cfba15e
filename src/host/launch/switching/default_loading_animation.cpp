/*
 * Puts a copy of a prefab over a scene switch, waits until its view has faded in, and at the end
 * has the view fade out and destroy the copy. The prefab stays loaded for later switches.
 */
#include "host/launch/switching/default_loading_animation.h"

#include "engine/content/built_in.h"

namespace App::Main {

using namespace Engine;

std::shared_ptr<SceneObject> DefaultLoadingAnimation::_pref;

namespace {

Task<> FadeIn(Ref<DefaultLoadingView> view) {
  while (view && view->stage == 0) co_await Delay(0.05);
}

}  // namespace

Task<> DefaultLoadingAnimation::CurrentToLoadingPhase() {
  // Emptied first, so that after a failed load TargetPhaseComplete doesn't turn to the view of an
  // earlier switch.
  _view = nullptr;
  if (!_pref) _pref = BuiltIn::Load<SceneObject>(PATH);
  if (!_pref) return Task<>::Completed();  // the console knows already
  _root = _pref->Copy();
  _root->KeepAcrossLoads();
  _root->GetTransform()->SetPosition({1500, 1500, 1500});
  _view = _root->GetComponentInChildren<DefaultLoadingView>();
  return FadeIn(_view);
}

Task<> DefaultLoadingAnimation::TargetPhaseComplete() {
  if (_view) _view->SetCompleted(_root);
  return Task<>::Completed();
}

}  // namespace App::Main
