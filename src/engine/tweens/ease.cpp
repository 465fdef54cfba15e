#include "engine/tweens/ease.h"

#include <algorithm>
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

/// The first half of a movement, from 0 to 1. The out and in-out forms follow from it.
float EaseIn(EaseKind kind, float t) {
  constexpr float kOvershoot = 1.70158f, kPi = 3.14159265f;
  switch (kind) {
    case EaseKind::InSine: return 1 - std::cos(t * kPi / 2);
    case EaseKind::InQuad: return t * t;
    case EaseKind::InCubic: return t * t * t;
    case EaseKind::InQuart: return t * t * t * t;
    case EaseKind::InQuint: return t * t * t * t * t;
    case EaseKind::InExpo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case EaseKind::InCirc: return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case EaseKind::InElastic:
      if (t <= 0 || t >= 1) return t;
      return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - 0.075f) * 2 * kPi / 0.3f);
    case EaseKind::InBack: return t * t * ((kOvershoot + 1) * t - kOvershoot);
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
  return t < 0.5f ? EaseIn(in, t * 2) / 2 : 1 - EaseIn(in, 2 - t * 2) / 2;
}

}  // namespace

float EaseValue(EaseKind ease, float from, float to, float progress) {
  return from + (to - from) * Ease(ease, progress);
}

}  // namespace Engine
