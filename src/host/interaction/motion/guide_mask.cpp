/*
 * Darkens the screen around one spot, counts the presses there, and after the last one opens up
 * and destroys itself. Focus resets the parts at once but leaves the rest to a routine at the end
 * of the frame, which places the spot and starts the closing tween. When that tween ends the click
 * area is switched on, and OnPress then leads to Spread. Closing and opening share `_scaling`, and
 * `_focusing` tells which call of Focus is the current one.
 */
#include "host/interaction/motion/guide_mask.h"

#include "engine/content/built_in.h"
#include "engine/core/guarded.h"
#include "host/interaction/gestures/gestures_extension.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

void Tell(const Action<>& action) {
  if (action && action.IsAlive()) Guarded(action);
}

}  // namespace

Ref<GuideMask> GuideMask::Ins() {
  if (!_ins) {
    const auto original = BuiltIn::Load<SceneObject>("Guide/GuideMask");
    if (!original) throw InvalidOperationException("The app has no template Guide/GuideMask.");
    _ins = original->Copy()->GetComponent<GuideMask>();
  }
  return _ins;
}

Ref<GuideMask> GuideMask::Focus(const Vector2& screenPosition, Action<> clickComplete) {
  if (_scaling) _scaling->Kill();
  // A routine still waiting from an earlier Focus would otherwise pull the mask to the old spot at
  // the end of the frame.
  if (_focusing) StopRoutine(_focusing);
  FindParts();
  _guideArea->SetLocalScale({MASK_AREA_MAX, MASK_AREA_MAX, MASK_AREA_MAX});
  _clickArea->Owner()->SetActive(false);
  _focusing = FocusLater(this, screenPosition, std::move(clickComplete));
  StartRoutine(_focusing);
  return this;
}

void GuideMask::FindParts() {
  _canvas = Owner()->GetComponent<Canvas>();
  _guideArea = Owner()->FindChild("GuideArea")->GetTransform();
  _clickArea = Owner()->FindChild("ClickArea")->GetTransform();
}

Routine GuideMask::FocusLater(Ref<GuideMask> mask, Vector2 screen, Action<> clickComplete) {
  // FocusNow reads the scales and the duration only after this wait, so setters chained behind
  // Focus are still in time.
  co_yield WaitForEndOfFrame{};
  mask->FocusNow(screen, std::move(clickComplete));
}

void GuideMask::FocusNow(const Vector2& screen, Action<> clickComplete) {
  // On a screen 1000 pixels wide an x of 250 is kept as 0.25. If the width becomes 2000, Place
  // puts the spot at 500.
  _spot = {screen.x / static_cast<float>(Screen::Width()), screen.y / static_cast<float>(Screen::Height())};
  Place();
  _clickComplete = std::move(clickComplete);
  _clickArea->SetLocalScale({_clickAreaScale, _clickAreaScale, _clickAreaScale});
  GesturesExtension::OnDown(_clickArea, Action<>(this, &GuideMask::OnPress));
  // The click area stays off until the closing has ended, so presses on the way there don't count.
  ScaleGuideArea(_guidAreaScale, _focusDuration, [this] {
    _clickArea->Owner()->SetActive(true);
    Tell(_focusComplete);
  });
}

void GuideMask::Place() {
  // OnEnable comes here too, perhaps before the first Focus, when neither the canvas nor the areas
  // have been looked up.
  if (!_spot) return;
  // A pixel is a unit of the world on an overlay.
  const Vector2 place = _canvas->SnapToPixels(
      {_spot->x * static_cast<float>(Screen::Width()), _spot->y * static_cast<float>(Screen::Height())});
  _guideArea->SetPosition({place.x, place.y, 0});
  _clickArea->SetPosition(_guideArea->Position());
}

void GuideMask::OnEnable() {
  Place();  // the screen may have changed since
  Screen::Changed(Screen::Follower::Place) += {Ref(this), &GuideMask::Place};
}
void GuideMask::OnDisable() { Screen::Changed(Screen::Follower::Place) -= {Ref(this), &GuideMask::Place}; }

void GuideMask::ScaleGuideArea(float scale, float duration, Action<> onComplete) {
  if (_scaling) _scaling->Kill();
  _scaling = Tweens::Scale(_guideArea, scale, duration)->SetUnscaled()->SetLink(Owner());
  _scaling->OnComplete(std::move(onComplete));
}

void GuideMask::OnPress() {
  // After SetTimes(3) the first press leaves 2, the second leaves 1, and the third gets past this
  // check. At 0 or less no press does.
  if (_times != 1) {  // it stays 1 at the last press, so that the next focus waits for one of its own
    if (_times > 1) --_times;
    return;
  }
  // The callback may destroy the mask, which makes `self` false, or call Focus, which puts another
  // routine into `_focusing`. In both cases Spread must not run.
  const Ref<GuideMask> self(this);
  const RoutinePtr focus = _focusing;
  Tell(_clickComplete);
  if (self && _focusing == focus) Spread();
}

void GuideMask::Spread() {
  if (_focusing) StopRoutine(_focusing);
  // Spread is public and may be called before any Focus, so the parts are looked up here as well.
  FindParts();
  _clickArea->Owner()->SetActive(false);
  ScaleGuideArea(MASK_AREA_MAX, _spreadDuration, [this] {
    // The callback may ask for the next mask, which is another one.
    const Action<> callback = _spreadComplete;
    Destroy(Owner());
    Tell(callback);
  });
}

Ref<GuideMask> GuideMask::SetGuideAreaScale(float scale) {
  _guidAreaScale = scale;
  return this;
}
Ref<GuideMask> GuideMask::SetClickAreaScale(float scale) {
  _clickAreaScale = scale;
  return this;
}
Ref<GuideMask> GuideMask::SetTimes(int32_t times) {
  _times = times;
  return this;
}
Ref<GuideMask> GuideMask::SetFocusDuration(float duration) {
  _focusDuration = duration;
  return this;
}
Ref<GuideMask> GuideMask::SetSpreadDuration(float duration) {
  _spreadDuration = duration;
  return this;
}
Ref<GuideMask> GuideMask::OnFocusComplete(Action<> complete) {
  _focusComplete = std::move(complete);
  return this;
}
Ref<GuideMask> GuideMask::OnSpreadComplete(Action<> complete) {
  _spreadComplete = std::move(complete);
  return this;
}

}  // namespace Lumora::Nimbra::Interaction
