#pragma once

#include "engine/tweens/tween.h"
#include "host/base/easing/ease.h"

namespace Lumora::Nimbra::Interaction {

/// The value between `from` and `to` at a progress from 0 to 1. `ease` may be an `EaseKind`, an `AnimationCurve` or an
/// `IEaseEvaluator`. With anything else the way is even.
inline float Eased(const Engine::Value& ease, float from, float to, float progress) {
  if (ease.Is<Engine::EaseKind>()) return Engine::EaseValue(ease.As<Engine::EaseKind>(), from, to, progress);
  if (ease.Is<Corla::IEaseEvaluatorPtr>()) return ease.As<Corla::IEaseEvaluatorPtr>()->Evaluate(from, to, progress);
  if (ease.Is<std::shared_ptr<Engine::AnimationCurve>>())
    progress = ease.As<std::shared_ptr<Engine::AnimationCurve>>()->Evaluate(progress);
  return from + (to - from) * progress;
}

}  // namespace Lumora::Nimbra::Interaction
