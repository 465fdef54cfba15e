/*
 * Blends a start value into an end value. `ValueTween` reads its start once in `Begin`, and each
 * `Apply` passes a `Mix` of both to the setter.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/tweens/tween.h"

namespace Engine {

// `t` isn't clamped here, because an ease may overshoot and `Increment` goes on past 1: from 0 to
// 10, 2.5 gives 25.
template <class T>
T Mix(const T& from, const T& to, float t) {
  if constexpr (std::is_same_v<T, int32_t>) {
    // Rounds to the nearest number, where a cast alone would cut 2.6 to 2.
    return static_cast<int32_t>(std::lrint(static_cast<float>(from) + static_cast<float>(to - from) * t));
  } else if constexpr (std::is_same_v<T, Color>) {
    return from * (1 - t) + to * t;
  } else if constexpr (std::is_same_v<T, Quaternion>) {
    return Quaternion::LerpUnclamped(from, to, t);
  } else {
    return from + (to - from) * t;
  }
}

/// Letters of the end take the place of those of the start, one after another.
inline Text Mix(const Text& from, const Text& to, float t) {
  const std::string_view begin = from.View(), end = to.View();
  auto cut = [](std::string_view text, size_t length) {
    // The limit lets one count serve both texts, whichever is shorter.
    length = std::min(length, text.size());
    while (length < text.size() && (static_cast<uint8_t>(text[length]) & 0xC0) == 0x80) ++length;  // whole letters
    return length;
  };
  const auto longest = static_cast<float>(std::max(begin.size(), end.size()));
  // Counts bytes of the longer text. From "Hello" to "Hi", 0.4 of 5 gives 2, and so "Hi" + "llo";
  // at 1 nothing of the start is left.
  const auto shown = static_cast<size_t>(std::clamp(t, 0.f, 1.f) * longest);
  return std::string(end.substr(0, cut(end, shown))) + std::string(begin.substr(cut(begin, shown)));
}

/// Leads any value from what it is at the beginning to its end.
template <class T>
class ValueTween : public Tween {
 public:
  ValueTween(std::function<T()> get, std::function<void(const T&)> set, T end)
      : _get(std::move(get)), _set(std::move(set)), _end(std::move(end)) {}

 protected:
  void Begin() override { _start = _get(); }
  void Apply(float progress) override { _set(Mix(_start, _end, progress)); }

 private:
  std::function<T()> _get;
  std::function<void(const T&)> _set;
  T _start{}, _end;
};

}  // namespace Engine
