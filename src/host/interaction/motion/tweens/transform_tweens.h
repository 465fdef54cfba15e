#pragma once

#include "host/interaction/motion/tweens/omber_tween_base.h"

/// Tweens of where an object is, how it is turned and how large it is.
namespace Omber::Tween {

template <auto Read, auto Write>
class TransformTween : public OmberTweenBase {
 public:
  void UpdateTweener() override {
    if (targetTransform) (targetTransform.Get()->*Write)(currentValue);
  }

 protected:
  void PreStart() override {
    if (targetTransform) KeepStart((targetTransform.Get()->*Read)());
  }
  bool KnowsFrameBursts() const override { return true; }
};

class OmberTweenPosition
    : public TransformTween<&Engine::Transform::LocalPosition, &Engine::Transform::SetLocalPosition> {
  REFLECT()
 public:
  HIDDEN void UpdateTweener() override {
    if (targetTransform) targetTransform->SetLocalPosition(currentValue + anchorShift.Now());
  }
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
