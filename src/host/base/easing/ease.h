#pragma once

#include "host/base/easing/ease_evaluator.h"

namespace Lumora::Corla {

/// The eases for tweens, fades and transitions.
///
///     float x = Ease::OutBounce->Evaluate(10, 20, elapsed / duration);
///
/// Stored animations choose an ease by its number: 1 is `Linear`, 31 is `InOutBounce`, in the order below.
class Ease {
  REFLECT()
 public:
  static const IEaseEvaluatorPtr Linear;
  static const IEaseEvaluatorPtr InSine, OutSine, InOutSine;
  static const IEaseEvaluatorPtr InQuad, OutQuad, InOutQuad;
  static const IEaseEvaluatorPtr InCubic, OutCubic, InOutCubic;
  static const IEaseEvaluatorPtr InQuart, OutQuart, InOutQuart;
  static const IEaseEvaluatorPtr InQuint, OutQuint, InOutQuint;
  static const IEaseEvaluatorPtr InExpo, OutExpo, InOutExpo;
  static const IEaseEvaluatorPtr InCirc, OutCirc, InOutCirc;
  static const IEaseEvaluatorPtr InBack, OutBack, InOutBack;
  static const IEaseEvaluatorPtr InElastic, OutElastic, InOutElastic;
  static const IEaseEvaluatorPtr InBounce, OutBounce, InOutBounce;

  /// Makes an ease that follows the curve. Later changes to the curve don't affect it.
  static IEaseEvaluatorPtr AnimationCurve(const Engine::AnimationCurve& curve);

  static constexpr float PI = 3.1415927f;
  static constexpr float c1 = 1.70158f;  ///< Overshoot of the back eases.
  static constexpr float c2 = c1 * 1.525f;
  static constexpr float c3 = c1 + 1;
  static constexpr float c4 = 2 * PI / 3;  ///< Waves of the elastic eases.
  static constexpr float c5 = 2 * PI / 4.5f;
  static constexpr float n1 = 7.5625f;  ///< Parabolas of the bounces, and how many fit in.
  static constexpr float d1 = 2.75f;
};

}  // namespace Lumora::Corla
