/*
 * Builds one shared evaluator for each ease by wrapping the engine's tween function, fixed to one
 * kind, as a plain function of time. Callers pick a constant and call Evaluate, which stretches
 * the eased fraction over their own range. The constants are made during static initialization,
 * whose order between source files isn't defined, so initializers of globals elsewhere must not
 * use them.
 */
#include "host/base/easing/ease.h"

#include "engine/tweens/ease.h"

namespace Lumora::Corla {
namespace {

using Engine::EaseKind;

/// The engine's tweens move in the same way.
template <EaseKind Kind>
IEaseEvaluatorPtr By() {
  // The lambda captures nothing, as Kind is a template argument, and so converts to the function
  // pointer that the evaluator stores. Easing from 0 to 1 gives a fraction: when it is 0.25,
  // Evaluate(10, 20, t) returns 10 * 0.25 + 10 = 12.5.
  return std::make_shared<BasicEaseEvaluator>([](float t) { return Engine::EaseValue(Kind, 0, 1, t); });
}

}  // namespace

const IEaseEvaluatorPtr Ease::Linear = By<EaseKind::Linear>();
const IEaseEvaluatorPtr Ease::InSine = By<EaseKind::InSine>();
const IEaseEvaluatorPtr Ease::OutSine = By<EaseKind::OutSine>();
const IEaseEvaluatorPtr Ease::InOutSine = By<EaseKind::InOutSine>();
const IEaseEvaluatorPtr Ease::InQuad = By<EaseKind::InQuad>();
const IEaseEvaluatorPtr Ease::OutQuad = By<EaseKind::OutQuad>();
const IEaseEvaluatorPtr Ease::InOutQuad = By<EaseKind::InOutQuad>();
const IEaseEvaluatorPtr Ease::InCubic = By<EaseKind::InCubic>();
const IEaseEvaluatorPtr Ease::OutCubic = By<EaseKind::OutCubic>();
const IEaseEvaluatorPtr Ease::InOutCubic = By<EaseKind::InOutCubic>();
const IEaseEvaluatorPtr Ease::InQuart = By<EaseKind::InQuart>();
const IEaseEvaluatorPtr Ease::OutQuart = By<EaseKind::OutQuart>();
const IEaseEvaluatorPtr Ease::InOutQuart = By<EaseKind::InOutQuart>();
const IEaseEvaluatorPtr Ease::InQuint = By<EaseKind::InQuint>();
const IEaseEvaluatorPtr Ease::OutQuint = By<EaseKind::OutQuint>();
const IEaseEvaluatorPtr Ease::InOutQuint = By<EaseKind::InOutQuint>();
const IEaseEvaluatorPtr Ease::InExpo = By<EaseKind::InExpo>();
const IEaseEvaluatorPtr Ease::OutExpo = By<EaseKind::OutExpo>();
const IEaseEvaluatorPtr Ease::InOutExpo = By<EaseKind::InOutExpo>();
const IEaseEvaluatorPtr Ease::InCirc = By<EaseKind::InCirc>();
const IEaseEvaluatorPtr Ease::OutCirc = By<EaseKind::OutCirc>();
const IEaseEvaluatorPtr Ease::InOutCirc = By<EaseKind::InOutCirc>();
// Back eases overshoot, so results may pass the ends: a fraction of 1.1 between 10 and 20 gives
// 21.
const IEaseEvaluatorPtr Ease::InBack = By<EaseKind::InBack>();
const IEaseEvaluatorPtr Ease::OutBack = By<EaseKind::OutBack>();
const IEaseEvaluatorPtr Ease::InOutBack = By<EaseKind::InOutBack>();
const IEaseEvaluatorPtr Ease::InElastic = By<EaseKind::InElastic>();
const IEaseEvaluatorPtr Ease::OutElastic = By<EaseKind::OutElastic>();
const IEaseEvaluatorPtr Ease::InOutElastic = By<EaseKind::InOutElastic>();
const IEaseEvaluatorPtr Ease::InBounce = By<EaseKind::InBounce>();
const IEaseEvaluatorPtr Ease::OutBounce = By<EaseKind::OutBounce>();
const IEaseEvaluatorPtr Ease::InOutBounce = By<EaseKind::InOutBounce>();

IEaseEvaluatorPtr Ease::AnimationCurve(const Engine::AnimationCurve& curve) {
  // Each call makes a new evaluator with its own copy of the curve, so keep the result instead of
  // calling this every frame.
  return std::make_shared<AnimationCurveEvaluator>(curve);
}

}  // namespace Lumora::Corla
