#pragma once

#include <cstdint>

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Engine {

struct Color {  ///< Each part from 0 to 1.
  REFLECT(struct)
  float r = 0, g = 0, b = 0, a = 0;

  friend bool operator==(const Color&, const Color&) = default;
  friend Color operator+(const Color& x, const Color& y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
  friend Color operator-(const Color& x, const Color& y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
  friend Color operator*(const Color& x, const Color& y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
  friend Color operator*(const Color& x, float s) { return {x.r * s, x.g * s, x.b * s, x.a * s}; }

  PROPERTY static Color White() { return {1, 1, 1, 1}; }
  PROPERTY static Color Black() { return {0, 0, 0, 1}; }
  PROPERTY static Color Clear() { return {}; }

  static Color Lerp(const Color& from, const Color& to, float t);  ///< `t` counts from 0 to 1.
  /// Hue, saturation and value, each from 0 to 1.
  static Color FromHsv(float hue, float saturation, float value);
  void ToHsv(float& hue, float& saturation, float& value) const;
  /// "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA", or a name such as "red". False, and no change, for anything else.
  static bool TryParseHtml(std::string_view text, Color& color);
  Text ToHtml() const;  ///< "RRGGBBAA"
};

struct Color32 {
  REFLECT(struct)
  uint8_t r = 0, g = 0, b = 0, a = 0;
  friend bool operator==(const Color32&, const Color32&) = default;
};

Color32 ToColor32(const Color& color);
Color ToColor(const Color32& color);

}  // namespace Engine
