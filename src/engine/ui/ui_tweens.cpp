/*
 * Builds tweens for properties of the user interface. Each one hands `Tweens::To` a function that
 * reads the property and one that writes it, and names the object as the tween's target. The
 * functions hold their own copy of the reference, so they can outlive the call that made them.
 * Writing goes through the public setters, which do their usual marking at each step.
 */
#include "engine/ui/ui_tweens.h"

namespace Engine {
namespace {

template <class T>
Ref<T> Checked(Ref<T> target) {
  // Fails at the call itself, where the mistake is easy to find, and not later while the tween
  // runs.
  if (!target) throw ArgumentNullException("target");
  return target;
}

}  // namespace

TweenPtr UiTweens::MoveAnchored(Ref<UiTransform> target, Vector2 end, float seconds) {
  Checked(target);
  return Tweens::To(Delegate<Vector2()>([=] { return target->AnchoredPosition(); }),
                    Action<Vector2>([=](Vector2 place) { target->SetAnchoredPosition(place); }), end, seconds)
      ->SetTarget(target);
}
TweenPtr UiTweens::MoveAnchoredX(Ref<UiTransform> target, float end, float seconds) {
  Checked(target);
  // Reads the other axis anew at each step, so that a tween for x and one for y can run on the
  // same object together.
  return Tweens::To(Delegate<float()>([=] { return target->AnchoredPosition().x; }),
                    Action<float>([=](float x) { target->SetAnchoredPosition({x, target->AnchoredPosition().y}); }),
                    end, seconds)
      ->SetTarget(target);
}
TweenPtr UiTweens::MoveAnchoredY(Ref<UiTransform> target, float end, float seconds) {
  Checked(target);
  return Tweens::To(Delegate<float()>([=] { return target->AnchoredPosition().y; }),
                    Action<float>([=](float y) { target->SetAnchoredPosition({target->AnchoredPosition().x, y}); }),
                    end, seconds)
      ->SetTarget(target);
}
// The end is a size delta, which equals the size only where the anchors coincide.
TweenPtr UiTweens::Resize(Ref<UiTransform> target, Vector2 sizeDelta, float seconds) {
  Checked(target);
  return Tweens::To(Delegate<Vector2()>([=] { return target->SizeDelta(); }),
                    Action<Vector2>([=](Vector2 size) { target->SetSizeDelta(size); }), sizeDelta, seconds)
      ->SetTarget(target);
}
TweenPtr UiTweens::Fade(Ref<Graphic> target, float alpha, float seconds) {
  // The end keeps the red, green and blue of this moment. Since `Tint` writes the whole colour, a
  // change made to them meanwhile is overwritten.
  Color end = Checked(target)->GetColor();
  end.a = alpha;
  return Tint(target, end, seconds);
}
TweenPtr UiTweens::Fade(Ref<OpacityGroup> target, float alpha, float seconds) {
  Checked(target);
  return Tweens::To(Delegate<float()>([=] { return target->Alpha(); }),
                    Action<float>([=](float value) { target->SetAlpha(value); }), alpha, seconds)
      ->SetTarget(target);
}
TweenPtr UiTweens::Tint(Ref<Graphic> target, Color end, float seconds) {
  Checked(target);
  return Tweens::To(Delegate<Color()>([=] { return target->GetColor(); }),
                    Action<Color>([=](Color color) { target->SetColor(color); }), end, seconds)
      ->SetTarget(target);
}

}  // namespace Engine
