#pragma once

#include "engine/core/stand_in.h"
#include "engine/tweens/tween.h"
#include "host/base/easing/ease.h"

namespace Lumora::Nimbra::Interaction {

/// The value between `from` and `to` at a progress from 0 to 1. `ease` may be an `EaseKind`, an `AnimationCurve` or an
/// `IEaseEvaluator`. With anything else the way is even.
inline float Eased(const Engine::Value& ease, float from, float to, float progress) {
  if (ease.Is<Engine::EaseKind>()) return Engine::EaseValue(ease.As<Engine::EaseKind>(), from, to, progress);
  if (const auto evaluator = ease.Is<Corla::IEaseEvaluatorPtr>() ? ease.As<Corla::IEaseEvaluatorPtr>() : nullptr) {
    if (Engine::IsAlive(evaluator)) return evaluator->Evaluate(from, to, progress);
  }
  if (ease.Is<std::shared_ptr<Engine::AnimationCurve>>())
    progress = ease.As<std::shared_ptr<Engine::AnimationCurve>>()->Evaluate(progress);
  return from + (to - from) * progress;
}

}  // namespace Lumora::Nimbra::Interaction
