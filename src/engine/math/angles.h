#pragma once

#include <cmath>

/// Functions of angles, computed in double and rounded back, so that every machine gets the same floats.
namespace Engine::Angles {

constexpr float kToRadians = 0.017453292f;
constexpr float kToDegrees = 57.29578f;

inline float Sin(float radians) { return static_cast<float>(std::sin(static_cast<double>(radians))); }
inline float Cos(float radians) { return static_cast<float>(std::cos(static_cast<double>(radians))); }
inline float Tan(float radians) { return static_cast<float>(std::tan(static_cast<double>(radians))); }
/// The angle of a cosine that rounding may have brought slightly beyond 1.
inline float Acos(float cosine) {
  return static_cast<float>(std::acos(static_cast<double>(std::fmin(std::fmax(cosine, -1.f), 1.f))));
}
inline float Atan2(float y, float x) {
  return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x)));
}
/// From 0 up to, and without, 360.
inline float Wrap(float degrees) {
  const float wrapped = std::fmod(degrees, 360.f);
  if (wrapped >= 0) return wrapped;
  return wrapped + 360 < 360 ? wrapped + 360 : 0;  // a tiny negative angle would round up to 360
}

}  // namespace Engine::Angles
