#pragma once

namespace Lumora::GamePlay {

/// Brings a number into a range. What is no number counts as too large.
constexpr float Clamp(float value, float low, float high) { return value < high ? (value > low ? value : low) : high; }
/// What is no number counts as below 0.
constexpr float AtLeastZero(float value) { return value > 0 ? value : 0; }

}  // namespace Lumora::GamePlay
