#pragma once

#include "engine/ui/anchor_shift.h"
#include "host/interaction/motion/tweens/omber_tween_base.h"

/// Tweens of where an object is, how it is turned and how large it is.
namespace Omber::Tween {

/// With `isAnchored`, values that count from the start go along with the anchors of a widget. Other values are exact.
template <auto Read, auto Write, bool isAnchored = false>
class TransformTween : public OmberTweenBase {
 public:
  void UpdateTweener() override {
    const Engine::Vector3 shift = useRelativeValueBasedOnStartingValue ? _anchorShift.Now() : Engine::Vector3();
    if (targetTransform) (targetTransform.Get()->*Write)(currentValue + shift);
  }

 protected:
  void PreStart() override {
    if (!targetTransform) return;
    KeepStart((targetTransform.Get()->*Read)());
    if (isAnchored) _anchorShift = Engine::AnchorShift(targetTransform);
  }
  bool KnowsFrameBursts() const override { return true; }

 private:
  HIDDEN Engine::AnchorShift _anchorShift;
};

class OmberTweenPosition
    : public TransformTween<&Engine::Transform::LocalPosition, &Engine::Transform::SetLocalPosition, true> {
  REFLECT()
};
class OmberTweenWorldPosition : public TransformTween<&Engine::Transform::Position, &Engine::Transform::SetPosition> {
  REFLECT()
};
class OmberTweenRotation
    : public TransformTween<&Engine::Transform::LocalEulerAngles, &Engine::Transform::SetLocalEulerAngles> {
  REFLECT()
};
class OmberTweenWorldRotation
    : public TransformTween<&Engine::Transform::EulerAngles, &Engine::Transform::SetEulerAngles> {
  REFLECT()
};
class OmberTweenScale : public TransformTween<&Engine::Transform::LocalScale, &Engine::Transform::SetLocalScale> {
  REFLECT()
};

}  // namespace Omber::Tween
