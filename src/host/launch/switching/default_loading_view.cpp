/*
 * Runs the cover of a scene switch as one routine: fade in, wait, perhaps show the windmill, fade
 * out, destroy. SetCompleted only sets a flag, which the routine looks at once it has faded in, so
 * a switch that ends early still gets the whole fade-in.
 */
#include "host/launch/switching/default_loading_view.h"

#include "engine/core/clock.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

namespace App::Main {

using namespace Engine;

void DefaultLoadingView::SetCompleted(Ref<SceneObject> parent) {
  _completed = true;
  _parent = std::move(parent);
}

void DefaultLoadingView::OnCreate() {
  _animator = Owner()->GetComponent<Animator>();
  _canvasGroup = Owner()->GetComponent<OpacityGroup>();
  _canvasGroup->SetAlpha(0);
  if (!_fadeAnim) _fadeAnim = std::make_shared<AnimationCurve>(AnimationCurve::Linear(0, 0, 1, 1));
  _fadeTime = _fadeTimeValue = _fadeInTime;
}
void DefaultLoadingView::OnStart() { StartRoutine(Play(this)); }

void DefaultLoadingView::OnUpdate() {
  if (stage == 2 && Time::Scale() == 0) _animator->Advance(Time::UnscaledDelta());  // it stands still by itself
  const Ref<Transform> mill = _mill ? _mill->GetTransform() : nullptr;
  // A mill that is missing, or whose x scale isn't above zero, is not turned.
  if (!mill || !(mill->LocalScale().x > 0)) return;
  Vector3 angles = mill->LocalEulerAngles();
  angles.z += _spinSpeed * Time::UnscaledDelta();
  mill->SetLocalEulerAngles(angles);
}

// The routine ends with its component.
Routine DefaultLoadingView::Play(Ref<DefaultLoadingView> self) {
  DefaultLoadingView& view = *self;
  while (view._fadeTimeValue > 0) {
    view._fadeTimeValue -= Time::UnscaledDelta();
    // With 0.15 left of 0.2 seconds the curve is asked at 0.25. The last step may ask slightly
    // beyond 1, as the rest can fall below zero.
    view._canvasGroup->SetAlpha(view._fadeAnim->Evaluate(1 - view._fadeTimeValue / view._fadeTime));
    co_yield nullptr;
  }
  view.stage = 1;

  view._waitTimeBase = Clock::Seconds();
  // A switch that completes within _waitTime goes straight to the fade-out and never shows the
  // windmill.
  while (!view._completed && view._waitTimeOffset < view._waitTime) {
    view._waitTimeOffset = Clock::Seconds() - view._waitTimeBase;
    co_yield nullptr;
  }
  if (!view._completed) {
    view.stage = 2;
    view._animator->Play("windmill_show");
    while (!view._completed) co_yield nullptr;
  }

  view._fadeTime = view._fadeTimeValue = view._fadeOutTime;
  while (view._fadeTimeValue > 0) {
    view._fadeTimeValue -= Time::UnscaledDelta();
    // The same curve run backwards: 0.15 left of 0.2 seconds now gives 0.75.
    view._canvasGroup->SetAlpha(view._fadeAnim->Evaluate(view._fadeTimeValue / view._fadeTime));
    co_yield nullptr;
  }
  if (!view._parent) view._parent = view.Owner();
  Destroy(view._parent);
}

}  // namespace App::Main
