#include "host/base/easing/ease.h"

#include <cmath>

namespace Lumora::Corla {
namespace {

constexpr float Power(float base, int exponent) { return exponent == 1 ? base : base * Power(base, exponent - 1); }

template <int N>
float InPower(float t) {
  return Power(t, N);
}
template <int N>
float OutPower(float t) {
  return 1 - Power(1 - t, N);
}
template <int N>
float InOutPower(float t) {
  return t < 0.5f ? Power(2, N - 1) * Power(t, N) : 1 - Power(2 - 2 * t, N) / 2;
}

float Bounce(float t) {
  constexpr float n1 = Ease::n1, d1 = Ease::d1;
  if (t < 1 / d1) return n1 * t * t;
  if (t < 2 / d1) return n1 * Power(t - 1.5f / d1, 2) + 0.75f;
  if (t < 2.5f / d1) return n1 * Power(t - 2.25f / d1, 2) + 0.9375f;
  return n1 * Power(t - 2.625f / d1, 2) + 0.984375f;
}

IEaseEvaluatorPtr By(float (*fn)(float)) { return std::make_shared<BasicEaseEvaluator>(fn); }

}  // namespace

const IEaseEvaluatorPtr Ease::Linear = By([](float t) { return t; });

const IEaseEvaluatorPtr Ease::InSine = By([](float t) { return 1 - std::cos(t * PI / 2); });
const IEaseEvaluatorPtr Ease::OutSine = By([](float t) { return std::sin(t * PI / 2); });
const IEaseEvaluatorPtr Ease::InOutSine = By([](float t) { return -(std::cos(PI * t) - 1) / 2; });

const IEaseEvaluatorPtr Ease::InQuad = By(InPower<2>);
const IEaseEvaluatorPtr Ease::OutQuad = By(OutPower<2>);
const IEaseEvaluatorPtr Ease::InOutQuad = By(InOutPower<2>);

const IEaseEvaluatorPtr Ease::InCubic = By(InPower<3>);
const IEaseEvaluatorPtr Ease::OutCubic = By(OutPower<3>);
const IEaseEvaluatorPtr Ease::InOutCubic = By(InOutPower<3>);

const IEaseEvaluatorPtr Ease::InQuart = By(InPower<4>);
const IEaseEvaluatorPtr Ease::OutQuart = By(OutPower<4>);
const IEaseEvaluatorPtr Ease::InOutQuart = By(InOutPower<4>);

const IEaseEvaluatorPtr Ease::InQuint = By(InPower<5>);
const IEaseEvaluatorPtr Ease::OutQuint = By(OutPower<5>);
const IEaseEvaluatorPtr Ease::InOutQuint = By(InOutPower<5>);

const IEaseEvaluatorPtr Ease::InExpo = By([](float t) { return t == 0 ? 0 : std::exp2(10 * t - 10); });
const IEaseEvaluatorPtr Ease::OutExpo = By([](float t) { return t == 1 ? 1 : 1 - std::exp2(-10 * t); });
const IEaseEvaluatorPtr Ease::InOutExpo = By([](float t) {
  if (t == 0 || t == 1) return t;
  return t < 0.5f ? std::exp2(20 * t - 10) / 2 : (2 - std::exp2(10 - 20 * t)) / 2;
});

const IEaseEvaluatorPtr Ease::InCirc = By([](float t) { return 1 - std::sqrt(1 - t * t); });
const IEaseEvaluatorPtr Ease::OutCirc = By([](float t) { return std::sqrt(1 - Power(t - 1, 2)); });
const IEaseEvaluatorPtr Ease::InOutCirc = By([](float t) {
  if (t < 0.5f) return (1 - std::sqrt(1 - Power(2 * t, 2))) / 2;
  return (std::sqrt(1 - Power(2 - 2 * t, 2)) + 1) / 2;
});

const IEaseEvaluatorPtr Ease::InBack = By([](float t) { return c3 * Power(t, 3) - c1 * t * t; });
const IEaseEvaluatorPtr Ease::OutBack = By([](float t) { return 1 + c3 * Power(t - 1, 3) + c1 * Power(t - 1, 2); });
const IEaseEvaluatorPtr Ease::InOutBack = By([](float t) {
  if (t < 0.5f) return Power(2 * t, 2) * ((c2 + 1) * 2 * t - c2) / 2;
  return (Power(2 * t - 2, 2) * ((c2 + 1) * (2 * t - 2) + c2) + 2) / 2;
});

const IEaseEvaluatorPtr Ease::InElastic = By([](float t) {
  if (t == 0 || t == 1) return t;
  return -std::exp2(10 * t - 10) * std::sin((10 * t - 10.75f) * c4);
});
const IEaseEvaluatorPtr Ease::OutElastic = By([](float t) {
  if (t == 0 || t == 1) return t;
  return std::exp2(-10 * t) * std::sin((10 * t - 0.75f) * c4) + 1;
});
const IEaseEvaluatorPtr Ease::InOutElastic = By([](float t) {
  if (t == 0 || t == 1) return t;
  float wave = std::sin((20 * t - 11.125f) * c5) / 2;
  return t < 0.5f ? -std::exp2(20 * t - 10) * wave : std::exp2(10 - 20 * t) * wave + 1;
});

const IEaseEvaluatorPtr Ease::InBounce = By([](float t) { return 1 - Bounce(1 - t); });
const IEaseEvaluatorPtr Ease::OutBounce = By(Bounce);
const IEaseEvaluatorPtr Ease::InOutBounce =
    By([](float t) { return t < 0.5f ? (1 - Bounce(1 - 2 * t)) / 2 : (1 + Bounce(2 * t - 1)) / 2; });

IEaseEvaluatorPtr Ease::AnimationCurve(const Engine::AnimationCurve& curve) {
  return std::make_shared<AnimationCurveEvaluator>(curve);
}

}  // namespace Lumora::Corla
