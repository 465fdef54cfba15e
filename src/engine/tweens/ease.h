#pragma once

#include "engine/core/reflect.h"

namespace Engine {

/// How a movement speeds up and slows down.
enum class EaseKind {
  Unset,
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InElastic,
  OutElastic,
  InOutElastic,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce
};
inline constexpr EaseKind kDefaultEase = EaseKind::OutQuad;
/// The value between `from` and `to` at a `progress` from 0 to 1.
float EaseValue(EaseKind ease, float from, float to, float progress);

}  // namespace Engine
