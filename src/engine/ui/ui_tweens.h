/*
 * Declares factories for tweens that drive a rectangle's anchored position and size, or a widget's
 * opacity and colour, towards an end value. Callers pass no start value; they get back a TweenPtr
 * to play or chain further.
 */
#pragma once

#include "engine/tweens/tween.h"
#include "engine/ui/graphic.h"

namespace Engine {

/// Makes tweens for widgets and their rectangles.
class UiTweens {
  REFLECT()
 public:
  static TweenPtr MoveAnchored(Ref<UiTransform> target, Vector2 end, float seconds);
  static TweenPtr MoveAnchoredX(Ref<UiTransform> target, float end, float seconds);
  static TweenPtr MoveAnchoredY(Ref<UiTransform> target, float end, float seconds);
  static TweenPtr Resize(Ref<UiTransform> target, Vector2 sizeDelta, float seconds);
  static TweenPtr Fade(Ref<Graphic> target, float alpha, float seconds);
  static TweenPtr Fade(Ref<OpacityGroup> target, float alpha, float seconds);
  static TweenPtr Tint(Ref<Graphic> target, Color end, float seconds);
};

}  // namespace Engine
