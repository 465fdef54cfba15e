/*
 * Links the base's `currentValue` to single properties of widgets. `PreStart` finds the target and
 * reads where the property stands, and `UpdateTweener` writes the value back, or does nothing if
 * the target wasn't found.
 */
#include "host/interaction/motion/tweens/ui_tweens.h"

#include <array>

#include "engine/scene/scene_object.h"

namespace Omber::Tween {

using namespace Engine;

void OmberTweenUIAnchoredPosition::PreStart() {
  uiTargetTransform = targetTransform.As<UiTransform>();
  if (!uiTargetTransform) return;
  const Vector2 place = uiTargetTransform->AnchoredPosition();
  KeepStart({place.x, place.y, 0});
}
void OmberTweenUIAnchoredPosition::UpdateTweener() {
  if (uiTargetTransform) uiTargetTransform->SetAnchoredPosition(currentValue.XY());
}

void OmberTweenUIImageFilledRate::PreStart() {
  targetImage = Owner()->GetComponent<Image>();
  if (targetImage) KeepStart({targetImage->FillAmount(), 0, 0});
}
void OmberTweenUIImageFilledRate::UpdateTweener() {
  if (targetImage) targetImage->SetFillAmount(currentValue.x);
}

void OmberTweenUICanvasGroup::PreStart() {
  if (!target) target = Owner()->GetComponent<OpacityGroup>();
  // Only the start of the fade is replaced, and only on request; otherwise `fromValue.x` stays as
  // set.
  if (target && useCurrentValueAsStartingValue) fromValue.x = target->Alpha();
}
void OmberTweenUICanvasGroup::UpdateTweener() {
  if (target) target->SetAlpha(currentValue.x);
}

float* OmberTweenLayoutElement::Size() const {
  // The order must match `LayoutElementTweenTarget`, whose value is the index: `PreferredWidth` is
  // 2 and picks the third entry.
  static constexpr std::array kSizes{
      &LayoutElement::minWidth,        &LayoutElement::minHeight,     &LayoutElement::preferredWidth,
      &LayoutElement::preferredHeight, &LayoutElement::flexibleWidth, &LayoutElement::flexibleHeight};
  const auto index = static_cast<size_t>(layoutTweenTarget);
  // Points into the element itself, so `UpdateTweener` writes through it. A value outside the enum
  // gives null.
  return target && index < kSizes.size() ? &(target.Get()->*kSizes[index]) : nullptr;
}
void OmberTweenLayoutElement::PreStart() {
  if (!target) target = Owner()->GetComponent<LayoutElement>();
  const float* size = Size();
  KeepStart({size ? *size : 0, 0, 0});
}
void OmberTweenLayoutElement::UpdateTweener() {
  float* size = Size();
  if (!size) return;
  *size = currentValue.x;
  // The size is a plain field, so writing it tells the layout nothing; without this call the new
  // size wouldn't be announced.
  Layout::MarkForRebuild(target->GetTransform().As<UiTransform>());
}

}  // namespace Omber::Tween
