#include "engine/tweens/ease.h"

#include <array>
#include <cmath>

namespace Engine {
namespace {

float BounceOut(float t) {
  constexpr float kHeight = 7.5625f, kWidth = 2.75f;
  for (const auto [until, shift, rest] : {std::array{1.f, 0.f, 0.f}, {2.f, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}}) {
    if (t < until / kWidth) return kHeight * (t - shift / kWidth) * (t - shift / kWidth) + rest;
  }
  const float last = t - 2.625f / kWidth;
  return kHeight * last * last + 0.984375f;
}

/// The in form of a movement. An out form is the same backwards, and an in-out form has half of each. Some kinds swing wider
/// there, when they are `halved`.
float EaseIn(EaseKind kind, float t, bool halved = false) {
  constexpr float kPi = 3.14159265f;
  const float overshoot = halved ? 1.70158f * 1.525f : 1.70158f;
  switch (kind) {
    case EaseKind::InSine: return 1 - std::cos(t * kPi / 2);
    case EaseKind::InQuad: return t * t;
    case EaseKind::InCubic: return t * t * t;
    case EaseKind::InQuart: return t * t * t * t;
    case EaseKind::InQuint: return t * t * t * t * t;
    case EaseKind::InExpo: return t == 0 ? 0 : std::exp2(10 * t - 10);
    case EaseKind::InCirc: return 1 - std::sqrt(1 - t * t);
    case EaseKind::InElastic:
      if (t == 0 || t == 1) return t;
      return -std::exp2(10 * t - 10) *
             std::sin(halved ? (10 * t - 11.125f) * (2 * kPi / 4.5f) : (10 * t - 10.75f) * (2 * kPi / 3));
    case EaseKind::InBack: return t * t * ((overshoot + 1) * t - overshoot);
    case EaseKind::InBounce: return 1 - BounceOut(1 - t);
    default: return t;
  }
}

float Ease(EaseKind kind, float t) {
  if (kind == EaseKind::Unset) kind = kDefaultEase;
  if (kind == EaseKind::Linear) return t;
  // The kinds come in threes: in, out, in-out.
  const int32_t place = static_cast<int32_t>(kind) - static_cast<int32_t>(EaseKind::InSine);
  const auto in = static_cast<EaseKind>(static_cast<int32_t>(EaseKind::InSine) + place / 3 * 3);
  if (place % 3 == 0) return EaseIn(in, t);
  if (place % 3 == 1) return 1 - EaseIn(in, 1 - t);
  return t < 0.5f ? EaseIn(in, t * 2, true) / 2 : 1 - EaseIn(in, 2 - t * 2, true) / 2;
}

}  // namespace

float EaseValue(EaseKind ease, float from, float to, float progress) {
  return from + (to - from) * Ease(ease, progress);
}

}  // namespace Engine
